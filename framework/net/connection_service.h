// Checks whether the client can reach the game server and, if not, what is missing. Shows the player a loading screen
// while the client reconnects, and an alert if it gives up.
#pragma once

#include <memory>
#include <string>

#include "framework/core/base_service.h"
#include "framework/core/result.h"
#include "framework/core/socket_service.h"
#include "framework/net/internet_connection_service.h"

namespace Foundation {

enum class ConnectionStatus { Connected, NoInternetConnection, NoSocketConnection };
BOOST_DESCRIBE_ENUM(ConnectionStatus, Connected, NoInternetConnection, NoSocketConnection)

class IConnectionService {
public:
    virtual ~IConnectionService() = default;

    // Calls back with the current status, never with a failure. With `waitForSocket`, first waits while the client is
    // connecting or reconnecting, unless there is no internet.
    virtual void CheckConnection(ResultCallbackOf<ConnectionStatus> callback, bool waitForSocket) = 0;
};

class LoadingScreenController;

class ConnectionServiceConfig final : public BaseCommonServiceConfig {
public:
    std::string ReconnectionPrefabResourcePath;
    STAGE_DESCRIBE(ConnectionServiceConfig, (BaseCommonServiceConfig), ReconnectionPrefabResourcePath)
};

class ConnectionService final : public BaseService<ConnectionServiceConfig>, public IConnectionService {
public:
    ConnectionService();
    ~ConnectionService() override;

    // Called once, when all services have started.
    void Init();
    void CheckConnection(ResultCallbackOf<ConnectionStatus> callback, bool waitForSocket) override;

private:
    void DisposeOwned() override;
    void OnSocketStatus(SocketConnectionStatus status);
    void OnConnectionSpeed(ConnectionSpeed speed);
    void ShowLoadingScreen(bool isShown);

    std::shared_ptr<LoadingScreenController> _loadingScreen;
};

}  // namespace Foundation
