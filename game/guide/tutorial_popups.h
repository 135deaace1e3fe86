// What a newcomer wins in his first rounds: a car, and a present when he is through.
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
