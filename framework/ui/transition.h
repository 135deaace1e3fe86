// Animations with which views appear and disappear.
#pragma once

#include <functional>
#include <memory>

#include "framework/core/base_engine_behaviour.h"
#include "framework/core/tweens_collection.h"
#include "stage/core/event.h"

namespace Foundation {

// Screens, popups and application states wait for transitions. So each run calls back exactly once, even if its
// animation fails or this component is destroyed. Derived classes only have to start the animation.
class Transition : public BaseEngineBehaviour {
public:
    enum class TransitionType { In, Out };
    enum class State { Completed, In, Out };
    using Callback = std::function<void()>;

    // Starts the transition, and calls back when it has finished: immediately if there is no animation. If an earlier
    // run hasn't finished, its callback is called now, and the new run replaces it.
    void StartTransition(TransitionType type, Callback onCompleted);
    // Returns the transition that is running, or Completed.
    State CurrenState() const {
        if (!_onCompleted) return State::Completed;
        return _type == TransitionType::In ? State::In : State::Out;
    }
    void KillTweens() { Tweens().KillAllTweens(); }

protected:
    virtual void In() {}
    virtual void Out() {}
    // Whether the animation is still running. Endless tweens don't count. Called right after the start, and then late
    // in each frame.
    virtual bool IsPlaying() { return _tweens.HaveAnyEndingTweens(); }
    // Called when the animation has finished, before the callback.
    virtual void OnFinished(TransitionType) {}
    virtual bool CanCompleteTweensOnKill() const { return false; }

    // Adds a tween that this transition waits for.
    stage::Tween Play(const stage::Tween& tween) { return _tweens.Register(tween, CanCompleteTweensOnKill()); }
    TweensCollection& Tweens() { return _tweens; }

    void OnBaseMonoDestroy() override;

private:
    void CheckFinished();
    void Report();

    TweensCollection _tweens;
    TransitionType _type = TransitionType::In;
    Callback _onCompleted;
    stage::Subscription _watch;

    STAGE_DESCRIBE(Transition, (BaseEngineBehaviour))
    BOOST_DESCRIBE_NESTED_ENUM(TransitionType, In, Out)
};

}  // namespace Foundation
