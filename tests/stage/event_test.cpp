/*
 * Checks that handlers may end subscriptions, subscribe, throw, destroy the event or raise it
 * again while the event is being raised. The handlers leave their trace in a string or a counter,
 * which the tests read once the raise has returned.
 */
#include "stage/core/event.h"

#include <stdexcept>
#include <string>

#include <gtest/gtest.h>

#include "stage/core/log.h"

namespace {

using stage::Event;
using stage::Subscription;

TEST(Event, HandlersCanChangeWhileRaised) {
    Event<int> event;
    std::string calls;
    Subscription self, other, late;

    self = event.Subscribe([&](int) {
        calls += "a";
        self.End();
        other.End();
    });
    other = event.Subscribe([&](int) { calls += "removed"; });
    const auto throwing = event.Subscribe([&](int) {
        calls += "b";
        throw std::runtime_error("on purpose");
    });
    const auto adding = event.Subscribe([&](int value) {
        calls += "c" + std::to_string(value);
        // The check keeps the second raise from subscribing again.
        if (!late.IsActive()) late = event.Subscribe([&](int) { calls += "late"; });
    });

    event.Raise(1);
    EXPECT_EQ(calls, "abc1")
        << "a removed handler is skipped, a new one waits, and an exception stops no other handler";
    event.Raise(2);
    EXPECT_EQ(calls, "abc1bc2late");
}

TEST(Event, CanBeDestroyedWhileRaised) {
    auto event = std::make_unique<Event<>>();
    int calls = 0;
    const auto first = event->Subscribe([&] {
        ++calls;
        event.reset();
    });
    const auto second = event->Subscribe([&] { ++calls; });
    event->Raise();
    EXPECT_EQ(calls, 2) << "all handlers must get the last call";
    EXPECT_FALSE(first.IsActive());
}

TEST(Event, NestedRaisesCleanUpAtTheEnd) {
    Event<> event;
    int depth = 0, calls = 0;
    Subscription once;
    once = event.Subscribe([&] {
        ++calls;
        // The first call makes depth 1 and raises again; the nested call makes it 2 and ends the
        // subscription. That gives two calls, and the last raise finds no handler.
        if (++depth == 1) event.Raise();
        once.End();
    });
    event.Raise();
    EXPECT_EQ(calls, 2);
    event.Raise();
    EXPECT_EQ(calls, 2);
    EXPECT_FALSE(event.HasSubscribers());
}

}  // namespace
