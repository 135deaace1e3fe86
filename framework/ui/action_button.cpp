/*
 * Runs the configured action when a button is pressed, and closes a popup before or after it if
 * the button asks for that. A press goes through OnButtonClick and RunActionWithDelay to
 * RunAction, which hands the id, name, argument and calling view to the action service. Since the
 * button may be destroyed between these steps, the callbacks hold a reference and check it before
 * use. When an action finishes, the next button in `_followingActions` is clicked with the rest of
 * the list. SetContext fills in the action and its argument from data.
 */
#include "framework/ui/action_button.h"

#include <charconv>

#include "framework/core/debugger.h"
#include "framework/core/timer_service.h"
#include "framework/ui/popup_service.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"

namespace Foundation {

STAGE_REGISTER(FoundationActionButton);

void ActionButtonBase::OnStart() {
    ExtendedButton::OnStart();
    // The id is checked here once. A button whose id is 0 at this moment gets no subscription from
    // this method.
    if (ActionId() != 0) _presses = OnClick.Subscribe([this] { OnButtonClick(); });
}

void ActionButtonBase::SimulateButtonClick(std::vector<stage::Ref<ActionButtonBase>> followingActions) {
    // An empty list leaves the buttons that were already queued in place.
    if (!followingActions.empty()) _followingActions = std::move(followingActions);
    OnButtonClick();
}

void ActionButtonBase::OnButtonClick() {
    const auto popups = GetPopupService();
    // Without a popup service the mode counts as Disabled, so the other two cases can use `popups`
    // without a check.
    const AutomaticClose close = popups ? GetAutomaticClose() : AutomaticClose::Disabled;
    switch (close) {
        case AutomaticClose::Disabled: RunActionWithDelay({}); break;
        case AutomaticClose::Before:
            // The action waits until the popup reports back. The button may belong to that popup
            // and be gone by then, in which case the action doesn't run.
            popups->CloseCurrent(PopupCloseCommand::Close, [self = stage::Ref<ActionButtonBase>(this)](const Result<>&) {
                if (self) self->RunActionWithDelay({});
            });
            break;
        case AutomaticClose::After:
            // The one that is in front now, whatever comes on top of it meanwhile.
            RunActionWithDelay([popups, id = popups->GetTopActivePopupId()] { popups->Close(id); });
            break;
    }
    stage::Get<stage::Pointers>().Select(nullptr);
}

void ActionButtonBase::RunActionWithDelay(std::function<void()> onComplete) {
    // If the button is gone when its turn comes, neither the action nor `onComplete` runs.
    auto run = [self = stage::Ref<ActionButtonBase>(this), onComplete = std::move(onComplete)] {
        if (self) self->RunAction(onComplete);
    };
    // Never inside the press itself.
    const auto timers = GetTimerService();
    // Without a timer service the delay is skipped, but the action is still posted to the loop.
    if (_actionDelay <= 0 || !timers) return stage::Get<stage::Loop>().Post(std::move(run));
    timers->StartTimer(_actionDelay, std::move(run), false, {}, TimeMode::RealTime);
}

void ActionButtonBase::RunAction(const std::function<void()>& onComplete) {
    const auto actions = GetService<IActionService>();
    if (!actions) return;
    // The name is copied into the callback because the log line needs it even if the button no
    // longer exists.
    actions->RunAction(ActionId(), ActionName(), {.Data = Argument(), .View = _callerView.Get()},
                       [self = stage::Ref<ActionButtonBase>(this), name = ActionName(), onComplete](const Result<>& result) {
                           Debugger::Log("Button action " + name + " finished successfully: " + result.ToString());
                           // Comes before the check of `self`, because closing the popup must not
                           // depend on the button still being there. It runs whatever the result
                           // is.
                           if (onComplete) onComplete();
                           if (!self) return;
                           self->OnActionCompleted.Raise(result);
                           auto& following = self->_followingActions;
                           if (following.empty()) return;
                           const auto next = following.front();
                           // The next button is removed before the list is passed on, or it would
                           // be queued behind itself. A with the list B, C runs A, then clicks B
                           // with the list C.
                           following.erase(following.begin());
                           if (next) next->SimulateButtonClick(following);
                       });
}

std::any ActionButtonBase::Argument() const {
    switch (_argumentType) {
        case ArgumentTypes::Int: return _intArgument;
        case ArgumentTypes::Float: return _floatArgument;
        case ArgumentTypes::Bool: return _boolArgument;
        case ArgumentTypes::String: return _stringArgument;
        case ArgumentTypes::Object: return _objectArgument;
        case ArgumentTypes::None: break;
    }
    return {};
}

void ActionButtonBase::InjectActionArgument(std::any argument) {
    if (_isDataInjectionForbidden) return Debugger::LogError("[View][ActionButton] Forbidden to inject any new data");
    // Argument returns this value only if the argument type is Object; with other types it is
    // stored but not passed on.
    _objectArgument = std::move(argument);
}

bool ActionButtonBase::ParseArgument(const std::string& text) {
    if (_isDataInjectionForbidden) {
        Debugger::LogError("[View][ActionButton] Forbidden to inject any new data");
        return false;
    }
    const auto parse = [&text](auto& number) {
        // from_chars leaves the number alone if it finds none, so the reset keeps an old argument
        // from surviving. The whole text must be used up: "12" is accepted, while "12x" stores 12
        // but returns false.
        number = {};
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
        return error == std::errc() && end == text.data() + text.size();
    };
    switch (_argumentType) {
        case ArgumentTypes::Int: return parse(_intArgument);
        case ArgumentTypes::Float: return parse(_floatArgument);
        case ArgumentTypes::Bool:
            // Any text other than "true" stores false, but only "false" is also reported as valid.
            _boolArgument = stage::EqualIgnoringCase(text, "true");
            return _boolArgument || stage::EqualIgnoringCase(text, "false");
        case ArgumentTypes::String: _stringArgument = text; return true;
        case ArgumentTypes::Object: _objectArgument = text; return true;
        case ArgumentTypes::None: return true;
    }
    return false;
}

void ActionButtonBase::SetContext(ViewBase& callerView, const ContextFieldData& data) {
    const std::string where = ", name " + callerView.GetObject().Name() + " contextFieldKey " + data.ID;
    const auto action = ParseActionId(data.Type);
    // An unknown type sets the id to 0, so the button doesn't keep the action of an earlier
    // context.
    SetActionId(action.value_or(0));
    if (!action) return Debugger::LogError("[View][ActionButton] Failed parsing to action type", "Type " + data.Type + where);
    const auto actions = GetService<IActionService>();
    // The type must be known before ParseArgument, which uses it to choose the field and how to
    // read the text. Without an action service it is None, and the value is ignored.
    _argumentType = actions ? actions->GetActionType(*action, ActionName()) : ArgumentTypes::None;
    if (!ParseArgument(data.Value))
        return Debugger::LogError("[View][ActionButton] Failed parsing to argument type",
                                  "Type " + data.Type + where + " " + stage::EnumName(_argumentType));
    _callerView = &callerView;
    if (!data.Text.empty()) SetButtonText(data.Text);
}

}  // namespace Foundation
