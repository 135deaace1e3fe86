// Countdowns.
//
//     _timer = GetTimerService()->StartTimer(2.5, WhileAlive([this] { Close(); }));
//
// A timer keeps itself alive while it runs. Stop it when its callbacks are no longer wanted.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "framework/core/base_service.h"
#include "stage/core/late_callback.h"

namespace Foundation {

class MonoService;
class TimerService;

// When timers are updated: in each frame, once per second, or every few frames.
enum class TimerMode { Update, PerSecondUpdate, SlowUpdate };
// Game time stops while the window is hidden. Real time doesn't stop: the next update includes that time.
enum class TimeMode { GameTime, RealTime };

class Timer final : public std::enable_shared_from_this<Timer> {
public:
    using Callback = stage::LateCallback<>;
    // Receives the remaining seconds. They can be below 0 in the update that completes the countdown.
    using TickCallback = stage::LateCallback<double>;

    Timer(int timerID, std::weak_ptr<TimerService> service) : _timerID(timerID), _service(std::move(service)) {}

    int TimerID() const { return _timerID; }
    bool IsActive() const { return _isActive; }
    bool IsPaused() const { return _isPaused; }

    void StartTimer(
        double duration, Callback onComplete, TimerMode mode, TickCallback onTick, bool recurring, TimeMode timeMode);
    void StopTimer();
    void PauseTimer();
    void UnpauseTimer();
    void Dispose() { StopTimer(); }

    void SetOnComplete(Callback onComplete);
    void SetOnTick(TickCallback onTick);

private:
    std::string Name() const { return "Timer:" + std::to_string(_timerID); }
    void Advance(double seconds);

    const int _timerID;
    const std::weak_ptr<TimerService> _service;
    double _timerDuration = 0;
    double _elapsedTime = 0;
    TimerMode _mode = TimerMode::Update;
    TimeMode _timeMode = TimeMode::GameTime;
    bool _recurring = false;
    bool _isActive = false;
    bool _isPaused = true;
    // Callbacks are in shared pointers, so that a running callback isn't destroyed if it stops the timer or sets
    // another callback.
    std::shared_ptr<const std::function<void()>> _onComplete;
    std::shared_ptr<const std::function<void(double)>> _onTick;
    stage::Subscription _updates;
    stage::Subscription _serviceEnd;
};

using TimerPtr = std::shared_ptr<Timer>;

class ITimerService {
public:
    virtual ~ITimerService() = default;

    // Raised with the seconds of real time since the event was last raised.
    stage::Event<double> OnUpdateRealtime;
    stage::Event<double> OnSlowUpdateRealtime;
    stage::Event<double> OnPerSecondUpdateRealtime;
    stage::Event<> OnDisposed;

    // Starts a countdown. With a duration of 0, `onComplete` is called before this returns. All these functions return
    // null once the service is disposed.
    TimerPtr StartTimer(double duration, Timer::Callback onComplete, bool slowUpdate = false,
        Timer::TickCallback onTick = {}, TimeMode timeMode = TimeMode::GameTime) {
        return Start(duration, std::move(onComplete), ModeOf(slowUpdate), std::move(onTick), false, timeMode);
    }
    TimerPtr StartTimer(double duration, Timer::Callback onComplete, TimeMode timeMode) {
        return StartTimer(duration, std::move(onComplete), false, {}, timeMode);
    }
    TimerPtr StartTimerMs(std::int64_t duration, Timer::Callback onComplete, bool slowUpdate = false,
        Timer::TickCallback onTick = {}, TimeMode timeMode = TimeMode::GameTime) {
        return StartTimer(Seconds(duration), std::move(onComplete), slowUpdate, std::move(onTick), timeMode);
    }
    TimerPtr StartTimerMs(std::int64_t duration, Timer::Callback onComplete, TimeMode timeMode) {
        return StartTimer(Seconds(duration), std::move(onComplete), timeMode);
    }
    // Starts a countdown that repeats. It completes at most once per update. If it completes late, the next countdown
    // is shorter by the delay.
    TimerPtr StartRecurringTimer(double duration, Timer::Callback onComplete, bool slowUpdate = false,
        Timer::TickCallback onTick = {}, TimeMode timeMode = TimeMode::GameTime) {
        return Start(duration, std::move(onComplete), ModeOf(slowUpdate), std::move(onTick), true, timeMode);
    }
    TimerPtr StartRecurringTimerMs(std::int64_t duration, Timer::Callback onComplete, bool slowUpdate = false,
        Timer::TickCallback onTick = {}, TimeMode timeMode = TimeMode::GameTime) {
        return StartRecurringTimer(Seconds(duration), std::move(onComplete), slowUpdate, std::move(onTick), timeMode);
    }
    // Starts a countdown that ticks about once a second.
    TimerPtr StartPerSecondTimer(double duration, Timer::Callback onTimerFinished, Timer::TickCallback onTimerTick = {},
        bool recurring = false, TimeMode timeMode = TimeMode::GameTime) {
        return Start(duration, std::move(onTimerFinished), TimerMode::PerSecondUpdate, std::move(onTimerTick),
            recurring, timeMode);
    }
    void StopTimer(const TimerPtr& timer) {
        if (timer) timer->StopTimer();
    }

protected:
    virtual TimerPtr Start(double duration, Timer::Callback onComplete, TimerMode mode, Timer::TickCallback onTick,
        bool recurring, TimeMode timeMode) = 0;

private:
    static TimerMode ModeOf(bool slowUpdate) { return slowUpdate ? TimerMode::SlowUpdate : TimerMode::Update; }
    static double Seconds(std::int64_t milliseconds) { return static_cast<double>(milliseconds) * 0.001; }
};

class TimerService final : public BaseService<>, public ITimerService {
private:
    friend class Timer;

    void Initialize() override;
    void OnDispose() override;
    TimerPtr Start(double duration, Timer::Callback onComplete, TimerMode mode, Timer::TickCallback onTick,
        bool recurring, TimeMode timeMode) override;
    // Returns the event that advances timers with these modes. Null for game time before the service has started.
    stage::Event<double>* Updates(TimerMode mode, TimeMode timeMode);
    // Returns the seconds of real time since the last update. 0 for timers that use game time.
    double SinceUpdate(TimerMode mode, TimeMode timeMode) const;
    void RaiseSince(double& lastTime, const stage::Event<double>& event);

    int _nextTimerID = 0;
    std::shared_ptr<MonoService> _monoService;
    double _lastUpdateTime = 0;
    double _lastSlowUpdateTime = 0;
    double _lastPerSecondUpdateTime = 0;
};

}  // namespace Foundation
