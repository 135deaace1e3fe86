/*
 * Drives the client's time by hand and checks when frame callbacks, timers and waiting operations
 * run. A test subscribes or starts its timers, calls Step with the length of a frame and, if
 * needed, a number of frames, and compares what the callbacks noted in local variables. The
 * results depend on the exact length and number of the steps, so a changed step usually changes
 * the expected values after it.
 */
#include "framework/core/operations_queue.h"
#include "stage/core/clock.h"
#include "tests/framework/client_fixture.h"

namespace Foundation {
namespace {

using Seconds = std::vector<double>;

class TimeTest : public ClientTest {
protected:
    MonoService& _mono = *Services().Resolve<MonoService>();
    ITimerService& _timers = *Services().Resolve<ITimerService>();
};

TEST_F(TimeTest, UpdatesRunAtTheirIntervals) {
    Seconds perSecond, slow;
    int fixed = 0;
    std::string order;
    const auto fixedSteps = _mono.OnFixedUpdate.Subscribe([&](double) { ++fixed; });
    const auto a = _mono.OnPerSecondUpdate.Subscribe([&](double s) { perSecond.push_back(s); });
    const auto b = _mono.OnSlowUpdate.Subscribe([&](double s) { slow.push_back(s); });
    // The third frame reaches 0.5 + 0.25 + 0.5 = 1.25 s and triggers the event. With the six
    // frames below, ten frames take 3.25 s, which makes 162.5 fixed updates at 50 a second; the
    // half one is still due.
    for (const double seconds : {0.5, 0.25, 0.5, 0.5}) Step(seconds);
    EXPECT_EQ(perSecond, Seconds{1.25}) << "the time beyond the interval is dropped";
    Step(0.25, 6);
    EXPECT_EQ(slow, Seconds{3.25}) << "the slow update runs every ten frames";
    EXPECT_EQ(fixed, 162) << "50 fixed updates a second";

    const auto c = _mono.OnUpdate.Subscribe([&](double) {
        // A wait for 0 frames that begins during an update still ends in that update, but behind
        // the waits that were there before it. The check for an empty string starts it just once.
        if (order.empty()) _mono.WaitForUpdateFrames(0, stage::InAnyCase([&] { order += "same "; }));
        order += "frame ";
    });
    _mono.WaitForUpdateFrames(1, stage::InAnyCase([&] {
        order += "first ";
        throw std::runtime_error("dropped");
    }));
    _mono.WaitForUpdateFrames(1, stage::InAnyCase([&] { order += "second "; }));
    _mono.WaitForUpdateFrames(2, stage::InAnyCase([&] { order += "third "; }));
    _mono.WaitForLateUpdateFrames(1, stage::InAnyCase([&] { order += "late "; }));
    Step();
    EXPECT_EQ(order, "frame first second same late ");
    Step();
    EXPECT_EQ(order, "frame first second same late frame third ");
}

TEST_F(TimeTest, TimersCountDown) {
    Seconds ticks;
    int completed = 0;
    auto timer = _timers.StartTimerMs(1500, stage::InAnyCase([&] { ++completed; }), false,
        stage::InAnyCase([&](double left) { ticks.push_back(left); }));
    EXPECT_EQ(timer->TimerID(), 1);
    // Counts down from 1.5 s: 1 s is left here, the paused step has no tick, and then 0.5 and
    // -0.25 follow. The last tick isn't cut off at zero.
    Step(0.5);
    timer->PauseTimer();
    Step(0.5);
    timer->UnpauseTimer();
    Step(0.5);
    Step(0.75);
    Step(0.5);
    EXPECT_EQ(ticks, (Seconds{1, 0.5, -0.25}));
    EXPECT_EQ(completed, 1);
    EXPECT_FALSE(timer->IsActive());

    // A recurring timer completes at most once per update, even if its interval has passed twice. The time that is left
    // counts towards the next completion.
    timer = _timers.StartRecurringTimer(1, stage::InAnyCase([&] { ++completed; }));
    Step(2.5);
    EXPECT_EQ(completed, 2);
    Step(0.125);
    EXPECT_EQ(completed, 3);
    timer->StopTimer();
    Step(2);
    EXPECT_EQ(completed, 3);

    EXPECT_FALSE(_timers.StartTimer(0, stage::InAnyCase([&] { ++completed; }))->IsActive());
    EXPECT_EQ(completed, 4) << "a timer without duration completes immediately";

    // Ten steps of 0.1 s must complete a timer of 1 s, despite rounding.
    _timers.StartTimer(1, stage::InAnyCase([&] { ++completed; }));
    _timers.StartTimer(1, stage::InAnyCase([&] { ++completed; }), TimeMode::RealTime);
    // Ten times 0.1 adds up to slightly less than 1 in a double, so a plain comparison would
    // complete the timers one step late.
    Step(0.1, 10);
    EXPECT_EQ(completed, 6);
}

TEST_F(TimeTest, OnlyRealTimeTimersCountSuspension) {
    std::string done;
    _timers.StartTimer(3600, stage::InAnyCase([&] { done += "game "; }));
    _timers.StartTimer(3600, stage::InAnyCase([&] { done += "real "; }), TimeMode::RealTime);
    // Lets an hour pass without any frame. The next frame completes the real time timer, while the
    // game timer still has its whole hour to go.
    stage::Get<stage::Clock>().Pass(3600);
    // A timer that is started in the first frame after a suspension must not count the suspension.
    for (const bool isSlow : {false, true})
        _timers.StartTimer(1, stage::InAnyCase([&] { done += "new "; }), isSlow, {}, TimeMode::RealTime);
    OperationsQueue()
        .WaitMS(1000)
        .Then([&](ResultCallback next) {
            done += "waited ";
            next({});
        })
        .Run("Wait");
    Step();
    EXPECT_EQ(done, "real ");
    Step(0.1, 20);
    EXPECT_EQ(done, "real new waited new ");
}

TEST_F(TimeTest, TimersCanBeChangedInTheirCallbacks) {
    int completed = 0;
    TimerPtr timer;
    timer = _timers.StartTimer(
        1, stage::InAnyCase([&] { ++completed; }), false, stage::InAnyCase([&](double) { timer->StopTimer(); }));
    Step(2);
    EXPECT_EQ(completed, 0) << "the timer was stopped in its own tick";

    // The callback uses `timer` by reference. This works because a timer with a duration completes
    // in a later Step, after the assignment.
    timer = _timers.StartTimer(
        1, stage::InAnyCase([&] { timer->StartTimer(1, {}, TimerMode::Update, {}, false, TimeMode::GameTime); }));
    _timers.StartTimer(1, [] { throw std::runtime_error("bang"); });
    Step(2);
    EXPECT_FALSE(timer->IsActive());
    EXPECT_EQ(TakeErrors(), (std::vector<std::string>{"trying to start already started\nTimer:2", "bang"}));

    // A timer without an owner must end with the service, too.
    const auto token = std::make_shared<int>(0);
    _timers.StartTimer(1, stage::InAnyCase([token] {}));
    // The test and the stored callback each own the token, so a count of 1 after the disposal
    // proves that the callback was destroyed.
    EXPECT_EQ(token.use_count(), 2);
    Services().InitializeServices();
    const auto service = Services().Resolve<ITimerService>();
    Services().DisposeService<ITimerService>();
    EXPECT_EQ(token.use_count(), 1);
    EXPECT_EQ(service->StartTimer(1, {}), nullptr);
}

}  // namespace
}  // namespace Foundation
