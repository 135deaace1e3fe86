/*
 * Wraps another service and refuses a set number of requests per URL before letting them through,
 * while sockets always pass.
 */
#pragma once

#include <map>
#include <memory>
#include <string>
#include <utility>

#include "stage/wire/transport.h"
#include "tests/game/game.h"

namespace Engine {

// Answers requests for some pages with "too busy", as often as `refusals` says.
class BusyDoor final : public stage::wire::Service {
public:
    explicit BusyDoor(Service& server) : _server(server) {}
    std::map<std::string, int> refusals;

    void OnRequest(stage::wire::Request request, ServerProxy::Reply reply) override {
        // A count of 2 refuses two requests, then passes the rest as it drops below zero. An
        // unlisted URL starts at 0 and passes at once.
        if (refusals[request.url]-- > 0) return reply({.status = 503});
        _server.OnRequest(std::move(request), std::move(reply));
    }
    void OnSocket(std::string url, std::shared_ptr<stage::wire::WebSocket> socket) override {
        _server.OnSocket(std::move(url), std::move(socket));
    }

private:
    // Not owned, so the wrapped service must outlive this one.
    Service& _server;
};

}  // namespace Engine
