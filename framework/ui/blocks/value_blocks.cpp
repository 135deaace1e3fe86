/*
 * Counts seconds, rolls numbers and starts one-shot tweens. The timer's methods only change shared
 * fields, which the `Count` routine reads again as it goes on. The rolling number keeps the value
 * it shows, so that a new roll can start there. The other blocks hand `OneShotTween::Begin` a
 * function that builds their tween.
 */
#include "framework/ui/blocks/value_blocks.h"

#include "stage/core/clock.h"
#include "stage/core/stage.h"

namespace Foundation {

STAGE_REGISTER(TimerLong);
STAGE_REGISTER(TweenLongInUpdate);
STAGE_REGISTER(TweenJumpToTarget);
STAGE_REGISTER(TweenMoveToTarget);
STAGE_REGISTER(TweenScale);
STAGE_REGISTER(TweenSlider);

// Doesn't start or stop the routine. A count that is already running goes on from 0 towards the
// new target.
void TimerLong::Set(int value) {
    if (IsDestroyed()) return;
    _targetValue = value;
    _currentValue = 0;
    _events.OnSetValue.Raise(0);
    _events.OnSetValueInverted.Raise(_targetValue);
}

void TimerLong::Run() {
    if (IsDestroyed()) return;
    // Ends an earlier count, so that two routines never share `_currentValue`. This raises
    // `OnStop` even if nothing was running.
    Stop();
    _isPause = false;
    _currentValue = 0;
    _timer = stage::StartRoutine(*this, Count());
}

void TimerLong::Stop() {
    if (IsDestroyed()) return;
    _events.OnStop.Raise();
    _timer.Stop();
}

void TimerLong::Pause(bool pause) {
    if (IsDestroyed()) return;
    _isPause = pause;
    _events.OnPause.Raise(pause);
}

stage::Routine TimerLong::Count() {
    const auto& clock = stage::Get<stage::Clock>();
    _events.OnStart.Raise();
    // A wait ends only when a new frame begins, and so a little late. Shorten the next wait by this delay.
    double due = clock.Time();
    // With a target of 0 or less, the loop is skipped and the timer completes at once.
    while (_currentValue < _targetValue) {
        // A handler of the events can pause the timer between two seconds. No second is lost then,
        // so only the due time moves on.
        if (_isPause) {
            while (_isPause) co_await stage::WaitForFrame();
            due = clock.Time();
        }
        // If the first wait ends at 1.02 instead of 1, the next one is due at 2 and lasts 0.98
        // seconds.
        due += 1;
        co_await stage::WaitForSeconds(static_cast<float>(due - clock.Time()));
        if (_isPause) {
            // Cancels the increment below. If the pause came after 3, the value drops to 2,
            // returns to 3 on resuming, and is announced again before a full second leads to 4.
            --_currentValue;
            while (_isPause) co_await stage::WaitForFrame();
            due = clock.Time();
        }
        ++_currentValue;
        _events.OnChange.Raise(_currentValue);
        OnChange.Raise(_currentValue, _targetValue);
        _events.OnChangeInverted.Raise(_targetValue - _currentValue);
    }
    _events.OnComplete.Raise();
    OnComplete.Raise();
}

float TweenLongInUpdate::SelectTweenTime(std::int64_t target) const {
    static const std::vector<Timing> defaults{{3, 0.6f}, {7, 0.8f}, {25, 1}, {100, 1.25f}, {500, 1.5f}, {INT64_MAX, 2}};
    // Subtracts as unsigned, because the distance between two int64 values can exceed INT64_MAX.
    // From 10 to 30 the step is 20, which is over 7 but within 25, so the defaults give 1 second.
    const auto low = static_cast<std::uint64_t>(std::min(target, _currentValue));
    const std::uint64_t step = static_cast<std::uint64_t>(std::max(target, _currentValue)) - low;
    // The first limit that fits wins, so `_timings` must be in ascending order. Negative limits
    // are skipped, as the cast would turn them into huge ones.
    for (const Timing& timing : _useDefaultTimings ? defaults : _timings)
        if (timing.UpperValueLimit >= 0 && static_cast<std::uint64_t>(timing.UpperValueLimit) >= step)
            return timing.TweenTime;
    return 1;
}

void TweenLongInUpdate::TweenValue(std::int64_t value) {
    if (IsDestroyed()) return;
    // Must come first, or the old roll would go on changing `_currentValue`. `Show` updates that
    // field at each step, so an interrupted roll continues from the number on display.
    _rolling.Kill();
    if (value == _currentValue) return Show(value);
    _rolling = stage::Tween::Value(_currentValue, value, SelectTweenTime(value), [this](std::int64_t v) { Show(v); })
                   .SetEase(stage::Ease::Linear)
                   .SetTarget(this);
}

void TweenLongInUpdate::SetValue(std::int64_t value) {
    if (IsDestroyed()) return;
    _rolling.Kill();
    Show(value);
}

void TweenLongInUpdate::Show(std::int64_t value) {
    _currentValue = value;
    OnChanged.Raise(value);
}

void TweenJumpToTarget::Jump() {
    if (!_movingTransform) _movingTransform = &GetTransform();
    Begin([this] {
        const auto jump =
            stage::Tween::Jump(_movingTransform, _target->Position(), _jumpForce, _numberOfJumps, _duration);
        if (_useAnimCurve) jump.SetEase(_animCurve);
        else jump.SetEase(_ease);
        // `Begin` raises `OnStart` before this delay, not after it.
        return jump.SetDelay(_delay);
    });
}

void TweenMoveToTarget::Move() {
    Begin([this] { return stage::Tween::Move(this, _target->Position(), _duration).SetEase(_ease); });
}

void TweenScale::Tween() {
    Begin([this] { return stage::Tween::Scale(this, _scale, _duration).SetEase(_ease); });
}

void TweenSlider::Animate(float progress) {
    // `Begin` calls this function before it returns, so capturing `progress` by reference is
    // enough.
    Begin([&] {
        return stage::Tween::Property<&stage::Slider::Value, &stage::Slider::SetValue>(_target, progress, _duration)
            .SetEase(_ease);
    });
}

}  // namespace Foundation
