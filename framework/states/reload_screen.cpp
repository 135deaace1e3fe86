/*
 * Creates the restart cover from the configured template. Its view is hidden as soon as it has
 * loaded, so that the cover can be prepared early and stays invisible until Show is called.
 */
#include "framework/states/reload_screen.h"

#include "framework/ui/resource_view.h"

namespace Foundation {

class ReloadScreenView final : public BaseView<> {
    STAGE_DESCRIBE(ReloadScreenView, (BaseView<>))
};

REGISTER_SCREEN(ReloadScreenView, ReloadScreenController);
STAGE_REGISTER(ReloadScreenServiceConfig);

void ReloadScreenController::OnViewLoaded() { View()->GetObject().Hide(); }
void ReloadScreenController::Show() { View()->GetObject().Show(); }

std::shared_ptr<ReloadScreenController> ReloadScreenService::GetReloadScreenController() {
    return CreateFromResource<ReloadScreenController>(*GetControllerFactory(), GetConfig().reloadScreen);
}

}  // namespace Foundation
