// Buttons that trigger an action by its name. IActionService knows which function carries it out.
#pragma once

#include <any>
#include <string>
#include <vector>

#include "framework/core/action_service.h"
#include "framework/ui/view_context.h"
#include "framework/ui/widgets/extended_button.h"

namespace Foundation {

// The part of an action button that doesn't depend on the enumeration of its actions.
class ActionButtonBase : public ExtendedButton {
public:
    // Raised when the action has been started. It may still be running.
    stage::Event<> OnActionBegun;
    stage::Event<const Result<>&> OnActionCompleted;

    // Runs the button's action, even if the button is disabled.
    void SimulateButtonClick() { OnButtonClick(); }
    // Runs the action, then those of `followingActions` one after another, instead of those in the template. Each waits
    // until the action before it has been completed.
    void SimulateButtonClick(std::vector<stage::Ref<ActionButtonBase>> followingActions);

    // Sets the button's action, argument and text to what the server has sent. `key` is only used in logs.
    void SetContext(ViewBase& callerView, const ContextFieldData& data, const std::string& key);
    void InjectActionArgument(std::any argument);
    // Rejects all new arguments from now on.
    void ForbidToInjectData() { _isDataInjectionForbidden = true; }
    void DisableAction() { SetActionId(0); }

    void OnStart() override;

protected:
    virtual int ActionId() const = 0;
    virtual std::string ActionName() const = 0;
    virtual void SetActionId(int id) = 0;
    virtual std::optional<int> ParseActionId(std::string_view name) const = 0;

private:
    struct Press;

    void OnButtonClick();
    static void RunActionWithDelay(const Press& press);
    static void RunAction(const Press& press);
    void OnActionDone(const Result<>& result);
    std::any Argument() const;
    bool ParseArgument(const std::string& text);

    // Seconds.
    float _actionDelay = 0;
    std::vector<stage::Ref<ActionButtonBase>> _followingActions;
    ArgumentTypes _argumentType = ArgumentTypes::None;
    int _intArgument = 0;
    float _floatArgument = 0;
    bool _boolArgument = false;
    std::string _stringArgument;

    std::any _objectArgument;
    bool _isDataInjectionForbidden = false;
    stage::Ref<ViewBase> _callerView;
    stage::Subscription _presses;

    STAGE_DESCRIBE(ActionButtonBase, (ExtendedButton), _actionDelay, _followingActions, _argumentType, _intArgument,
        _floatArgument, _boolArgument, _stringArgument)
};

template <stage::DescribedEnum TEnum>
class ActionButton : public ActionButtonBase {
public:
    void SetActionType(TEnum action) { _actionType = action; }
    TEnum ActionType() const { return _actionType; }

private:
    int ActionId() const override { return static_cast<int>(_actionType); }
    std::string ActionName() const override { return stage::EnumName(_actionType); }
    void SetActionId(int id) override { _actionType = static_cast<TEnum>(id); }
    std::optional<int> ParseActionId(std::string_view name) const override {
        const auto action = stage::ParseEnum<TEnum>(name, stage::EnumText::IgnoreCase);
        return action ? std::optional(static_cast<int>(*action)) : std::nullopt;
    }

    TEnum _actionType{};

    STAGE_DESCRIBE(ActionButton, (ActionButtonBase), _actionType)
};

class FoundationActionButton final : public ActionButton<FoundationActions> {
    STAGE_DESCRIBE(FoundationActionButton, (ActionButton<FoundationActions>))
};

}  // namespace Foundation
