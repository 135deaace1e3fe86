// The player's session with the game server: the command channel is opened with it, and HTTP requests carry its token.
#pragma once

#include <optional>
#include <string>

#include "framework/core/socket_service.h"
#include "framework/net/http_service.h"

namespace pellavo {
class Reload;
}

namespace Engine {

class ServerService final : public BaseService<> {
public:
    // The server wants this client to start anew. Whoever listens takes over: he may finish a round first.
    stage::Event<> OnConnectionIsAboutToClose;

    // Empty before the first connection.
    const std::string& JWT() const { return _jwt; }
    // With what the sign-in answered.
    void Connect(const std::string& url, const std::string& jwt, const std::string& accessToken,
        ResultCallbackOf<SocketConnectionStatus> onComplete);
    // How the server calls this kind of client.
    std::string GetConnectType() const;
    // A copy, to change and hand in.
    HTTPRequestConfig GetBasicConfig() const;

    template <class TAnswer>
    void Post(std::string uri, const google::protobuf::Message& message, ResultCallbackOf<TAnswer> callback,
        std::optional<HTTPRequestConfig> requestConfig = {}, IHttpService::ProgressCallback onProgress = {}) {
        const auto http = GetHTTPService();
        if (!http) return callback(Result<TAnswer>::Failure("the HTTP service is off"));
        http->template Post<TAnswer>(std::move(uri), message, std::move(callback),
            requestConfig ? std::move(requestConfig) : GetBasicConfig(), RequestPriority::High, std::move(onProgress));
    }

private:
    void Initialize() override;
    void OnReload(const pellavo::Reload& push);

    std::string _jwt;
    stage::Subscription _reloadPush;
};

}  // namespace Engine
