// What a minigame is about, and how it is played. Each game's configuration names its own texts and pictures.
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
