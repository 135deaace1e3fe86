/*
 * Lets successive bubbles share one blocker: Darken makes a new one only if none is alive, and
 * otherwise ignores `data`. Lift ends blocker and hold together.
 */
#include "game/guide/shade.h"

#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_service.h"

namespace Engine {

void Shade::HoldPopups(IPopupService& popups) { _popupBlock = popups.Block(); }

void Shade::Darken(IControllerFactory& factory, const UiBlockerData& data) {
    if (!_uiBlocker || _uiBlocker->IsDisposed()) _uiBlocker = UiBlockerController::CreateUiBlocker(factory, data);
}

void Shade::Lift() {
    if (_uiBlocker) std::exchange(_uiBlocker, nullptr)->Dispose();
    _popupBlock.End();
}

}  // namespace Engine
