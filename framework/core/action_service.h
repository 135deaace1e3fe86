// Actions that a button triggers without knowing who carries them out. A template names the action, and the feature
// that knows how binds a function to it.
//
//     actions->BindAction(GameActions::OpenShop, [this](int tab, ResultCallback done) { … });
//     actions->RunAction(GameActions::OpenShop, {.Data = 2});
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

// The framework's own.
enum class FoundationActions { None = 0, ClosePopup = 701 };
BOOST_DESCRIBE_ENUM(FoundationActions, None, ClosePopup)

// What an action wants to be given.
enum class ArgumentTypes { None, Int, Float, Bool, String, Object };
BOOST_DESCRIBE_ENUM(ArgumentTypes, None, Int, Float, Bool, String, Object)

struct ActionData {
    // Of exactly the type that the action's function takes.
    std::any Data;
    // Where it was triggered.
    ViewBase* View = nullptr;
};

// Numbers and names of actions are unique across all enumerations.
class IActionService {
public:
    virtual ~IActionService() = default;

    // Once for each action; the first one stays. The function takes the callback alone, or after its data, or after an
    // ActionData and its data. It calls back itself.
    template <stage::DescribedEnum TEnum, class Function>
    void BindAction(TEnum id, Function function) {
        if constexpr (std::invocable<Function&, ResultCallback>)
            Bind(static_cast<int>(id), stage::EnumName(id), ArgumentTypes::None, typeid(void),
                [function](const ActionData&, ResultCallback done) { function(std::move(done)); });
        else BindWithData(static_cast<int>(id), stage::EnumName(id), std::function(std::move(function)));
    }

    // The callback hears of every failure: an unknown action, missing or mistaken data, an exception.
    template <stage::DescribedEnum TEnum>
    void RunAction(TEnum id, const ActionData& actionData = {}, ResultCallback onComplete = {}) {
        RunAction(static_cast<int>(id), stage::EnumName(id), actionData, std::move(onComplete));
    }

    template <stage::DescribedEnum TEnum>
    ArgumentTypes GetActionType(TEnum id) const {
        return GetActionType(static_cast<int>(id), stage::EnumName(id));
    }

    // Somebody carries it out.
    template <stage::DescribedEnum TEnum>
    bool IsBound(TEnum id) const {
        return IsBound(static_cast<int>(id), stage::EnumName(id));
    }

    // For buttons of every enumeration.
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
    // Why the action cannot be run; empty when it can.
    std::string ProblemWith(int id, const std::string& name) const;
    static std::string ProblemWith(const BoundAction& action, const std::any& data);

    std::map<int, BoundAction> _actions;
};

}  // namespace Foundation
