// Sells the piggy bank. After the purchase the player taps the box, which is ticklish, until its lid opens. Then they
// claim the credits.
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
