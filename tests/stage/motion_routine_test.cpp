/*
 * Runs coroutines on a component and checks when they continue and what ends them: a stop, a
 * deactivated object, a destroyed component or an exception. The lantern's routines and its late
 * update write into one journal, which shows their order within a frame. The loop is stepped by
 * hand, half a second at a time in most checks. The last test covers the position constraint.
 */
#include "stage/motion/routine.h"

#include <gtest/gtest.h>

#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/motion/position_constraint.h"
#include "stage/scene/object.h"

namespace {

using namespace stage;

class Lantern : public Component {
public:
    // The name is taken by value because a coroutine keeps copies of its parameters, while a
    // reference could dangle after the first wait. The flame holds a null pointer, but a
    // shared_ptr with a custom deleter calls it even then, so "out" marks the end of the routine
    // however it ends.
    Routine Blink(std::string name, int times) {
        // Records when the routine's local variables are destroyed.
        const std::shared_ptr<void> flame(nullptr, [this](void*) { journal += "out "; });
        for (int i = 0; i < times; ++i) {
            journal += name + " ";
            co_await WaitForSeconds(1);
        }
    }
    Routine Evening() {
        journal += "dusk ";
        co_await Blink("blink", 2);
        co_await WaitForFrame();
        journal += "frame ";
    }
    // The wait comes first, so the exception is thrown while the loop continues the routine, not
    // inside StartRoutine.
    Routine Break() {
        co_await WaitForFrame();
        throw std::runtime_error("glass");
    }
    Routine CatchBreak() {
        try {
            co_await Break();
        } catch (const std::exception& e) {
            journal += e.what();
        }
    }
    void OnLateUpdate() override { journal += "late "; }

    std::string journal;
};

class RoutineTest : public testing::Test {
protected:
    // With steps of 0.5, a wait of one second takes two frames. The journal is cleared first, so
    // the result holds just what these frames wrote.
    std::string After(int frames) {
        _lantern.journal.clear();
        for (int i = 0; i < frames; ++i) _loop.Step(0.5);
        return _lantern.journal;
    }

    Stage _stage{{.drivenClocks = true}};
    Loop& _loop = Get<Loop>();
    Object& _object = Object::Create("lantern");
    Lantern& _lantern = _object.Add<Lantern>();
};

TEST_F(RoutineTest, ContinuesAfterItsWaits) {
    const RoutineHandle evening = StartRoutine(_lantern, _lantern.Evening());
    EXPECT_EQ(_lantern.journal, "dusk blink ") << "the routine runs immediately up to its first wait";
    EXPECT_EQ(After(1), "late ");
    EXPECT_EQ(After(1), "blink late ");
    // At the second of these frames two seconds have passed. Blink ends, and Evening goes on in
    // the same frame up to its own wait, so "frame" follows one frame later.
    EXPECT_EQ(After(2), "late out late ");
    EXPECT_EQ(After(1), "frame late ");
    EXPECT_FALSE(evening);
    EXPECT_EQ(After(2), "late late ");
}

TEST_F(RoutineTest, EndsWhenStoppedOrDeactivated) {
    const auto endsWith = [this](const std::function<void(RoutineHandle&)>& end) {
        // Nine blinks last nine seconds, so the routine can't end by itself here. Clearing the
        // journal removes the "on" written by the start.
        RoutineHandle running = StartRoutine(_lantern, _lantern.Blink("on", 9));
        _lantern.journal.clear();
        end(running);
        EXPECT_FALSE(running);
        _loop.Step(0);
        return _lantern.journal;
    };
    EXPECT_EQ(endsWith([](RoutineHandle& running) { running.Stop(); }), "out late ");
    EXPECT_EQ(endsWith([this](RoutineHandle&) {
        _object.SetActive(false);
        _object.SetActive(true);
    }),
        "out late ");
    // A routine doesn't end if only its component is disabled.
    RoutineHandle goesOn = StartRoutine(_lantern, _lantern.Blink("on", 9));
    // The disabled component gets no late update, so "late" is missing, while the routine blinks
    // on.
    _lantern.SetEnabled(false);
    EXPECT_EQ(After(2), "on ");
    goesOn.Stop();
    _object.SetActive(false);
    SetConsoleLog(false);
    // On an inactive object nothing starts, and the handle is empty.
    EXPECT_FALSE(StartRoutine(_lantern, _lantern.Blink("never", 1)));
    SetConsoleLog(true);
}

// A component that starts a routine when it is disabled, for example to fade out slowly.
class Fading final : public Component {
public:
    // The routine is started while the component is being destroyed, and uses its members after
    // each wait. It must therefore end with the component, or the counter would be written in
    // freed memory.
    void OnDisable() override {
        farewell = StartRoutine(*this, [this]() -> Routine {
            while (true) {
                co_await WaitForFrame();
                ++_steps;
            }
        });
    }
    // Static, so that the test can still look at the handle after the component is gone.
    static inline RoutineHandle farewell;

private:
    int _steps = 0;
};

TEST_F(RoutineTest, EndsWithItsComponent) {
    _object.Add<Fading>().Destroy();
    _loop.Step();
    EXPECT_FALSE(Fading::farewell);
    _loop.Step();
}

TEST_F(RoutineTest, CanStopItself) {
    RoutineHandle running;
    int steps = 0;
    // The lambda's captures live in the lambda object, not in the coroutine, so that object must
    // last as long as the routine. The text is long enough to be allocated separately.
    running = StartRoutine(_lantern, [&, word = std::string("a text too long to be kept in place")]() -> Routine {
        while (true) {
            co_await WaitForFrame();
            ++steps;
            // Stop doesn't cut the routine off in the middle: the next line still runs and uses
            // the captured word. The routine then ends at its next wait, so only one step is
            // counted.
            running.Stop();
            _lantern.journal += word;
        }
    });
    EXPECT_EQ(After(3), "a text too long to be kept in placelate late late ");
    EXPECT_EQ(steps, 1);
}

TEST_F(RoutineTest, ExceptionsReachTheWaitingRoutine) {
    StartRoutine(_lantern, _lantern.CatchBreak());
    EXPECT_EQ(After(1), "glasslate ");
    SetConsoleLog(false);
    StartRoutine(_lantern, _lantern.Break());
    EXPECT_EQ(After(2), "late late ") << "the exception is logged, and the next frame still runs";
    SetConsoleLog(true);
}

TEST(PositionConstraintTest, FollowsAtAnOffset) {
    Stage stage{{.drivenClocks = true}};
    Object& player = Object::Create("player");
    Object& panel = Object::Create("panel");
    panel.GetTransform().SetLocalScale({2, 2, 1});
    Object& bubble = Object::Create("bubble", &panel);
    auto& constraint = bubble.Add<PositionConstraint>();
    constraint.SetSource(&player.GetTransform());
    constraint.SetOffset({0, 30});
    player.GetTransform().SetPosition({100, 50});
    Get<Loop>().Step();
    // The source is divided by the panel's scale, but the offset is not: 100 / 2 = 50 and 50 / 2 +
    // 30 = 55.
    EXPECT_EQ(bubble.GetRect()->AnchoredPosition(), (Vector2{50, 55}));
    // Without its source the constraint leaves the bubble where it is.
    player.Destroy();
    Get<Loop>().Step();
    Get<Loop>().Step();
    EXPECT_EQ(bubble.GetRect()->AnchoredPosition(), (Vector2{50, 55}));
}

}  // namespace
