#pragma once

#include <memory>

#include "framework/core/timer_service.h"

namespace Foundation {

// Runs callbacks one at a time, usually at least `delay` seconds apart.
class DelayedCallbackQueue {
public:
    DelayedCallbackQueue(double delay, std::shared_ptr<ITimerService> timerService);

    void Add(stage::LateCallback<> callback);

private:
    // Shared with the running timer, which may outlive the queue.
    struct State;
    std::shared_ptr<State> _state;
};

}  // namespace Foundation
