// Receives what clients report about their players.
#include <algorithm>

#include <nlohmann/json.hpp>

#include "practice/features/reports.h"
#include "practice/handlers.h"
#include "practice/server.h"
#include "protocol/cmdDataAppsFlyerConversionData.pb.h"
#include "protocol/cmdDataBiEvent.pb.h"
#include "protocol/cmdDataPushNotification.pb.h"
#include "protocol/cmdDataUtmCampaign.pb.h"

namespace practice {

namespace {

// The ids of events that have arrived. Clients send an event again if they get no answer.
struct KnownEvents {
    explicit KnownEvents(Server&) {}
    // Each entry is the app_seed, a space and the event_id, so equal event ids from different
    // seeds stay apart.
    std::vector<std::string> Ids;
};

// Gives an empty text if the key is missing or its value isn't a string. An event_id sent as the
// number 17 therefore counts as no id.
std::string TextOf(const nlohmann::json& event, const char* key) {
    const auto found = event.find(key);
    return found != event.end() && found->is_string() ? found->get<std::string>() : std::string();
}

void TakeEvents(Server& server, const pellavo::BiEventRequest& request, pellavo::BiEventResponse&) {
    for (const std::string& text : request.events()) {
        // With false as the last argument, the parser doesn't throw on malformed text but returns
        // a value that is no object. Such an event is skipped, and the rest of the batch is still
        // taken.
        const auto event = nlohmann::json::parse(text, nullptr, false);
        if (!event.is_object()) continue;
        const std::string number = TextOf(event, "event_id"), id = TextOf(event, "app_seed") + ' ' + number;
        auto& known = server.Part<KnownEvents>().Ids;
        if (std::ranges::count(known, id) > 0) continue;
        // Events without an id are not remembered. Otherwise the second one from the same seed
        // would pass for a repetition and be lost. With seed "a" and id "5", the key is "a 5", and
        // a second arrival stops at the check above.
        if (!number.empty()) Reports::Add(known, id);
        Reports::Add(server.Part<Reports>().Events, text);
        server.Report("event " + TextOf(event, "event_name") + ' ' + TextOf(event, "event_category"));
    }
}

// Shows the same simple page for all web pages that the game links to.
stage::wire::Answer ShowPage(Server&, const stage::wire::Request&) {
    return {.headers = {{"Content-Type", "text/html; charset=utf-8"}},
        .body = "<!doctype html><title>Pellavo</title><h1>The practice hall</h1><p>The real page will go here."};
}

// Stores the request as text under the name of its message type, such as "UtmCampaignRequest", so
// each type has its own list. The answer stays empty.
template <class Request, class Answer>
void AcceptReport(Server& server, const Request& request, Answer&) {
    Reports::Add(server.Part<Reports>().Told[Request::descriptor()->name()], request.ShortDebugString());
}

const Handlers eventGateHandlers{
    Post("/events", TakeEvents),
    Post("/push/subscribe",
        AcceptReport<pellavo::PushNotificationRegisterRequest, pellavo::PushNotificationRegisterResponse>),
    Post("/push/track", AcceptReport<pellavo::PushNotificationTrackRequest, pellavo::PushNotificationTrackResponse>),
    Post("/campaign/register", AcceptReport<pellavo::UtmCampaignRequest, pellavo::UtmCampaignResponse>),
    Post("/campaign/appsflyer/conversion-data",
        AcceptReport<pellavo::AppsFlyerConversionDataRequest, pellavo::AppsFlyerConversionDataResponse>),
    {"/home", PageHandler(ShowPage)},
};

const Handlers links{
    {"/store", PageHandler(ShowPage)},
    {"/privacy", PageHandler(ShowPage)},
    {"/support", PageHandler(ShowPage)},
};

}  // namespace

}  // namespace practice
