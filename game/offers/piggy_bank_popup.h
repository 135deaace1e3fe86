// Sells the piggy bank. After the purchase the player tickles the box until its lid opens, and claims the credits.
#pragma once

#include <memory>

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace Engine {

class PendingReward;
class PiggyBankClaimPopupView;
class PurchaseResult;

class PiggyBankClaimPopupController final : public BasePopupController<PiggyBankClaimPopupView> {
public:
    std::string DefaultAssetName() const override { return "PiggyBankClaimPopup"; }

private:
    void OnViewLoaded() override;
    void OnPreClose() override;
    void OnPurchased(PurchaseResult& result);
    void Tickle();
    void LightNextLamp();

    std::shared_ptr<PendingReward> _reward;
    std::size_t _tapStep = 0;
    stage::Subscription _next;
};

}  // namespace Engine
