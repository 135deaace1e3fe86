/*
 * Shows the vouchers and keeps the number current. The controller sets it when the view loads and
 * after each change in the inventory. Amounts stay in cents until SetVoucherAmount writes them,
 * which AnimateCent also uses for each step of its count.
 */
#include "game/shop/view/voucher_counter.h"

#include "framework/ui/popups/popup_view.h"
#include "framework/ui/view_controller.h"
#include "game/inventory/inventory_bingo_service.h"
#include "stage/system/format.h"

namespace Engine {

void VoucherCounterView::SetVoucherAmount(std::int64_t cents) {
    // With the format $0.00, 1250 cents become $12.50.
    _voucherText->SetText(stage::Format("{0:" + _voucherTextFormat + "}", static_cast<float>(cents) / 100));
    if (_hidesWhenEmpty) GetObject().SetActive(cents > 0);
}

void VoucherCounterView::RaiseTooltip() {
    const auto* const popup = GetObject().FindInParents<PopupViewBase>();
    if (!_tooltipView || !popup) return;
    // Remember the place on the first call only. After that the tooltip belongs to the popup, and
    // its position is no longer relative to the counter.
    if (!_tooltipPlace) _tooltipPlace = _tooltipView->AnchoredPosition();
    stage::Object& tooltip = _tooltipView->GetObject();
    // Begin at the tooltip's original place: the screen may have been rotated since the last time.
    tooltip.SetParent(&GetObject(), stage::Reparent::KeepLocal);
    _tooltipView->SetLocalScale({1, 1, 1});
    _tooltipView->SetAnchoredPosition(*_tooltipPlace);
    tooltip.SetParent(&popup->GetObject());
    // The last sibling is drawn in front of the others.
    tooltip.SetAsLastSibling();
}

void VoucherCounterView::AnimateCent(
    std::int64_t prevValue, std::int64_t depositValue, std::function<void()> onComplete) {
    // A deposit of 250 on top of 500 counts from 500 to 750.
    const stage::Tween counting = stage::Tween::Value(
        prevValue, prevValue + depositValue, _countDuration, [this](std::int64_t cents) { SetVoucherAmount(cents); });
    counting.OnComplete(std::move(onComplete));
    Tweens().Register(counting, true);
}

class VoucherCounterController final : public BaseViewController<VoucherCounterView> {
    void OnViewLoaded() override {
        const auto inventory = GetService<InventoryBingoService>();
        View()->SetVoucherAmount(inventory->GetAmount(ItemType::Voucher)->GetAmount());
        Keep(inventory->Subscribe(ItemType::Voucher,
            [this](const IItemAmountFeature& vouchers) { View()->SetVoucherAmount(vouchers.GetAmount()); }));
    }
};
REGISTER_SCREEN(VoucherCounterView, VoucherCounterController);

}  // namespace Engine
