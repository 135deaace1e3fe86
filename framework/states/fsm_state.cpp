/*
 * Carries one state through its life: starting it, moving its screens in and out, and cleaning up.
 * The state machine calls StartState, then an In transition once the state has reported success,
 * and ExitState to leave, usually after an Out transition. `_transitionNumber` links these steps:
 * the callbacks of the queue and the timer compare it with the number they captured and do nothing
 * if it has changed. Exceptions from OnStateEnter and OnStateExit are caught here, so that the
 * machine can go on.
 */
#include "framework/states/fsm_state.h"

#include "framework/logs/debugger.h"
#include "framework/states/fsm.h"
#include "framework/states/loading_screen.h"
#include "framework/ui/controller_factory.h"
#include "stage/core/log.h"

namespace Foundation {

// The machine owns its states, so the state refers back to it weakly; a shared pointer would keep
// both alive forever.
void FSMState::Init(int stateId, std::string name, FSM& fsm, FSMStateSettings settings) {
    _stateId = stateId;
    _stateIdName = std::move(name);
    _settings = settings;
    _fsm = std::static_pointer_cast<FSM>(fsm.shared_from_this());
    _serviceResolver = fsm.GetServiceResolver();
}

// Allows one target for each transition id. The target isn't looked up here, so states can be
// declared in any order.
FSMState& FSMState::AddTransition(int transitionId, int stateId) {
    if (!_transitionStateMap.emplace(transitionId, stateId).second)
        throw std::logic_error("state " + _stateIdName + " already has a transition " + std::to_string(transitionId));
    return *this;
}

int FSMState::NextState(int transitionId) const {
    if (const auto found = _transitionStateMap.find(transitionId); found != _transitionStateMap.end())
        return found->second;
    Debugger::LogError("[Service][FSM][State] failed to find next state by transition",
        "transition " + std::to_string(transitionId) + ", state " + _stateIdName);
    return -1;
}

void FSMState::AddNew(const std::shared_ptr<ControllerBase>& controller) {
    GetControllerFactory()->InjectDependencies(*controller);
    AddController(controller);
}

// Needs a state that is already owned by a shared pointer, so controllers can't be added in a
// state's constructor.
void FSMState::AddController(const std::shared_ptr<ControllerBase>& controller) {
    controller->SetParentState(shared_from_this());
    _container.Add(controller);
}

void FSMState::HandleBackButton() { Debugger::Log("State does not support back button"); }

// Every copy of `complete` shares `report`. The first call empties it before passing the result
// on, so a second call, even one made from inside the first, finds nothing and is only logged.
void FSMState::StartState(ResultCallback onComplete) {
    _isEntered = true;
    // Make sure that the state machine isn't called back twice.
    const auto report = std::make_shared<ResultCallback>(std::move(onComplete));
    const auto complete = [this, self = shared_from_this(), report](const Result<>& result) {
        const ResultCallback onCompleteOnce = std::exchange(*report, {});
        if (!onCompleteOnce)
            return Debugger::LogError("[Service][FSM][State] " + _stateIdName +
                                          " has called back twice after its start; the second call is ignored",
                result.ToString());
        Debugger::Log("State initialized: " + _stateIdName);
        onCompleteOnce(result);
    };
    try {
        OnStateEnter(complete);
    } catch (...) {
        const std::string reason = stage::DescribeCurrentException();
        Debugger::LogException("[Service][FSM][State] " + _stateIdName);
        // If the state had already called back before it threw, its result stands and the
        // exception is only logged.
        if (*report) complete(Result<>::Failure(reason));
    }
}

void FSMState::ExitState() {
    DropLoadingScreen();
    // If the next state fails, this function is called again. Leave the state only once.
    if (!std::exchange(_isEntered, false)) return;
    // OnStateExit runs while the screens still exist. An exception from it is logged, so that the
    // subscriptions and screens below are cleaned up anyway.
    try {
        OnStateExit();
    } catch (...) {
        Debugger::LogException("[Service][FSM][State] " + _stateIdName);
    }
    _subscriptions.End();
    // Ignore the callbacks of screens that are disposed before they have appeared completely.
    ++_transitionNumber;
    _container.Dispose();
}

// Example: if the number was 4, this transition is 5. Finishing makes it 6, and so does leaving
// the state early, so a timer or queue callback that still holds 5 does nothing.
void FSMState::StartTransition(Transition::TransitionType type, ResultCallback onComplete) {
    _blockTransitions = true;
    ShowLoadingScreen();
    const int number = ++_transitionNumber;
    const bool isIn = type == Transition::TransitionType::In;
    const std::string name = _stateIdName + " type: " + stage::EnumName(type);

    OperationsQueue queue;
    for (const auto& controller : _container.GetChildControllersByType()) {
        queue.And([controller, isIn](ResultCallback done) {
            isIn ? controller->StartAutoInTransition(std::move(done))
                 : controller->StartAutoOutTransition(std::move(done));
        });
    }
    // The queue's result is ignored and `onComplete` gets a success, so a failed animation doesn't
    // fail the transition. The number, the loading screen and the flag are settled first, because
    // `onComplete` may start the next transition.
    queue.Finally([=, this, self = shared_from_this(), onComplete = std::move(onComplete)](const Result<>&) {
        if (number != _transitionNumber) return;
        ++_transitionNumber;
        Debugger::Log("State out transition completed for state: " + name);
        DropLoadingScreen();
        _blockTransitions = false;
        onComplete({});
    });
    queue.Run("Start state transition: " + name);
    // The queue may have finished inside Run. In that case no timer is needed.
    if (number != _transitionNumber) return;

    // Remove the loading screen if the transition takes longer than `MaxTransitionTimeMS`. Don't cancel the transition,
    // because it may still finish.
    const auto giveUp = [=, this, self = shared_from_this()] {
        if (number != _transitionNumber) return;
        DropLoadingScreen();
        Debugger::LogError("State out transition timed out for state:",
            name + " timeOutDuration " + std::to_string(_settings.MaxTransitionTimeMS / 1000.0));
    };
    GetTimerService()->StartTimerMs(_settings.MaxTransitionTimeMS, stage::InAnyCase(giveUp));
}

// With the background and the image off, the screen serves to hold back presses during a
// transition. Without the service, the transition runs without it.
void FSMState::ShowLoadingScreen() {
    if (!_loadingScreen) {
        const auto service = GetService<LoadingScreenService>();
        if (!service) return;
        _loadingScreen = service->CreateLoadingScreen();
        _loadingScreen->ShowBlockerBg = false;
        _loadingScreen->ShowLoadingImg = false;
    }
    _loadingScreen->ShowLoadingScreen();
}

void FSMState::DropLoadingScreen() {
    if (!_loadingScreen) return;
    // The member is emptied first, so the next transition creates a new screen.
    const auto screen = std::exchange(_loadingScreen, nullptr);
    screen->HideLoadingScreen({}, true);
    screen->Dispose();
}

}  // namespace Foundation
