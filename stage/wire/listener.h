// Accepts web requests and WebSockets over real connections, but only from programs of the same user on this machine.
// Refuses those of other users, and pages in a browser.
#pragma once

#include <memory>

#include "stage/wire/transport.h"

namespace stage::wire {

class Listener {
public:
    // Listens on this port; 0 stands for any free one. Throws if the port is in use.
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
