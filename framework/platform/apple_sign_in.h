// Sign-in with an Apple account, on Apple's phones or on its web page. This client supports neither.
#pragma once

#include <functional>
#include <string>

#include "framework/engine.h"
#include "stage/core/event.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"

namespace Foundation {

struct AppleCredential {
    std::string User, Email, FullName;
};

struct AppleError {
    static constexpr int Canceled = -128, UserCanceled = -1711;
    int Code = 0;
    std::string LocalizedDescription;
};

enum class AppleCredentialState { Authorized, Revoked, NotFound, Transferred };

class IAppleSignIn {
public:
    using ErrorCallback = std::function<void(const AppleError&)>;

    virtual ~IAppleSignIn() = default;

    // Raised when the player has withdrawn the permission to sign in.
    stage::Event<> OnCredentialsRevoked;

    virtual bool IsCurrentPlatformSupported() const = 0;
    virtual void GetCredentialState(
        const std::string& userId, std::function<void(AppleCredentialState)> onState, ErrorCallback onError) = 0;
    virtual void LoginWithAppleId(std::function<void(const AppleCredential&)> onSuccess, ErrorCallback onError) = 0;
    // Lets the player sign in on Apple's web page. After a success, `payload` is the answer as JSON, and `error` is
    // empty. After a failure, `payload` is empty.
    virtual void SignInOnWebPage(
        std::function<void(const std::string& error, const std::string& payload)> onAnswer) = 0;
};

class MissingAppleSignIn final : public IAppleSignIn {
public:
    bool IsCurrentPlatformSupported() const override { return false; }
    void GetCredentialState(
        const std::string&, std::function<void(AppleCredentialState)> onState, ErrorCallback) override {
        stage::Get<stage::Loop>().Post(
            stage::InAnyCase([onState = std::move(onState)] { onState(AppleCredentialState::NotFound); }));
    }
    void LoginWithAppleId(std::function<void(const AppleCredential&)>, ErrorCallback onError) override {
        stage::Get<stage::Loop>().Post(stage::InAnyCase([onError = std::move(onError)] {
            onError({AppleError::Canceled, {}});
        }));
    }
    void SignInOnWebPage(std::function<void(const std::string&, const std::string&)> onAnswer) override {
        onAnswer({}, {});
    }
};

}  // namespace Foundation
