// What all popups have in common in which a minigame is played.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/widgets/extended_button.h"

namespace Engine {

class BaseMinigamePopupView : public BasePopupView<> {
public:
    // The player asks how it is played.
    stage::Ref<ExtendedButton> _infoButton;

    STAGE_DESCRIBE(BaseMinigamePopupView, (BasePopupView<>), _infoButton)
};

}  // namespace Engine
