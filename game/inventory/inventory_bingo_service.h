// All that the player owns. It holds no amount itself: each kind has a feature that does.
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
    // One for each kind, before the features are started: shell/all_items.cpp lists them.
    void Add(std::shared_ptr<ItemFeature> feature);

    // What the server has granted: shown by some screen, and deposited once whatever becomes of that. See
    // pending_reward.h. If nobody keeps what this returns, it is deposited at once.
    std::shared_ptr<PendingReward> Grant(const pellavo::Items& items);

    // For prices, which are negative, and for what nobody shows.
    void Deposit(const pellavo::Items& items);
    // A whole balance that the server names. Rewards that are still open are part of it already.
    void SetBalance(ItemType type, std::int64_t amount);
    // In rewards that are still open: the server has counted it already.
    std::int64_t AmountOnItsWay(ItemType type) const;
    // For kinds that have names. Packages inside a bundle come by themselves.
    void VisitOnTheirWay(const std::function<void(const pellavo::Items& items)>& visit) const;
    // Whether a price can be paid. Its amounts may be written with either sign.
    bool CanWithdraw(const pellavo::Items& items) const;

    // Nothing, and an error in the log, for a kind that nobody keeps: cards and xp.
    const IItemAmountFeature* GetAmount(ItemType type) const;
    std::shared_ptr<ItemFeature> GetItemFeature(ItemType type) const;
    // After each change of the kind.
    stage::Subscription Subscribe(ItemType type, std::function<void(const IItemAmountFeature&)> onUpdate);

    // A full load: empty everything when the state is asked for, and add what it says once it is there. Tells nobody.
    // Rewards that are open at that time are part of the state.
    void Reset();
    void SetData(const pellavo::Items& items);

    // A row for each entry, in place of what the view showed. A display that is cancelled never calls back.
    void Display(const pellavo::Items& items, PackageViewBase& view, ResultCallback onComplete = {});
    void Display(const pellavo::Items& items, PackageViewBase& view, ResultCallback onComplete,
        const ItemMultiplierEffect& multiplier);
    void CancelDisplay(const PackageViewBase& view);
    // From the sheet of all icons.
    void GetCurrencySprite(const std::string& spriteName, SpriteCallback onLoaded);

    // "coin" and "bingoCredit", as prices name them.
    static ItemType ItemTypeFromString(std::string_view currency);
    static std::string GetGiftName(ItemType type, bool plural);

private:
    friend class PendingReward;

    void OnDispose() override;

    stage::OrderedMap<ItemType, std::shared_ptr<ItemFeature>> _features;
    // By the id of the view that it fills.
    std::map<std::int32_t, std::shared_ptr<DisplayRequest>> _displays;
    std::vector<PendingReward*> _openRewards;
    SharedAsset<SpriteHolder> _currencySprites{"CurrencySpritesHolder"};
};

}  // namespace Engine
