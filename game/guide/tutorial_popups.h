// The popup with the gift at the end of the tutorial.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/inventory/pending_reward.h"

namespace Engine {

class TutorialCompletePopup;

class TutorialCompletePopupController final : public BasePopupController<TutorialCompletePopup, PendingReward> {
    void OnViewLoaded() override;
};

}  // namespace Engine
