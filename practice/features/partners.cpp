// Stands in for the companies that the game works with, for advertising, crash reports, notifications and payments.
#include <nlohmann/json.hpp>

#include "practice/features/reports.h"
#include "practice/handlers.h"
#include "practice/server.h"
#include "stage/wire/address.h"

namespace practice {

namespace {

using nlohmann::json;

constexpr std::string_view Address = "/partners/";

// A page of a partner. Records what it receives, and responds with the result of `answer`.
Handler Partner(const std::string& path, json (*answer)(Server& server, const json& told)) {
    return {std::string(Address) + path, PageHandler([path, answer](Server& server, const stage::wire::Request& post) {
                const json told = json::parse(post.body, nullptr, false);
                if (told.is_discarded()) return stage::wire::Answer{.status = 400};
                Reports::Add(server.Part<Reports>().Told[path], post.body);
                return stage::wire::Answer{
                    .headers = {{"Content-Type", "application/json"}}, .body = answer(server, told).dump()};
            })};
}

json ThankPartner(Server&, const json&) { return true; }

// Says that the player didn't come through an advertisement.
json DescribeOrigin(Server&, const json&) { return {{"af_status", "Organic"}, {"is_first_launch", true}}; }

json ResolveLink(Server&, const json& parameters) { return {{"click_event", parameters}}; }

// Makes a link like those of the game's own invitations: players who follow it are asked whether they know the inviter.
json MakeInvitation(Server&, const json& parameters) {
    stage::wire::Query query;
    for (const auto& [name, value] : parameters.items())
        if (name.starts_with("deep_link") && value.is_string()) query.emplace_back(name, value.get<std::string>());
    if (!parameters.contains("deep_link_sub1")) query.emplace_back("deep_link_sub1", "invite");
    return "pellavo://click?" + stage::wire::ToText(query);
}

json TakeCrash(Server& server, const json& told) {
    if (!told.is_string()) return nullptr;
    Reports::Add(server.Part<Reports>().Crashes, told.get<std::string>());
    server.Report("a game has crashed:\n" + told.get<std::string>());
    return true;
}

json GiveToken(Server&, const json& told) { return "notify-" + told.value("device", ""); }

// Returns a receipt. Purchases are free here, so receipts aren't protected against forgery. Requests for the same
// purchase get the same receipt.
json Sell(Server&, const json& told) {
    return "practice-receipt-" + told.value("transaction", "") + "-" + told.value("product", "");
}

const Handlers partnerHandlers{
    Partner("attribution/install", DescribeOrigin),
    Partner("attribution/click", ResolveLink),
    Partner("attribution/event", ThankPartner),
    Partner("attribution/invitation", MakeInvitation),
    Partner("firebase/check", ThankPartner),
    Partner("firebase/event", ThankPartner),
    Partner("firebase/token", GiveToken),
    Partner("firebase/opened", ThankPartner),
    Partner("firebase/crash", TakeCrash),
    Partner("store/open", ThankPartner),
    Partner("store/receipt", Sell),
};

}  // namespace

}  // namespace practice
