/*
 * Finds out what brought the player to the game and posts it to the server. In the web build the
 * campaign is read from the link's values and sent at once. On other platforms the AppsFlyer
 * conversion data arrives in a callback, and goes first to analytics and then to the server. Both
 * requests use addresses below the login feature's entry point and carry the AppsFlyer id.
 */
#include "game/session/deep_link_feature.h"

#include "framework/logs/debugger.h"
#include "framework/platform/device_service.h"
#include "framework/platform/links/apps_flyer_service.h"
#include "framework/platform/links/deep_link_service.h"
#include "game/session/bingo_analytics.h"
#include "game/session/login_feature.h"
#include "game/session/server_service.h"
#include "protocol/cmdDataAppsFlyerConversionData.pb.h"
#include "protocol/cmdDataUtmCampaign.pb.h"
#include "stage/core/json.h"

namespace Engine {

namespace {

// Turns the top-level members into analytics fields. Booleans and integers keep their type,
// strings are copied, and the rest, such as fractions and nested objects, become JSON text. Nulls
// are left out: {"a": true, "n": 3, "z": null} gives a and n, but no z.
AnalyticsFields ToFields(const stage::Json& data) {
    AnalyticsFields fields;
    for (const auto& [key, value] : data.items()) {
        if (value.is_boolean()) fields[key] = value.get<bool>();
        else if (value.is_number_integer()) fields[key] = value.get<std::int64_t>();
        else if (!value.is_null()) fields[key] = value.is_string() ? value.get<std::string>() : stage::JsonText(value);
    }
    return fields;
}

}  // namespace

void DeepLinkFeature::RegisterOrigin() {
    if (GetService<DeviceService>()->CurrentPlatform() == PlatformType::WebGL) {
        if (const auto campaign = GetWebUtmCampaign()) RegisterUtmCampaign(*campaign);
        // The web build stops here even without a campaign, so it never asks for conversion data.
        return;
    }
    // The answer may come after this feature has ended. WhileAlive guards the captured `this`.
    GetService<AppsFlyerService>()->GetAppsFlyerConversionData(WhileAlive([this](const Result<stage::Json>& data) {
        if (data.Failed()) return;
        GetService<BingoAnalyticsService>()->Emit(
            EventName::appsflyer_conversion_data, EventCategory::completed, ToFields(data.Data()));
        RegisterAppsFlyerConversionData(data.Data());
    }));
}

std::optional<pellavo::UtmCampaignRequest> DeepLinkFeature::GetWebUtmCampaign() const {
    const auto links = GetService<IDeepLinkService>();
    const auto campaign = links->TryGetValue("utm_campaign");
    // Only the campaign's name is required. The other values fall back to empty strings.
    if (!campaign) return std::nullopt;
    pellavo::UtmCampaignRequest request;
    request.set_utm_campaign(*campaign);
    request.set_utm_term(links->TryGetValue("utm_term").value_or(""));
    request.set_utm_source(links->TryGetValue("utm_source").value_or(""));
    request.set_utm_medium(links->TryGetValue("utm_medium").value_or(""));
    request.set_utm_content(links->TryGetValue("utm_content").value_or(""));
    request.set_af_id(GetService<AppsFlyerService>()->AppsFlyerId());
    return request;
}

void DeepLinkFeature::RegisterUtmCampaign(const pellavo::UtmCampaignRequest& utmCampaignRequest) {
    const auto logged = [](const Result<>& answer) {
        if (answer.Failed()) Debugger::LogError("[Feature][DeepLink] Failed to register utm campaign");
    };
    // Track emits the intent event right away, and the completed or failed event just before
    // `logged` runs.
    GetService<ServerService>()->Post<pellavo::UtmCampaignResponse>(
        GetFeature<LoginFeature>()->EntryPoint() + "campaign/register", utmCampaignRequest,
        GetService<BingoAnalyticsService>()->Track(EventName::utm_data, logged));
}

void DeepLinkFeature::RegisterAppsFlyerConversionData(const stage::Json& conversionData) {
    pellavo::AppsFlyerConversionDataRequest request;
    // The whole JSON travels as text in one field, so new keys need no change to the protocol.
    request.set_conversiondata(stage::JsonText(conversionData));
    request.set_afid(GetService<AppsFlyerService>()->AppsFlyerId());
    // The callback takes its own copy of the id, because `request` is gone by the time the answer
    // arrives.
    GetService<ServerService>()->Post<pellavo::AppsFlyerConversionDataResponse>(
        GetFeature<LoginFeature>()->EntryPoint() + "campaign/appsflyer/conversion-data", request,
        stage::InAnyCase([afId = request.afid()](const Result<>& answer) {
            if (answer.Failed())
                Debugger::LogError("[Feature][Appsflyer] Failed to register conversion data", "AfId " + afId);
        }));
}

}  // namespace Engine
