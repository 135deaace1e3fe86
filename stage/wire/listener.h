// The real form of a server: takes web requests and WebSockets from programs that its user runs on this machine, not
// from others', nor from pages in his browser.
#pragma once

#include <memory>

#include "stage/wire/transport.h"

namespace stage::wire {

class Listener {
public:
    // Port 0 takes a free one. Throws when the port is taken.
    explicit Listener(int port = 0);
    ~Listener();

    int Port() const;
    // Lets this service answer whoever called since the last time, without waiting.
    void Poll(Service& service);

private:
    struct State;
    std::unique_ptr<State> _state;
};

}  // namespace stage::wire
