/*
 * Turns the state of the game server's channel and of the internet into what the player sees, and
 * answers whether both are available. Init subscribes to the two sources. The channel has
 * priority: changes in connection speed affect the loading screen only while the channel is
 * connected. CheckConnection asks the internet service first and then the socket.
 */
#include "framework/net/connection_service.h"

#include "framework/core/client.h"
#include "framework/core/operations_queue.h"
#include "framework/states/loading_screen.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "framework/ui/resource_view.h"

namespace Foundation {

STAGE_REGISTER(ConnectionServiceConfig);

ConnectionService::ConnectionService() = default;
ConnectionService::~ConnectionService() = default;

void ConnectionService::Init() {
    // Without a resolver the service is disabled: it subscribes to nothing, and CheckConnection
    // reports success.
    if (!GetServiceResolver()) return;
    const auto socket = GetSocketService();
    const auto internet = GetService<InternetConnectionService>();
    Keep(socket->OnConnectionStatusChange.Subscribe(
        [this](const Result<SocketConnectionStatus>& status) { OnSocketStatus(status.Data()); }));
    Keep(internet->OnConnectionSpeedChange.Subscribe([this](ConnectionSpeed speed) { OnConnectionSpeed(speed); }));

    // Without this service `_loadingScreen` stays null, and ShowLoadingScreen does nothing.
    if (const auto screens = GetService<LoadingScreenService>())
        _loadingScreen = screens->CreateLoadingScreen(true, FindResource(GetConfig().ReconnectionPrefabResourcePath));
}

void ConnectionService::DisposeOwned() {
    // The member is emptied before Dispose, so a status that arrives meanwhile finds no screen to
    // use.
    if (_loadingScreen) std::exchange(_loadingScreen, nullptr)->Dispose();
    BaseService::DisposeOwned();
}

void ConnectionService::OnSocketStatus(SocketConnectionStatus status) {
    switch (status) {
        case SocketConnectionStatus::NotInitialized: break;
        case SocketConnectionStatus::Connected: ShowLoadingScreen(false); break;
        case SocketConnectionStatus::Reconnect: ShowLoadingScreen(true); break;
        case SocketConnectionStatus::Disconnected:
            ShowLoadingScreen(false);
            // The channel has given up for good, so the game restarts once the alert calls back,
            // whatever its result.
            GetService<ISystemAlertsService>()->ShowSocketDisconnectionAlert(
                [](const Result<>&) { Client::RestartApplication("Socket connection status: Disconnected"); });
            break;
    }
}

void ConnectionService::OnConnectionSpeed(ConnectionSpeed speed) {
    // While the channel isn't connected, OnSocketStatus decides whether the loading screen is shown.
    if (GetSocketService()->ConnectionStatus() != SocketConnectionStatus::Connected) return;
    // NotInitialized says nothing about the internet yet, so the screen stays as it is.
    if (speed != ConnectionSpeed::NotInitialized) ShowLoadingScreen(speed == ConnectionSpeed::None);
}

void ConnectionService::ShowLoadingScreen(bool isShown) {
    if (!_loadingScreen) return;
    isShown ? _loadingScreen->ShowLoadingScreen() : _loadingScreen->HideLoadingScreen();
}

void ConnectionService::CheckConnection(ResultCallbackOf<ConnectionStatus> callback, bool waitForSocket) {
    // A disabled service checks nothing, and always reports that the client is connected.
    if (!GetServiceResolver()) return callback(ConnectionStatus::Connected);
    // Names what is missing if the queue stops now. It starts with the internet, and the second
    // step changes it to the socket as soon as it begins. If the first step fails, the caller gets
    // NoInternetConnection; if the second fails, NoSocketConnection. It is shared because the
    // steps may finish after this function has returned.
    const auto status = std::make_shared<ConnectionStatus>(ConnectionStatus::NoInternetConnection);
    OperationsQueue queue;
    queue.Then([internet = GetService<InternetConnectionService>()](
                   ResultCallback done) { internet->CheckConnection(std::move(done)); });
    queue.Then([socket = GetSocketService(), status, waitForSocket](ResultCallback done) {
        *status = ConnectionStatus::NoSocketConnection;
        socket->CheckConnection(std::move(done), waitForSocket);
    });
    queue.Finally([status, callback = std::move(callback)](
                      const Result<>& result) { callback(result.Success() ? ConnectionStatus::Connected : *status); });
    queue.Run("Check connection");
}

}  // namespace Foundation
