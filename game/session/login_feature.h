// Signs the player in: chooses the provider, sends the request, and keeps the server's answer for other features.
#pragma once

#include <memory>
#include <string>

#include "framework/core/base_feature.h"
#include "framework/core/result.h"
#include "game/session/login_providers.h"

namespace pellavo {
class LoginRequest;
class LoginResponse;
class SharedAsset;
}  // namespace pellavo

namespace Foundation {
enum class EventCategory;
}

namespace Engine {

class LoginServiceConfig final : public BaseServiceConfig {
public:
    // The name of the preference that holds a developer's user id.
    std::string DebugUserIDKey = "DebugUserIDKey";
    // The address of the developers' test server. It is the same in all environments.
    std::string DebugEntryPointUrl;

    // The address of the login server of the current environment.
    std::string EntryPointUrl() const;
    // The user id that a developer has set on this device, or 0.
    int DebugUserId() const;

private:
    std::string _entryPointUrl;

    STAGE_DESCRIBE(LoginServiceConfig, (BaseServiceConfig), DebugUserIDKey, DebugEntryPointUrl, _entryPointUrl)
};

class LoginFeature final : public BaseFeature {
public:
    // The result contains the server's answer, if there is one.
    using Callback = ResultCallbackOf<pellavo::LoginResponse>;

    // Raised if the guest account on this device and the account that the player has signed in to are different. The
    // subscriber asks the player whether to merge them, and ends the sign-in with SendLoginRequest or OnLoginResponse.
    // The argument is true if the player has signed in with Apple on a phone.
    stage::Event<bool> OnCheckMerge;
    // Raised with the loading screen that the server has chosen for this player.
    stage::Event<const pellavo::SharedAsset&> OnPreloaderChosen;

    // Whether the last login method works without asking the player.
    bool CanAutoConnect() const;
    void AutoLogin(Callback onComplete) { SignIn(GetLastLoginMethod(), false, std::move(onComplete)); }
    // Signs the player in with this method, and remembers the method once the server has accepted the sign-in.
    void Login(LoginMethod loginMethod, Callback onComplete) { SignIn(loginMethod, true, std::move(onComplete)); }
    void SendLoginRequest(const pellavo::LoginRequest& request);
    void OnLoginResponse(const Result<pellavo::LoginResponse>& response);

    // These functions restart the client. ShowLogoutConfirm asks the player first.
    void Logout(const ResultCallback& onComplete = {});
    void ShowLogoutConfirm();
    void ReLoginToFacebook(const ResultCallback& onComplete = {});
    void ReLoginToApple(const ResultCallback& onComplete = {}) { ReLogin(LoginMethod::Apple, onComplete); }

    // Call this when the guest account of this device has been merged into the account `mergedInto`.
    void ForgetGuest(int mergedInto);

    LoginMethod GetLastLoginMethod() const;
    void SaveLoginMethod(LoginMethod method) const;
    bool IsFacebookLogin() const { return GetLastLoginMethod() == LoginMethod::Facebook; }
    bool IsAppleLogin() const { return GetLastLoginMethod() == LoginMethod::Apple; }

    // The address of the login server, which ends with a slash. Other requests append their path.
    std::string EntryPoint() const;
    // Whether to sign in at the test server. Remembered when the game restarts.
    void SetDebugMode(bool debugMode);
    bool IsDebugMode() const;

    // The server's answer to the latest sign-in. Null if there is none.
    const std::shared_ptr<const pellavo::LoginResponse>& LoginData() const { return _loginData; }
    // A copy of the latest sign-in request. If the server's answer contains a new server key, this copy gets the key,
    // too. Null before the first sign-in.
    const std::shared_ptr<const pellavo::LoginRequest>& LastRequest() const { return _loginRequest; }
    int UserId() const;
    bool IsSystemUser() const;
    const std::string& MailboxEndPoint() const;

private:
    void Initialize() override;
    void SignIn(LoginMethod method, bool isChosen, Callback onComplete);
    std::shared_ptr<LoginProvider> GetProvider(LoginMethod method) const;
    bool IsDebugUser() const;
    pellavo::LoginRequest CreateRequest(const LoginProviderResponse& provided) const;
    void Accept(const Result<pellavo::LoginResponse>& response);
    void Fail(Result<pellavo::LoginResponse> response);
    void Report(EventCategory category) const;
    void Complete(const Result<pellavo::LoginResponse>& response);
    void ReLogin(LoginMethod method, const ResultCallback& onComplete);

    std::shared_ptr<const LoginServiceConfig> _config;

    // Called when the current sign-in has ended. Empty if none is under way.
    Callback _onLoginComplete;
    std::shared_ptr<LoginProvider> _loginProvider;
    std::shared_ptr<LogReport> _report;
    LoginMethod _newLoginMethod = LoginMethod::None;

    std::shared_ptr<const pellavo::LoginResponse> _loginData;
    std::shared_ptr<const pellavo::LoginRequest> _loginRequest;
};

}  // namespace Engine
