// Routines: functions that wait for seconds, frames or other routines, and then go on.
//
//     Routine Lantern::Blink(int times) {
//         for (int i = 0; i < times; ++i) {
//             _flame->Show();
//             co_await WaitForSeconds(0.5f);
//             _flame->Hide();
//             co_await WaitForFrame();
//         }
//     }
//
//     _blinking = StartRoutine(*this, Blink(3));
//     …
//     _blinking.Stop();
//
// Don't use ?: inside a co_await expression. Use `if` instead: our compiler destroys the temporaries of ?: twice.
#pragma once

#include <concepts>
#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <utility>

namespace stage {

class Component;

namespace detail {
struct RoutineRun;
}

class [[nodiscard]] Routine {
public:
    struct promise_type;
    using Handle = std::coroutine_handle<promise_type>;

    Routine(Routine&& other) noexcept : _handle(std::exchange(other._handle, nullptr)) {}
    Routine& operator=(Routine&& other) noexcept {
        std::swap(_handle, other._handle);
        return *this;
    }
    ~Routine() {
        if (_handle) _handle.destroy();
    }

    // These functions let another routine wait for this one with co_await. This routine then runs as a part of the
    // other one.
    bool await_ready() const { return !_handle; }
    Handle await_suspend(Handle outer);
    void await_resume() const;

private:
    friend struct detail::RoutineRun;
    explicit Routine(Handle handle) : _handle(handle) {}

    Handle _handle;
};

struct Routine::promise_type {
    struct GoOn {
        bool await_ready() const noexcept { return false; }
        std::coroutine_handle<> await_suspend(Handle ended) const noexcept {
            if (ended.promise().outer) return ended.promise().outer;
            return std::noop_coroutine();
        }
        void await_resume() const noexcept {}
    };

    Routine get_return_object() { return Routine(Handle::from_promise(*this)); }
    std::suspend_always initial_suspend() const { return {}; }
    GoOn final_suspend() const noexcept { return {}; }
    void return_void() const {}
    void unhandled_exception() { exception = std::current_exception(); }

    detail::RoutineRun* run = nullptr;
    Handle outer;
    std::exception_ptr exception;
};

// A pause in game time. It lasts at least until the next frame.
class WaitForSeconds {
public:
    explicit WaitForSeconds(float seconds) : _seconds(seconds) {}
    bool await_ready() const { return false; }
    void await_suspend(Routine::Handle waiting) const;
    void await_resume() const {}

private:
    float _seconds;
};

// A pause until the next frame.
struct WaitForFrame {
    bool await_ready() const { return false; }
    void await_suspend(Routine::Handle waiting) const;
    void await_resume() const {}
};

// A handle that can stop a routine. The routine also runs if its handle isn't kept.
class RoutineHandle {
public:
    RoutineHandle() = default;
    explicit RoutineHandle(std::weak_ptr<detail::RoutineRun> run) : _run(std::move(run)) {}

    // Ends the routine. May be called at any time, even from the routine itself: the routine then ends when it next
    // waits.
    void Stop();
    bool IsRunning() const;
    explicit operator bool() const { return IsRunning(); }

private:
    std::weak_ptr<detail::RoutineRun> _run;
};

// Starts a routine. It runs immediately until it first waits, and continues in later frames. It ends silently when its
// owner is destroyed or the owner's object is deactivated. On an inactive object, it doesn't start.
RoutineHandle StartRoutine(Component& owner, Routine routine);

// Starts a lambda with captures, and keeps it in memory while its routine runs.
template <std::invocable F>
    requires std::same_as<std::invoke_result_t<F&>, Routine>
RoutineHandle StartRoutine(Component& owner, F lambda) {
    const auto kept = std::make_shared<F>(std::move(lambda));
    return StartRoutine(owner, [](std::shared_ptr<F> body) -> Routine { co_await (*body)(); }(kept));
}

}  // namespace stage
