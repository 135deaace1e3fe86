/*
 * Runs countdowns by adding up the seconds that update events pass to them. The service hands out
 * timers and raises the real-time events, while game-time timers listen to MonoService directly. A
 * timer subscribes to one of these events when it is unpaused, and ends the subscription when it
 * is paused or stopped. Timers hold the service weakly and stop when it raises OnDisposed.
 */
#include "framework/core/timer_service.h"

#include "framework/core/mono_service.h"
#include "framework/logs/debugger.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"

namespace Foundation {

void Timer::StartTimer(
    double duration, Callback onComplete, TimerMode mode, TickCallback onTick, bool recurring, TimeMode timeMode) {
    if (_isActive) return Debugger::LogError("trying to start already started", Name());
    const auto service = _service.lock();
    if (!service || service->IsDisposed())
        return Debugger::LogError("trying to start " + Name() + " while ITimerService is disposed");

    _elapsedTime = 0;
    // The timer stays inactive in this case: it doesn't tick, and even a recurring one completes
    // just once.
    if (duration <= 0) {
        if (const auto complete = onComplete.Take()) complete();
        return;
    }
    _timerDuration = duration;
    SetOnComplete(std::move(onComplete));
    SetOnTick(std::move(onTick));
    _mode = mode;
    _timeMode = timeMode;
    _recurring = recurring;
    _serviceEnd = service->OnDisposed.Subscribe([this] { StopTimer(); });
    // UnpauseTimer does nothing unless the timer is active, and it needs both modes to choose the
    // event, so it has to come last.
    _isActive = true;
    UnpauseTimer();
}

void Timer::UnpauseTimer() {
    if (!_isActive || !_isPaused) return;
    _isPaused = false;
    const auto service = _service.lock();
    if (!service) return;
    // The next update passes all the time since the last update. Subtract the part before this call, because the timer
    // wasn't running then. If the game was hidden, that part may be an hour long.
    _elapsedTime -= service->SinceUpdate(_mode, _timeMode);
    // The callback holds a shared pointer, so the timer lives until the subscription ends, even if
    // the caller drops it. If there is no event, the timer counts as active but doesn't advance.
    if (auto* const updates = service->Updates(_mode, _timeMode))
        _updates = updates->Subscribe([self = shared_from_this()](double seconds) { self->Advance(seconds); });
}

void Timer::PauseTimer() {
    if (_isPaused) return;
    _isPaused = true;
    // No further update will count the time since the last one, so add it here. A real-time timer
    // that is unpaused 0.5 seconds after an update and paused 0.8 seconds after it gets -0.5 + 0.8
    // = 0.3 seconds.
    if (const auto service = _service.lock()) _elapsedTime += service->SinceUpdate(_mode, _timeMode);
    // Keep the timer alive: the subscription may hold the last reference to it.
    const auto self = shared_from_this();
    _updates.End();
}

void Timer::Advance(double seconds) {
    _elapsedTime += seconds;
    if (const auto onTick = _onTick) (*onTick)(_timerDuration - _elapsedTime);
    // `onTick` may have stopped the timer, which must not complete then.
    if (!_isActive || _elapsedTime + stage::FrameTolerance < _timerDuration) return;

    // An exception must not skip the lines below. Otherwise, a timer that isn't recurring would
    // stay active and complete again in the next update.
    try {
        if (const auto onComplete = _onComplete) (*onComplete)();
    } catch (...) {
        Debugger::LogException();
    }
    // Keep the excess: with a duration of 2 and 2.3 seconds elapsed, 0.3 remain, and the next
    // countdown takes 1.7.
    if (_recurring) _elapsedTime -= _timerDuration;
    else StopTimer();
}

void Timer::StopTimer() {
    if (!_isActive) return;
    // PauseTimer may release the last other reference to the timer, but the lines after it still
    // use the members.
    const auto self = shared_from_this();
    PauseTimer();
    _isActive = false;
    _timerDuration = 0;
    _elapsedTime = 0;
    _serviceEnd.End();
    _onComplete.reset();
    _onTick.reset();
}

void Timer::SetOnComplete(Callback onComplete) {
    auto callback = onComplete.Take();
    // An empty function is stored as null because Advance checks only the pointer, and calling an
    // empty std::function throws.
    _onComplete = callback ? std::make_shared<const std::function<void()>>(std::move(callback)) : nullptr;
}

void Timer::SetOnTick(TickCallback onTick) {
    auto callback = onTick.Take();
    _onTick = callback ? std::make_shared<const std::function<void(double)>>(std::move(callback)) : nullptr;
}

void TimerService::Initialize() {
    // Start at the current time. Otherwise, the first updates would pass all the time that the
    // clock has counted so far.
    _lastUpdateTime = _lastSlowUpdateTime = _lastPerSecondUpdateTime = stage::Get<stage::Clock>().RealTime();
    _monoService = GetMonoService();
    if (!_monoService) return;
    Keep(_monoService->OnUpdate.Subscribe([this](double) { RaiseSince(_lastUpdateTime, OnUpdateRealtime); }));
    Keep(_monoService->OnPerSecondUpdate.Subscribe(
        [this](double) { RaiseSince(_lastPerSecondUpdateTime, OnPerSecondUpdateRealtime); }));
    Keep(_monoService->OnSlowUpdate.Subscribe(
        [this](double) { RaiseSince(_lastSlowUpdateTime, OnSlowUpdateRealtime); }));
}

double TimerService::SinceUpdate(TimerMode mode, TimeMode timeMode) const {
    if (timeMode != TimeMode::RealTime) return 0;
    const double last = mode == TimerMode::PerSecondUpdate ? _lastPerSecondUpdateTime
                        : mode == TimerMode::SlowUpdate    ? _lastSlowUpdateTime
                                                           : _lastUpdateTime;
    return stage::Get<stage::Clock>().RealTime() - last;
}

void TimerService::RaiseSince(double& lastTime, const stage::Event<double>& event) {
    const double now = stage::Get<stage::Clock>().RealTime();
    // `lastTime` is set before the callbacks run. A timer that is paused or started in a callback
    // reads it through SinceUpdate, and would otherwise count this span twice or subtract it
    // wrongly.
    event.Raise(now - std::exchange(lastTime, now));
}

TimerPtr TimerService::Start(double duration, Timer::Callback onComplete, TimerMode mode, Timer::TickCallback onTick,
    bool recurring, TimeMode timeMode) {
    if (IsDisposed()) return nullptr;
    auto timer = std::make_shared<Timer>(++_nextTimerID, std::static_pointer_cast<TimerService>(shared_from_this()));
    timer->StartTimer(duration, std::move(onComplete), mode, std::move(onTick), recurring, timeMode);
    return timer;
}

stage::Event<double>* TimerService::Updates(TimerMode mode, TimeMode timeMode) {
    if (timeMode == TimeMode::RealTime) {
        if (mode == TimerMode::PerSecondUpdate) return &OnPerSecondUpdateRealtime;
        return mode == TimerMode::SlowUpdate ? &OnSlowUpdateRealtime : &OnUpdateRealtime;
    }
    if (!_monoService) return nullptr;
    if (mode == TimerMode::PerSecondUpdate) return &_monoService->OnPerSecondUpdate;
    return mode == TimerMode::SlowUpdate ? &_monoService->OnSlowUpdate : &_monoService->OnUpdate;
}

void TimerService::OnDispose() {
    // Timers stop first, so that they end their subscriptions to the events of MonoService while
    // the service still holds it.
    OnDisposed.Raise();
    _monoService.reset();
}

}  // namespace Foundation
