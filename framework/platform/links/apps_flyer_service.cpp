/*
 * Turns the attribution partner's events into stored answers and events of this service.
 * Initialize connects the handlers and then starts the SDK. Conversion data, good or failed, goes
 * through OnConversionData, which keeps the latest answer and passes it to the waiting callbacks.
 * Deep links go through OnDeepLink, which collects the usable ones and announces each addition,
 * while results for generated links are passed straight on.
 */
#include "framework/platform/links/apps_flyer_service.h"

#include "framework/logs/debugger.h"
#include "stage/core/json.h"
#include "stage/system/format.h"

namespace Foundation {

using stage::Json;

STAGE_REGISTER(AppsFlyerConfig);

namespace {

// Returns only the names, for logs. The values may give access to an account.
std::string Names(const Json& data) {
    std::string names;
    for (const auto& [name, value] : data.items()) names += (names.empty() ? "" : ", ") + name;
    return names;
}

}  // namespace

void AppsFlyerService::Initialize() {
    Keep(_sdk->OnConversionDataSuccess.Subscribe([this](const std::string& text) {
        // With false as the last argument, malformed text doesn't throw but gives a discarded
        // value. That isn't an object, so it ends as a failure below, just like a valid array or
        // number.
        Json data = Json::parse(text, nullptr, false);
        Debugger::Log("[Service][AppsFlyer] OnConversionDataSuccess", Names(data));
        if (!data.is_object()) return OnConversionData(Result<Json>::Failure(""));
        OnConversionData(Result<Json>(std::make_shared<const Json>(std::move(data))));
    }));
    Keep(_sdk->OnConversionDataFail.Subscribe([this](const std::string& error) {
        Debugger::LogError("[Service][AppsFlyer] OnConversionDataFail", error);
        OnConversionData(Result<Json>::Failure(""));
    }));
    Keep(_sdk->OnAppOpenAttribution.Subscribe([this](const std::string& text) { OnAppOpenAttribution(text); }));
    Keep(_sdk->OnAppOpenAttributionFailure.Subscribe([](const std::string& error) {
        Debugger::LogError("[Service][AppsFlyer] OnAppOpenAttributionFailure", error);
    }));
    Keep(_sdk->OnInviteLinkGenerated.Subscribe([this](const std::string& link) {
        Debugger::Log("[Service][AppsFlyer] OnInviteLinkGenerated");
        OnLinkGenerated.Raise(link);
    }));
    Keep(_sdk->OnInviteLinkGeneratedFailure.Subscribe([this](const std::string& error) {
        Debugger::LogError("[Service][AppsFlyer] OnInviteLinkGeneratedFailure", error);
        OnLinkGeneratedFailure.Raise(error);
    }));
    Keep(_sdk->OnOpenStoreLinkGenerated.Subscribe(
        [this](const std::string& link) { OnStoreLinkGenerated.Raise(link); }));
    Keep(_sdk->OnDeepLinkReceived.Subscribe([this](const DeepLinkEventsArgs& link) { OnDeepLink(link); }));
    // Start comes last, because an event raised from within it would otherwise find no handler.
    _sdk->Start(GetConfig());
}

void AppsFlyerService::GetAppsFlyerConversionData(ResultCallbackOf<Json> callback) {
    // If an answer is stored, the callback runs before this function returns.
    if (_conversionData) callback(*_conversionData);
    else _waitingForConversionData.push_back(std::move(callback));
}

void AppsFlyerService::OnConversionData(const Result<Json>& data) {
    // Stored before the callbacks run, so that one of them asking again is answered at once from
    // here. The loop below uses a copy of the list, because a callback may change the list, for
    // example by disposing of this service.
    _conversionData = std::make_shared<const Result<Json>>(data);
    // Keep the callbacks in the list: if this answer is a failure, a successful answer may follow.
    for (const auto& callback : std::vector(_waitingForConversionData)) callback(data);
}

void AppsFlyerService::OnAppOpenAttribution(const std::string& text) const {
    const Json data = Json::parse(text, nullptr, false);
    // Text that isn't a JSON object is dropped. Otherwise this handler only logs: it stores
    // nothing and raises no event.
    if (!data.is_object()) return;
    Debugger::Log("[Service][AppsFlyer] OnAppOpenAttribution", Names(data));
    for (const auto& [key, value] : data.items())
        if (!value.is_null()) Debugger::LogError("[Service][AppsFlyer] OnAppOpenAttribution, value not null", key);
}

void AppsFlyerService::GenerateInviteLink(const IAttributionSdk::Parameters& parameters) {
    // The result comes back through the handlers connected in Initialize. MissingAttributionSdk
    // raises its failure during this call, so listeners must subscribe before asking.
    _sdk->GenerateUserInviteLink(parameters);
}

void AppsFlyerService::OnDeepLink(const DeepLinkEventsArgs& link) {
    const std::string outcome = stage::Format("status {0}, {1}", link.Status, link.Error);
    if (link.Status == DeepLinkStatus::ERROR)
        return Debugger::LogError("[Service][AppsFlyer] OnDeepLink, ERROR", outcome);
    if (link.Status == DeepLinkStatus::NOT_FOUND)
        return Debugger::Log("[Service][AppsFlyer] OnDeepLink, NOT_FOUND", outcome);
    // Links without content must stay out of the list, because DeepLinkService::Find dereferences
    // DeepLink without checking it.
    if (!link.DeepLink) return Debugger::LogError("[Service][AppsFlyer] OnDeepLink, deepLink == null", outcome);
    // Add the link before raising the event: DeepLinkService reacts by searching the whole list
    // again, and would miss a link that was added afterwards.
    _deepLinkEventsArgsList.push_back(link);
    OnDeepLinkListUpdated.Raise();
}

void AppsFlyerService::OnDispose() { _waitingForConversionData.clear(); }

}  // namespace Foundation
