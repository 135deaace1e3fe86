// The page of the developers' panel that makes the network slow and unreliable. The settings stay until the game ends
// or restarts, even if the panel is closed.
#include "framework/assets/asset_delivery.h"
#include "framework/core/socket_service.h"
#include "framework/net/http_service.h"
#include "framework/ui/screen_registry.h"
#include "framework/ui/view_controller.h"
#include "game/tools/debug_slider.h"
#include "stage/widgets/button.h"

namespace Engine {

class NetworkDebugView final : public SubView<> {
public:
    stage::Ref<DebugSlider> _assetFailRate, _socketFailRate, _httpFailRate, _socketLatency, _httpLatency;
    stage::Ref<stage::Button> throwExceptionButton;
    STAGE_DESCRIBE(NetworkDebugView, (SubView<>), _assetFailRate, _socketFailRate, _httpFailRate, _socketLatency,
        _httpLatency, throwExceptionButton)
};

class NetworkDebugController final : public BaseViewController<NetworkDebugView> {
    void OnViewLoaded() override {
        const auto assets =
            std::dynamic_pointer_cast<AssetBundlesService>(GetServiceResolver()->Require<IAssetBundlesService>());
        const auto socket = GetServiceResolver()->Require<ISocketService>();
        const auto http = GetServiceResolver()->Require<IHttpService>();
        if (assets) Bind(*View()->_assetFailRate, assets, assets->DebugAssetBundleFailRate);
        Bind(*View()->_socketFailRate, socket, socket->DebugRequestFailRate);
        Bind(*View()->_httpFailRate, http, http->DebugRequestFailRate);
        Bind(*View()->_socketLatency, socket, socket->DebugSimulatedLatency);
        Bind(*View()->_httpLatency, http, http->DebugSimulatedLatency);
        Keep(View()->throwExceptionButton->OnClick.Subscribe(&ThrowNullRef));
    }

    // Lets a slider change `value`, which is part of `owner`. The slider keeps the owner alive.
    static void Bind(DebugSlider& slider, std::shared_ptr<void> owner, float& value) {
        slider.ShowDelivered(value);
        slider.Init([owner = std::move(owner), &value](float chosen) { value = chosen; });
    }

    // Throws an exception, to try out how the game handles one.
    static void ThrowNullRef() { stage::Ref<stage::Object>()->Destroy(); }
};
REGISTER_SCREEN(NetworkDebugView, NetworkDebugController);

}  // namespace Engine
