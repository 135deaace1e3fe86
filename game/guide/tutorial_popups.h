// Popups for new players: the first car, and the gift at the end of the tutorial.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/inventory/pending_reward.h"

namespace Engine {

class FirstCarPopupView;
class TutorialCompletePopup;

class FirstCarPopupController final : public BasePopupController<FirstCarPopupView> {
    std::string DefaultAssetName() const override { return "TutorialFirstCarPopup"; }
    void OnViewLoaded() override;
};

class TutorialCompletePopupController final : public BasePopupController<TutorialCompletePopup, PendingReward> {
    void OnViewLoaded() override;
};

}  // namespace Engine
