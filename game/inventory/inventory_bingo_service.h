// Everything that the player owns. The amounts themselves are held by features, one for each kind of item.
//
//     GetService<InventoryBingoService>()->GetAmount(ItemType::Coins)->GetAmount()
//     Keep(inventory->Subscribe(ItemType::Gems, [this](const IItemAmountFeature& gems) { Show(gems.GetAmount()); }));
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/base_service.h"
#include "framework/engine.h"
#include "game/inventory/item_feature.h"
#include "stage/core/ordered_map.h"

namespace Foundation {
class SpriteHolder;
}

namespace Engine {

class ItemMultiplierEffect;
class PackageViewBase;
class PendingReward;

class InventoryBingoService final : public BaseService<> {
public:
    // Adds the feature of one kind. game/shell/all_items.cpp does this before the features are started.
    void Add(std::shared_ptr<ItemFeature> feature);

    // Wraps items that the server has granted, so that a screen can show them. They are deposited once, whatever
    // happens to that screen, and immediately if the caller drops the result. See pending_reward.h.
    std::shared_ptr<PendingReward> Grant(const pellavo::Items& items);

    // Adds the items without showing them. To take items from the player, pass negative amounts.
    void Deposit(const pellavo::Items& items);
    // Sets a balance that the server has sent. Subtracts rewards that have yet to be deposited, because the server has
    // already included them.
    void SetBalance(ItemType type, std::int64_t amount);
    // The amount in rewards that have yet to be deposited. The server's own balance already includes it.
    std::int64_t PendingAmount(ItemType type) const;
    // Calls `visit` with the items of each reward that has yet to be deposited, and again with the items of each opened
    // chest or package in that reward. Use this instead of PendingAmount for kinds that have ids.
    void VisitPendingRewards(const std::function<void(const pellavo::Items& items)>& visit) const;
    // Whether the player can pay this price. Its amounts may be positive or negative. If it has several entries of one
    // kind, such as two sorts of tokens, the player needs enough for only one of them.
    bool CanWithdraw(const pellavo::Items& items) const;

    // Null, with an error in the log, for kinds that the inventory doesn't count, such as bingo cards and XP.
    const IItemAmountFeature* GetAmount(ItemType type) const;
    std::shared_ptr<ItemFeature> GetItemFeature(ItemType type) const;
    // Calls back after each change to the player's items of this type. Doesn't call back when the player's whole state
    // is loaded, except for chests.
    stage::Subscription Subscribe(ItemType type, std::function<void(const IItemAmountFeature&)> onUpdate);

    // These load the player's whole state: Reset empties the inventory, and SetData adds the items of the state. Only
    // subscribers for chests are notified. Reset drops rewards that haven't been deposited yet, because the state
    // already includes them.
    void Reset();
    void SetData(const pellavo::Items& items);

    // Replaces the view's rows with a row for each entry. Doesn't call back if the display is cancelled.
    void Display(const pellavo::Items& items, PackageViewBase& view, ResultCallback onComplete = {});
    void Display(const pellavo::Items& items, PackageViewBase& view, ResultCallback onComplete,
        const ItemMultiplierEffect& multiplier);
    void CancelDisplay(const PackageViewBase& view);
    // Loads an icon from the CurrencySpritesHolder by its name.
    void GetCurrencySprite(const std::string& spriteName, SpriteCallback onLoaded);

    // Returns Coins for "coin", BingoCredits for "bingoCredit", and Unrecognized for any other name.
    static ItemType ItemTypeFromString(std::string_view currency);
    static std::string GetGiftName(ItemType type, bool plural);

private:
    friend class PendingReward;

    void OnDispose() override;

    stage::OrderedMap<ItemType, std::shared_ptr<ItemFeature>> _features;
    // Displays that are still loading, by the id of the object that shows them.
    std::map<std::int32_t, std::shared_ptr<DisplayRequest>> _displays;
    std::vector<PendingReward*> _openRewards;
    SharedAsset<SpriteHolder> _currencySprites{"CurrencySpritesHolder"};
};

}  // namespace Engine
