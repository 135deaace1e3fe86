// What lies behind a bubble: the screen darkens, and popups and presses wait. It stays between two bubbles of a row.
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

    // From now on, though nothing is dark yet.
    void HoldPopups(IPopupService& popups);
    void Darken(IControllerFactory& factory, const UiBlockerData& data);
    void Lift();

private:
    stage::Subscription _popupBlock;
    std::shared_ptr<UiBlockerController> _uiBlocker;
};

}  // namespace Engine
