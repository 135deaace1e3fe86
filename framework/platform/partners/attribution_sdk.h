// The interface to the attribution partner, a company that knows which ad or link brought the player to the game.
// Callbacks run on the main thread.
#pragma once

#include <map>
#include <memory>
#include <string>

#include "framework/core/base_config.h"
#include "stage/core/event.h"

namespace Foundation {

// The game's account with the attribution partner.
class AppsFlyerConfig final : public BaseServiceConfig {
public:
    bool IsDebug = false;
    std::string AppId, DevKey;
    // The id that the partner needs to create invitation links.
    std::string InviteLinkId;
    STAGE_DESCRIBE(AppsFlyerConfig, (BaseServiceConfig), IsDebug, AppId, DevKey, InviteLinkId)
};

enum class DeepLinkStatus { FOUND, NOT_FOUND, ERROR };
BOOST_DESCRIBE_ENUM(DeepLinkStatus, FOUND, NOT_FOUND, ERROR)
enum class DeepLinkError { TIMEOUT, NETWORK, HTTP_STATUS_CODE, UNEXPECTED };
BOOST_DESCRIBE_ENUM(DeepLinkError, TIMEOUT, NETWORK, HTTP_STATUS_CODE, UNEXPECTED)

struct DeepLinkEventsArgs {
    DeepLinkStatus Status = DeepLinkStatus::NOT_FOUND;
    DeepLinkError Error = DeepLinkError::UNEXPECTED;
    // The content of the link. Its values can be objects themselves.
    std::shared_ptr<const stage::Json> DeepLink;
};

class IAttributionSdk {
public:
    using Parameters = std::map<std::string, std::string>;

    virtual ~IAttributionSdk() = default;

    // Conversion data and attributions are JSON objects. Failures pass an error message.
    stage::Event<const std::string&> OnConversionDataSuccess, OnConversionDataFail;
    stage::Event<const std::string&> OnAppOpenAttribution, OnAppOpenAttributionFailure;
    stage::Event<const std::string&> OnInviteLinkGenerated, OnInviteLinkGeneratedFailure, OnOpenStoreLinkGenerated;
    stage::Event<const DeepLinkEventsArgs&> OnDeepLinkReceived;

    virtual void Start(const AppsFlyerConfig& account) = 0;
    // Returns the partner's id for this installation.
    virtual std::string GetAppsFlyerId() const = 0;
    virtual void GenerateUserInviteLink(const Parameters& parameters) = 0;
    virtual void SendEvent(const std::string& name, const Parameters& parameters) = 0;
};

class MissingAttributionSdk final : public IAttributionSdk {
public:
    void Start(const AppsFlyerConfig&) override {}
    std::string GetAppsFlyerId() const override { return {}; }
    void GenerateUserInviteLink(const Parameters&) override {
        OnInviteLinkGeneratedFailure.Raise("there is no attribution partner on this machine");
    }
    void SendEvent(const std::string&, const Parameters&) override {}
};

}  // namespace Foundation
