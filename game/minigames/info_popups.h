// The popups with a minigame's rules and tutorial. Each minigame's configuration names templates of its own.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"

namespace Engine {

class MinigameInfoPopupView final : public BasePopupView<> {
    STAGE_DESCRIBE(MinigameInfoPopupView, (BasePopupView<>))
};
class MinigameInfoPopupController final : public BasePopupController<MinigameInfoPopupView> {
    void OnViewLoaded() override {}
};

class MinigameTutorialPopupView final : public BasePopupView<> {
    STAGE_DESCRIBE(MinigameTutorialPopupView, (BasePopupView<>))
};
class MinigameTutorialPopupController final : public BasePopupController<MinigameTutorialPopupView> {
    void OnViewLoaded() override {}
};

}  // namespace Engine
