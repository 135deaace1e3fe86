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

class IServerService {
public:
    virtual ~IServerService() = default;

    // The server wants this client to start anew. Whoever listens takes over: he may finish a round first.
    stage::Event<> OnConnectionIsAboutToClose;

    // Empty before the first connection.
    virtual const std::string& JWT() const = 0;
    // With what the sign-in answered.
    virtual void Connect(const std::string& url, const std::string& jwt, const std::string& accessToken,
        ResultCallbackOf<SocketConnectionStatus> onComplete) = 0;
    // How the server calls this kind of client.
    virtual std::string GetConnectType() const = 0;
    // A copy, to change and hand in.
    virtual HTTPRequestConfig GetBasicConfig() const = 0;

    template <class TAnswer>
    void Post(std::string uri, const google::protobuf::Message& message, ResultCallbackOf<TAnswer> callback,
        std::optional<HTTPRequestConfig> requestConfig = {}, IHttpService::ProgressCallback onProgress = {}) {
        const auto http = Http();
        if (!http) return callback(Result<TAnswer>::Failure("the HTTP service is off"));
        http->template Post<TAnswer>(std::move(uri), message, std::move(callback),
            requestConfig ? std::move(requestConfig) : GetBasicConfig(), RequestPriority::High, std::move(onProgress));
    }

protected:
    virtual std::shared_ptr<IHttpService> Http() const = 0;
};

class ServerService final : public BaseService<>, public IServerService {
public:
    const std::string& JWT() const override { return _jwt; }
    void Connect(const std::string& url, const std::string& jwt, const std::string& accessToken,
        ResultCallbackOf<SocketConnectionStatus> onComplete) override;
    std::string GetConnectType() const override;
    HTTPRequestConfig GetBasicConfig() const override;

private:
    void Initialize() override;
    std::shared_ptr<IHttpService> Http() const override { return GetHTTPService(); }
    void OnReload(const pellavo::Reload& push);

    std::string _jwt;
    stage::Subscription _reloadPush;
};

}  // namespace Engine
