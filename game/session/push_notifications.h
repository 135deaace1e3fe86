// Notifications on the player's device: tells the server where to send them, and which one brought him here.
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
    // Of an opened notification that brings a gift.
    stage::Event<const std::string&> OnEngagementKeyReceived;

    // For the player who has signed in. The callback does not wait for the server.
    void RegisterNotification(
        std::shared_ptr<const pellavo::LoginResponse> loginResponse, const ResultCallback& onComplete);

private:
    using MessageData = std::map<std::string, std::string>;

    void OnInitialize(bool isUsable);
    void OnTokenReceived(const std::string& token);
    void Track(const MessageData& data);

    std::shared_ptr<const pellavo::LoginResponse> _loginResponse;
    // One token and one message count for each sign-in.
    stage::Subscription _tokenReceived, _messageReceived;
};

}  // namespace Engine
