// Lets a button trigger an action without knowing which code carries it out. The template names the action, and a
// feature binds a function to it.
//
//     actions->BindAction(BingoActions::ShowInbox, [this](int tab, ResultCallback done) { … });
//     actions->RunAction(BingoActions::ShowInbox, {.Data = 2});
#pragma once

#include <any>
#include <functional>
#include <map>
#include <string>

#include "framework/core/base_service.h"
#include "framework/core/result.h"
#include "stage/core/enum.h"
#include "stage/core/ref.h"

namespace Foundation {

class ViewBase;

// The actions of the framework. The game's own actions are in BingoActions.
enum class FoundationActions { None = 0, ClosePopup = 701 };
BOOST_DESCRIBE_ENUM(FoundationActions, None, ClosePopup)

// The type of data that an action needs.
enum class ArgumentTypes { None, Int, Float, Bool, String, Object };
BOOST_DESCRIBE_ENUM(ArgumentTypes, None, Int, Float, Bool, String, Object)

struct ActionData {
    // The data for the action. It must have exactly the type that the action's function takes: an int isn't accepted as
    // a float.
    std::any Data;
    // The view from which the action was triggered. May be null.
    ViewBase* View = nullptr;
};

// Binds functions to actions, and runs them. Numbers and names of actions must be unique across all enumerations.
class IActionService {
public:
    virtual ~IActionService() = default;

    // Binds a function to an action. An action can be bound only once: later functions are ignored, and logged as
    // errors. The function takes (done), (data, done) or (actionData, data, done), and has to call `done` itself.
    template <stage::DescribedEnum TEnum, class Function>
    void BindAction(TEnum id, Function function) {
        if constexpr (std::invocable<Function&, ResultCallback>)
            Bind(static_cast<int>(id), stage::EnumName(id), ArgumentTypes::None, typeid(void),
                [function](const ActionData&, ResultCallback done) { function(std::move(done)); });
        else BindWithData(static_cast<int>(id), stage::EnumName(id), std::function(std::move(function)));
    }

    // Runs the function that is bound to the action. Failures are passed to the callback: an unknown action, data that
    // is missing or has the wrong type, an exception.
    template <stage::DescribedEnum TEnum>
    void RunAction(TEnum id, const ActionData& actionData = {}, ResultCallback onComplete = {}) {
        RunAction(static_cast<int>(id), stage::EnumName(id), actionData, std::move(onComplete));
    }

    template <stage::DescribedEnum TEnum>
    ArgumentTypes GetActionType(TEnum id) const {
        return GetActionType(static_cast<int>(id), stage::EnumName(id));
    }

    template <stage::DescribedEnum TEnum>
    bool IsBound(TEnum id) const {
        return IsBound(static_cast<int>(id), stage::EnumName(id));
    }

    // Buttons use these functions, because they know an action only by its number and name.
    virtual bool IsBound(int id, const std::string& name) const = 0;
    virtual void RunAction(
        int id, const std::string& name, const ActionData& actionData, ResultCallback onComplete) = 0;
    virtual ArgumentTypes GetActionType(int id, const std::string& name) const = 0;

protected:
    using Action = std::function<void(const ActionData&, ResultCallback)>;

    virtual void Bind(int id, std::string name, ArgumentTypes type, const std::type_info& dataType, Action action) = 0;

private:
    template <class T>
    static constexpr ArgumentTypes ArgumentTypeOf() {
        if constexpr (std::is_same_v<T, bool>) return ArgumentTypes::Bool;
        else if constexpr (std::is_integral_v<T>) return ArgumentTypes::Int;
        else if constexpr (std::is_floating_point_v<T>) return ArgumentTypes::Float;
        else if constexpr (std::is_same_v<T, std::string>) return ArgumentTypes::String;
        else return ArgumentTypes::Object;
    }
    template <class TData>
    void BindWithData(int id, const std::string& name, std::function<void(TData, ResultCallback)> function) {
        using Data = std::remove_cvref_t<TData>;
        Bind(id, name, ArgumentTypeOf<Data>(), typeid(Data),
            [function = std::move(function)](const ActionData& actionData, ResultCallback done) {
                function(*std::any_cast<Data>(&actionData.Data), std::move(done));
            });
    }
    template <class TData>
    void BindWithData(
        int id, const std::string& name, std::function<void(const ActionData&, TData, ResultCallback)> function) {
        using Data = std::remove_cvref_t<TData>;
        Bind(id, name, ArgumentTypeOf<Data>(), typeid(Data),
            [function = std::move(function)](const ActionData& actionData, ResultCallback done) {
                function(actionData, *std::any_cast<Data>(&actionData.Data), std::move(done));
            });
    }
};

class ActionService final : public BaseService<>, public IActionService {
public:
    using IActionService::GetActionType;
    using IActionService::IsBound;
    using IActionService::RunAction;
    bool IsBound(int id, const std::string& name) const override { return ProblemWith(id, name).empty(); }
    void RunAction(int id, const std::string& name, const ActionData& actionData, ResultCallback onComplete) override;
    ArgumentTypes GetActionType(int id, const std::string& name) const override;

private:
    struct BoundAction {
        std::string Name;
        ArgumentTypes Type;
        const std::type_info& DataType;
        Action Function;
    };

    void Initialize() override;
    void OnDispose() override { _actions.clear(); }
    void Bind(int id, std::string name, ArgumentTypes type, const std::type_info& dataType, Action action) override;
    // Returns why the action can't be run. Empty if it can.
    std::string ProblemWith(int id, const std::string& name) const;
    static std::string ProblemWith(const BoundAction& action, const std::any& data);

    std::map<int, BoundAction> _actions;
};

}  // namespace Foundation
