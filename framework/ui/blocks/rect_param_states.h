// Named states of a rectangle. A state sets some properties, such as the size or the position. Each of them has its own
// axes, duration, delay and events.
#pragma once

#include <array>
#include <string>
#include <vector>

#include "framework/core/base_engine_behaviour.h"
#include "stage/assets/wired_event.h"
#include "stage/motion/tween.h"
#include "stage/scene/transform.h"

namespace Foundation {

enum class RectTransformParam {
    AnchorMax,
    AnchorMaxOffset,
    AnchorMin,
    AnchorMinOffset,
    AnchoredPosition,
    SizeDelta,
    Position,
    Rotation,
    Scale,
    AnchorPivot,
};
BOOST_DESCRIBE_ENUM(RectTransformParam, AnchorMax, AnchorMaxOffset, AnchorMin, AnchorMinOffset, AnchoredPosition,
    SizeDelta, Position, Rotation, Scale, AnchorPivot)

class StateTweenRectTransformV2 final : public BaseEngineBehaviour {
public:
    // Animates the rectangle to all states with exactly this name. If an earlier tween is still changing the same
    // property, the new tween takes over the axes that it needs.
    void TweenToState(const std::string& stateName);
    void SetState(const std::string& stateName);
    // Stops all tweens where they are.
    void KillTweens();

protected:
    void OnBaseMonoDestroy() override { KillTweens(); }

private:
    struct InternalEvents {
        stage::WiredEvent<> OnStartTween, OnFinishTween, OnTweenUpdate, OnSetState;
        STAGE_DESCRIBE(InternalEvents, (), OnStartTween, OnFinishTween, OnTweenUpdate, OnSetState)
    };
    struct RectTransformParamTween {
        RectTransformParam _paramToTween = RectTransformParam::AnchorMax;
        bool _changeX = true, _changeY = true, _changeZ = true;
        stage::Vector3 _target;
        float _duration = 0;
        float _delay = 0;
        stage::Ease _ease = stage::Ease::Unset;
        InternalEvents _events;
        STAGE_DESCRIBE(RectTransformParamTween, (), _paramToTween, _changeX, _changeY, _changeZ, _target, _duration,
            _delay, _ease, _events)
    };
    struct State {
        std::string _stateName;
        std::vector<RectTransformParamTween> _paramsToTween;
        STAGE_DESCRIBE(State, (), _stateName, _paramsToTween)
    };
    // A running tween, and the axes that it still moves. Later tweens may have taken over its other axes.
    struct Run {
        const RectTransformParamTween* param;
        std::array<bool, 3> axes;
        stage::Vector3 from;
        stage::Tween tween;
    };

    template <class F>
    void ForEachParam(const std::string& stateName, F&& call);
    std::array<bool, 3> TakeAxes(const RectTransformParamTween& param);
    void Begin(const RectTransformParamTween& param);

    stage::Ref<stage::RectTransform> _targetRectTransform;
    std::vector<State> _states;
    std::vector<std::shared_ptr<Run>> _runs;

    STAGE_DESCRIBE(StateTweenRectTransformV2, (BaseEngineBehaviour), TweenToState, SetState, KillTweens,
        _targetRectTransform, _states)
};

}  // namespace Foundation
