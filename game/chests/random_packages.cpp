#include "game/chests/random_packages.h"

#include "game/inventory/inventory_bingo_service.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

void UnlockedPackageFeature::Deposit(const pellavo::Package& package) {
    GetService<InventoryBingoService>()->Deposit(package.items());
}

}  // namespace Engine
