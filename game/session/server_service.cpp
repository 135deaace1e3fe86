/*
 * Opens the command channel over the socket service and keeps the session's token, which later
 * goes into the Authorization header of HTTP requests. `Connect` stores the token and registers
 * for reload pushes before it opens the connection. Such a push leads either to a disconnect or to
 * an event that leaves the restart to a subscriber.
 */
#include "game/session/server_service.h"

#include "framework/logs/debugger.h"
#include "framework/platform/device_service.h"
#include "protocol/cmdDataReload.pb.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"

namespace Engine {

void ServerService::Initialize() {
    // Run the game at double speed while the client catches up on messages that the player has missed.
    if (const auto socket = GetSocketService())
        Keep(socket->OnReplayMode.Subscribe(
            [](bool isReplayMode) { stage::Get<stage::Clock>().SetTimeScale(isReplayMode ? 2 : 1); }));
}

void ServerService::Connect(const std::string& url, const std::string& jwt, const std::string& accessToken,
    ResultCallbackOf<SocketConnectionStatus> onComplete) {
    // Stored before the socket check, so that `GetBasicConfig` has the token even if this
    // connection fails.
    _jwt = jwt;
    const auto socket = GetSocketService();
    if (!socket)
        return onComplete(Result<SocketConnectionStatus>::Failure("can't connect: the socket service is missing"));
    // Register before connecting, so that a reload push that arrives early finds its handler.
    _reloadPush = socket->Register<pellavo::Reload>([this](const auto& push) { OnReload(push.Data()); });
    socket->Connect(
        url, {{"jwt", _jwt}, {"connect_type", GetConnectType()}, {"access_token", accessToken}}, std::move(onComplete));
}

std::string ServerService::GetConnectType() const {
    const auto device = GetService<DeviceService>();
    switch (device ? device->CurrentPlatform() : PlatformType::Unknown) {
        case PlatformType::Android: return "android";
        case PlatformType::WebGL: return "web";
        case PlatformType::iOS: return "ios";
        case PlatformType::All:
        case PlatformType::Unknown: break;
    }
    // Any other platform, or a missing device service, gives an empty string.
    return {};
}

HTTPRequestConfig ServerService::GetBasicConfig() const {
    const auto http = GetHTTPService();
    HTTPRequestConfig config = http ? http->GetBasicConfig() : HTTPRequestConfig{};
    // Before the first `Connect` there is no token, and the header is left out.
    if (!_jwt.empty()) config.SetHeader("Authorization", "Bearer " + _jwt);
    return config;
}

void ServerService::OnReload(const pellavo::Reload& push) {
    Debugger::Log("[Service][Server] OnReload");
    const auto socket = GetSocketService();
    // A forced reload disconnects without asking the subscribers.
    if (push.force())
        return socket->ForceDisconnect(
            "On reload command received: force disconnect!", SocketDisconnectType::ForceReload);
    if (OnConnectionIsAboutToClose.HasSubscribers()) return OnConnectionIsAboutToClose.Raise();
    Debugger::LogError("[Service][Server] OnReload");
    socket->ForceDisconnect("On reload command received: normal disconnect", SocketDisconnectType::Reload);
}

}  // namespace Engine
