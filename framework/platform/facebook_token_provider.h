// Signs the player in to the social network, and stores the token for the next start.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "framework/core/analytics_service.h"
#include "framework/core/base_service.h"
#include "framework/core/result.h"
#include "framework/platform/partners/facebook_sdk.h"
#include "framework/texts/text_formatter.h"

namespace Foundation {

class FacebookConfig final : public BaseServiceConfig {
public:
    std::string AppID;
    // Whether the social network's library checks at startup if the player is signed in.
    bool Status = false;
    std::string GraphUrl = "https://graph.facebook.com/v10.0";
    bool IsShareEnabled = false;
    std::string ShareLink;

    // Returns the address of a product, with a placeholder for its id.
    TextFormatter ProductUrl() const;

private:
    TextFormatter _productUrlTemplate;

    STAGE_DESCRIBE(
        FacebookConfig, (BaseServiceConfig), AppID, Status, GraphUrl, IsShareEnabled, ShareLink, _productUrlTemplate)
};

// Signs the player in to the social network. `Permissions` says which data the player is asked to share.
class FacebookTokenProvider : public std::enable_shared_from_this<FacebookTokenProvider>,
                              public ServiceAccess<FacebookTokenProvider> {
public:
    using TokenCallback = std::function<void(bool hasToken)>;
    using Permissions = std::vector<std::string>;
    // `requestId` is empty if no request was sent.
    using AppRequestCallback =
        std::function<void(const std::string& requestId, const std::vector<std::string>& recipients)>;

    FacebookTokenProvider(
        std::shared_ptr<IFacebookSdk> sdk, const FacebookConfig& config, std::shared_ptr<ServiceResolver> services)
        : _sdk(std::move(sdk)), _config(config), _services(std::move(services)) {}
    virtual ~FacebookTokenProvider() = default;

    virtual bool IsLoggedIn() const = 0;
    virtual std::string Fbuid() const = 0;
    virtual std::string AccessTokenVal() const = 0;
    virtual std::string AuthToken() const = 0;

    // Starts the social network's library. A missing token doesn't count as a failure, because the player can sign in
    // later.
    void Initialize(ResultCallback callback);
    // Signs the player in with the token of an earlier session. If there is no valid token, asks the player to sign in.
    void UpdateLoginCredentials(TokenCallback onTokenReceived, Permissions permissionsList = {});
    // Signs the player in with the token of an earlier session, without ever asking the player.
    void UpdateLoginCredentialsWithoutLogin(TokenCallback onTokenReceived);
    void Logout();

    virtual void AppRequest(const std::string& message, const std::string& title, AppRequestCallback onComplete) = 0;
    virtual void Pay(const std::string& productId, const std::string& requestId, IFacebookSdk::Callback onComplete) = 0;
    void Share(const FacebookShare& share, std::function<void(bool)> callback);

    const std::shared_ptr<ServiceResolver>& GetServiceResolver() const { return _services; }

protected:
    virtual void OnInitialized(ResultCallback callback) = 0;
    virtual void Login(TokenCallback onTokenReceived, Permissions permissionsList) = 0;
    virtual void SetToken(std::string token, std::string userId) = 0;
    virtual std::optional<FacebookAccessToken> TryRestoreAccessToken();

    void UpdateAccessTokenCache(const FacebookAccessToken& token);
    void CleanAccessTokenCache();
    void ValidateAccessToken(const std::string& token, std::function<void(bool isValid)> onComplete);
    static Permissions WithDefaults(Permissions permissionsList);

    void EmitLoginAnalytics(EventCategory category) const { EmitAnalytics(category, "login", IsLoggedIn()); }

    const std::shared_ptr<IFacebookSdk> _sdk;
    const FacebookConfig& _config;

private:
    void EmitAnalytics(EventCategory category, const std::string& action, bool alreadyLogged) const;

    const std::shared_ptr<ServiceResolver> _services;
};

class FacebookEngineSdkTokenProvider final : public FacebookTokenProvider {
public:
    using FacebookTokenProvider::FacebookTokenProvider;

    bool IsLoggedIn() const override { return (_sdk->IsLoggedIn() || !_accessToken.empty()) && !_fbuid.empty(); }
    std::string Fbuid() const override { return _fbuid; }
    std::string AccessTokenVal() const override { return _accessToken; }
    std::string AuthToken() const override { return {}; }

    void AppRequest(const std::string& message, const std::string& title, AppRequestCallback onComplete) override;
    // Starts a payment. While one is in progress, further calls are ignored and never answered.
    void Pay(const std::string& productId, const std::string& requestId, IFacebookSdk::Callback onComplete) override;

private:
    void OnInitialized(ResultCallback callback) override;
    void Login(TokenCallback onTokenReceived, Permissions permissionsList) override;
    void SetToken(std::string token, std::string userId) override;
    void OnLoginResponse(const FacebookAnswer& answer, TokenCallback onTokenReceived);
    void RefreshAccessToken(ResultCallback callback);

    std::string _fbuid, _accessToken;
    bool _isPayInProgress = false;
    // Whether a failed login has been retried. Later failures aren't retried until a login has succeeded.
    bool _retryingLogin = false;
};

// Signs in players who don't want to share their data. The social network tells the game only who they are. This client
// doesn't offer this way of signing in.
class FacebookLimitedLoginTokenProvider final : public FacebookTokenProvider {
public:
    using FacebookTokenProvider::FacebookTokenProvider;

    bool IsLoggedIn() const override { return !Fbuid().empty(); }
    std::string Fbuid() const override { return _isLoggedIn ? _sdk->ProfileUserId() : std::string(); }
    std::string AccessTokenVal() const override { return {}; }
    std::string AuthToken() const override { return _sdk->AuthenticationToken(); }

    void AppRequest(const std::string& message, const std::string& title, AppRequestCallback onComplete) override;
    void Pay(const std::string& productId, const std::string& requestId, IFacebookSdk::Callback onComplete) override;

private:
    void OnInitialized(ResultCallback callback) override { callback({}); }
    void Login(TokenCallback onTokenReceived, Permissions permissionsList) override;
    void SetToken(std::string, std::string) override { _isLoggedIn = false; }
    std::optional<FacebookAccessToken> TryRestoreAccessToken() override { return std::nullopt; }

    bool _isLoggedIn = false;
};

}  // namespace Foundation
