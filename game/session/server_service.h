// The player's session with the game server. Opens the command channel, and gives HTTP requests the session's token.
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
    // Raised when the server asks the client to restart, but not immediately. The subscriber must restart it, and may
    // let the player finish a round first. Without a subscriber, the client disconnects immediately.
    stage::Event<> OnConnectionIsAboutToClose;

    // The token of the session. Empty before the first connection.
    const std::string& JWT() const { return _jwt; }
    // Connects to the game server. The address and the tokens are in the answer to the sign-in.
    void Connect(const std::string& url, const std::string& jwt, const std::string& accessToken,
        ResultCallbackOf<SocketConnectionStatus> onComplete);
    // Returns the server's name for the client's platform, such as "android".
    std::string GetConnectType() const;
    // Returns a configuration that contains the session's token. Change it as you like and pass it to Post.
    HTTPRequestConfig GetBasicConfig() const;

    template <class TAnswer>
    void Post(std::string uri, const google::protobuf::Message& message,
        stage::LateCallback<const Result<TAnswer>&> callback, std::optional<HTTPRequestConfig> requestConfig = {},
        stage::LateCallback<float> onProgress = {}) {
        const auto http = GetHTTPService();
        if (!http)
            return callback.Take()(Result<TAnswer>::Failure("the request was not sent: the HTTP service is missing"));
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
