// Buttons that name an action instead of knowing who carries it out.
#pragma once

#include <any>
#include <string>
#include <vector>

#include "framework/core/action_service.h"
#include "framework/ui/view_context.h"
#include "framework/ui/widgets/extended_button.h"

namespace Foundation {

// What all action buttons do, whatever enumeration names their actions.
class ActionButtonBase : public ExtendedButton {
public:
    // Whoever carries it out has been asked, and may still be at it.
    stage::Event<> OnActionBegun;
    stage::Event<const Result<>&> OnActionCompleted;

    // As if it was pressed.
    void SimulateButtonClick() { OnButtonClick(); }
    // These are pressed after it in place of its own, each when the one before has done its work.
    void SimulateButtonClick(std::vector<stage::Ref<ActionButtonBase>> followingActions);

    // Takes action, argument and text from what the server sent for the view's slot `key`.
    void SetContext(ViewBase& callerView, const ContextFieldData& data, const std::string& key);
    void InjectActionArgument(std::any argument);
    // From now on, for good.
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
