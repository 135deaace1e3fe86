// Where the coins and credits of the day come from, and what is added to a wheel's prizes.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/daily/bonus_popup.h"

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
