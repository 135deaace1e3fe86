// A counter in the top bar: how much the player has of something. What he wins flies there; a press leads to the shop.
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

// A number that counts up when something lands.
class CountingNumber {
public:
    void Set(std::int64_t value) { _value = value; }
    // One that still counts jumps to its end first.
    void Count(std::int64_t increment, float seconds, std::function<void(std::int64_t)> show,
        std::function<void()> onComplete);
    // At its end, so that whoever waits for it hears of it. Returns what it is after that.
    std::int64_t Stop() {
        _countingTween.Complete();
        return _value;
    }

private:
    std::int64_t _value = 0;
    stage::Tween _countingTween;
};

// What a counter has yet to count. Coins may land when they are already held and shown: the screen that they left has
// gone meanwhile.
std::int64_t LeftToCount(const InventoryBingoService& inventory, ItemType type, std::int64_t shown);

// How a counter in the top bar receives what flies to it.
template <class TView>
auto CountingOn(TView& view, ItemType type, std::shared_ptr<const InventoryBingoService> inventory) {
    return [counter = stage::Ref<TView>(&view), type, inventory = std::move(inventory)](
               std::int64_t amount, float seconds, std::function<void()> done) {
        // It may have gone with its screen while they were flying.
        const std::int64_t left = counter ? LeftToCount(*inventory, type, counter->StopCounting()) : 0;
        if (counter && left > 0) counter->CurrencyCountingAnimation(std::min(amount, left), seconds, std::move(done));
        else done();
    };
}

class CurrencyButtonViewBase : public SubView<> {
public:
    const stage::Ref<BingoActionButton>& Button() const { return _button; }
    // What is seldom won only shows while it arrives.
    const stage::Ref<stage::Object>& ShownMeanwhile() const { return _shownMeanwhile; }
    // Lets prizes fly here.
    bool IsAnimationTarget = true;

    std::int64_t StopCounting() { return _amount.Stop(); }
    virtual void SetCurrencyAmount(std::int64_t amount);
    void CurrencyCountingAnimation(std::int64_t increment, float seconds, std::function<void()> onComplete);
    // Of the shop's tab for it. What is free matters more.
    void UpdateRibbonsDisplayState(bool hasSale, bool hasFreeClaim);

protected:
    std::string FormatCurrencyValue(std::int64_t amount) const;
    void OnBaseMonoDestroy() override;

    stage::Ref<BingoActionButton> _button;
    stage::Ref<stage::Text> _amountText;

private:
    stage::Ref<stage::Object> _shownMeanwhile;
    stage::Ref<stage::Object> _freeRibbon, _saleRibbon;
    // "12.5K" instead of 12500.
    bool _trimValues = true;
    CountingNumber _amount;

    STAGE_DESCRIBE(CurrencyButtonViewBase, (SubView<>), IsAnimationTarget, _button, _amountText, _shownMeanwhile,
        _freeRibbon, _saleRibbon, _trimValues)
};

// What the controllers of all of them do, whatever their views are.
class CurrencyWidgetControllerBase : public ViewControllerBase {
public:
    Engine::ItemType ItemType() const { return _itemType; }

protected:
    void OnViewLoaded() override;
    virtual void CurrencyAnimationSubscribe();
    // The inventory has changed.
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
