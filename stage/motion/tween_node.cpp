/*
 * Turns the time of one tween into loops, values and callbacks. RunTo goes forward through each
 * loop in turn, moving the value with Run before it calls the callbacks, while SkipTo and Rewind
 * set the value with Show and call none. Changes of the value go through Guarded, so an exception
 * there stops later changes, but the callbacks and the end are still reported.
 */
#include "stage/motion/tween_node.h"

#include "stage/core/log.h"
#include "stage/scene/object.h"

namespace stage::detail {

namespace {

// In seconds. An endless tween with a shorter duration runs only once per frame.
constexpr double ShortestRepeat = 1e-4;

}  // namespace

std::string TweenNode::Name() const { return Target ? "a tween of " + PathOf(Target.Get()) : "a tween"; }

void TweenNode::Call(const Tween::Callback& callback) const {
    if (!callback) return;
    try {
        callback();
    } catch (...) {
        LogCurrentException("callback of " + Name());
    }
}

template <class Work>
void TweenNode::Guarded(Work work) {
    if (_isBroken) return;
    try {
        work();
    } catch (...) {
        _isBroken = true;
        LogCurrentException(Name());
    }
}

void TweenNode::BeginOnce() {
    if (std::exchange(_hasBegun, true)) return;
    Guarded([this] { Begin(); });
}

void TweenNode::RunTo(double time) {
    if (!IsActive() || _isFinished) return;
    _time = time;
    const double running = time - Delay;
    if (running < -FrameTolerance) return;
    if (!std::exchange(_isStarted, true)) {
        BeginOnce();
        Call(OnStart);
    }
    // Check after each callback whether this tween is still running: the callback may have ended or completed it.
    while (IsActive() && !_isFinished) {
        // With 3 loops of 1 second and a delay of 0.5, a first RunTo(2.7) has 2.2 seconds to run:
        // loops 0 and 1 go to their ends, then loop 2 stops at 0.2.
        const double position = running - _loop * Duration;
        if (position + FrameTolerance < Duration) {
            Guarded([&] { Run(position, _loop); });
            break;
        }
        Guarded([&] { Run(Duration, _loop); });
        if (!IsActive()) return;
        ++_loop;
        _isEndUnreported = _isFinished = !IsEndless() && _loop >= Loops;
        Call(OnLoop);
        if (IsEndless() && Duration < ShortestRepeat) break;
    }
    if (IsActive()) Call(OnUpdate);
    if (IsActive() && _isEndUnreported) Finish();
}

void TweenNode::Finish() {
    _isEndUnreported = false;
    // A nested tween isn't marked as ended and keeps its callback, so it can run again after
    // Rewind.
    if (IsNested) return Call(OnComplete);
    _isEnded = true;
    // Take the callback out first: it stays alive even if it causes Release, which clears
    // OnComplete.
    const Tween::Callback callback = std::exchange(OnComplete, nullptr);
    Call(callback);
}

void TweenNode::SkipTo(double time) {
    if (!IsActive() || (!_hasBegun && time + FrameTolerance < Delay)) return;
    BeginOnce();
    const int last = std::max(Loops, 1) - 1;
    const double running = std::max(time - Delay, 0.0);
    // With 3 loops of 2 seconds and no delay, time 7 gives loop min(2, 3.5) = 2 and position
    // min(3, 2) = 2, the end of the last loop.
    const int loop = Duration > 0 ? static_cast<int>(std::min<double>(last, running / Duration)) : last;
    Guarded([&] { Show(std::min(running - loop * Duration, Duration), loop); });
}

void TweenNode::Kill(TweenEnd end) {
    if (!IsActive()) return;
    if (!IsEndless() && end == TweenEnd::Complete) {
        RunTo(Length());
        // If Kill was called by a callback of the last step, the tween's end hasn't been reported yet.
        if (IsActive() && _isEndUnreported) Finish();
    }
    _isEnded = true;
}

void TweenNode::Rewind() {
    if (_hasBegun && IsActive()) Guarded([this] { Show(0, 0); });
    // The start value and the broken state are kept, and a tween that was killed stays ended.
    _time = 0;
    _loop = 0;
    _isStarted = _isFinished = _isEndUnreported = false;
    OnRewind();
}

void TweenNode::Release() {
    _isEnded = true;
    OnStart = OnUpdate = OnLoop = OnComplete = nullptr;
}

void TweenNode::StartFromGiven() {
    // Read the current value before the swap, because the swap makes it the end.
    BeginOnce();
    Guarded([this] {
        SwapEnds();
        Show(0, 0);
    });
}

float TweenNode::EasedProgress(double position, int loop) const {
    float part = position + FrameTolerance < Duration ? static_cast<float>(position / Duration) : 1.0f;
    // Odd loops run backward: a quarter of the way through loop 1, the part is 0.75 before easing.
    if (TheLoopType == LoopType::Yoyo && loop % 2 == 1) part = 1 - part;
    return FollowsCurve ? TheCurve.Evaluate(part) : Evaluate(TheEase, part);
}

}  // namespace stage::detail
