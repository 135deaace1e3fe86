// The popups that ask whether the player likes the game, and if not, what is wrong with it. The last one says thanks.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace Engine {

class RateUsLowScorePopupView;
class RateUsPopupView;
class RateUsThanksPopup;

class RateUsPopupController final : public BasePopupController<RateUsPopupView> {
    std::string DefaultAssetName() const override { return "RateUsPopup"; }
    void OnViewLoaded() override;
    void OnPreClose() override;
};

class RateUsLowScorePopupController final : public BasePopupController<RateUsLowScorePopupView> {
    std::string DefaultAssetName() const override { return "RateUsLowScorePopup"; }
    void OnViewLoaded() override;
};

class RateUsThanksPopupController final : public BasePopupController<RateUsThanksPopup> {
    void OnViewLoaded() override;
};

}  // namespace Engine
