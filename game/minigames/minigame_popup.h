// The base of all popups in which minigames are played.
#pragma once

#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/widgets/extended_button.h"

namespace Engine {

class BaseMinigamePopupView : public BasePopupView<> {
public:
    // Opens the rules.
    stage::Ref<ExtendedButton> _infoButton;

    STAGE_DESCRIBE(BaseMinigamePopupView, (BasePopupView<>), _infoButton)
};

}  // namespace Engine
