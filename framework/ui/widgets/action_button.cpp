/*
 * Turns a button press into an action of the action service. OnButtonClick copies all that the
 * action needs into a Press, and RunActionWithDelay and RunAction work on that copy alone, before
 * or after the current popup closes. When the action ends, OnActionDone tells the listeners and
 * starts the next button of a chain. The argument comes from the button's own fields, which
 * SetContext can fill from server data.
 */
#include "framework/ui/widgets/action_button.h"

#include "framework/core/timer_service.h"
#include "framework/logs/debugger.h"
#include "framework/ui/popups/popup_service.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/system/numbers.h"

namespace Foundation {

STAGE_REGISTER(FoundationActionButton);

void ActionButtonBase::OnStart() {
    ExtendedButton::OnStart();
    // An action ID of 0 stands for no action, so such a button doesn't listen to its own clicks.
    if (ActionId() != 0) _presses = OnClick.Subscribe([this] { OnButtonClick(); });
}

void ActionButtonBase::SimulateButtonClick(std::vector<stage::Ref<ActionButtonBase>> followingActions) {
    _followingActions = std::move(followingActions);
    OnButtonClick();
}

// The action that a press has requested. It has to run even if the button no longer exists: the same press may have
// closed the button's popup.
struct ActionButtonBase::Press {
    stage::Ref<ActionButtonBase> Button;
    int ActionId;
    std::string ActionName;
    std::any Argument;
    stage::Ref<ViewBase> View;
    float Delay;
    std::function<void()> OnComplete;
};

void ActionButtonBase::OnButtonClick() {
    Press press{this, ActionId(), ActionName(), Argument(), _callerView, _actionDelay, {}};
    const auto popups = GetPopupService();
    // Without a popup service there is nothing to close, so the action just runs.
    switch (popups ? GetAutomaticClose() : AutomaticClose::Disabled) {
        case AutomaticClose::Disabled: RunActionWithDelay(press); break;
        case AutomaticClose::Before:
            // The action runs whatever the result of closing is.
            popups->CloseCurrent(PopupCloseCommand::Close, [press](const Result<>&) { RunActionWithDelay(press); });
            break;
        case AutomaticClose::After:
            // Remember which popup is in front now: before the action has ended, another one may open on top of it.
            press.OnComplete = [popups, id = popups->GetTopActivePopupId()] { popups->Close(id); };
            RunActionWithDelay(press);
            break;
    }
    stage::Get<stage::Pointers>().Select(nullptr);
}

void ActionButtonBase::RunActionWithDelay(const Press& press) {
    // Run the action in a later frame, when the press has been handled completely.
    const auto services = GetServiceResolver();
    const auto timers = services && press.Delay > 0 ? services->Resolve<ITimerService>() : nullptr;
    // Without a positive delay, or without a timer service, the action is posted to the loop
    // instead of waiting for a timer.
    if (!timers) return stage::Get<stage::Loop>().Post(stage::InAnyCase([press] { RunAction(press); }));
    timers->StartTimer(press.Delay, stage::InAnyCase([press] { RunAction(press); }), TimeMode::RealTime);
}

void ActionButtonBase::RunAction(const Press& press) {
    const auto services = GetServiceResolver();
    const auto actions = services ? services->Resolve<IActionService>() : nullptr;
    // Without the action service nothing is called back, neither OnComplete nor OnActionDone.
    if (!actions) return;
    actions->RunAction(press.ActionId, press.ActionName, {.Data = press.Argument, .View = press.View.Get()},
        [press](const Result<>& result) {
            Debugger::Log("Button action " + press.ActionName + " finished successfully: " + result.ToString());
            // Closing the popup here may destroy the button, so the button is checked only
            // afterwards.
            if (press.OnComplete) press.OnComplete();
            if (press.Button) press.Button->OnActionDone(result);
        });
    if (press.Button) press.Button->OnActionBegun.Raise();
}

void ActionButtonBase::OnActionDone(const Result<>& result) {
    // A listener may destroy this button. `self` is then empty, and the members must no longer be
    // touched.
    const stage::Ref<ActionButtonBase> self(this);
    OnActionCompleted.Raise(result);
    if (!self || _followingActions.empty()) return;
    // Each button takes the first entry and hands the rest on. With [B, C] on button A, A starts B
    // with [C], and B later starts C with an empty list. The result isn't checked, so a failed
    // action doesn't stop the chain, but an empty entry ends it.
    const auto next = _followingActions.front();
    _followingActions.erase(_followingActions.begin());
    if (next) next->SimulateButtonClick(_followingActions);
}

std::any ActionButtonBase::Argument() const {
    switch (_argumentType) {
        case ArgumentTypes::Int: return _intArgument;
        case ArgumentTypes::Float: return _floatArgument;
        case ArgumentTypes::Bool: return _boolArgument;
        case ArgumentTypes::String: return _stringArgument;
        // This is a std::any already, so it is returned as it is, not wrapped in a second one.
        case ArgumentTypes::Object: return _objectArgument;
        case ArgumentTypes::None: break;
    }
    return {};
}

void ActionButtonBase::InjectActionArgument(std::any argument) {
    if (_isDataInjectionForbidden) return Debugger::LogError("[View][ActionButton] Forbidden to inject any new data");
    // Argument() returns this value only while the argument type is Object.
    _objectArgument = std::move(argument);
}

bool ActionButtonBase::ParseArgument(const std::string& text) {
    if (_isDataInjectionForbidden) {
        Debugger::LogError("[View][ActionButton] Forbidden to inject any new data");
        return false;
    }
    // If the text isn't a number, the argument stays as it was.
    const auto parse = [&text](auto& argument) {
        // `argument` is a reference, so its type has to be stripped to get the number type to
        // read.
        const auto number = stage::ReadNumber<std::remove_reference_t<decltype(argument)>>(text);
        argument = number.value_or(argument);
        return number.has_value();
    };
    switch (_argumentType) {
        case ArgumentTypes::Int: return parse(_intArgument);
        case ArgumentTypes::Float: return parse(_floatArgument);
        case ArgumentTypes::Bool:
            // Unlike a number, the flag changes even if the text is invalid: "TRUE" stores true
            // and succeeds, while "yes" stores false and fails.
            _boolArgument = stage::EqualIgnoringCase(text, "true");
            return _boolArgument || stage::EqualIgnoringCase(text, "false");
        case ArgumentTypes::String: _stringArgument = text; return true;
        case ArgumentTypes::Object: _objectArgument = text; return true;
        case ArgumentTypes::None: return true;
    }
    return false;
}

void ActionButtonBase::SetContext(ViewBase& callerView, const ContextFieldData& data, const std::string& key) {
    const std::string where = ", name " + callerView.GetObject().Name() + " contextFieldKey " + key;
    const auto action = ParseActionId(data.Type);
    // An unknown action sets the ID to 0, so that the button doesn't keep its former action.
    SetActionId(action.value_or(0));
    if (!action)
        return Debugger::LogError("[View][ActionButton] Failed parsing to action type", "Type " + data.Type + where);
    const auto actions = GetService<IActionService>();
    // The type must be known before ParseArgument, which chooses by it how to read the text.
    // Without the service it is None, and any text is accepted but ignored.
    _argumentType = actions ? actions->GetActionType(*action, ActionName()) : ArgumentTypes::None;
    if (!ParseArgument(data.Value))
        return Debugger::LogError("[View][ActionButton] Failed parsing to argument type",
            "Type " + data.Type + where + " " + stage::EnumName(_argumentType));
    // Reached only if both the action and its argument were parsed. After a failure the button
    // keeps its former caller view and text.
    _callerView = &callerView;
    if (!data.Text.empty()) SetButtonText(data.Text);
}

}  // namespace Foundation
