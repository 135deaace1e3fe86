// The page of the developers' panel that sends the log to another developer's machine.
#include "framework/ui/screen_registry.h"
#include "framework/ui/view_controller.h"
#include "game/tools/udp_logger_service.h"
#include "stage/screen/text.h"
#include "stage/system/format.h"
#include "stage/system/numbers.h"
#include "stage/widgets/button.h"
#include "stage/widgets/input_field.h"

namespace Engine {

class UDPLoggerView final : public SubView<> {
public:
    stage::Ref<stage::Button> StartButton, StopButton;
    stage::Ref<stage::Text> ConnectionActive, IPAddress, Port;
    stage::Ref<stage::InputField> IpAddressInput, PortInput;
    STAGE_DESCRIBE(UDPLoggerView, (SubView<>), StartButton, StopButton, ConnectionActive, IPAddress, Port,
        IpAddressInput, PortInput)
};

class UDPLoggerController final : public BaseViewController<UDPLoggerView> {
    void OnViewLoaded() override {
        // This must be set before anything else here, because UpdateSettings reads it. The
        // handlers below refer to the service directly, and this pointer keeps it alive for them.
        _udpLoggerService = GetServiceResolver()->Require<UDPLoggerService>();
        UDPLoggerService& sink = *_udpLoggerService;
        // The service raises these events when its settings or its connection change. So the
        // handlers of the buttons and fields only call the service, and the page updates itself
        // through the events.
        Keep(sink.OnSettingsUpdated.Subscribe([this] { UpdateSettings(); }));
        Keep(sink.OnConnectionStatusUpdated.Subscribe([this] { UpdateSettings(); }));
        Keep(View()->StartButton->OnClick.Subscribe([&sink] { sink.StartConnection(); }));
        Keep(View()->StopButton->OnClick.Subscribe([&sink] { sink.CloseConnection(); }));
        Keep(View()->IpAddressInput->OnEditingEnded.Subscribe([&sink](const std::string& address) {
            if (!address.empty()) sink.SetSettings(address, sink.Port());
        }));
        // Text that isn't a number is ignored. The range isn't checked until the connection
        // starts: 70000 is stored and shown here, but StartConnection refuses it.
        Keep(View()->PortInput->OnEditingEnded.Subscribe([&sink](const std::string& port) {
            if (const auto number = stage::ReadNumber(port)) sink.SetSettings(sink.IPAddress(), *number);
        }));
        // The events report only later changes, so the first state is shown by hand.
        UpdateSettings();
    }

    void UpdateSettings() {
        const UDPLoggerService& sink = *_udpLoggerService;
        View()->ConnectionActive->SetText(stage::Format("Active: {0}", sink.IsActive()));
        View()->IPAddress->SetText("IP: " + sink.IPAddress());
        View()->Port->SetText(stage::Format("Port: {0}", sink.Port()));
        // Just one of the two buttons is visible at a time, depending on whether the connection is
        // active.
        View()->StartButton->GetObject().SetActive(!sink.IsActive());
        View()->StopButton->GetObject().SetActive(sink.IsActive());
    }

    std::shared_ptr<UDPLoggerService> _udpLoggerService;
};
REGISTER_SCREEN(UDPLoggerView, UDPLoggerController);

}  // namespace Engine
