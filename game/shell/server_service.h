// The player's session with the game server: one connection for commands, and web requests that show who he is.
//
//     GetService<IServerService>()->Post<pellavo::ContactResponse>(address, request, [this](const auto& answer) { … });
#pragma once

#include <optional>
#include <string>

#include "framework/core/base_service.h"
#include "framework/core/socket_service.h"
#include "framework/net/http_service.h"

namespace Engine {

class IServerService {
public:
    virtual ~IServerService() = default;

    // The server wants the client to start anew. Whoever listens takes that over, and may finish a round before.
    stage::Event<> OnConnectionIsAboutToClose;

    // Shows the server who is asking. Empty until Connect.
    virtual const std::string& JWT() const = 0;
    // With what the sign-in answer brought: `serverEndpoint`, `jwt` and `longLivedToken`.
    virtual void Connect(const std::string& url, const std::string& jwt, const std::string& accessToken,
                         Foundation::ResultCallbackOf<Foundation::SocketConnectionStatus> onComplete) = 0;
    // Which kind of client the server sees: "android", "amazon", "web", "ios" or nothing.
    virtual std::string GetConnectType() const = 0;

    // For web requests to the game's servers. To be changed for one request.
    virtual Foundation::HTTPRequestConfig GetBasicConfig() const = 0;
    // The callback runs once, whatever happens.
    template <class T>
    void Post(const std::string& uri, const google::protobuf::Message& message,
              Foundation::ResultCallbackOf<T> callback, std::optional<Foundation::HTTPRequestConfig> config = {}) {
        Http().template Post<T>(uri, message, std::move(callback), config ? std::move(config) : GetBasicConfig());
    }

protected:
    virtual Foundation::IHttpService& Http() const = 0;
};

}  // namespace Engine
