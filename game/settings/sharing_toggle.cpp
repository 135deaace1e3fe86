// The setting that says whether the game offers to share the player's successes on their social network.
#include "framework/ui/view_controller.h"
#include "game/session/login_feature.h"
#include "game/settings/settings_feature.h"
#include "stage/widgets/toggle.h"

namespace Engine {

class SharingToggleView final : public SubView<> {
public:
    stage::Ref<stage::Toggle> _toggle;
    STAGE_DESCRIBE(SharingToggleView, (SubView<>), _toggle)
};

class SharingToggleController final : public BaseViewController<SharingToggleView> {
    void OnViewLoaded() override {
        const auto settings = GetFeature<SettingsFeature>();
        View()->_toggle->SetOnSilently(settings->IsSharingEnabled());
        // Only players who have signed in with Facebook have an account to share with.
        View()->_toggle->SetInteractable(GetFeature<LoginFeature>()->IsFacebookLogin());
        Keep(View()->_toggle->OnValueChanged.Subscribe([settings](bool isOn) { settings->EnableSharing(isOn); }));
    }
};

REGISTER_SCREEN(SharingToggleView, SharingToggleController);

}  // namespace Engine
