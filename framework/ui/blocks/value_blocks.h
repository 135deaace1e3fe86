// Blocks that take their time: numbers that roll, a countdown, and tweens that run once when they are called.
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
    // The seconds counted, and the target.
    stage::Event<std::int64_t, std::int64_t> OnChange;

    void Set(int value);
    // From 0.
    void Run();
    void Stop();
    // The second in which it pauses is counted again.
    void Pause(bool pause);

private:
    struct InternalEvents {
        stage::WiredEvent<> OnStart, OnStop, OnComplete;
        stage::WiredEvent<bool> OnPause;
        // The inverted ones tell what is left.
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

// A number that rolls to its new value: the larger the step, the longer.
class TweenLongInUpdate final : public BaseEngineBehaviour {
public:
    void TweenValue(std::int64_t value);
    void SetValue(std::int64_t value);

protected:
    void OnBaseMonoDestroy() override { _rolling.Kill(); }

private:
    struct Timing {
        // For steps up to this one.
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

// Called again while it runs, it begins anew from where it is.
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

// In hops, to where the marker is when it starts.
class TweenJumpToTarget final : public OneShotTween {
public:
    void Jump();

private:
    // The block's own, unless another one is named.
    stage::Ref<stage::Transform> _movingTransform;
    stage::Ref<stage::Transform> _target;
    // How high a hop is.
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
