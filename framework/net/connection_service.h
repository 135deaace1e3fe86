// Whether the client can reach the game server right now, and if not, what is missing.
#pragma once

#include "framework/core/result.h"
#include "stage/core/enum.h"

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

}  // namespace Foundation
