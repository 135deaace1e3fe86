#pragma once

#include <functional>
#include <memory>

#include "framework/core/timer_service.h"

namespace Foundation {

// Runs callbacks one at a time, no closer together than its delay.
class DelayedCallbackQueue {
public:
    DelayedCallbackQueue(double delay, std::shared_ptr<ITimerService> timerService);

    void Add(std::function<void()> callback);

private:
    // Outlives the queue for as long as a timer waits for it.
    struct State;
    std::shared_ptr<State> _state;
};

}  // namespace Foundation
