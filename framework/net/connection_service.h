// Whether the client can reach the game server right now, and if not, what is missing. Shows the player that it is
// coming back, and tells him when it will not.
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

    // The answer always succeeds and tells the status. With `waitForSocket`, a connection that is just coming back gets
    // its time.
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

    // Once, when all services have started.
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
