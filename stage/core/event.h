// Events and the subscriptions that end with their owner.
#pragma once

#include <functional>
#include <memory>
#include <type_traits>
#include <vector>

namespace stage {

namespace detail {

struct HandlerSlot {
    virtual ~HandlerSlot() = default;
    bool alive = true;
};

// What an event and its subscriptions share. It outlives the event while the event is being raised.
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

// One handler's place in an event. Keep it as long as the handler shall be called.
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

// The subscriptions of one owner, ended together.
class Subscriptions {
public:
    void operator+=(Subscription subscription);
    void End();

private:
    std::vector<Subscription> _all;
};

// Raises over a snapshot in subscription order: a handler removed meanwhile is skipped, one added meanwhile waits
// for the next raise, one that throws is logged and the rest still run. The event may die while it is raised.
template <class... Args>
class Event {
public:
    using Handler = std::function<void(Args...)>;

    Event() = default;
    Event(const Event&) = delete;
    Event& operator=(const Event&) = delete;

    Subscription Subscribe(Handler handler) {
        if (!_state) _state = std::make_shared<detail::EventState>();
        auto slot = std::make_shared<Slot>();
        slot->handler = std::move(handler);
        _state->slots.push_back(slot);
        return Subscription(_state, slot);
    }

    void Raise(std::type_identity_t<Args>... args) const { RaiseInTurns(1, args...); }

    // Also reaches handlers that are added meanwhile. What those add in turn waits, so a handler that replaces itself
    // does not run for ever.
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
        if (!_state || _state->slots.empty()) return;
        const auto state = _state;
        ++state->raising;
        for (std::size_t i = 0; turns > 0; --turns) {
            for (const std::size_t count = state->slots.size(); i < count; ++i) {
                // Slots are only swept when nobody raises, so this one stays in place while it is called.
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
