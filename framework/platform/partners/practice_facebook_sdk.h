// Simulates the social network. Asks the player which user to sign in as. Sharing opens the game's own share sheet.
#pragma once

#include "framework/platform/partners/facebook_sdk.h"

namespace Foundation {

class PracticeFacebookSdk final : public MissingFacebookSdk {
public:
    bool IsLoggedIn() const override { return _token.has_value(); }
    std::optional<FacebookAccessToken> CurrentAccessToken() const override { return _token; }
    // These tokens never expire, because no server has issued them.
    bool HasExpired(const FacebookAccessToken&) const override { return false; }
    std::string ProfileUserId() const override { return _token ? _token->UserId : std::string(); }

    void LogIn(const std::vector<std::string>& permissions, Callback onComplete) override;
    void LogOut() override { _token.reset(); }
    void RefreshAccessToken(Callback onComplete) override { Succeed(std::move(onComplete)); }
    void Get(const std::string&, Callback onComplete) override { Succeed(std::move(onComplete)); }
    // ShareLink and AppRequest open the game's own share sheet.
    void ShareLink(const FacebookShare& share, Callback onComplete) override;
    void AppRequest(const std::string& message, const std::string& title, Callback onComplete) override;
    // Reports a payment without taking any money.
    void Pay(const std::string& productUrl, const std::string& requestId, Callback onComplete) override;

private:
    static void Succeed(Callback onComplete, const FacebookAnswer& answer = {});

    std::optional<FacebookAccessToken> _token;
};

}  // namespace Foundation
