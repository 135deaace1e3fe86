// Asks whether to pay with vouchers. Only for players who have enough of them.
#pragma once

#include <functional>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace Engine {

class VoucherPopupView;

class VoucherPopupController final : public BasePopupController<VoucherPopupView> {
public:
    std::string DefaultAssetName() const override { return "VoucherPopup"; }
    // Neither callback runs if the player closes the popup without an answer.
    void Init(int priceInCents, std::function<void()> onUseVoucher, std::function<void()> onRegularPurchase);

private:
    void OnViewLoaded() override;

    int _priceInCents = 0;
    std::function<void()> _onUseVoucher, _onRegularPurchase;
};

}  // namespace Engine
