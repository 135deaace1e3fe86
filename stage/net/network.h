// The device's way out. Whatever arrives is handed on at the start of a frame, on the main thread.
#pragma once

#include <memory>

#include "stage/core/event.h"
#include "stage/wire/transport.h"

namespace stage {

class Clock;
class Stage;

class Network {
public:
    explicit Network(Stage& stage);

    // Real sockets, until a test puts a network in memory in their place.
    wire::Transport& Transport();
    void Use(std::shared_ptr<wire::Transport> transport) { _transport = std::move(transport); }

    // Whether the device has a network at all, which says nothing about the servers behind it.
    bool IsReachable() { return Transport().IsReachable(); }

    // After everything of this frame has arrived: time-outs are due now.
    Event<> OnPolled;

private:
    void Poll();

    Clock& _clock;
    std::shared_ptr<wire::Transport> _transport;
    Subscription _frame;
};

}  // namespace stage
