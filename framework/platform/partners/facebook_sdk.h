// The interface to the social network's own library. It calls back on the main thread.
#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "stage/core/clock.h"

namespace Foundation {

struct FacebookAnswer {
    bool Cancelled = false;
    // Empty unless something went wrong.
    std::string Error;
    // The id and the recipients of a request that was sent with AppRequest.
    std::string RequestId;
    std::vector<std::string> Recipients;
    // The details of a payment, under the names that the social network uses.
    std::map<std::string, std::string> Payment;
};

struct FacebookAccessToken {
    std::string TokenString;
    std::string UserId;
    stage::UtcTime ExpirationTime{};
};

struct FacebookShare {
    std::string ContentURL, Title, Description, PreviewPhotoURL;
};

class IFacebookSdk {
public:
    using Callback = std::function<void(const FacebookAnswer& answer)>;

    virtual ~IFacebookSdk() = default;

    virtual void Initialize(const std::string& appId, bool checkStatus, std::function<void()> onComplete) = 0;
    virtual bool IsInitialized() const = 0;
    virtual void ActivateApp() = 0;

    virtual bool IsLoggedIn() const = 0;
    virtual std::optional<FacebookAccessToken> CurrentAccessToken() const = 0;
    // Whether a saved token has expired.
    virtual bool HasExpired(const FacebookAccessToken& token) const;
    // Return the token and the player's id after LogInLimited, with which players sign in without sharing their data.
    virtual std::string AuthenticationToken() const = 0;
    virtual std::string ProfileUserId() const = 0;

    virtual void LogIn(const std::vector<std::string>& permissions, Callback onComplete) = 0;
    virtual void LogInLimited(const std::vector<std::string>& permissions, Callback onComplete) = 0;
    virtual void LogOut() = 0;
    virtual void RefreshAccessToken(Callback onComplete) = 0;
    virtual void Get(const std::string& path, Callback onComplete) = 0;

    virtual void ShareLink(const FacebookShare& share, Callback onComplete) = 0;
    virtual void AppRequest(const std::string& message, const std::string& title, Callback onComplete) = 0;
    virtual void Pay(const std::string& productUrl, const std::string& requestId, Callback onComplete) = 0;
};

// Used where there is no social network. Requests fail, or end as if the player had cancelled them.
class MissingFacebookSdk : public IFacebookSdk {
public:
    void Initialize(const std::string&, bool, std::function<void()> onComplete) override;
    bool IsInitialized() const override { return _isInitialized; }
    void ActivateApp() override {}

    bool IsLoggedIn() const override { return false; }
    std::optional<FacebookAccessToken> CurrentAccessToken() const override { return std::nullopt; }
    std::string AuthenticationToken() const override { return {}; }
    std::string ProfileUserId() const override { return {}; }

    void LogIn(const std::vector<std::string>&, Callback onComplete) override { Cancel(std::move(onComplete)); }
    void LogInLimited(const std::vector<std::string>&, Callback onComplete) override { Cancel(std::move(onComplete)); }
    void LogOut() override {}
    void RefreshAccessToken(Callback onComplete) override { Refuse(std::move(onComplete)); }
    void Get(const std::string&, Callback onComplete) override { Refuse(std::move(onComplete)); }

    void ShareLink(const FacebookShare&, Callback onComplete) override { Refuse(std::move(onComplete)); }
    void AppRequest(const std::string&, const std::string&, Callback onComplete) override {
        Cancel(std::move(onComplete));
    }
    void Pay(const std::string&, const std::string&, Callback onComplete) override { Cancel(std::move(onComplete)); }

private:
    static void Cancel(Callback onComplete);
    static void Refuse(Callback onComplete);

    bool _isInitialized = false;
};

}  // namespace Foundation
