// Moves the application from one state to the next, and back when the next one fails.
//
//     fsm->AddState(StateId::Lobby, std::make_shared<LobbyState>(), {.IsFallback = true})
//         .AddTransition(StateTransitionId::ToRoom, StateId::Room);
//     fsm->SetInitialState(StateId::Lobby);
//     …
//     fsm->PerformTransition(StateTransitionId::ToRoom);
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

    // With the state whose screens have just come in; the initial state comes without any.
    stage::Event<FSMState&> OnStateChange;

    void Init(ServiceResolver& serviceResolver, ConfigResolver& configResolver) override;

    // Throws when there is a state of this id already.
    template <stage::DescribedEnum TState>
    FSMState& AddState(TState id, std::shared_ptr<FSMState> state, FSMStateSettings settings = {}) {
        return AddState(static_cast<int>(id), stage::EnumName(id), std::move(state), settings);
    }
    template <stage::DescribedEnum TState>
    void SetInitialState(TState id) {
        SetInitialState(static_cast<int>(id));
    }

    // Refused, with an error in the log, while another one runs and where the current state knows no such way. The
    // callback only tells that the request was heard.
    template <stage::DescribedEnum TTransition>
    void PerformTransition(TTransition transition, const ResultCallback& onComplete = {}) {
        PerformTransition(static_cast<int>(transition));
        if (onComplete) onComplete({});
    }

    // During the first steps of a transition this is still the old one.
    const std::shared_ptr<FSMState>& CurrentState() const { return _currentState; }
    // One state has been left, or is about to be, and the next one has not come yet.
    bool IsInTransition() const { return _transitionActive; }
    // How often a state was entered: tells one visit from the next.
    int StateNumber() const { return _stateNumber; }

    BackHandleResult OnBackButtonPressed() override;
    // Ends all screens. No others come.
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
    // Entered by transitions, the latest last.
    std::vector<StatePtr> _performedStates;
    StatePtr _currentState;
    StatePtr _previousState;
    bool _transitionActive = false;
    int _activeTransition = 0;
    int _stateNumber = 0;
    // And no state has been entered in the usual way since.
    bool _hasReturnedToOldest = false;
    bool _isEnding = false;
    std::shared_ptr<UiBlockerController> _uiBlocker;
    // Where the latest transition leads, for analytics.
    AnalyticsFields _reported;
};

// The application's own, as services and controllers find it.
class ClientFSM final : public FSM {};

}  // namespace Foundation
