#include "game/chests/random_packages.h"

#include "game/chests/chest_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/pending_reward.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

namespace {

// As the catalogue's random packages and their pictures are called.
bool IsMysteryChest(const pellavo::Package& package) { return package.hri() == ChestFeature::MysteryAsset; }

}  // namespace

pellavo::Items MergePackages(const pellavo::Items& items) {
    pellavo::Items merged = items;
    if (!items.has_container()) return merged;
    auto& container = *merged.mutable_container();
    container.clear_unlockedrandompackages();
    for (const auto& package : items.container().unlockedrandompackages().data())
        if (IsMysteryChest(package)) *container.mutable_unlockedrandompackages()->add_data() = package;
        else merged.MergeFrom(MergePackages(package.items()));
    return merged;
}

void UnlockedPackageFeature::Deposit(const pellavo::Package& package) {
    GetService<InventoryBingoService>()->Deposit(package.items());
}

void UnlockedRandomPackageFeature::Deposit(const pellavo::Package& package) {
    if (!IsMysteryChest(package)) return UnlockedPackageFeature::Deposit(package);
    GetFeature<ChestFeature>()->ShowPopup(ChestPopupDisplayMode::MysteryUnlock, {},
                                          GetService<InventoryBingoService>()->Grant(MergePackages(package.items())));
}

}  // namespace Engine
