// Blocks that take some time: rolling numbers, a timer, and tweens that run once when they are called.
#pragma once

#include <cstdint>
#include <vector>

#include "framework/core/base_engine_behaviour.h"
#include "stage/assets/wired_event.h"
#include "stage/motion/routine.h"
#include "stage/motion/tween.h"
#include "stage/scene/transform.h"
#include "stage/widgets/slider.h"

namespace Foundation {

// Counts seconds of game time, from 0 to a target.
class TimerLong final : public BaseEngineBehaviour {
public:
    stage::Event<> OnComplete;
    // Passes the seconds counted so far, and the target.
    stage::Event<std::int64_t, std::int64_t> OnChange;

    void Set(int value);
    // Starts counting from 0.
    void Run();
    void Stop();
    // Pauses or continues the timer. After a pause, the second that was interrupted starts over. A pause that ends
    // within the same second has no effect.
    void Pause(bool pause);

private:
    struct InternalEvents {
        stage::WiredEvent<> OnStart, OnStop, OnComplete;
        stage::WiredEvent<bool> OnPause;
        // The inverted events pass the seconds that are left.
        stage::WiredEvent<std::int64_t> OnSetValue, OnSetValueInverted, OnChange, OnChangeInverted;
        STAGE_DESCRIBE(InternalEvents, (), OnStart, OnStop, OnComplete, OnPause, OnSetValue, OnSetValueInverted,
            OnChange, OnChangeInverted)
    };

    stage::Routine Count();

    InternalEvents _events;
    std::int64_t _targetValue = INT64_MAX;
    std::int64_t _currentValue = 0;
    bool _isPause = false;
    stage::RoutineHandle _timer;

    STAGE_DESCRIBE(TimerLong, (BaseEngineBehaviour), Set, Run, Stop, Pause, _events)
};

// Rolls a number to its new value. A larger difference takes longer.
class TweenLongInUpdate final : public BaseEngineBehaviour {
public:
    void TweenValue(std::int64_t value);
    void SetValue(std::int64_t value);

protected:
    void OnBaseMonoDestroy() override { _rolling.Kill(); }

private:
    struct Timing {
        // If the difference is at most this, the number rolls for `TweenTime` seconds.
        std::int64_t UpperValueLimit = 0;
        float TweenTime = 0;
        STAGE_DESCRIBE(Timing, (), UpperValueLimit, TweenTime)
    };

    float SelectTweenTime(std::int64_t target) const;
    void Show(std::int64_t value);

    bool _useDefaultTimings = true;
    std::vector<Timing> _timings;
    stage::WiredEvent<std::int64_t> OnChanged;
    std::int64_t _currentValue = 0;
    stage::Tween _rolling;

    STAGE_DESCRIBE(
        TweenLongInUpdate, (BaseEngineBehaviour), TweenValue, SetValue, _useDefaultTimings, _timings, OnChanged)
};

// The base of tweens that run once. If the tween is called again while it is running, it restarts from the current
// value.
class OneShotTween : public BaseEngineBehaviour {
protected:
    template <class Make>
    void Begin(Make make) {
        if (IsDestroyed()) return;
        std::exchange(_tween, {}).Kill();
        _events.OnStart.Raise();
        _tween = make().OnComplete([this] {
            _tween = {};
            _events.OnComplete.Raise();
        });
    }
    void OnBaseMonoDestroy() override { std::exchange(_tween, {}).Complete(); }

    float _duration = 0;
    stage::Ease _ease = stage::Ease::Unset;

private:
    struct InternalEvents {
        stage::WiredEvent<> OnStart, OnComplete;
        STAGE_DESCRIBE(InternalEvents, (), OnStart, OnComplete)
    };
    InternalEvents _events;
    stage::Tween _tween;

    STAGE_DESCRIBE(OneShotTween, (BaseEngineBehaviour), _duration, _ease, _events)
};

// Moves an object in hops to where `_target` is at the start.
class TweenJumpToTarget final : public OneShotTween {
public:
    void Jump();

private:
    // The object that moves. If not set, the block's own object.
    stage::Ref<stage::Transform> _movingTransform;
    stage::Ref<stage::Transform> _target;
    // The height of a hop.
    float _jumpForce = 1;
    int _numberOfJumps = 1;
    float _delay = 0;
    bool _useAnimCurve = false;
    stage::Curve _animCurve;
    STAGE_DESCRIBE(TweenJumpToTarget, (OneShotTween), Jump, _movingTransform, _target, _jumpForce, _numberOfJumps,
        _delay, _useAnimCurve, _animCurve)
};

class TweenMoveToTarget final : public OneShotTween {
public:
    void Move();

private:
    stage::Ref<stage::Transform> _target;
    STAGE_DESCRIBE(TweenMoveToTarget, (OneShotTween), Move, _target)
};

class TweenScale final : public OneShotTween {
public:
    void Tween();

private:
    stage::Vector3 _scale{1, 1, 1};
    STAGE_DESCRIBE(TweenScale, (OneShotTween), Tween, _scale)
};

class TweenSlider final : public OneShotTween {
public:
    void Animate(float progress);
    void AnimateAddFromCurrentValue(float addedValue) { Animate(_target->Value() + addedValue); }
    void AnimateFillToMaxValue() { Animate(_target->MaxValue()); }

private:
    stage::Ref<stage::Slider> _target;
    STAGE_DESCRIBE(TweenSlider, (OneShotTween), Animate, AnimateAddFromCurrentValue, AnimateFillToMaxValue, _target)
};

}  // namespace Foundation
