/*
 * Runs an animation and reports its end through a stored callback, which also marks the run as
 * unfinished while it is set. StartTransition starts the animation and has CheckFinished look at
 * IsPlaying late in each frame; once nothing plays, Report ends that watch and calls back.
 * Exceptions are logged and don't stop the run from reaching its callback.
 */
#include "framework/ui/transition.h"

#include "framework/logs/debugger.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"

namespace Foundation {

STAGE_REGISTER(Transition);

void Transition::StartTransition(TransitionType type, Callback onCompleted) {
    const stage::Ref<Transition> self = this;
    // A missing callback is replaced by an empty function, because an empty _onCompleted means
    // that nothing is running.
    const Callback interrupted = std::exchange(
        _onCompleted, onCompleted ? std::move(onCompleted) : [] {});
    _type = type;
    try {
        if (!IsDestroyed()) type == TransitionType::In ? In() : Out();
    } catch (...) {
        Debugger::LogException("[View][Transition] " + GetObject().Path());
    }
    if (interrupted) interrupted();
    // The interrupted callback may have destroyed this component.
    if (!self || !_onCompleted) return;
    // Check whether the animation has finished, now and late in each frame, after the animation has moved.
    _watch = stage::Get<stage::Loop>().At(stage::Phase::LateUpdate).Subscribe([this] { CheckFinished(); });
    CheckFinished();
}

void Transition::CheckFinished() {
    bool isPlaying = false;
    try {
        isPlaying = !IsDestroyed() && IsPlaying();
    } catch (...) {
        Debugger::LogException("[View][Transition] " + GetObject().Path());
    }
    if (!isPlaying) Report();
}

void Transition::Report() {
    _watch.End();
    const Callback onCompleted = std::exchange(_onCompleted, {});
    if (!onCompleted) return;
    try {
        if (!IsDestroyed()) OnFinished(_type);
    } catch (...) {
        Debugger::LogException("[View][Transition] " + GetObject().Path());
    }
    // This comes last, since the callback may destroy this component or start the next run.
    onCompleted();
}

void Transition::OnBaseMonoDestroy() {
    _watch.End();
    _tweens.KillAllTweens();
    if (const Callback onCompleted = std::exchange(_onCompleted, {})) onCompleted();
}

}  // namespace Foundation

namespace stage {

STAGE_COMPILE(Foundation::Transition);

}  // namespace stage
