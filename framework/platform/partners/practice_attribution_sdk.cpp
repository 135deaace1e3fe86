/*
 * Turns each call into a message to the practice server, and its answer into one of the events
 * inherited from IAttributionSdk. The constructor settles the id first, because Start and
 * SendEvent send it along.
 */
#include "framework/platform/partners/practice_attribution_sdk.h"

#include "stage/core/json.h"
#include "stage/core/stage.h"
#include "stage/system/preferences.h"
#include "stage/system/random.h"

namespace Foundation {

using stage::Json;

namespace {

constexpr const char* IdKey = "practice_attribution_id";
constexpr const char* NoAnswer = "the server did not answer";

}  // namespace

PracticeAttributionSdk::PracticeAttributionSdk(std::string address) : _connection(std::move(address)) {
    auto& preferences = stage::Get<stage::Preferences>();
    _id = preferences.GetString(IdKey);
    // An id from an earlier run is reused, so the server sees the same installation at each start.
    // A new one is saved at once.
    if (!_id.empty()) return;
    _id = stage::Get<stage::Random>().NewGuid();
    preferences.SetString(IdKey, _id);
    preferences.Save();
}

void PracticeAttributionSdk::Start(const AppsFlyerConfig&) {
    // The callbacks can use `this`, because the connection is a member and doesn't call back after
    // its destruction.
    _connection.SendMessage("/attribution/install", {{"id", _id}}, [this](const Json& answer) {
        // Only a JSON object counts as success. Null or a plain string raises the failure event.
        if (answer.is_object()) OnConversionDataSuccess.Raise(stage::JsonText(answer));
        else OnConversionDataFail.Raise(NoAnswer);
    });
    ResolveLink();
}

void PracticeAttributionSdk::ResolveLink() {
    // This takes the link before the request is sent, so calling Start again doesn't resolve it
    // twice, even after a network error.
    const auto link = TakeOpenedLink("click");
    if (!link) return;
    _connection.SendMessage("/attribution/click", *link, [this](const Json& answer) {
        if (!answer.is_object())
            return OnDeepLinkReceived.Raise({.Status = DeepLinkStatus::ERROR, .Error = DeepLinkError::NETWORK});
        OnDeepLinkReceived.Raise({.Status = DeepLinkStatus::FOUND, .DeepLink = std::make_shared<const Json>(answer)});
    });
}

void PracticeAttributionSdk::GenerateUserInviteLink(const Parameters& parameters) {
    _connection.SendMessage("/attribution/invitation", parameters, [this](const Json& answer) {
        if (answer.is_string()) OnInviteLinkGenerated.Raise(answer.get<std::string>());
        else OnInviteLinkGeneratedFailure.Raise(NoAnswer);
    });
}

void PracticeAttributionSdk::SendEvent(const std::string& name, const Parameters& parameters) {
    _connection.SendMessage("/attribution/event", {{"id", _id}, {"name", name}, {"parameters", parameters}});
}

}  // namespace Foundation
