/*
 * Connects the two buttons of the popup: one opens the app store, the other closes the popup.
 */
#include "game/session/update_required_popup.h"

#include "framework/platform/device_service.h"
#include "framework/ui/popups/popup_view.h"
#include "framework/ui/screen_registry.h"
#include "stage/widgets/button.h"

namespace Engine {

class UpdateRequiredPopupView final : public BasePopupView<> {
public:
    stage::Ref<stage::Button> _updateButton;
    stage::Ref<stage::Button> _closeButton;
    STAGE_DESCRIBE(UpdateRequiredPopupView, (BasePopupView<>), _updateButton, _closeButton)
};
REGISTER_SCREEN(UpdateRequiredPopupView, UpdateRequiredPopupController);

void UpdateRequiredPopupController::OnViewLoaded() {
    // This handler doesn't close the popup, so a player who returns without updating can still use
    // either button, unless something else has closed it.
    Keep(View()->_updateButton->OnClick.Subscribe([this] { GetService<DeviceService>()->OpenAppStore(); }));
    Keep(View()->_closeButton->OnClick.Subscribe([this] { View()->Close(); }));
}

}  // namespace Engine
