/*
 * Builds the tweens that move a block into a named state, and reports names that no state has.
 * `TweenToState` looks up the state, stops the previous tween and then calls `Begin`, which only
 * creates the new tween. The base class keeps that tween and raises the events when it completes.
 */
#include "framework/ui/blocks/state_blocks.h"

#include "framework/core/scene_utils.h"
#include "framework/logs/debugger.h"

namespace Foundation {

STAGE_REGISTER(StateString);
STAGE_REGISTER(StateLong);
STAGE_REGISTER(StateTweenCanvasGroup);
STAGE_REGISTER(StateTweenMoveToTarget);
STAGE_REGISTER(StateTweenScale);
STAGE_REGISTER(StateTweenRectTransform);

void BaseStringStateTween::ReportMissing(const std::string& name) const {
    Debugger::LogError(
        GetType().Name() + ": can't find state", "State: " + name + " GO: " + BuildHierarchyName(GetObject(), " / "));
}

stage::Tween StateTweenCanvasGroup::Begin(const AlphaState& state) {
    return stage::Tween::Fade(_target, state.Alpha, state.Duration).SetEase(state.Ease);
}

stage::Tween StateTweenMoveToTarget::Begin(const MarkerState& state) {
    return stage::Tween::Move(this, state.Target->Position(), state.Duration).SetEase(state.Ease);
}

stage::Tween StateTweenScale::Begin(const ScaleState& state) {
    return stage::Tween::Scale(this, state.Value, state.Duration).SetEase(state.Ease);
}

stage::Tween StateTweenRectTransform::Begin(const RectState& state) {
    using stage::Tween;
    auto all = Tween::Sequence();
    // Inserting every part at time 0 makes the four run side by side, so the whole sequence lasts
    // `Duration`, not four times as long. The caller gets one tween to stop or complete.
    for (const Tween& part : {Tween::AnchorMax(_target, state.AnchorMax, state.Duration),
             Tween::AnchorMin(_target, state.AnchorMin, state.Duration),
             Tween::MoveAnchored(_target, state.AnchoredPosition, state.Duration),
             Tween::SizeDelta(_target, state.SizeDelta, state.Duration)})
        all.Insert(0, part.SetEase(state.Ease));
    return all;
}

// Sets the same four properties as `Begin`, so a state looks the same whether it is tweened or set
// at once. A property added to one must be added to the other.
void StateTweenRectTransform::Show(const RectState& state) {
    _target->SetAnchors(state.AnchorMin, state.AnchorMax);
    _target->SetSizeDelta(state.SizeDelta);
    _target->SetAnchoredPosition(state.AnchoredPosition);
}

}  // namespace Foundation
