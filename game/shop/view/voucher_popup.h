// Asks whether vouchers shall pay, which would be enough.
#pragma once

#include <functional>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace Engine {

class VoucherPopupView;

class VoucherPopupController final : public BasePopupController<VoucherPopupView> {
public:
    std::string DefaultAssetName() const override { return "VoucherPopup"; }
    // Neither is called when the player changes his mind.
    void Init(int priceInCents, std::function<void()> onUseVoucher, std::function<void()> onRegularPurchase);

private:
    void OnViewLoaded() override;

    int _priceInCents = 0;
    std::function<void()> _onUseVoucher, _onRegularPurchase;
};

}  // namespace Engine
