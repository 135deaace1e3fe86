// The ways to sign in. A provider collects the player's credentials, and saves what it needs to sign the player in
// again at the next start.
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

// The log of one sign-in. Never write a credential into it, only whether there is one.
class LogReport {
public:
    void Write(std::string_view info) { _text.append(info) += '\n'; }
    const std::string& Get() const { return _text; }

private:
    std::string _text;
};

// The credentials that a provider has collected. Empty strings and a user id of 0 are not sent.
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

    // Collects the credentials. Wait for the answer before you call this again, and send no request after a failure.
    void GetResponseAsync(std::function<void(const Answer&)> onResponse, std::shared_ptr<LogReport> report);
    // Called when the server has accepted the sign-in.
    virtual void SaveLoginData(int, const std::string&) {}

protected:
    // Fills `Response` and calls back once. If the player has cancelled the sign-in, the result is a failure, and its
    // Canceled() is true.
    virtual void GetCredentials(ResultCallback callback) = 0;

    // The name under which the guest's key is stored. Each server environment has its own guests.
    std::string GuestKeyName() const;
    std::string GuestServerKey() const;
    static void Remember(const char* key, const std::string& value);
    static void Remember(const char* key, int value);
    // Creates a failure that the player is told about.
    static Result<> Refusal(std::string message);
    void Report(std::string_view info) { _report->Write(info); }

    LoginProviderResponse Response;

private:
    void EmitAnalytics() const;

    std::shared_ptr<LogReport> _report = std::make_shared<LogReport>();
};

// The server recognises guests only by a key that it has sent them. Players without a key get a new account. If this
// device had a key but can't read it any more, the sign-in fails, and an alert tells the player what to do.
class GuestLoginProvider final : public LoginProvider {
public:
    void SaveLoginData(int userId, const std::string& serverKey) override;
    void ForgetServerKey();
    // Call this when the guest's account has been merged into that of `userId`. Forgets the guest's key, which is no
    // longer valid.
    void OnMergedInto(int userId);
    // Forgets the guest's key if it opens the account of `userId`, so that the next guest on this device gets a new
    // account.
    void SignOut(int userId);
    // Returns the account that holds everything this player owns: `userId` itself, or the account into which it was
    // merged if it was a guest on this device.
    int AccountOf(int userId) const;

private:
    void GetCredentials(ResultCallback callback) override;
    bool TrySaveServerKey(const std::string& serverKey) const;
    // Shows an alert that says why the guest can't sign in. When the player closes it, the sign-in fails.
    void ShowRefusal(std::string title, std::string reason, ResultCallback callback) const;
    // The name of the preference that says whose key is stored.
    std::string OwnerName() const { return GuestKeyName() + "Owner"; }

    // Tries again to save the guest's key, if the first attempt has failed.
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

// The common base of the two ways to sign in with Apple.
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

// For developers: opens the account with the id LoginServiceConfig::DebugUserId(), if the server allows it.
class DebugLoginProvider final : public LoginProvider {
    void GetCredentials(ResultCallback callback) override;
};

}  // namespace Engine
