// Makes a button grow under the pointer, and shrink for a moment when it is pressed.
#pragma once

#include <vector>

#include "framework/core/result.h"
#include "stage/motion/tween.h"
#include "stage/scene/transform.h"

namespace Foundation {

class GraphicScaleGovernor {
public:
    // Which objects change their size: the root with everything in it, the root but not the targets inside it, or only
    // the targets.
    enum class Mode { ScaleRoot, ScaleRootCounterScaleTargets, ScaleTargetsOnly };

    struct Params {
        stage::Vector3 HoverScale{1.05f, 1.05f, 1.05f};
        stage::Ease HoverEase = stage::Ease::OutSine;
        float HoverDuration = 0.2f;
        // Added to the scale at the peak of the movement.
        stage::Vector3 PunchScale{-0.2f, -0.2f, -0.2f};
        float PunchDuration = 0.2f;
    };

    void Init(const stage::Ref<stage::Transform>& root, const Params& params);
    void SetParams(const Params& params);

    // Both functions first complete an animation that is still running. Otherwise, the button could end up at a wrong
    // size.
    void StartHoverScale(bool isHover);
    void StartPunchScale();
    void SetInitialScale();
    void CompleteTween();
    void EnableHoverScale(bool value, bool isDisabled, bool hasPointerFocused, bool immediately);
    bool IsHoverScaleEnabled() const { return _isEnabledHoverScale; }

    // Reports a failure if a target is missing, is listed twice, or is inside another target.
    void Validate(Result<>& result) const;

private:
    void SetScale(stage::Vector3 scale);
    void SetTweenScale(stage::Vector3 scale);

    bool _isEnabledHoverScale = true;
    Mode _mode = Mode::ScaleRoot;
    std::vector<stage::Ref<stage::Transform>> _targets;

    Params _params;
    stage::Ref<stage::Transform> _root;
    stage::Vector3 _rootInitialScale{1, 1, 1};
    std::vector<stage::Vector3> _targetsInitialScales;
    stage::Vector3 _tweenScale{1, 1, 1};
    stage::Tween _tween;

    STAGE_DESCRIBE(GraphicScaleGovernor, (), _isEnabledHoverScale, _mode, _targets)
    BOOST_DESCRIBE_NESTED_ENUM(Mode, ScaleRoot, ScaleRootCounterScaleTargets, ScaleTargetsOnly)
};

}  // namespace Foundation
