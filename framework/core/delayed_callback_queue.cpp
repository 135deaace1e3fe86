#include "framework/core/delayed_callback_queue.h"

#include <deque>

#include "stage/core/clock.h"
#include "stage/core/stage.h"

namespace Foundation {

struct DelayedCallbackQueue::State : std::enable_shared_from_this<State> {
    double delay;
    std::shared_ptr<ITimerService> timers;
    std::deque<std::function<void()>> queue;
    bool isWaiting = false;
    double lastDirectRun = 0;

    void RunNext() {
        const auto callback = std::move(queue.front());
        queue.pop_front();
        callback();
    }

    void Wait(double seconds) {
        isWaiting = true;
        timers->StartTimer(seconds, stage::InAnyCase([self = shared_from_this()] {
            self->isWaiting = false;
            // Start the next timer before this callback runs: the remaining callbacks must run even if this one throws
            // an exception.
            if (self->queue.size() > 1) self->Wait(self->delay);
            self->RunNext();
        }),
            TimeMode::RealTime);
    }
};

DelayedCallbackQueue::DelayedCallbackQueue(double delay, std::shared_ptr<ITimerService> timerService)
    : _state(std::make_shared<State>()) {
    _state->delay = delay;
    _state->timers = std::move(timerService);
}

void DelayedCallbackQueue::Add(stage::LateCallback<> callback) {
    State& state = *_state;
    state.queue.push_back(std::move(callback));
    if (state.isWaiting) return;
    const double elapsed = stage::Get<stage::Clock>().Time() - state.lastDirectRun;
    if (elapsed < state.delay) return state.Wait(state.delay - elapsed);
    // Run this callback immediately. If the timer ran the last one, less than `delay` may have passed since then: the
    // timer doesn't set `lastDirectRun`.
    const auto self = _state;
    self->RunNext();
    self->lastDirectRun = stage::Get<stage::Clock>().Time();
}

}  // namespace Foundation
