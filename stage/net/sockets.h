// The real network: web requests through libcurl, WebSockets through Boost.Beast.
#pragma once

#include "stage/core/event.h"
#include "stage/net/beast_client.h"
#include "stage/net/curl_client.h"
#include "stage/wire/transport.h"

namespace stage {

class Sockets final : public wire::Transport {
public:
    // `authorities` names a file of certificates that are trusted instead of the system's.
    explicit Sockets(const std::string& authorities = {});

    std::shared_ptr<wire::WebSocket> Open(const std::string& url) override { return _webSockets.Open(url); }
    std::shared_ptr<wire::Exchange> Send(wire::Request request) override {
        return _webRequests.Send(std::move(request));
    }
    bool IsReachable() const override;
    void Poll(double) override {
        _webSockets.Poll();
        _webRequests.Poll();
    }

private:
    BeastClient _webSockets;
    CurlClient _webRequests;
    Subscription _flushing;
};

}  // namespace stage
