// A counter in the top bar: it shows how much the player has of one kind of item. Rewards fly to it, and pressing it
// opens the shop.
#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <memory>
#include <utility>

#include "framework/engine.h"
#include "framework/ui/view_controller.h"
#include "game/inventory/item_type.h"
#include "game/session/bingo_actions.h"
#include "game/shop/shop_feature.h"
#include "stage/motion/tween.h"
#include "stage/screen/text.h"

namespace Engine {

class IItemAmountFeature;
class InventoryBingoService;

// A number that counts up when a reward arrives.
class CountingNumber {
public:
    void Set(std::int64_t value) { _value = value; }
    // Counts up by `increment`. If the last count is still running, the number first jumps to the end of that count.
    void Count(std::int64_t increment, float seconds, std::function<void(std::int64_t)> show,
        std::function<void()> onComplete);
    // Jumps to the final value, which also calls the pending `onComplete`. Returns the value after that.
    std::int64_t Stop() {
        _countingTween.Complete();
        return _value;
    }

private:
    std::int64_t _value = 0;
    stage::Tween _countingTween;
};

// Returns how much is missing in the number that a counter shows: the player's balance, including rewards that are
// still flying, minus `shown`.
std::int64_t LeftToCount(const InventoryBingoService& inventory, ItemType type, std::int64_t shown);

// Creates the function that makes a counter in the top bar count up when rewards land on it. Pass it as
// CurrencyTargetContext::CurrencyCountingAnimation.
template <class TView>
auto CountingOn(TView& view, ItemType type, std::shared_ptr<const InventoryBingoService> inventory) {
    return [counter = stage::Ref<TView>(&view), type, inventory = std::move(inventory)](
               std::int64_t amount, float seconds, std::function<void()> done) {
        // Check the counter: it may have been destroyed with its screen while the items were flying.
        const std::int64_t left = counter ? LeftToCount(*inventory, type, counter->StopCounting()) : 0;
        if (counter && left > 0) counter->CurrencyCountingAnimation(std::min(amount, left), seconds, std::move(done));
        else done();
    };
}

class CurrencyButtonViewBase : public SubView<> {
public:
    const stage::Ref<BingoActionButton>& Button() const { return _button; }
    // The part that is only visible while something flies to the counter. Null if the counter is always visible.
    const stage::Ref<stage::Object>& ShownMeanwhile() const { return _shownDuringFlight; }
    // Whether rewards fly to this counter.
    bool IsAnimationTarget = true;

    std::int64_t StopCounting() { return _amount.Stop(); }
    virtual void SetCurrencyAmount(std::int64_t amount);
    void CurrencyCountingAnimation(std::int64_t increment, float seconds, std::function<void()> onComplete);
    // Shows whether the shop has a sale, or something free, in the tab for this item. Only the ribbon for the free item
    // is visible if there are both.
    void UpdateRibbonsDisplayState(bool hasSale, bool hasFreeClaim);

protected:
    std::string FormatCurrencyValue(std::int64_t amount) const;
    void OnBaseMonoDestroy() override;

    stage::Ref<BingoActionButton> _button;
    stage::Ref<stage::Text> _amountText;

private:
    stage::Ref<stage::Object> _shownDuringFlight;
    stage::Ref<stage::Object> _freeRibbon, _saleRibbon;
    // Whether large amounts are shortened, such as "12.5K" for 12500.
    bool _trimValues = true;
    CountingNumber _amount;

    STAGE_DESCRIBE(CurrencyButtonViewBase, (SubView<>), IsAnimationTarget, _button, _amountText, _shownDuringFlight,
        _freeRibbon, _saleRibbon, _trimValues)
};

// The part of the counters' controllers that doesn't depend on the type of their view.
class CurrencyWidgetControllerBase : public ViewControllerBase {
public:
    Engine::ItemType ItemType() const { return _itemType; }

protected:
    void OnViewLoaded() override;
    virtual void CurrencyAnimationSubscribe();
    // Called once at the start, and whenever the amount changes.
    virtual void OnUpdate(const IItemAmountFeature& amount);
    CurrencyButtonViewBase& Button() const { return static_cast<CurrencyButtonViewBase&>(*GetView()); }

    Engine::ItemType _itemType{};
    ShopType _shopType{};

private:
    void OnSalesUpdated();
};

template <class TView, Engine::ItemType Item, ShopType Shop>
class CurrencyWidgetController : public BaseViewController<TView, NoModel, NoModel, CurrencyWidgetControllerBase> {
public:
    CurrencyWidgetController() {
        this->_itemType = Item;
        this->_shopType = Shop;
    }
};

}  // namespace Engine
