// Moves the application from one state to the next. If the next state fails, returns to an earlier one.
//
//     fsm->AddState(StateId::Lobby, std::make_shared<LobbyState>(), {.IsFallback = true})
//         .AddTransition(StateTransitionId::ToSaga, StateId::Saga);
//     fsm->SetInitialState(StateId::Lobby);
//     …
//     fsm->PerformTransition(StateTransitionId::ToSaga);
#pragma once

#include <map>
#include <memory>
#include <string_view>
#include <vector>

#include "framework/core/analytics_service.h"
#include "framework/core/back_handle_service.h"
#include "framework/states/fsm_state.h"

namespace Foundation {

class UiBlockerController;

class FSM : public IService, public IBackHandleFeatureListener, public ServiceAccess<FSM> {
public:
    FSM();
    ~FSM() override;

    // Raised when the screens of a new state have appeared. For the initial state, raised before its screens are
    // created.
    stage::Event<FSMState&> OnStateChange;

    void Init(ServiceResolver& serviceResolver, ConfigResolver& configResolver) override;

    // Adds a state. Throws if there is already one with this id.
    template <stage::DescribedEnum TState>
    FSMState& AddState(TState id, std::shared_ptr<FSMState> state, FSMStateSettings settings = {}) {
        return AddState(static_cast<int>(id), stage::EnumName(id), std::move(state), settings);
    }
    template <stage::DescribedEnum TState>
    void SetInitialState(TState id) {
        SetInitialState(static_cast<int>(id));
    }

    // Changes to another state. If another transition is running, or if the current state has no such transition, only
    // logs an error. `onComplete` is called before this returns and always reports a success.
    template <stage::DescribedEnum TTransition>
    void PerformTransition(TTransition transition, const ResultCallback& onComplete = {}) {
        PerformTransition(static_cast<int>(transition));
        if (onComplete) onComplete({});
    }

    // Returns the current state. During a transition, this is the old state until the new one has been entered.
    const std::shared_ptr<FSMState>& CurrentState() const { return _currentState; }
    // Whether a state is being left, and the next one hasn't been entered yet.
    bool IsInTransition() const { return _transitionActive; }
    // Returns how many times a state has been entered so far. If this number has changed, the player has left the state
    // that was current before.
    int StateNumber() const { return _stateNumber; }

    BackHandleResult OnBackButtonPressed() override;
    // Disposes the screens of all states. No state can be entered after this.
    void DisposeStates();

    const std::shared_ptr<ServiceResolver>& GetServiceResolver() const { return _serviceResolver; }

private:
    using StatePtr = std::shared_ptr<FSMState>;

    void OnDispose() override;
    FSMState& AddState(int id, std::string name, StatePtr state, FSMStateSettings settings);
    void SetInitialState(int id);
    void PerformTransition(int transitionId);
    const StatePtr& StateOf(int id) const;

    void MoveTo(const StatePtr& next, bool isFallback);
    void LeaveAndEnter(const StatePtr& next, ResultCallback onComplete);
    void CompleteTransition(const StatePtr& next, const Result<>& result, bool isFallback);
    void FailTransition();
    void MoveToFallback();
    void Emit(EventCategory category) const;

    std::shared_ptr<ServiceResolver> _serviceResolver;
    std::shared_ptr<ConfigResolver> _configResolver;
    std::map<int, StatePtr> _states;
    // The states that were entered by transitions, the latest one last.
    std::vector<StatePtr> _performedStates;
    StatePtr _currentState;
    StatePtr _previousState;
    bool _transitionActive = false;
    int _activeTransition = 0;
    int _stateNumber = 0;
    // Whether the oldest state was used as a fallback, and no state has been entered in the usual way since then.
    bool _hasReturnedToOldest = false;
    bool _isEnding = false;
    std::shared_ptr<UiBlockerController> _uiBlocker;
    // The old and the new state of the latest transition, for analytics.
    AnalyticsFields _reported;
};

// The state machine of the application. Services and controllers find it by this type.
class ClientFSM final : public FSM {};

}  // namespace Foundation
