// Events, and subscriptions that end when their owner is destroyed.
#pragma once

#include <functional>
#include <memory>
#include <type_traits>
#include <vector>

#include "stage/core/main_thread.h"

namespace stage {

namespace detail {

struct HandlerSlot {
    virtual ~HandlerSlot() = default;
    bool alive = true;
};

// The state that an event shares with its subscriptions. If the event is destroyed while it is being raised, this state
// exists until all handlers have been called.
struct EventState {
    std::vector<std::shared_ptr<HandlerSlot>> slots;
    int raising = 0;
    bool hasDead = false;

    void Remove(HandlerSlot& slot);
    void RemoveAll();
    void Sweep();
};

void LogHandlerException() noexcept;

}  // namespace detail

// A handler's subscription to an event. Keep it for as long as the handler should be called.
class [[nodiscard]] Subscription {
public:
    Subscription() = default;
    Subscription(std::weak_ptr<detail::EventState> event, std::weak_ptr<detail::HandlerSlot> slot)
        : _event(std::move(event)), _slot(std::move(slot)) {}
    Subscription(Subscription&& other) noexcept = default;
    Subscription& operator=(Subscription&& other) noexcept;
    ~Subscription() { End(); }

    void End();
    bool IsActive() const;

private:
    std::weak_ptr<detail::EventState> _event;
    std::weak_ptr<detail::HandlerSlot> _slot;
};

// The subscriptions of one owner. They end together.
class Subscriptions {
public:
    void operator+=(Subscription subscription);
    void End();

private:
    std::vector<Subscription> _all;
};

// An event that calls its handlers in the order of subscription. While it is being raised, handlers may be removed
// (they are skipped) or added (they are first called the next time), and the event itself may be destroyed. An
// exception in a handler is logged, and the others are still called.
template <class... Args>
class Event {
public:
    using Handler = std::function<void(Args...)>;

    Event() = default;
    Event(const Event&) = delete;
    Event& operator=(const Event&) = delete;

    Subscription Subscribe(Handler handler) {
        ExpectMainThread("Event::Subscribe");
        if (!_state) _state = std::make_shared<detail::EventState>();
        auto slot = std::make_shared<Slot>();
        slot->handler = std::move(handler);
        _state->slots.push_back(slot);
        return Subscription(_state, slot);
    }

    void Raise(std::type_identity_t<Args>... args) const { RaiseInTurns(1, args...); }

    // Raises the event, then calls the handlers that were added in the meantime. Handlers that are added during these
    // calls aren't called until the event is raised again: otherwise, a handler that replaces itself would run forever.
    void RaiseToNewcomers(std::type_identity_t<Args>... args) const { RaiseInTurns(2, args...); }

    void Clear() {
        if (_state) _state->RemoveAll();
    }

    bool HasSubscribers() const {
        if (!_state) return false;
        for (const auto& slot : _state->slots)
            if (slot->alive) return true;
        return false;
    }

private:
    struct Slot final : detail::HandlerSlot {
        Handler handler;
    };

    void RaiseInTurns(int turns, std::type_identity_t<Args>... args) const {
        ExpectMainThread("Event::Raise");
        if (!_state || _state->slots.empty()) return;
        const auto state = _state;
        ++state->raising;
        for (std::size_t i = 0; turns > 0; --turns) {
            for (const std::size_t count = state->slots.size(); i < count; ++i) {
                // Slots are removed only while the event isn't being raised, so this one exists throughout the call.
                auto& slot = static_cast<Slot&>(*state->slots[i]);
                if (!slot.alive) continue;
                try {
                    slot.handler(args...);
                } catch (...) {
                    detail::LogHandlerException();
                }
            }
        }
        --state->raising;
        state->Sweep();
    }

    std::shared_ptr<detail::EventState> _state;
};

}  // namespace stage
