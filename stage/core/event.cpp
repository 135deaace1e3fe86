/*
 * Manages the handler slots of an event and the subscriptions that refer to them. Removing a
 * handler only marks its slot dead, and Sweep then erases dead slots: at once if the event is
 * idle, otherwise after the outermost raise. Subscriptions hold weak pointers, so they keep
 * neither the event's state nor a handler in memory.
 */
#include "stage/core/event.h"

#include "stage/core/log.h"
#include "stage/core/main_thread.h"

namespace stage {

namespace detail {

void EventState::Remove(HandlerSlot& slot) {
    if (!slot.alive) return;
    slot.alive = false;
    hasDead = true;
    Sweep();
}

void EventState::RemoveAll() {
    for (const auto& slot : slots) slot->alive = false;
    hasDead = !slots.empty();
    Sweep();
}

void EventState::Sweep() {
    if (raising > 0 || !hasDead) return;
    hasDead = false;
    // Destroy dead handlers last: their captures may end further subscriptions to this event.
    std::vector<std::shared_ptr<HandlerSlot>> dead;
    std::size_t kept = 0;
    // Closes the gaps and keeps the order. With A, dead B and C, A stays, C moves to index 1, and
    // resize(2) drops the emptied tail.
    for (auto& slot : slots) {
        if (!slot->alive) dead.push_back(std::move(slot));
        else if (&slot != &slots[kept]) slots[kept++] = std::move(slot);
        else ++kept;
    }
    slots.resize(kept);
}

void LogHandlerException() noexcept { LogCurrentException("event handler"); }

}  // namespace detail

Subscription& Subscription::operator=(Subscription&& other) noexcept {
    if (this == &other) return *this;
    End();
    _event = std::move(other._event);
    _slot = std::move(other._slot);
    return *this;
}

void Subscription::End() {
    // Both members are emptied first, so a second or nested End finds nothing to do.
    const auto event = std::exchange(_event, {}).lock();
    const auto slot = std::exchange(_slot, {}).lock();
    if (slot) ExpectMainThread("Subscription::End");
    if (slot && event) event->Remove(*slot);
    else if (slot) slot->alive = false;
}

bool Subscription::IsActive() const {
    const auto slot = _slot.lock();
    return slot && slot->alive && !_event.expired();
}

void Subscriptions::operator+=(Subscription subscription) {
    std::erase_if(_all, [](const Subscription& old) { return !old.IsActive(); });
    _all.push_back(std::move(subscription));
}

void Subscriptions::End() {
    // Empty the list first: ending a subscription destroys its handler, which may change this list.
    for (auto ending = std::exchange(_all, {}); auto& subscription : ending) subscription.End();
}

}  // namespace stage
