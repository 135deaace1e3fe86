/*
 * Sends named events with text parameters to Firebase and AppsFlyer. SendEvent adds the client
 * version and hands the parameters to one method per partner, which puts the revenue of a purchase
 * into that partner's form. SendOnce takes the same path after checking a flag in the preferences.
 */
#include "game/session/marketing_analytics.h"

#include <charconv>

#include "framework/net/client_version.h"
#include "framework/platform/device_service.h"
#include "framework/platform/firebase_app_service.h"
#include "framework/platform/links/apps_flyer_service.h"
#include "stage/core/stage.h"
#include "stage/system/preferences.h"

namespace Engine {

namespace {

const std::string Purchase = stage::EnumName(MarketingAnalyticsEvent::purchase);

// Returns 0 if the text isn't a number.
double ReadPrice(const std::string& text) {
    // from_chars leaves the 0 in place if it can't read a number, and ignores the locale. It stops
    // at the first character that doesn't fit: "4.99 USD" gives 4.99, but "4,99" gives 4.
    double price = 0;
    std::from_chars(text.data(), text.data() + text.size(), price);
    return price;
}

}  // namespace

void IMarketingAnalyticsService::SendOnce(MarketingAnalyticsEvent event) {
    auto& preferences = stage::Get<stage::Preferences>();
    const std::string name = stage::EnumName(event);
    if (preferences.Has(name)) return;
    // The flag is stored before the event goes out, so a repeated call can't send it twice.
    preferences.SetInt(name, 1);
    SendEvent(name, {});
}

void MarketingAnalyticsService::SendEvent(const std::string& name, Parameters parameters) {
    // The web version doesn't report to Firebase or AppsFlyer.
    if (GetService<DeviceService>()->CurrentPlatform() == PlatformType::WebGL) return;
    parameters["app_version"] = ClientVersionUtils::Version();
    SendToFirebase(name, parameters);
    SendToAppsFlyer(name, std::move(parameters));
}

void MarketingAnalyticsService::SendToAppsFlyer(const std::string& name, Parameters parameters) const {
    // A map key can't be changed in place, so the entry is taken out and inserted again under its
    // new name.
    if (auto revenue = parameters.extract("revenue"); name == Purchase && revenue) {
        revenue.key() = "af_revenue";
        parameters.insert(std::move(revenue));
    }
    GetService<AppsFlyerService>()->Sdk().SendEvent(name == Purchase ? "af_purchase" : name, parameters);
}

void MarketingAnalyticsService::SendToFirebase(const std::string& name, const Parameters& parameters) const {
    const auto firebase = GetService<FirebaseAppService>();
    if (firebase->Status() != DependencyStatus::Available) return;
    IFirebaseSdk::Parameters typed;
    for (const auto& [key, value] : parameters) {
        // One entry becomes two: "4.99" turns into the currency "USD" and the number 4.99. Nothing
        // is converted, so the amount must already be in US dollars.
        if (name == Purchase && key == "revenue")
            typed.insert(typed.end(), {{"currency", "USD"}, {"value", ReadPrice(value)}});
        else typed.emplace_back(key, value);
    }
    firebase->Sdk().LogEvent(name, typed);
}

}  // namespace Engine
