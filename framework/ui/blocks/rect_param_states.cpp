/*
 * Moves a RectTransform to a named state, either over time or at once. TweenToState and SetState
 * both go through ForEachParam, which visits the parameters of the states with that name. Before a
 * parameter is changed, TakeAxes removes its axes from the tweens in `_runs`, so that two tweens
 * never drive the same axis of the same parameter. The running tweens point into `_states`, so its
 * elements must stay where they are until the tweens end.
 */
#include "framework/ui/blocks/rect_param_states.h"

namespace Foundation {

STAGE_REGISTER(StateTweenRectTransformV2);

namespace {

using stage::RectTransform;
using stage::Vector3;

// How to read and set each RectTransformParam, in the order of that enumeration.
constexpr struct {
    // Every parameter passes through a Vector3, so that tweens need only one kind of code. For
    // those with two dimensions, the setter drops z.
    Vector3 (*Get)(const RectTransform&);
    void (*Set)(RectTransform&, Vector3);
} Params[] = {
    {[](const RectTransform& r) { return Vector3(r.AnchorMax()); },
        [](RectTransform& r, Vector3 v) { r.SetAnchorMax(v.XY()); }},
    {[](const RectTransform& r) { return Vector3(r.OffsetMax()); },
        [](RectTransform& r, Vector3 v) { r.SetOffsetMax(v.XY()); }},
    {[](const RectTransform& r) { return Vector3(r.AnchorMin()); },
        [](RectTransform& r, Vector3 v) { r.SetAnchorMin(v.XY()); }},
    {[](const RectTransform& r) { return Vector3(r.OffsetMin()); },
        [](RectTransform& r, Vector3 v) { r.SetOffsetMin(v.XY()); }},
    {[](const RectTransform& r) { return Vector3(r.AnchoredPosition()); },
        [](RectTransform& r, Vector3 v) { r.SetAnchoredPosition(v.XY()); }},
    {[](const RectTransform& r) { return Vector3(r.SizeDelta()); },
        [](RectTransform& r, Vector3 v) { r.SetSizeDelta(v.XY()); }},
    {[](const RectTransform& r) { return r.LocalPosition(); },
        [](RectTransform& r, Vector3 v) { r.SetLocalPosition(v); }},
    {[](const RectTransform& r) { return r.LocalRotation(); },
        [](RectTransform& r, Vector3 v) { r.SetLocalRotation(v); }},
    {[](const RectTransform& r) { return r.LocalScale(); }, [](RectTransform& r, Vector3 v) { r.SetLocalScale(v); }},
    {[](const RectTransform& r) { return Vector3(r.Pivot()); },
        [](RectTransform& r, Vector3 v) { r.SetPivot(v.XY()); }},
};

// Lets loops reach x, y and z by the same index as the arrays of chosen axes.
constexpr float Vector3::*Axes[] = {&Vector3::x, &Vector3::y, &Vector3::z};

// Returns an angle equivalent to `to`, so that a rotation from `from` takes the shorter way.
float Turned(float from, float to) { return from + std::remainder(to - from, 360.0f); }

}  // namespace

// If several states share the name, all of them are applied, in the order of the list. An unknown
// name does nothing.
template <class F>
void StateTweenRectTransformV2::ForEachParam(const std::string& stateName, F&& call) {
    if (IsDestroyed() || !_targetRectTransform) return;
    for (const State& state : _states)
        if (state._stateName == stateName)
            for (const RectTransformParamTween& param : state._paramsToTween) call(param);
}

std::array<bool, 3> StateTweenRectTransformV2::TakeAxes(const RectTransformParamTween& param) {
    const std::array<bool, 3> taken{param._changeX, param._changeY, param._changeZ};
    // Also clears out runs of other parameters whose tween is no longer set, so the list doesn't
    // keep growing.
    std::erase_if(_runs, [&](const std::shared_ptr<Run>& run) {
        if (run->param->_paramToTween != param._paramToTween) return !run->tween;
        bool isLeft = false;
        // The inner assignment takes the axes away from the older run, and `isLeft` notes whether
        // it has any left. If a run moves x and y and a new one takes x, the old one continues
        // with y; if both are taken, it is killed and removed.
        for (std::size_t i = 0; i < taken.size(); ++i) isLeft |= run->axes[i] = run->axes[i] && !taken[i];
        if (!isLeft) run->tween.Kill();
        return !isLeft;
    });
    return taken;
}

void StateTweenRectTransformV2::TweenToState(const std::string& stateName) {
    ForEachParam(stateName, [this](const RectTransformParamTween& param) { Begin(param); });
}

void StateTweenRectTransformV2::Begin(const RectTransformParamTween& param) {
    const auto run = std::make_shared<Run>();
    run->param = &param;
    // Must come before the run is added to `_runs`, or the run would lose its own axes.
    run->axes = TakeAxes(param);
    const auto& property = Params[static_cast<std::size_t>(param._paramToTween)];
    // The callbacks get a plain pointer, because a shared one would make the run and its tween
    // keep each other alive. `_runs` is what keeps the run in existence.
    run->tween = stage::Tween::Value(0.0f, 1.0f, param._duration, [this, run = run.get(), &property](float part) {
        // Read anew at each update, so that the axes this run doesn't drive keep what other tweens
        // or code have set.
        Vector3 value = property.Get(*_targetRectTransform);
        const bool isTurn = run->param->_paramToTween == RectTransformParam::Rotation;
        for (std::size_t i = 0; i < run->axes.size(); ++i) {
            if (!run->axes[i]) continue;
            const float from = run->from.*Axes[i], to = run->param->_target.*Axes[i];
            value.*Axes[i] = stage::Lerp(from, isTurn ? Turned(from, to) : to, part);
        }
        property.Set(*_targetRectTransform, value);
    });
    run->tween.SetTarget(_targetRectTransform)
        .SetEase(param._ease)
        .SetDelay(param._delay)
        .OnStart([this, run = run.get(), &property] {
            // The starting value is read in this callback and not when the tween is created, so
            // changes made in between are taken into account.
            run->from = property.Get(*_targetRectTransform);
            run->param->_events.OnStartTween.Raise();
        })
        .OnUpdate([&param] { param._events.OnTweenUpdate.Raise(); })
        .OnComplete([&param] { param._events.OnFinishTween.Raise(); });
    _runs.push_back(run);
}

void StateTweenRectTransformV2::SetState(const std::string& stateName) {
    ForEachParam(stateName, [this](const RectTransformParamTween& param) {
        // Taking the axes first keeps a running tween from overwriting the new value at its next
        // update.
        const auto taken = TakeAxes(param);
        const auto& property = Params[static_cast<std::size_t>(param._paramToTween)];
        Vector3 value = property.Get(*_targetRectTransform);
        for (std::size_t i = 0; i < taken.size(); ++i)
            if (taken[i]) value.*Axes[i] = param._target.*Axes[i];
        property.Set(*_targetRectTransform, value);
        param._events.OnSetState.Raise();
    });
}

void StateTweenRectTransformV2::KillTweens() {
    // The list is emptied before the first tween is killed, so the loop walks over its own copy
    // and `_runs` holds no killed tweens.
    for (const auto& run : std::exchange(_runs, {})) run->tween.Kill();
}

}  // namespace Foundation
