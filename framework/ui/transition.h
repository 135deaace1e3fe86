// How views come and go.
#pragma once

#include <functional>
#include <memory>

#include "framework/core/base_engine_behaviour.h"
#include "framework/core/tweens_collection.h"
#include "stage/core/event.h"

namespace Foundation {

// Screens, popups and states wait for transitions, so each run reports exactly once, whatever becomes of its animation
// and of this component. Derived classes only start the animation.
class Transition : public BaseEngineBehaviour {
public:
    enum class TransitionType { In, Out };
    enum class State { Completed, In, Out };
    using Callback = std::function<void()>;

    // At once when there is nothing to wait for. A run that is still going on reports and gives way.
    void StartTransition(TransitionType type, Callback onCompleted);
    // What runs; Completed when nothing does.
    State CurrenState() const {
        if (!_onCompleted) return State::Completed;
        return _type == TransitionType::In ? State::In : State::Out;
    }
    void KillTweens() { Tweens().KillAllTweens(); }

protected:
    virtual void In() {}
    virtual void Out() {}
    // Whether the run has to be waited for; nobody waits for endless tweens. Asked right after it began, and late in
    // each frame.
    virtual bool IsPlaying() { return _tweens.HaveAnyEndingTweens(); }
    // The animation came to its end, and nobody has been told yet.
    virtual void OnFinished(TransitionType) {}
    virtual bool CanCompleteTweensOnKill() const { return false; }

    // What it waits for.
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
