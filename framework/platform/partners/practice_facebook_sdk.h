// In place of the social network while the game is made: asks the player who he wants to be, and vouches for him. What
// he shares goes wherever he takes it.
#pragma once

#include "framework/platform/partners/facebook_sdk.h"

namespace Foundation {

class PracticeFacebookSdk final : public MissingFacebookSdk {
public:
    bool IsLoggedIn() const override { return _token.has_value(); }
    std::optional<FacebookAccessToken> CurrentAccessToken() const override { return _token; }
    // Nobody but this device knows who he was.
    bool HasExpired(const FacebookAccessToken&) const override { return false; }
    std::string ProfileUserId() const override { return _token ? _token->UserId : std::string(); }

    void LogIn(const std::vector<std::string>& permissions, Callback onComplete) override;
    void LogOut() override { _token.reset(); }
    void RefreshAccessToken(Callback onComplete) override { Succeed(std::move(onComplete)); }
    void Get(const std::string&, Callback onComplete) override { Succeed(std::move(onComplete)); }
    // Both with the game's own sheet.
    void ShareLink(const FacebookShare& share, Callback onComplete) override;
    void AppRequest(const std::string& message, const std::string& title, Callback onComplete) override;
    // Takes no money, and says that it did.
    void Pay(const std::string& productUrl, const std::string& requestId, Callback onComplete) override;

private:
    static void Succeed(Callback onComplete, const FacebookAnswer& answer = {});

    std::optional<FacebookAccessToken> _token;
};

}  // namespace Foundation
