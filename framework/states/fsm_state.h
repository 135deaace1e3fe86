// The main states of the application: signing in, the lobby, a room. A state creates its screens when it is entered,
// and disposes them when it is left.
//
//     class LobbyState final : public FSMState {
//         void OnStateEnter(ResultCallback done) override { CreateController<LobbyController>()->Initialize(done); }
//     };
#pragma once

#include <map>
#include <memory>
#include <string>

#include "framework/core/timer_service.h"
#include "framework/ui/controller.h"
#include "framework/ui/transition.h"
#include "stage/core/enum.h"

namespace Foundation {

class FSM;

struct FSMStateSettings {
    // Whether the player can return to this state if entering another one fails.
    bool IsFallback = false;
    // Whether popups have to wait while this is the current state.
    bool IsBlockingPopups = false;
    // The longest time for which a transition of the state's screens blocks presses.
    int MaxTransitionTimeMS = 8000;
};

class FSMState : public std::enable_shared_from_this<FSMState>, public ServiceAccess<FSMState> {
public:
    FSMState() = default;
    FSMState(const FSMState&) = delete;
    FSMState& operator=(const FSMState&) = delete;
    virtual ~FSMState() = default;

    template <stage::DescribedEnum TTransition, stage::DescribedEnum TState>
    FSMState& AddTransition(TTransition transition, TState next) {
        return AddTransition(static_cast<int>(transition), static_cast<int>(next));
    }

    int StateId() const { return _stateId; }
    template <stage::DescribedEnum TState>
    bool Is(TState state) const {
        return _stateId == static_cast<int>(state);
    }
    // Returns the name for logs, such as "Lobby".
    const std::string& StateIdName() const { return _stateIdName; }
    bool IsFallback() const { return _settings.IsFallback; }
    bool IsBlockingPopups() const { return _settings.IsBlockingPopups; }
    int MaxTransitionTimeMS() const { return _settings.MaxTransitionTimeMS; }
    // Whether waiting popups open as soon as they are unblocked. If false, they wait until another popup is requested
    // or closed.
    bool TriggerPopupsAutomatically = true;

    // Whether the state's screens are appearing or disappearing, or have never appeared.
    bool BlockTransitions() const { return _blockTransitions; }

    ControllerContainer& Container() { return _container; }
    const std::shared_ptr<ServiceResolver>& GetServiceResolver() const { return _serviceResolver; }

    // Whether open popups are closed before this state is entered.
    virtual bool ClosePopupsOnEnter() const { return true; }

protected:
    // Creates the screens. Has to call back once, when they are ready to be shown.
    virtual void OnStateEnter(ResultCallback onComplete) = 0;
    // Called when the screens have appeared. Not called when the client starts in this state.
    virtual void OnStateReady(const Result<>&) {}
    // Called when the state is left or couldn't be entered, before its screens are disposed. Not called when the client
    // quits.
    virtual void OnStateExit() {}
    virtual void HandleBackButton();

    // Creates a controller that is disposed when the state is left.
    template <IsController T>
    std::shared_ptr<T> CreateController() {
        return CreateController(std::make_shared<T>());
    }
    template <IsController T>
    std::shared_ptr<T> CreateController(std::shared_ptr<T> controller) {
        AddNew(controller);
        return controller;
    }
    void AddController(const std::shared_ptr<ControllerBase>& controller);

    std::shared_ptr<FSM> Fsm() const { return _fsm.lock(); }

    // Ends the subscription when the state is left.
    void Keep(stage::Subscription subscription) { _subscriptions += std::move(subscription); }

private:
    friend class FSM;

    void Init(int stateId, std::string name, FSM& fsm, FSMStateSettings settings);
    FSMState& AddTransition(int transitionId, int stateId);
    // Returns -1 and logs an error if this state has no such transition.
    int NextState(int transitionId) const;
    void AddNew(const std::shared_ptr<ControllerBase>& controller);

    void StartState(ResultCallback onComplete);
    void ExitState();
    void StartTransition(Transition::TransitionType type, ResultCallback onComplete);
    void ShowLoadingScreen();
    void DropLoadingScreen();

    std::weak_ptr<FSM> _fsm;
    std::shared_ptr<ServiceResolver> _serviceResolver;
    int _stateId = -1;
    std::string _stateIdName;
    FSMStateSettings _settings;
    std::map<int, int> _transitionStateMap;
    ControllerContainer _container;
    stage::Subscriptions _subscriptions;

    bool _isEntered = false;
    bool _blockTransitions = true;
    // The number of the latest transition. It changes when a transition begins and when it ends, so that late callbacks
    // of an earlier transition are ignored.
    int _transitionNumber = 0;
    std::shared_ptr<LoadingScreenController> _loadingScreen;
};

}  // namespace Foundation
