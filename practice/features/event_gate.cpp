// Where clients report what they do.
#include "practice/handlers.h"
#include "practice/reports.h"
#include "practice/server.h"
#include "protocol/cmdDataBiEvent.pb.h"

namespace practice {

namespace {

void TakeEvents(Server& server, const pellavo::BiEventRequest& request, pellavo::BiEventResponse&) {
    auto& events = server.Part<Reports>().Events;
    events.insert(events.end(), request.events().begin(), request.events().end());
}

stage::wire::Answer TakeCrash(Server& server, const stage::wire::Request& post) {
    server.Part<Reports>().Crashes.push_back(post.body);
    return {};
}

// Whatever the game links to.
stage::wire::Answer ShowPage(Server&, const stage::wire::Request&) {
    return {.headers = {{"Content-Type", "text/html; charset=utf-8"}},
            .body = "<!doctype html><title>Pellavo</title><h1>The practice hall</h1><p>The real page will stand here."};
}

const Handlers handlers{
    Post("/events", TakeEvents),
    {"/crash", PageHandler(TakeCrash)},
    {"/home", PageHandler(ShowPage)},
};

}  // namespace

}  // namespace practice
