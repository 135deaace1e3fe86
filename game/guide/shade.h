// The shade behind a bubble. It darkens the screen, blocks presses, and holds back popups. It stays when one bubble
// follows another.
#pragma once

#include <memory>

#include "framework/engine.h"
#include "framework/ui/popups/ui_blocker.h"
#include "stage/core/event.h"

namespace stage {
class Stage;
}

namespace Foundation {
class IPopupService;
}

namespace Engine {

class Shade final {
public:
    explicit Shade(stage::Stage&) {}

    // Holds back popups from now on. The screen doesn't darken yet.
    void HoldPopups(IPopupService& popups);
    void Darken(IControllerFactory& factory, const UiBlockerData& data);
    void Lift();

private:
    stage::Subscription _popupBlock;
    std::shared_ptr<UiBlockerController> _uiBlocker;
};

}  // namespace Engine
