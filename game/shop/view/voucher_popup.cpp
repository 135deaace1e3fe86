/*
 * Offers two ways to pay and runs the callback for the one the player chooses. Init has to come
 * before the view loads, because OnViewLoaded writes the price just once. Whichever button is
 * pressed, both callbacks are cleared and the popup closes before the chosen one runs.
 */
#include "game/shop/view/voucher_popup.h"

#include "framework/texts/text_formatter.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/loyalty/loyalty_feature.h"
#include "stage/screen/text.h"
#include "stage/system/format.h"

namespace Engine {

class VoucherPopupView final : public BasePopupView<> {
public:
    stage::Ref<ExtendedButton> _useVoucher, _regularPurchase;
    stage::Ref<stage::Text> _voucherAmt;
    TextFormatter _voucherFormatter;
    // Tells players with a loyalty status that they get no points if they pay with vouchers.
    std::string _statusWords;

    STAGE_DESCRIBE(VoucherPopupView, (BasePopupView<>), _useVoucher, _regularPurchase, _voucherAmt, _voucherFormatter,
        _statusWords)
};
REGISTER_SCREEN(VoucherPopupView, VoucherPopupController);

void VoucherPopupController::Init(
    int priceInCents, std::function<void()> onUseVoucher, std::function<void()> onRegularPurchase) {
    _priceInCents = priceInCents;
    _onUseVoucher = std::move(onUseVoucher);
    _onRegularPurchase = std::move(onRegularPurchase);
}

void VoucherPopupController::OnViewLoaded() {
    const auto view = View();
    // The text is optional in the layout. A price of 499 is written as $4.99.
    if (view->_voucherAmt)
        view->_voucherAmt->SetText(view->_voucherFormatter.GetFormattedString(
            {stage::Format("{0:$0.00}", static_cast<float>(_priceInCents) / 100),
                GetFeature<LoyaltyFeature>()->IsOpen() ? view->_statusWords : ""}));
    const auto choose = [this](std::function<void()>& choice) {
        // The reference leads to the member itself, so the callback is looked up when the button
        // is pressed.
        return [this, &choice] {
            // Take the callback out before both members are cleared. A second press then finds
            // nothing to run.
            const auto chosen = std::exchange(choice, {});
            _onUseVoucher = _onRegularPurchase = {};
            View()->Close();
            if (chosen) chosen();
        };
    };
    Keep(view->_useVoucher->OnClick.Subscribe(choose(_onUseVoucher)));
    Keep(view->_regularPurchase->OnClick.Subscribe(choose(_onRegularPurchase)));
}

}  // namespace Engine
