/*
 * Runs coroutines for components. StartRoutine registers a run and resumes it at once, up to its
 * first wait. Suspend then records the innermost routine and when it may continue, and
 * Routines::Step resumes it in the Routines phase of a later frame. Runs end early when their
 * object is deactivated, their component is destroyed or their handle is stopped.
 */
#include "stage/motion/routine.h"

#include <limits>
#include <vector>

#include "stage/core/clock.h"
#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"

namespace stage {

namespace detail {

// A routine that was started, and the ones that it is waiting for.
struct RoutineRun {
    // The promise keeps a plain pointer to this run, so the run must stay at its address.
    // StartRoutine creates it in a shared_ptr for that.
    RoutineRun(Component& component, Routine routine) : owner(component), body(std::move(routine)) {
        body->_handle.promise().run = this;
        waiting = body->_handle;
    }

    void Resume() {
        isResuming = true;
        waiting.resume();
        isResuming = false;
        // Only the outermost routine is checked. Exceptions of inner ones arrive there through
        // await_resume, unless a routine on the way catches them.
        if (body->_handle.done()) {
            isStopped = true;
            if (const auto exception = body->_handle.promise().exception) Report(exception);
        }
        if (isStopped) body.reset();
    }

    // A routine may stop itself while it runs, and its coroutine must not be destroyed then. In
    // that case this only sets the flag, and Resume destroys the body once control is back.
    void Stop() {
        isStopped = true;
        if (!isResuming) body.reset();
    }

    void Report(const std::exception_ptr& exception) const {
        try {
            std::rethrow_exception(exception);
        } catch (...) {
            LogCurrentException("a routine of " + owner.GetObject().Path());
        }
    }

    // The component that started the routine. It outlives the routine.
    Component& owner;
    std::optional<Routine> body;
    // The innermost routine, the time until which it waits, and the frame in which it began to wait.
    Routine::Handle waiting;
    double time = 0;
    std::int64_t frame = 0;
    bool isStopped = false;
    bool isResuming = false;
};

}  // namespace detail

namespace {

using detail::RoutineRun;

class Routines {
public:
    explicit Routines(Stage& stage) : _clock(stage.Get<Clock>()) {
        _subscriptions += stage.Get<Loop>().At(Phase::Routines).Subscribe([this] { Step(); });
        Scene& scene = stage.Get<Scene>();
        _subscriptions += scene.OnObjectDeactivated.Subscribe([this](const Object& object) {
            End([&](const Component& owner) { return &owner.GetObject() == &object; });
        });
        _subscriptions += scene.OnComponentDestroyed.Subscribe(
            [this](const Component& component) { End([&](const Component& owner) { return &owner == &component; }); });
    }

    void Add(std::shared_ptr<RoutineRun> run) { _running.push_back(std::move(run)); }

private:
    void Step() {
        // Routines may start others, which are appended to `_running`. The fixed count leaves
        // those for the next step, and the index and the copied pointer stay valid if the vector
        // reallocates.
        for (std::size_t i = 0, count = _running.size(); i < count; ++i) {
            const auto run = _running[i];
            // The frame test makes each wait last until a later frame, even one of 0 seconds. A
            // wait of 0.5 that begins at time 2 ends in the first later frame that reaches 2.5,
            // within the tolerance.
            const bool isTimeUp = _clock.FrameCount() > run->frame && _clock.Time() + FrameTolerance >= run->time;
            if (isTimeUp && !run->isStopped) run->Resume();
        }
        std::erase_if(_running, [](const auto& run) { return run->isStopped; });
    }

    template <class Belongs>
    void End(Belongs belongs) {
        // Only stops the runs and leaves them in the list, because a routine resumed by Step can
        // cause this call. Erasing here would shift the indexes that Step uses.
        for (std::size_t i = 0; i < _running.size(); ++i)
            if (const auto run = _running[i]; !run->isStopped && belongs(run->owner)) run->Stop();
    }

    const Clock& _clock;
    std::vector<std::shared_ptr<RoutineRun>> _running;
    Subscriptions _subscriptions;
};

void Suspend(Routine::Handle waiting, double seconds) {
    const Clock& clock = Get<Clock>();
    RoutineRun& run = *waiting.promise().run;
    run.waiting = waiting;
    run.time = clock.Time() + seconds;
    run.frame = clock.FrameCount();
}

}  // namespace

// Passes the run on to the inner routine, so that a wait at any depth finds it. Returning the
// handle starts the inner routine immediately, without waiting for a frame.
Routine::Handle Routine::await_suspend(Handle outer) {
    _handle.promise().run = outer.promise().run;
    _handle.promise().outer = outer;
    return _handle;
}

// Rethrows the inner routine's exception in the outer one, at its co_await.
void Routine::await_resume() const {
    if (_handle && _handle.promise().exception) std::rethrow_exception(_handle.promise().exception);
}

void WaitForSeconds::await_suspend(Routine::Handle waiting) const { Suspend(waiting, _seconds); }
void WaitForFrame::await_suspend(Routine::Handle waiting) const { Suspend(waiting, 0); }

// Clears the handle, so a second call does nothing.
void RoutineHandle::Stop() {
    if (const auto run = std::exchange(_run, {}).lock()) run->Stop();
}

bool RoutineHandle::IsRunning() const {
    const auto run = _run.lock();
    return run && !run->isStopped;
}

RoutineHandle StartRoutine(Component& owner, Routine routine) {
    if (!owner.GetObject().IsActiveInHierarchy()) {
        LogWarning("[Stage][Routine] " + owner.GetObject().Path() + " is inactive, so its routine was not started");
        return {};
    }
    const auto run = std::make_shared<RoutineRun>(owner, std::move(routine));
    // Added before it is resumed, so that it is already stopped properly if its first part
    // deactivates the owner's object.
    Get<Routines>().Add(run);
    run->Resume();
    return RoutineHandle(run);
}

}  // namespace stage
