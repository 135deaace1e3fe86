// The ways to sign in. Each gathers what proves who the player is, and remembers what it needs for the next start.
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "framework/core/base_service.h"
#include "framework/core/result.h"
#include "framework/core/timer_service.h"
#include "framework/platform/apple_sign_in.h"

namespace Foundation {
class FacebookService;
}

namespace Engine {

enum class LoginMethod { None = -1, Guest, Facebook, Apple };
BOOST_DESCRIBE_ENUM(LoginMethod, None, Guest, Facebook, Apple)

// What happened during one sign-in, for the log. Whoever writes a credential's line tells whether there is one, never
// which.
class LogReport {
public:
    void Write(std::string_view info) { _text.append(info) += '\n'; }
    const std::string& Get() const { return _text; }

private:
    std::string _text;
};

// Empty texts and a user id of 0 are not sent.
struct LoginProviderResponse {
    int UserId = 0;
    std::string Fbuid, ServerKey, AccessToken, ConnectType;
    int Cv = 0;
    int ApiVersion = 0;
    std::string Provider, Puid, Email, Nickname, AdId, AuthToken;
};

class LoginProvider : public BaseService<> {
public:
    using Answer = Result<LoginProviderResponse>;

    // One sign-in at a time. Nothing is to be sent after a failure.
    void GetResponseAsync(std::function<void(const Answer&)> onResponse, std::shared_ptr<LogReport> report);
    // Once the server has accepted it.
    virtual void SaveLoginData(int, const std::string&) {}

protected:
    // Calls back once, with a failure that tells whether the player has changed his mind.
    virtual void GetCredentials(ResultCallback callback) = 0;

    // Each server environment has guests of its own.
    std::string GuestKeyName() const;
    std::string GuestServerKey() const;
    static void Remember(const char* key, const std::string& value);
    static void Remember(const char* key, int value);
    // A failure that the player is told about.
    static Result<> Refusal(std::string message);
    void Report(std::string_view info) { _report->Write(info); }

    LoginProviderResponse Response;

private:
    void EmitAnalytics() const;

    std::shared_ptr<LogReport> _report = std::make_shared<LogReport>();
};

// The server's key is all that a guest has. Without one he gets a new account, but never unawares: whoever had one
// reads why it cannot be opened.
class GuestLoginProvider final : public LoginProvider {
public:
    void SaveLoginData(int userId, const std::string& serverKey) override;
    void ForgetServerKey();
    // The guest's account is in that one now, and his key opens nothing any more.
    void BecomePartOf(int userId);
    // Where he has signed out, the next guest is somebody else, even if he was the guest before he signed in.
    void SignOut(int userId);
    // Where a player has all that he owns: in his own account, unless he was a guest here and has become a part of
    // another one.
    int AccountOf(int userId) const;

private:
    void GetCredentials(ResultCallback callback) override;
    bool TrySaveServerKey(const std::string& serverKey) const;
    // Once the player has read why, he chooses again how to sign in.
    void Refuse(std::string title, std::string reason, ResultCallback callback) const;
    // Names the preference that says whose key is stored.
    std::string OwnerName() const { return GuestKeyName() + "Owner"; }

    // Runs for as long as the key could not be saved.
    TimerPtr _nextAttempt;
};

class FacebookLoginProvider final : public LoginProvider {
public:
    void SaveLoginData(int userId, const std::string& serverKey) override;
    void Logout();

private:
    void GetCredentials(ResultCallback callback) override;
    void AssignCredentials(const FacebookService& facebook);
};

// What both of Apple's ways have in common.
class AppleLoginProvider : public LoginProvider {
public:
    explicit AppleLoginProvider(std::shared_ptr<IAppleSignIn> apple) : _apple(std::move(apple)) {}

    virtual bool EnableAppleSignIn() const = 0;
    void SaveLoginData(int userId, const std::string& serverKey) override;
    void SignOut();

protected:
    void AssignCredential(const AppleCredential& credential);
    static AppleCredential StoredCredential();

    const std::shared_ptr<IAppleSignIn> _apple;
};

class MobileAppleLoginProvider final : public AppleLoginProvider {
public:
    explicit MobileAppleLoginProvider(std::shared_ptr<IAppleSignIn> apple = std::make_shared<MissingAppleSignIn>())
        : AppleLoginProvider(std::move(apple)) {}

    bool EnableAppleSignIn() const override { return _apple->IsCurrentPlatformSupported(); }

private:
    void Initialize() override;
    void GetCredentials(ResultCallback callback) override;
    void OnCredentialState(AppleCredentialState state, const ResultCallback& callback);
    void OnError(const AppleError& error, const ResultCallback& callback);
};

class WebAppleLoginProvider final : public AppleLoginProvider {
public:
    explicit WebAppleLoginProvider(std::shared_ptr<IAppleSignIn> apple = std::make_shared<MissingAppleSignIn>())
        : AppleLoginProvider(std::move(apple)) {}

    bool EnableAppleSignIn() const override;

private:
    void GetCredentials(ResultCallback callback) override;
    Result<> HandlePayload(const std::string& error, const std::string& payload);
};

// For developers: opens the account of this number, where the server allows it.
class DebugLoginProvider final : public LoginProvider {
    void GetCredentials(ResultCallback callback) override;
};

}  // namespace Engine
