// Blocks with named states. The template defines what each state looks like, and an event selects the state.
// docs/templates.md explains how templates use blocks.
#pragma once

#include <concepts>
#include <cstdint>
#include <string>
#include <vector>

#include "framework/core/base_engine_behaviour.h"
#include "stage/assets/wired_event.h"
#include "stage/motion/tween.h"
#include "stage/scene/transform.h"
#include "stage/screen/canvas.h"

namespace Foundation {

class BaseStringStateTween : public BaseEngineBehaviour {
public:
    // Raised when a state has been reached, with the name that the template gives it.
    stage::Event<const std::string&> OnStateCompleted;

protected:
    // Returns the first state with this name, ignoring case. Returns null and logs an error if there is none.
    template <class TState>
    const TState* FindState(const std::vector<TState>& states, const std::string& name) const {
        for (const TState& state : states)
            if (stage::EqualIgnoringCase(state.Name, name)) return &state;
        ReportMissing(name);
        return nullptr;
    }

private:
    void ReportMissing(const std::string& name) const;
    STAGE_DESCRIBE(BaseStringStateTween, (BaseEngineBehaviour))
};

// Raises the event of a state. States are named with strings or with numbers. An unknown string is logged as an error,
// an unknown number is ignored.
template <class TName>
class StateSelector : public BaseStringStateTween {
public:
    void SetState(const TName& stateName) {
        OnWillChanged.Raise();
        if constexpr (std::same_as<TName, std::string>) {
            const State* state = this->FindState(_states, stateName);
            if (!state) return;
            state->OnSetState.Raise();
            OnStateCompleted.Raise(state->Name);
        } else {
            const auto state = std::find_if(
                _states.begin(), _states.end(), [&](const State& state) { return state.Name == stateName; });
            if (state != _states.end()) state->OnSetState.Raise();
        }
    }

private:
    struct State {
        TName Name{};
        stage::WiredEvent<> OnSetState;
        STAGE_DESCRIBE(State, (), Name, OnSetState)
    };

    stage::WiredEvent<> OnWillChanged;
    std::vector<State> _states;
    STAGE_DESCRIBE(StateSelector, (BaseStringStateTween), SetState, OnWillChanged, _states)
};

class StateString final : public StateSelector<std::string> {
    STAGE_DESCRIBE(StateString, (StateSelector<std::string>))
};
class StateLong final : public StateSelector<std::int64_t> {
    STAGE_DESCRIBE(StateLong, (StateSelector<std::int64_t>))
};

struct StateTweenEvents {
    stage::WiredEvent<> OnStartTween, OnFinishTween, OnSetState;
    STAGE_DESCRIBE(StateTweenEvents, (), OnStartTween, OnFinishTween, OnSetState)
};

struct TweenState {
    std::string Name;
    float Duration = 0;
    stage::Ease Ease = stage::Ease::Unset;
    StateTweenEvents Events;
    STAGE_DESCRIBE(TweenState, (), Name, Duration, Ease, Events)
};

// Changes to a state immediately, or with a tween.
template <std::derived_from<TweenState> TState>
class StateTween : public BaseStringStateTween {
public:
    void TweenToState(const std::string& stateName) {
        const TState* state = IsDestroyed() ? nullptr : this->FindState(_states, stateName);
        if (!state) return;
        std::exchange(_tween, {}).Kill(_whenReplaced);
        state->Events.OnStartTween.Raise();
        _tween = Begin(*state).OnComplete([this, state] {
            _tween = {};
            state->Events.OnFinishTween.Raise();
            OnStateCompleted.Raise(state->Name);
        });
    }
    // Changes to a state immediately. A running tween isn't stopped, and still ends in its own state.
    void SetState(const std::string& stateName) {
        const TState* state = IsDestroyed() ? nullptr : this->FindState(_states, stateName);
        if (!state) return;
        Show(*state);
        state->Events.OnSetState.Raise();
        OnStateCompleted.Raise(state->Name);
    }

protected:
    explicit StateTween(stage::TweenEnd whenReplaced) : _whenReplaced(whenReplaced) {}
    virtual stage::Tween Begin(const TState& state) = 0;
    virtual void Show(const TState& state) = 0;
    void OnBaseMonoDestroy() override { std::exchange(_tween, {}).Complete(); }

private:
    // How a running tween ends when another one replaces it.
    const stage::TweenEnd _whenReplaced;
    std::vector<TState> _states;
    stage::Tween _tween;
    STAGE_DESCRIBE(StateTween, (BaseStringStateTween), TweenToState, SetState, _states)
};

struct AlphaState : TweenState {
    float Alpha = 0;
    STAGE_DESCRIBE(AlphaState, (TweenState), Alpha)
};
class StateTweenCanvasGroup final : public StateTween<AlphaState> {
public:
    StateTweenCanvasGroup() : StateTween(stage::TweenEnd::Stop) {}

private:
    stage::Tween Begin(const AlphaState& state) override;
    void Show(const AlphaState& state) override { _target->SetAlpha(state.Alpha); }

    stage::Ref<stage::CanvasGroup> _target;
    STAGE_DESCRIBE(StateTweenCanvasGroup, (StateTween<AlphaState>), _target)
};

// Moves the object to where `Target` is when the tween starts.
struct MarkerState : TweenState {
    stage::Ref<stage::Transform> Target;
    STAGE_DESCRIBE(MarkerState, (TweenState), Target)
};
class StateTweenMoveToTarget final : public StateTween<MarkerState> {
public:
    StateTweenMoveToTarget() : StateTween(stage::TweenEnd::Stop) {}

private:
    stage::Tween Begin(const MarkerState& state) override;
    void Show(const MarkerState& state) override { GetTransform().SetPosition(state.Target->Position()); }
    STAGE_DESCRIBE(StateTweenMoveToTarget, (StateTween<MarkerState>))
};

struct ScaleState : TweenState {
    stage::Vector3 Value{1, 1, 1};
    STAGE_DESCRIBE(ScaleState, (TweenState), Value)
};
class StateTweenScale final : public StateTween<ScaleState> {
public:
    StateTweenScale() : StateTween(stage::TweenEnd::Complete) {}

private:
    stage::Tween Begin(const ScaleState& state) override;
    void Show(const ScaleState& state) override { GetTransform().SetLocalScale(state.Value); }
    STAGE_DESCRIBE(StateTweenScale, (StateTween<ScaleState>))
};

struct RectState : TweenState {
    stage::Vector2 AnchorMax, AnchorMin, AnchoredPosition, SizeDelta;
    STAGE_DESCRIBE(RectState, (TweenState), AnchorMax, AnchorMin, AnchoredPosition, SizeDelta)
};
class StateTweenRectTransform final : public StateTween<RectState> {
public:
    StateTweenRectTransform() : StateTween(stage::TweenEnd::Complete) {}

private:
    stage::Tween Begin(const RectState& state) override;
    void Show(const RectState& state) override;

    stage::Ref<stage::RectTransform> _target;
    STAGE_DESCRIBE(StateTweenRectTransform, (StateTween<RectState>), _target)
};

}  // namespace Foundation
