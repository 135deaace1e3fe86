// The large states of the application: signing in, the lobby, a room. Each brings its screens when it is entered and
// takes them away when it is left.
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
    // The player may come back here when entering another state fails.
    bool IsFallback = false;
    // Popups wait while this state is the current one.
    bool IsBlockingPopups = false;
    // After that, the loading screen no longer covers screens that are slow to come or go.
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
    // "Lobby", for logs.
    const std::string& StateIdName() const { return _stateIdName; }
    bool IsFallback() const { return _settings.IsFallback; }
    bool IsBlockingPopups() const { return _settings.IsBlockingPopups; }
    int MaxTransitionTimeMS() const { return _settings.MaxTransitionTimeMS; }
    // Off: popups that wait here come when somebody asks for them.
    bool TriggerPopupsAutomatically = true;

    // Its screens are on their way in or out, or have never been in.
    bool BlockTransitions() const { return _blockTransitions; }

    ControllerContainer& Container() { return _container; }
    const std::shared_ptr<ServiceResolver>& GetServiceResolver() const { return _serviceResolver; }

    // Popups of the state before this one are closed first.
    virtual bool ClosePopupsOnEnter() const { return true; }

protected:
    // Makes the screens. Calls back once, when they are ready to be shown.
    virtual void OnStateEnter(ResultCallback onComplete) = 0;
    // The screens are in.
    virtual void OnStateReady(const Result<>&) {}
    // Before the screens end.
    virtual void OnStateExit() {}
    virtual void HandleBackButton();

    // Controllers that end when the state is left.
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

    // Ends when the state is left.
    void Keep(stage::Subscription subscription) { _subscriptions += std::move(subscription); }

private:
    friend class FSM;

    void Init(int stateId, std::string name, FSM& fsm, FSMStateSettings settings);
    FSMState& AddTransition(int transitionId, int stateId);
    // -1, and an error in the log, when there is none.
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
    // Counts on when one begins and when it ends, so that each hears of its own screens only.
    int _transitionNumber = 0;
    std::shared_ptr<LoadingScreenController> _loadingScreen;
};

}  // namespace Foundation
