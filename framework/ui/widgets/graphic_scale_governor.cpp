/*
 * Scales a root, some targets or both by one factor, `_tweenScale`, where 1 means the size found
 * by Init. Hover and punch animations change only this factor, and SetTweenScale turns it into
 * actual sizes. Init has to come first, while the objects have their normal size. One animation
 * runs at a time, since each new one completes the last.
 */
#include "framework/ui/widgets/graphic_scale_governor.h"

#include "framework/core/utilities.h"
#include "framework/logs/debugger.h"
#include "stage/scene/object.h"

namespace Foundation {

namespace {

constexpr stage::Vector3 AtRest{1, 1, 1};

}  // namespace

void GraphicScaleGovernor::Init(const stage::Ref<stage::Transform>& root, const Params& params) {
    _root = root;
    _rootInitialScale = root ? root->LocalScale() : AtRest;
    _tweenScale = AtRest;
    _targetsInitialScales.clear();
    // A missing target still gets an entry, so that both lists keep the same indices.
    for (const auto& target : _targets)
        _targetsInitialScales.push_back(target ? target->LocalScale() : stage::Vector3{});
    SetParams(params);
}

void GraphicScaleGovernor::SetParams(const Params& params) {
    CompleteTween();
    const stage::Vector3 hover = params.HoverScale;
    Debugger::Assert("hover scale must be non-negative", hover.x >= 0 && hover.y >= 0 && hover.z >= 0);
    _params = params;
    // If the assertion lets a negative scale through, its sign is dropped here.
    _params.HoverScale = Abs(hover);
}

void GraphicScaleGovernor::StartHoverScale(bool isHover) {
    CompleteTween();
    const stage::Vector3 goal = isHover ? _params.HoverScale : AtRest;
    if (_params.HoverDuration <= 0) return SetTweenScale(goal);
    _tween =
        stage::Tween::Value(_tweenScale, goal, _params.HoverDuration, [this](stage::Vector3 s) { SetTweenScale(s); })
            .SetEase(_params.HoverEase)
            .SetTarget(_root);
}

void GraphicScaleGovernor::StartPunchScale() {
    CompleteTween();
    if (_params.PunchDuration <= 0) return;
    // The movement starts from the current factor and returns to it. A hovered button at 1.1 with
    // a punch of -0.2 dips towards 0.9 and ends at 1.1 again.
    _tween = stage::Tween::Punch([this] { return _tweenScale; }, [this](stage::Vector3 s) { SetTweenScale(s); },
        _params.PunchScale, _params.PunchDuration)
                 .SetTarget(_root);
}

void GraphicScaleGovernor::SetInitialScale() { SetScale(AtRest); }

void GraphicScaleGovernor::SetScale(stage::Vector3 scale) {
    CompleteTween();
    SetTweenScale(scale);
}

// Empties the member before completing, so that anything the completion triggers finds no
// animation there.
void GraphicScaleGovernor::CompleteTween() { std::exchange(_tween, {}).Complete(); }

void GraphicScaleGovernor::EnableHoverScale(bool value, bool isDisabled, bool hasPointerFocused, bool immediately) {
    // Repeating the current setting leaves a running animation alone.
    if (value == _isEnabledHoverScale) return;
    _isEnabledHoverScale = value;
    const bool isHover = value && hasPointerFocused;
    // A disabled object goes straight to rest without an animation.
    if (isDisabled) SetInitialScale();
    else if (immediately) SetScale(isHover ? _params.HoverScale : AtRest);
    else StartHoverScale(isHover);
}

void GraphicScaleGovernor::SetTweenScale(stage::Vector3 scale) {
    _tweenScale = scale;
    if (_root && _mode != Mode::ScaleTargetsOnly) _root->SetLocalScale(_rootInitialScale * scale);
    if (_mode == Mode::ScaleRoot) return;
    // Targets inside the root inherit its factor, so the inverse cancels it: at 1.25, they get 0.8
    // and keep their size.
    const stage::Vector3 onTargets = _mode == Mode::ScaleTargetsOnly ? scale : Inversed(scale);
    for (std::size_t i = 0; i < _targetsInitialScales.size(); ++i)
        if (_targets[i]) _targets[i]->SetLocalScale(_targetsInitialScales[i] * onTargets);
}

void GraphicScaleGovernor::Validate(Result<>& result) const {
    if (_mode == Mode::ScaleRoot) return;
    for (std::size_t i = 0; i < _targets.size(); ++i) {
        const auto& target = _targets[i];
        result.ValidateExpression(target);
        // Both orders of each pair are checked, so nesting is found whichever target is listed
        // first. A nested target would be scaled twice: 1.1 would become 1.21.
        for (std::size_t j = 0; j < _targets.size(); ++j) {
            const auto& other = _targets[j];
            if (i != j && target && other)
                result.ValidateExpression(!target->GetObject().IsChildOf(other->GetObject()));
        }
    }
}

}  // namespace Foundation
