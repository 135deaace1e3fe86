// What the framework asks of the connection to the game server.
#pragma once

#include <string>

namespace Foundation {

enum class SocketDisconnectType { NoInternet, AFK, Reload, ForceReload, Other };

class ISocketService {
public:
    virtual ~ISocketService() = default;

    // Stays true until the client restarts.
    virtual bool ForcedDisconnect() const = 0;
    // Only the first one counts.
    virtual void ForceDisconnect(const std::string& reason, SocketDisconnectType disconnectType) = 0;
};

}  // namespace Foundation
