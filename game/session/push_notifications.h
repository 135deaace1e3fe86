// Push notifications: tells the server where to send them, and which one the player has opened.
#pragma once

#include <map>
#include <memory>
#include <string>

#include "framework/core/base_service.h"
#include "framework/core/result.h"
#include "framework/engine.h"

namespace pellavo {
class LoginResponse;
}

namespace Engine {

class PushNotificationService final : public BaseService<> {
public:
    // Raised with the key of a gift, when the player has opened a notification that contains one.
    stage::Event<const std::string&> OnEngagementKeyReceived;

    // Registers this device for the player who has signed in. Calls back without waiting for the server.
    void RegisterNotification(
        std::shared_ptr<const pellavo::LoginResponse> loginResponse, const ResultCallback& onComplete);

private:
    using MessageData = std::map<std::string, std::string>;

    void OnInitialize(bool isUsable);
    void OnTokenReceived(const std::string& token);
    void Track(const MessageData& data);

    std::shared_ptr<const pellavo::LoginResponse> _loginResponse;
    // After each sign-in, only the first token and the first message are handled.
    stage::Subscription _tokenReceived, _messageReceived;
};

}  // namespace Engine
