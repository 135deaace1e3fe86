// Accepts web requests and WebSockets over real connections, but only from programs of the same user on this machine.
// To keep out web pages, also refuses requests with an Origin header, which browsers add to most requests from scripts.
#pragma once

#include <memory>

#include "stage/wire/transport.h"

namespace stage::wire {

class Listener {
public:
    // Listens on this port, or on any free one if `port` is 0. Throws if the port is in use.
    explicit Listener(int port = 0);
    ~Listener();

    int Port() const;
    // Passes to the service everything that has arrived since the last call, without waiting.
    void Poll(Service& service);

private:
    struct State;
    std::unique_ptr<State> _state;
};

}  // namespace stage::wire
