// Explains where the daily coins and credits come from, and which bonuses are added to a wheel's prizes.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/loyalty/bonus_popup.h"

namespace Engine {

class DailyClaimInfoPopupView;

class DailyClaimInfoPopupController final
    : public BasePopupController<DailyClaimInfoPopupView, const LevelTierLoyaltyBonusType> {
public:
    std::string DefaultAssetName() const override { return "DailyClaimInfoPopup"; }

private:
    void OnViewLoaded() override;
};

}  // namespace Engine
