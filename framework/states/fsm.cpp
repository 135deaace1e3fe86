/*
 * Runs one state at a time and moves between states in steps that may take many frames.
 * PerformTransition closes popups if needed, MoveTo records the old state, LeaveAndEnter exits it
 * and starts the next one, and CompleteTransition either makes that one current or reports a
 * failure, after which MoveToFallback sends an earlier state along the same path.
 * `_transitionActive` stays set all the way, including fallbacks, so a second transition can't cut
 * in. Init has to run before states are added, and SetInitialState before the first transition.
 */
#include "framework/states/fsm.h"

#include "framework/core/client.h"
#include "framework/core/mono_service.h"
#include "framework/logs/debugger.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "framework/ui/popups/ui_blocker.h"
#include "stage/core/log.h"
#include "stage/core/stage.h"
#include "stage/widgets/last_taps.h"

namespace Foundation {

namespace {

constexpr const char* NoFallback = "Couldn't find a fallback state - restarting app";

}  // namespace

FSM::FSM() = default;
FSM::~FSM() = default;

void FSM::Init(ServiceResolver& serviceResolver, ConfigResolver& configResolver) {
    _serviceResolver = serviceResolver.shared_from_this();
    _configResolver = configResolver.shared_from_this();
    if (const auto backHandle = GetService<IBackHandleService>()) backHandle->Register(*this, BackHandlePriority::FSM);
}

// The state copies this machine's service resolver in its own Init, so a state added before
// FSM::Init would keep a null one. If the id is taken, the new state has already been initialized
// when this throws, but the stored one stays in place.
FSMState& FSM::AddState(int id, std::string name, StatePtr state, FSMStateSettings settings) {
    state->Init(id, name, *this, settings);
    if (!_states.emplace(id, state).second) throw std::logic_error("the state " + name + " was added before");
    return *state;
}

// The returned reference points into the map. Adding states doesn't move it, but `_states.clear()`
// in OnDispose ends it. A transition that leads to an id that was never added is noticed here, not
// in AddTransition.
const FSM::StatePtr& FSM::StateOf(int id) const {
    const auto found = _states.find(id);
    if (found == _states.end()) throw std::out_of_range("there is no state with the id " + std::to_string(id));
    return found->second;
}

// Enters the first state without an Out or In transition. A failure is only logged, with no
// fallback. The state isn't put into `_performedStates`, so it becomes a fallback candidate only
// after a transition has entered it again.
void FSM::SetInitialState(int id) {
    const StatePtr state = StateOf(id);
    // Created once and reused by later calls. PerformTransition uses the blocker without a null
    // check and relies on this.
    if (!_uiBlocker) {
        CanvasSettings top{.AutoSetTopLayer = true, .SortingOrder = -1};
        _uiBlocker = UiBlockerController::CreateUiBlocker(*GetControllerFactory(), {top, true}, "FSM Blocker");
        _uiBlocker->EnableBlocker(false);
        _uiBlocker->SetNoDestroy();
    }
    _currentState = state;
    ++_stateNumber;
    OnStateChange.Raise(*state);
    state->StartState([](const Result<>& result) {
        if (result.Failed()) Debugger::LogError("Initial state initialization has failed", result.ToString());
    });
}

void FSM::PerformTransition(int transitionId) {
    // Ignore calls from code that hasn't noticed that the client is ending.
    if (_isEnding) return;
    // Has to come before the null check below only in the sense that it needs no check itself: a
    // transition can't become active without a current state.
    if (_transitionActive) {
        return Debugger::LogError(
            "[FSM] Transition T1 is already active while trying to perform T2, Current state is S",
            "T1 : " + std::to_string(_activeTransition) + ", T2: " + std::to_string(transitionId) +
                ", S: " + std::to_string(_currentState->StateId()));
    }
    if (!_currentState)
        return Debugger::LogError("[FSM] A transition was ignored: there is no current state yet",
            "transition " + std::to_string(transitionId));
    // A negative id means that there is no such transition, so states that are targets need ids of
    // zero or more.
    const int nextId = _currentState->NextState(transitionId);
    if (nextId < 0) return;

    // Set before popups, states or subscribers get to run, because a transition requested by one
    // of them has to be refused.
    _transitionActive = true;
    _activeTransition = transitionId;
    _uiBlocker->EnableBlocker(true);
    // Forget the tap that has started this transition. Otherwise, the player's first press in the next state could
    // count as the second half of a double tap, and would be ignored.
    stage::Get<stage::LastTaps>().Forget();
    try {
        const auto popups = GetPopupService();
        if (popups) popups->ChangeBlockState(true);
        const StatePtr next = StateOf(nextId);
        // `self` keeps the machine alive while the popups are closing. `_reported` is filled
        // before the first event is sent, because the later events of this transition send the
        // same pair.
        const auto move = [this, self = shared_from_this(), next](const Result<>&) {
            _reported = {{"from", _currentState->StateId()}, {"to", next->StateId()}};
            Emit(EventCategory::intent);
            MoveTo(next, false);
        };
        if (popups && next->ClosePopupsOnEnter()) popups->CloseAllPopups(PopupCloseCommand::CloseIfActive, move);
        else move({});
    } catch (...) {
        // Reached, for example, when StateOf throws for an unknown target. The failure is then
        // handled like that of a state that couldn't start.
        Debugger::LogError("Perform transition failed: " + stage::DescribeCurrentException());
        FailTransition();
    }
}

// `_currentState` changes only when a state has been entered. After a failed attempt it is still
// the state that was being left, so a fallback records the same `_previousState` again.
void FSM::MoveTo(const StatePtr& next, bool isFallback) {
    Debugger::Log("Perform transition from: " + std::to_string(_currentState->StateId()) +
                  " to: " + std::to_string(next->StateId()));
    _previousState = _currentState;
    LeaveAndEnter(next,
        InAnyCase([this, next, isFallback](const Result<>& result) { CompleteTransition(next, result, isFallback); }));
}

// Disposes the old screens before the next state creates its own. With `StateDelayFrames` = 2
// there are four waits, before the Out transition, the exit, the start and `onComplete`: 8 frames
// on top of the animations. With 0, or without a mono service, the steps run directly.
void FSM::LeaveAndEnter(const StatePtr& next, ResultCallback onComplete) {
    const ClientConfig& config = _configResolver->GetClientConfig();
    const StatePtr current = _currentState;
    if (config.SkipStateOutTransition) {
        current->ExitState();
        return next->StartState(std::move(onComplete));
    }

    // Wait for `StateDelayFrames` frames before each step. If the client is ending, skip the remaining steps.
    const auto after = [this, self = shared_from_this(), frames = config.StateDelayFrames](std::function<void()> step) {
        const auto go = [this, self, step = std::move(step)] {
            if (!_isEnding) step();
        };
        const auto mono = frames > 0 ? GetMonoService() : nullptr;
        mono ? mono->WaitForUpdateFrames(frames, stage::InAnyCase(go)) : go();
    };
    // `[=]` copies the shared pointers, even though `next` is a reference parameter, so both
    // states live until the last step has run.
    after([=] {
        current->StartTransition(Transition::TransitionType::Out, [=](const Result<>&) {
            after([=] {
                current->ExitState();
                after([=] { next->StartState([=](const Result<>& result) { after([=] { onComplete(result); }); }); });
            });
        });
    });
}

void FSM::CompleteTransition(const StatePtr& next, const Result<>& result, bool isFallback) {
    if (_isEnding) return;
    if (result.Failed()) {
        Debugger::LogError(
            "[FSM] Perform transition failed", "StateIdName: " + next->StateIdName() + " result: " + result.ToString());
        // Exit the failed state: otherwise, the screens that it has already created would stay visible.
        next->ExitState();
        return FailTransition();
    }
    // The next state becomes current before its screens appear. From here on another transition is
    // accepted, even while the In transition is still running.
    _currentState = next;
    _transitionActive = false;
    ++_stateNumber;
    if (!isFallback) _hasReturnedToOldest = false;
    // MoveToFallback has removed a fallback state from this list, so this also puts it back as the
    // latest one.
    _performedStates.push_back(next);
    _uiBlocker->EnableBlocker(false);
    next->StartTransition(Transition::TransitionType::In, InAnyCase([this, next](const Result<>& ready) {
        // Ignore the callbacks of screens that were disposed because the client is ending.
        if (_isEnding) return;
        // Report to analytics first: a subscriber may start the next transition immediately, which changes
        // `_reported`.
        Emit(EventCategory::completed);
        OnStateChange.Raise(*next);
        next->OnStateReady(ready);
    }));
    if (isFallback) {
        if (const auto alerts = GetService<ISystemAlertsService>())
            alerts->ShowSmartAlertMessage({}, [next](const Result<>& closed) {
                Debugger::LogError("Try transition to fallback state: " + next->StateIdName() +
                                   " finished successfully with error code: " + std::to_string(closed.ErrorCode()) +
                                   " result: " + closed.ToString());
            });
    }
}

void FSM::FailTransition() {
    Emit(EventCategory::failed);
    MoveToFallback();
}

// Searches backwards and drops the states it passes, so repeated failures can't try the same
// entries forever. Example: the list is 1, 2, 3, where 1 and 2 are fallbacks, and going from 3 to
// 4 fails. 3 is dropped, 2 qualifies and is entered. If 2 fails too, 1 is tried, and after that
// the list is empty and the client restarts.
void FSM::MoveToFallback() {
    StatePtr fallback;
    bool qualifies = false;
    while (!qualifies && !_performedStates.empty()) {
        fallback = _performedStates.back();
        _performedStates.pop_back();
        qualifies = fallback->IsFallback() && fallback != _previousState;
    }
    // If none of the earlier states qualifies, return to the oldest one instead of restarting the client. Try this only
    // once, because that state may fail too.
    if (fallback && (qualifies || !std::exchange(_hasReturnedToOldest, true))) {
        Debugger::LogError("Try transition to fallback state: " + fallback->StateIdName() +
                           " from: " + _currentState->StateIdName() +
                           " previous: " + (_previousState ? _previousState->StateIdName() : ""));
        return MoveTo(fallback, true);
    }
    _transitionActive = false;
    Debugger::LogError(NoFallback, "StateIdName " + (_previousState ? _previousState->StateIdName() : ""));
    // Runs when the alert calls back, or at once if there is no alerts service.
    const auto restart = [](const Result<>&) { Client::RestartApplication(NoFallback); };
    if (const auto alerts = GetService<ISystemAlertsService>())
        alerts->ShowAlertMessage("Oops", "Something went wrong", "Ok", restart);
    else restart({});
}

BackHandleResult FSM::OnBackButtonPressed() {
    if (!_currentState) return BackHandleResult::Skipped;
    // Ignore the back key during a transition, like touches.
    if (!_transitionActive) _currentState->HandleBackButton();
    return BackHandleResult::Handled;
}

// The flag is set first, because disposing screens may run callbacks that would otherwise carry on
// with a transition.
void FSM::DisposeStates() {
    _isEnding = true;
    for (const auto& [id, state] : _states) state->Container().Dispose();
}

// The resolver is released last, because the back handle service is still looked up at the start.
void FSM::OnDispose() {
    _isEnding = true;
    if (const auto backHandle = GetService<IBackHandleService>()) backHandle->Unregister(*this);
    if (_currentState) _currentState->DropLoadingScreen();
    OnStateChange.Clear();
    _states.clear();
    _performedStates.clear();
    if (_uiBlocker) std::exchange(_uiBlocker, nullptr)->Dispose();
    _serviceResolver.reset();
}

void FSM::Emit(EventCategory category) const {
    if (const auto analytics = GetAnalyticsService()) analytics->Emit(EventName::state_transition, category, _reported);
}

}  // namespace Foundation
