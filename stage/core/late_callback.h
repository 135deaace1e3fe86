// Callbacks that are called later: with an answer, when a timer ends, when an asset is loaded. By then, the object that
// passed the callback may be gone. So functions that call back later take a LateCallback, which can't be made from a
// bare lambda that captures something. The caller has to choose one of two ways:
//
//     StartTimer(2.5, WhileAlive([this] { View()->Close(); }));   // Skips the call if this object is gone.
//     StartTimer(2.5, InAnyCase([this, onEnd] { onEnd(); }));     // Calls in any case.
#pragma once

#include <concepts>
#include <functional>
#include <type_traits>
#include <utility>

namespace stage {

// A callback that is called only if its guard returns true. The guard knows the object that passed the callback, and
// may keep it in memory.
template <class Guard, class Callback>
struct GuardedCallback {
    Guard guard;
    Callback callback;

    template <class... Args>
        requires std::invocable<Callback&, Args...>
    void operator()(Args&&... arguments) {
        if (guard()) callback(std::forward<Args>(arguments)...);
    }
};

struct NoGuard {
    bool operator()() const { return true; }
};

// Wraps a callback that has to run in any case. Everything that it captures by reference, such as `this`, must still
// exist at that time. Services, features and controllers have a function of the same name, which also keeps them in
// memory.
template <class Callback>
GuardedCallback<NoGuard, Callback> InAnyCase(Callback callback) {
    return {{}, std::move(callback)};
}

// Whether a T can be passed as a LateCallback: a lambda without captures, a function, a std::function, or a callback
// that is wrapped in WhileAlive or InAnyCase.
template <class T>
constexpr bool MayBeCalledLate = std::is_empty_v<T> || std::is_function_v<std::remove_pointer_t<T>>;
template <class Guard, class Callback>
constexpr bool MayBeCalledLate<GuardedCallback<Guard, Callback>> = true;
template <class Signature>
constexpr bool MayBeCalledLate<std::function<Signature>> = true;

// The type of a parameter that takes a callback for later. Converts to a std::function, which can be stored and called.
template <class... Args>
class LateCallback {
public:
    LateCallback() = default;
    LateCallback(std::nullptr_t) {}
    template <class Callback>
        requires MayBeCalledLate<std::remove_cvref_t<Callback>>
    LateCallback(Callback&& callback) : _function(std::forward<Callback>(callback)) {}

    // If a lambda isn't wrapped, the compiler's error message shows the line with "= delete" and the advice in it.
    template <class Callback>
        requires(!MayBeCalledLate<std::remove_cvref_t<Callback>>)
    LateCallback(Callback&&) = delete;  // Write WhileAlive([…] { … }), or InAnyCase([…] { … }) if it must always run.

    operator std::function<void(Args...)>() && { return std::move(_function); }
    // Returns the callback. Empty if the caller has given none.
    std::function<void(Args...)> Take() { return std::move(_function); }

private:
    std::function<void(Args...)> _function;
};

}  // namespace stage
