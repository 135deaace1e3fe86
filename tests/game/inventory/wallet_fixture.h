// An inventory with all kinds of items, in a client without a server.
#pragma once

#include "framework/core/feature_resolver.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/inventory/pending_reward.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "tests/framework/ui_fixture.h"
#include "tests/game/inventory/wallet_neighbours.h"
#include "tests/game/logged_exceptions.h"

namespace Engine {

struct Entry {
    ItemType type;
    std::int64_t amount;
    std::string id;
};

inline pellavo::Items Bundle(std::initializer_list<Entry> entries) {
    pellavo::Items items;
    for (const Entry& entry : entries) AddEntry(items, entry.type, entry.amount, entry.id);
    return items;
}

class WalletTest : public UiTest {
protected:
    WalletTest() {
        // Features that need the rest of the game can't start.
        AllowLoggedException("is required, but there is none");
        _features = Services().Resolve<FeatureResolver>();
        _inventory = Inject<InventoryBingoService>(std::make_shared<InventoryBingoService>());
        AddWallet(Services());
        _features->InitFeatures();
        Step();
    }

    std::int64_t Held(ItemType type) const { return _inventory->GetAmount(type)->GetAmount(); }

    std::shared_ptr<FeatureResolver> _features;
    std::shared_ptr<InventoryBingoService> _inventory;
};

}  // namespace Engine
