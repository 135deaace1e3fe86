/*
 * Maps numeric ids to named functions and runs them on request. Bind fills the table, and
 * RunAction checks the id, the name and the type of the data before it calls the function.
 * Problems found there, and exceptions from the function, reach the caller as a failed result.
 */
#include "framework/core/action_service.h"

#include "framework/logs/debugger.h"
#include "framework/logs/type_name.h"
#include "framework/ui/popups/popup_service.h"
#include "stage/core/log.h"

namespace Foundation {

void ActionService::Initialize() {
    // The popup service is looked up when the action runs, so it needn't exist yet when Initialize
    // is called.
    BindAction(FoundationActions::ClosePopup,
        [this](ResultCallback done) { GetPopupService()->CloseCurrent(PopupCloseCommand::Close, std::move(done)); });
}

// Compares with every bound action, because names must be unique as well as ids. On a clash the
// earlier binding stays.
void ActionService::Bind(int id, std::string name, ArgumentTypes type, const std::type_info& dataType, Action action) {
    if (id == 0) return Debugger::LogError("Action id: 0 is reserved to marking disabled actions", name);
    for (const auto& [otherId, other] : _actions) {
        if (otherId == id)
            return Debugger::LogError(
                "Action id: " + std::to_string(id) + " already assigned to action: " + other.Name);
        if (other.Name == name)
            return Debugger::LogError("Action name: " + name + " already assigned to action: " + other.Name);
    }
    _actions.emplace(id, BoundAction{std::move(name), type, dataType, std::move(action)});
}

// An empty text means no problem. If id 3 is bound as "ClosePopup", a call with 3 and another name
// fails instead of running the wrong action.
std::string ActionService::ProblemWith(int id, const std::string& name) const {
    const auto found = _actions.find(id);
    if (found == _actions.end()) return "Action id doesn't exists: " + std::to_string(id) + " name: " + name;
    if (found->second.Name == name) return {};
    return "Action name: " + name + " doesn't match the mapped action name " + found->second.Name +
           " - verify the enums ids do not overlap!";
}

// The types must be identical, since std::any doesn't convert: an int isn't accepted for a long.
// Actions bound with void accept any data, even none.
std::string ActionService::ProblemWith(const BoundAction& action, const std::any& data) {
    if (action.DataType == typeid(void) || data.type() == action.DataType) return {};
    if (!data.has_value()) return "Cannot run action: " + action.Name + " - data is null";
    return "Cannot run action: " + action.Name + " - failed to cast data from: " + SimpleName(data.type()) +
           " to: " + SimpleName(action.DataType);
}

void ActionService::RunAction(
    int id, const std::string& name, const ActionData& actionData, ResultCallback onComplete) {
    if (!onComplete) onComplete = [](const Result<>&) {};
    if (std::string problem = ProblemWith(id, name); !problem.empty())
        return onComplete(Result<>::Failure(std::move(problem)));
    // The check above has found the id, so at() can't throw here.
    const BoundAction& action = _actions.at(id);
    if (std::string problem = ProblemWith(action, actionData.Data); !problem.empty())
        return onComplete(Result<>::Failure(std::move(problem)));
    // Copy the function: the action may end this service, which destroys `_actions`.
    const Action function = action.Function;
    // Once the function has started, `action` may refer to a destroyed entry, so the handler below
    // uses `name` instead.
    try {
        function(actionData, onComplete);
    } catch (...) {
        onComplete(
            Result<>::Failure("exception trying to invoke action: " + name + "\n" + stage::DescribeCurrentException()));
        Debugger::LogException();
    }
}

// Checks the name as well, so an overlapping id gives None and not the type of another action.
ArgumentTypes ActionService::GetActionType(int id, const std::string& name) const {
    return ProblemWith(id, name).empty() ? _actions.at(id).Type : ArgumentTypes::None;
}

}  // namespace Foundation
