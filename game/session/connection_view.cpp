// An icon that other screens contain. It appears when the connection is slow.
#include "framework/net/internet_connection_service.h"
#include "framework/ui/screen_registry.h"
#include "framework/ui/shown.h"
#include "framework/ui/view_controller.h"
#include "stage/screen/image.h"

namespace Engine {

class ConnectionView final : public SubView<> {
public:
    stage::Ref<stage::Image> _icon;
    STAGE_DESCRIBE(ConnectionView, (SubView<>), _icon)
};

class ConnectionController final : public BaseViewController<ConnectionView> {
    void OnViewLoaded() override {
        const auto connection = GetService<InternetConnectionService>();
        // Subscribing comes before the first reading below, so no change of speed can fall between
        // the two.
        Keep(connection->OnConnectionSpeedChange.Subscribe([this](ConnectionSpeed speed) { Show(speed); }));
        // The event tells only of changes. Without this call, a view loaded during a slow
        // connection would keep its template's state until the speed changed.
        Show(connection->GetConnectionSpeed());
    }
    // Every speed other than Slow hides the icon.
    void Show(ConnectionSpeed speed) { SetShown(View()->_icon, speed == ConnectionSpeed::Slow); }
};
REGISTER_SCREEN(ConnectionView, ConnectionController);

}  // namespace Engine
