// The switch on the sign-in screen with which developers choose the test server.
#include "framework/ui/screen_registry.h"
#include "framework/ui/view_controller.h"
#include "game/session/login_feature.h"
#include "game/tools/debug_panel_service.h"
#include "stage/widgets/toggle.h"

namespace Engine {

class TestServerSwitchView final : public SubView<> {
public:
    stage::Ref<stage::Toggle> _switch;
    STAGE_DESCRIBE(TestServerSwitchView, (SubView<>), _switch)
};

class TestServerSwitchController final : public BaseViewController<TestServerSwitchView> {
    void OnViewLoaded() override {
        const auto& services = GetServiceResolver();
        // Has comes before Resolve because Tools::AddTo adds the panel's service only if the tools
        // are wanted. Returning here leaves the switch as the template has it, so the template
        // must keep it hidden.
        if (!services->Has<DebugPanelService>() || !services->Resolve<DebugPanelService>()->IsEnabled()) return;
        const auto login = GetFeature<LoginFeature>();
        // The current mode is set before the subscription, so that showing it doesn't count as a
        // choice by the developer.
        View()->_switch->SetOnSilently(login->IsDebugMode());
        View()->_switch->GetObject().Show();
        Keep(View()->_switch->OnValueChanged.Subscribe([login](bool isOn) { login->SetDebugMode(isOn); }));
    }
};
REGISTER_SCREEN(TestServerSwitchView, TestServerSwitchController);

}  // namespace Engine
