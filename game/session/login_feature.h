// Signs the player in: chooses the way, asks the server, and keeps its answer for all who need it later.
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
    // Names the preference that holds a developer's user id.
    std::string DebugUserIDKey = "DebugUserIDKey";
    // The developers' test server, in every environment.
    std::string DebugEntryPointUrl;

    // On this run's server.
    std::string EntryPointUrl() const;
    // 0 when nobody asked for one.
    int DebugUserId() const;

private:
    std::string _entryPointUrl;

    STAGE_DESCRIBE(LoginServiceConfig, (BaseServiceConfig), DebugUserIDKey, DebugEntryPointUrl, _entryPointUrl)
};

class LoginFeature final : public BaseFeature {
public:
    // The result carries the server's answer, when there is one.
    using Callback = ResultCallbackOf<pellavo::LoginResponse>;

    // The device's guest account and the player's own are two: whoever listens asks which he wants to keep, and ends
    // the sign-in with SendLoginRequest or OnLoginResponse. True for an account that came through Apple's phones.
    stage::Event<bool> OnCheckMerge;
    // What the loading screen looks like for this player.
    stage::Event<const pellavo::SharedAsset&> OnPreloaderChosen;

    // Whether the last way to sign in works without asking the player.
    bool CanAutoConnect() const;
    void AutoLogin(Callback onComplete) { SignIn(GetLastLoginMethod(), false, std::move(onComplete)); }
    // The way is remembered once the server accepts.
    void Login(LoginMethod loginMethod, Callback onComplete) { SignIn(loginMethod, true, std::move(onComplete)); }
    void SendLoginRequest(const pellavo::LoginRequest& request);
    void OnLoginResponse(const Result<pellavo::LoginResponse>& response);

    // All of these restart the client.
    void Logout(const ResultCallback& onComplete = {});
    void ShowLogoutConfirm();
    void ReLoginToFacebook(const ResultCallback& onComplete = {});
    void ReLoginToApple(const ResultCallback& onComplete = {}) { ReLogin(LoginMethod::Apple, onComplete); }

    // The device's guest account has been merged into this one.
    void ForgetGuest(int mergedInto);

    LoginMethod GetLastLoginMethod() const;
    void SaveLoginMethod(LoginMethod method) const;
    bool IsFacebookLogin() const { return GetLastLoginMethod() == LoginMethod::Facebook; }
    bool IsAppleLogin() const { return GetLastLoginMethod() == LoginMethod::Apple; }

    // With a final slash. Other requests add their path.
    std::string EntryPoint() const;
    // At the test server, until he says otherwise.
    void SetDebugMode(bool debugMode);
    bool IsDebugMode() const;

    // The last answer; nothing before the first one.
    const std::shared_ptr<const pellavo::LoginResponse>& LoginData() const { return _loginData; }
    // What was sent last, with the key that the server gave since.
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

    // Of the sign-in under way.
    Callback _onLoginComplete;
    std::shared_ptr<LoginProvider> _loginProvider;
    std::shared_ptr<LogReport> _report;
    LoginMethod _newLoginMethod = LoginMethod::None;

    std::shared_ptr<const pellavo::LoginResponse> _loginData;
    std::shared_ptr<const pellavo::LoginRequest> _loginRequest;
};

}  // namespace Engine
