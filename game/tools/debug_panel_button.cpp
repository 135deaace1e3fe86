// The button in the settings that opens the developers' panel. Hidden if there is no panel.
#include "framework/ui/screen_registry.h"
#include "framework/ui/view_controller.h"
#include "game/tools/debug_panel_service.h"
#include "stage/widgets/button.h"

namespace Engine {

class DebugPanelButtonView final : public SubView<> {
public:
    stage::Ref<stage::Button> _button;
    STAGE_DESCRIBE(DebugPanelButtonView, (SubView<>), _button)
};

class DebugPanelButtonController final : public BaseViewController<DebugPanelButtonView> {
    void OnViewLoaded() override {
        const auto& services = GetServiceResolver();
        // The service is optional. Without it, `panel` is null, and the button is hidden just as
        // when the service is disabled.
        const auto panel = services->Has<DebugPanelService>() ? services->Resolve<DebugPanelService>() : nullptr;
        const bool isThere = panel && panel->IsEnabled();
        View()->GetObject().SetActive(isThere);
        // Captures `panel` by value, because the local variable is gone by the time the button is
        // pressed. A hidden button gets no subscription.
        if (isThere) Keep(View()->_button->OnClick.Subscribe([panel] { panel->ShowDebugScreen(); }));
    }
};
REGISTER_SCREEN(DebugPanelButtonView, DebugPanelButtonController);

}  // namespace Engine
