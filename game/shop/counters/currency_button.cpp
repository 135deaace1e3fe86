/*
 * Keeps a counter in the top bar in step with the player's balance, and lets it count up when
 * rewards land. The controller writes each change of the balance straight into the view, while a
 * landing reward runs a tween whose steps go through the same SetCurrencyAmount. A tween must be
 * completed before the shown number is compared with the balance or a new count starts, since only
 * then is the number final.
 */
#include "game/shop/counters/currency_button.h"

#include "framework/texts/currency_utils.h"
#include "framework/ui/shown.h"
#include "game/inventory/flights/currency_targets.h"
#include "game/inventory/inventory_bingo_service.h"
#include "stage/system/numbers.h"

namespace Engine {

void CountingNumber::Count(
    std::int64_t increment, float seconds, std::function<void(std::int64_t)> show, std::function<void()> onComplete) {
    // Completing the old tween moves _value to its end, which the new one starts from. If a count
    // from 100 to 150 is at 130 when 20 more arrive, the next runs from 150 to 170. This relies on
    // `show` storing each number with Set.
    _countingTween.Complete();
    _countingTween = stage::Tween::Value(_value, _value + increment, seconds, std::move(show));
    _countingTween.OnComplete([onComplete = std::move(onComplete)] {
        if (onComplete) onComplete();
    });
}

// With a balance of 500, 50 still pending and 450 shown, 100 are left to count. An item the
// inventory doesn't know counts as a balance of 0. The result is negative if the counter shows
// more than the player will have.
std::int64_t LeftToCount(const InventoryBingoService& inventory, ItemType type, std::int64_t shown) {
    const IItemAmountFeature* const held = inventory.GetAmount(type);
    const std::int64_t soon = stage::WrappingAdd(held ? held->GetAmount() : 0, inventory.PendingAmount(type));
    return stage::WrappingSubtract(soon, shown);
}

void CurrencyButtonViewBase::SetCurrencyAmount(std::int64_t amount) {
    _amount.Set(amount);
    if (_amountText) _amountText->SetText(FormatCurrencyValue(amount));
}

std::string CurrencyButtonViewBase::FormatCurrencyValue(std::int64_t amount) const {
    constexpr std::int64_t LimitToFormat = 10000;
    return _trimValues ? CurrencyUtils::FormatCurrencyDefault(amount, LimitToFormat) : std::to_string(amount);
}

void CurrencyButtonViewBase::CurrencyCountingAnimation(
    std::int64_t increment, float seconds, std::function<void()> onComplete) {
    _amount.Count(
        increment, seconds, [this](std::int64_t amount) { SetCurrencyAmount(amount); }, std::move(onComplete));
}

void CurrencyButtonViewBase::UpdateRibbonsDisplayState(bool hasSale, bool hasFreeClaim) {
    SetShown(_freeRibbon, hasFreeClaim);
    SetShown(_saleRibbon, hasSale && !hasFreeClaim);
}

// The last step of a count draws into the text, so it is completed before the base class takes the
// view down.
void CurrencyButtonViewBase::OnBaseMonoDestroy() {
    _amount.Stop();
    SubView::OnBaseMonoDestroy();
}

void CurrencyWidgetControllerBase::OnViewLoaded() {
    if (Button().IsAnimationTarget) CurrencyAnimationSubscribe();
    // Disable the button if there is no shop to open. It still works as a counter.
    const auto& button = Button().Button();
    if (button && !GetService<IActionService>()->IsBound(button->ActionType())) button->SetEnabled(false);

    const auto inventory = GetService<InventoryBingoService>();
    // The inventory may have no amount for this item yet. The number is then first set by the
    // subscription below.
    if (const IItemAmountFeature* amount = inventory->GetAmount(_itemType)) OnUpdate(*amount);
    Keep(inventory->Subscribe(_itemType, [this](const IItemAmountFeature& amount) { OnUpdate(amount); }));
    Keep(GetFeature<ShopFeature>()->OnSalesUpdated.Subscribe([this] { OnSalesUpdated(); }));
    // The event only reports later changes, so the ribbons are set once by hand.
    OnSalesUpdated();
}

void CurrencyWidgetControllerBase::OnUpdate(const IItemAmountFeature& amount) {
    Button().SetCurrencyAmount(amount.GetAmount());
}

void CurrencyWidgetControllerBase::OnSalesUpdated() {
    const auto shop = GetFeature<ShopFeature>();
    Button().UpdateRibbonsDisplayState(shop->HasSale(_shopType), shop->HasFreeClaim(_shopType));
}

void CurrencyWidgetControllerBase::CurrencyAnimationSubscribe() {
    Keep(GetFeature<CurrencyAnimationEffectFeature>()->RegisterCurrencyTarget(_itemType,
        {.TargetTransform = Button().ViewTarget(),
            .ViewTransform = Button().GetRect(),
            .ShownMeanwhile = Button().ShownMeanwhile(),
            .CurrencyButtonView = Button().Button(),
            .CurrencyCountingAnimation = CountingOn(Button(), _itemType, GetService<InventoryBingoService>())}));
}

}  // namespace Engine
