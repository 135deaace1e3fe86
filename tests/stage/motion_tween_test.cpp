/*
 * Checks how tweens move values over time, call back, loop, join into sequences and end. A test
 * creates tweens, steps the loop by hand and compares the values and the journal that the
 * callbacks write. A Tween is a handle: copies refer to the same tween, and it turns false when
 * the tween is over. The last tests cover the eases and curves that shape the way from start to
 * end.
 */
#include "stage/core/json.h"
#include "stage/motion/tween.h"

#include <gtest/gtest.h>

#include "stage/core/clock.h"
#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/motion/tweens.h"
#include "stage/scene/object.h"
#include "stage/scene/transform.h"

namespace {

using namespace stage;

// Offers the getter and setter pairs for alpha and colour that Fade and Tint work with.
class Lamp : public Component {
public:
    float Alpha() const { return _alpha; }
    void SetAlpha(float alpha) { _alpha = alpha; }
    Color GetColor() const { return _color; }
    void SetColor(Color color) { _color = color; }

private:
    float _alpha = 1;
    Color _color;
};

class TweenTest : public testing::Test {
protected:
    // The quotient is rounded because 0.6 / 0.1 is slightly less than 6 in doubles, and one frame
    // would be lost.
    void Run(double seconds, double frame = 0.1) {
        for (int i = 0; i < std::lround(seconds / frame); ++i) _loop.Step(frame);
    }
    // The callback owns its text, so it can run long after the call that created it.
    Tween::Callback Say(std::string text) {
        return [this, text = std::move(text)] { _journal += text + " "; };
    }

    Stage _stage{{.drivenClocks = true}};
    Loop& _loop = Get<Loop>();
    Object& _object = Object::Create("lamp");
    RectTransform& _rect = *_object.GetRect();
    std::string _journal;
};

TEST_F(TweenTest, RunsAfterItsDelayAndCallsBack) {
    _rect.SetLocalScale({5, 5, 5});
    const Tween tween =
        Tween::Scale(_object, 2, 1).SetDelay(0.5f).SetEase(Ease::Linear).OnStart(Say("start")).OnComplete(Say("end"));
    Run(0.4);
    // Changes the scale during the delay. The tween must start from this 1, which gives 1.5
    // halfway to 2; from the 5 of its creation it would be at 3.5.
    _rect.SetLocalScale({1, 1, 1});
    EXPECT_EQ(_journal, "");
    Run(0.6);
    EXPECT_EQ(_journal, "start ") << "the tween starts after its delay, from the value of that moment";
    EXPECT_NEAR(_rect.LocalScale().x, 1.5f, 1e-4f);
    Run(0.5);
    EXPECT_EQ(_rect.LocalScale(), Vector3(2, 2, 2));
    EXPECT_EQ(_journal, "start end ");
    EXPECT_FALSE(tween.IsActive());
    Run(1);
    EXPECT_EQ(_journal, "start end ");
    // Finished tweens must also be removed from the list.
    EXPECT_EQ(Get<Tweens>().Count(), 0u);
}

TEST_F(TweenTest, ZeroDurationEndsAtTheNextStep) {
    Tween::MoveAnchored(_rect, {7, 8}, 0).SetLoops(2).OnLoop(Say("loop")).OnComplete(Say("end"));
    EXPECT_EQ(_journal, "");
    // A single frame is enough for both loops, and each reports its end before the tween does.
    Run(0.1, 0.1);
    EXPECT_EQ(_journal, "loop loop end ");
    EXPECT_EQ(_rect.AnchoredPosition(), (Vector2{7, 8}));
}

TEST_F(TweenTest, AnimatesEveryKindOfValue) {
    auto& lamp = _object.Add<Lamp>();
    const Ref<Lamp> handle = &lamp;
    constexpr std::int64_t many = 9'007'199'254'740'993;  // more than a double can tell apart
    std::int64_t coins = 0;
    float plain = 0;
    Tween::Fade(handle, 0, 1);
    Tween::Tint(lamp, {0, 0, 0, 0}, 1);
    // Two tweens share one position. Each writes its own axis, so neither undoes the other's work.
    // The targets are given as a component, a pointer or a Ref in turn.
    Tween::MoveAnchoredX(&lamp, 10, 1);
    Tween::MoveAnchoredY(&_rect, 20, 1).SetEase(Ease::InBack);
    Tween::Property<&RectTransform::Size, &RectTransform::SetSize>(_rect, Vector2{30, 40}, 1);
    Tween::Value(coins, many, 1, [&](std::int64_t value) { coins = value; });
    Tween::Value(0, 1, 1, [&](float value) { plain = value; }).SetEase(Ease::Linear);
    Run(0.5);
    // OutQuad is at 1 - 0.5 * 0.5 = 0.75 halfway, so the alpha has fallen from 1 to 0.25.
    EXPECT_FLOAT_EQ(lamp.Alpha(), 0.25f) << "the default ease is OutQuad";
    EXPECT_NEAR(plain, 0.5f, 1e-4f);
    Run(0.5);
    EXPECT_EQ(lamp.GetColor(), (Color{0, 0, 0, 0}));
    EXPECT_EQ(_rect.AnchoredPosition(), (Vector2{10, 20}));
    EXPECT_EQ(_rect.Size(), (Vector2{30, 40}));
    // The last step must set the exact target. A value computed through doubles would miss it by
    // one.
    EXPECT_EQ(coins, many);
}

TEST_F(TweenTest, SupportsJumpPunchAndFrom) {
    Tween::Jump(_object, {100, 0}, 50, 2, 1).SetEase(Ease::Linear);
    // Of the two jumps, each takes half a second. After 0.25 the first is at its top, 50 high, and
    // a quarter of the way is done.
    Run(0.25, 0.05);
    EXPECT_NEAR(_rect.Position().x, 25, 1e-3f);
    EXPECT_NEAR(_rect.Position().y, 50, 1e-3f);
    Run(0.75, 0.05);
    EXPECT_EQ(_rect.Position(), Vector3(100, 0));

    // A punch swings to both sides, and ends where it began.
    float largest = 1, smallest = 1;
    Tween::PunchScale(_object, {0.5f, 0.5f, 0}, 0.4f).OnUpdate([&] {
        largest = std::max(largest, _rect.LocalScale().x);
        smallest = std::min(smallest, _rect.LocalScale().x);
    });
    // Small frames are needed here so that the peaks of the swing aren't skipped.
    Run(0.4, 0.01);
    EXPECT_GT(largest, 1.3f);
    EXPECT_LT(smallest, 0.8f);
    EXPECT_EQ(_rect.LocalScale(), Vector3(1, 1, 1));

    // `From` makes the tween move from the given value to the current one. No frame must show the object at full size
    // before the tween starts.
    Tween::Scale(_object, 0, 1).SetDelay(0.5f).From();
    // The scale is already 0 before the first step, although the delay has just begun.
    EXPECT_EQ(_rect.LocalScale(), Vector3(0, 0, 0));
    Run(1.5);
    EXPECT_EQ(_rect.LocalScale(), Vector3(1, 1, 1));
}

TEST_F(TweenTest, RotatesAndLoops) {
    const auto turnedAfter = [&](double seconds) {
        Run(seconds);
        return _rect.LocalRotation().z;
    };
    _rect.SetLocalRotation({0, 0, 350});
    Tween::Rotate(_object, 10, 1).SetEase(Ease::Linear);
    EXPECT_NEAR(turnedAfter(0.5), 0, 1e-3f) << "the shortest way from 350 to 10 passes 0";
    EXPECT_EQ(turnedAfter(0.5), 10);
    Tween::Rotate(_object, 730, 1, Turn::WholeTurns).SetEase(Ease::Linear);
    // With whole turns the angle isn't shortened: from 10 to 730 are 720 degrees, and half of them
    // lead to 370.
    EXPECT_NEAR(turnedAfter(0.5), 370, 1e-2f);
    Run(0.5);

    _rect.SetLocalRotation({});
    const Tween endless =
        Tween::Rotate(_object, -30, 1).SetEase(Ease::Linear).SetLoops(Tween::Endless, LoopType::Incremental);
    // Each incremental loop starts where the last one ended: two loops give -60, and half of the
    // third adds -15.
    EXPECT_NEAR(turnedAfter(2.5), -75, 1e-2f);
    // There is no final value to jump to, so Complete leaves the rotation as it is.
    endless.Complete();
    EXPECT_FALSE(endless.IsActive()) << "an endless tween can only be stopped";
    EXPECT_NEAR(turnedAfter(1), -75, 1e-2f);

    Tween::Scale(_object, 3, 1)
        .SetEase(Ease::Linear)
        .SetLoops(2, LoopType::Yoyo)
        .OnLoop(Say("loop"))
        .OnComplete(Say("end"));
    // The second loop runs backwards, so at 1.5 it is halfway from 3 to 1. The tween ends at its
    // starting value, and the last loop calls OnLoop too.
    Run(1.5);
    EXPECT_NEAR(_rect.LocalScale().x, 2, 1e-3f);
    Run(0.5);
    EXPECT_EQ(_rect.LocalScale().x, 1);
    EXPECT_EQ(_journal, "loop loop end ");
}

TEST_F(TweenTest, KillStopsOrCompletesTheTween) {
    struct Case {
        TweenEnd end;
        float scale;
        const char* journal;
    };
    // Stopping leaves the scale alone and calls nothing back. Completing jumps to the target and
    // calls back once, inside KillAll.
    for (const Case& c : {Case{TweenEnd::Stop, 1, ""}, {TweenEnd::Complete, 2, "end "}}) {
        _journal.clear();
        _rect.SetLocalScale({1, 1, 1});
        const Tween tween = Tween::Scale(_object, 2, 1).OnComplete(Say("end"));
        // This tween has no target, so KillAll for the object must not touch it.
        const Tween other = Tween::Value(0, 1, 1, [](float) {});
        Tween::KillAll(&_object, c.end);
        EXPECT_EQ(_rect.LocalScale().x, c.scale);
        EXPECT_EQ(_journal, c.journal);
        EXPECT_FALSE(tween);
        EXPECT_TRUE(other);
        Run(1);
        EXPECT_EQ(_journal, c.journal);
    }
}

TEST_F(TweenTest, CallbacksCanEndTheirTween) {
    // A callback may end its own tween, and drop the last handle to it.
    auto own = std::make_shared<Tween>();
    *own = Tween::Scale(_object, 2, 1).OnComplete(Say("never"));
    // The callback holds the handle through a shared pointer and empties it while it runs. Its own
    // captures must survive until it returns. Kill doesn't complete, so "never" stays out of the
    // journal.
    own->OnUpdate([this, own] {
        _journal += "update ";
        own->Kill();
        *own = {};
    });
    // A callback may complete its own tween. The tween must end only once.
    const Tween eager = Tween::Value(0, 1, 1, [](float) {});
    // Complete is called in the start callback and again inside the completion that this causes.
    // The second call must do nothing, or the callback would call itself without end.
    eager.OnStart([eager] { eager.Complete(); }).OnComplete([&, eager] {
        eager.Complete();
        _journal += "eager ";
    });
    // An OnLoop callback may complete its tween even in the last step.
    const Tween brief = Tween::Value(0, 1, 0, [](float) {});
    brief.OnLoop([brief] { brief.Complete(); }).OnComplete(Say("brief"));
    // A callback may throw an exception.
    SetConsoleLog(false);
    // An exception in the setter doesn't swallow the completion: "reported" is still heard.
    Tween::Value(0, 1, 0.2f, [](float) { throw std::runtime_error("broken"); }).OnComplete(Say("reported"));
    Run(1);
    SetConsoleLog(true);
    EXPECT_EQ(_journal, "update eager brief reported ");

    // The completion callback can be read, and can be replaced while the tween is active.
    const Tween wrapped = Tween::Value(0, 1, 0.1f, [](float) {}).OnComplete(Say("inner"));
    // Without an argument, OnComplete returns the current callback. It is copied into the new one
    // before it is replaced, so the two can be chained.
    wrapped.OnComplete([this, inner = wrapped.OnComplete()] {
        inner();
        _journal += "outer ";
    });
    _journal.clear();
    Run(1);
    EXPECT_EQ(_journal, "inner outer ");
    // After the end a new callback is neither kept nor called.
    wrapped.OnComplete(Say("late"));
    EXPECT_FALSE(wrapped.OnComplete());
}

TEST_F(TweenTest, EndsWhenItsTargetIsDestroyed) {
    Object& second = Object::Create("second");
    const Tween doomed = Tween::Scale(second, 2, 1).OnComplete(Say("gone"));
    // Destruction is compared with deactivation here. While inactive, the object is still scaled:
    // OutQuad takes it to 1.75 after half the time.
    EXPECT_EQ(doomed.Target(), &second);
    second.SetActive(false);
    Run(0.5);
    EXPECT_GT(second.GetTransform().LocalScale().x, 1.5f) << "tweens also run on inactive objects";
    second.Destroy();
    Run(1);
    EXPECT_FALSE(doomed);
    EXPECT_EQ(_journal, "") << "a tween whose target is gone must not call back";

    // A tween without a target still reports its end. The target is null if a screen lacks the part that the tween
    // would move.
    Tween::Fade(Ref<Lamp>(), 0, 0.5f).OnComplete(Say("on"));
    // A null target differs from a destroyed one: the tween runs its full time without moving
    // anything, and then calls back.
    Tween::MoveAnchored(Ref<RectTransform>(), {1, 1}, 0.5f).OnComplete(Say("on"));
    Run(0.5);
    EXPECT_EQ(_journal, "on on ");
}

TEST_F(TweenTest, FollowsItsOwnTimeScale) {
    Get<Clock>().SetTimeScale(2);
    float plain = 0, slow = 0, paused = 0;
    // Goes from 0 to 10 in 10 seconds, so the value equals the time the tween has passed.
    const auto count = [](float& value) {
        return Tween::Value(0, 10, 10, [&value](float v) { value = v; }).SetEase(Ease::Linear);
    };
    count(plain);
    count(slow).SetTimeScale(0.5f);
    const Tween waiting = count(paused).Pause();
    Run(2);
    // Two seconds at the clock's scale of 2 give 4. The tween's own scale of 0.5 is multiplied
    // with it, which gives 2.
    EXPECT_NEAR(plain, 4, 1e-3f);
    EXPECT_NEAR(slow, 2, 1e-3f);
    EXPECT_EQ(paused, 0);
    waiting.Play();
    Run(1);
    EXPECT_NEAR(paused, 2, 1e-3f);
}

TEST_F(TweenTest, SequencesKeepTheirOrder) {
    // Sets the object back first, so that each run starts from the same values. Growing lasts from
    // 0 to 1, with the move joined to its start. The call follows at 1, the wait ends at 1.5, and
    // shrinking lasts until 2.5. Insert takes an absolute time, 0.2, and doesn't shift the other
    // parts.
    const auto build = [this] {
        _rect.SetLocalScale({1, 1, 1});
        _rect.SetAnchoredPosition({});
        return Tween::Sequence()
            .Append(Tween::Scale(_object, 2, 1).SetEase(Ease::Linear).OnComplete(Say("grown")))
            .Join(Tween::MoveAnchoredX(_object, 10, 0.5f).OnComplete(Say("moved")))
            .Call(Say("call"))
            .Wait(0.5f)
            .Append(Tween::Scale(_object, 1, 1).SetEase(Ease::Linear).OnStart(Say("back")))
            .Insert(0.2f, Tween::Value(0, 1, 0, [](float) {}).OnComplete(Say("inserted")))
            .OnComplete(Say("end"));
    };
    const std::string all = "inserted moved grown call back end ";

    build();
    Run(2);
    EXPECT_EQ(_journal, "inserted moved grown call back ");
    // Shrinking has run for half a second. It began at 2, where growing had left the scale.
    EXPECT_NEAR(_rect.LocalScale().x, 1.5f, 1e-3f);
    Run(0.5);
    EXPECT_EQ(_journal, all);

    // The order is the same in one long frame, and if the sequence is completed half-way.
    _journal.clear();
    build();
    // The frame is longer than the whole sequence, so each callback falls into it and must be
    // sorted by time.
    _loop.Step(5);
    EXPECT_EQ(_journal, all);
    _journal.clear();
    const Tween completed = build();
    Run(0.3);
    // "inserted" was already called at 0.2 and must not be repeated. The remaining parts finish in
    // order and leave their final values.
    completed.Complete();
    EXPECT_EQ(_journal, all);
    EXPECT_EQ(_rect.LocalScale().x, 1);
    EXPECT_EQ(_rect.AnchoredPosition().x, 10);

    // Killing the sequence ends its parts too.
    _journal.clear();
    build().Kill();
    Run(3);
    EXPECT_EQ(_journal, "");
}

TEST_F(TweenTest, SequencesLoop) {
    const auto build = [this](LoopType type) {
        _rect.SetLocalScale({1, 1, 1});
        return Tween::Sequence()
            .Append(Tween::Scale(_object, 2, 1).SetEase(Ease::Linear))
            .Append(Tween::Scale(_object, 4, 1).SetEase(Ease::Linear))
            .Call(Say("top"))
            .SetLoops(Tween::Endless, type);
    };
    const auto scaleAfter = [this](double seconds) {
        Run(seconds);
        return _rect.LocalScale().x;
    };
    const Tween restarting = build(LoopType::Restart);
    // The second round begins at 1 again, not at the 4 where the first ended, and half a second
    // later the scale is 1.5.
    EXPECT_NEAR(scaleAfter(2.5), 1.5f, 1e-3f);
    EXPECT_NEAR(scaleAfter(1), 3, 1e-3f);
    EXPECT_EQ(_journal, "top ");
    restarting.Kill();

    _journal.clear();
    build(LoopType::Yoyo);
    // The times 2.5, 3.5, 4.5 and 5.5 lie 1.5, 0.5, 0.5 and 1.5 into the sequence, as the second
    // round runs backwards. "top" is called at the first turn and not again on the way back; the
    // next would come at 6.
    EXPECT_NEAR(scaleAfter(2.5), 3, 1e-3f);
    EXPECT_NEAR(scaleAfter(1), 1.5f, 1e-3f);
    EXPECT_NEAR(scaleAfter(1), 1.5f, 1e-3f);
    EXPECT_NEAR(scaleAfter(1), 3, 1e-3f);
    EXPECT_EQ(_journal, "top ");
}

TEST(EaseTest, EveryEaseRunsFromZeroToOne) {
    ForEachEnumerator<Ease>([](Ease ease, std::string_view name) {
        // The ends must be hit exactly, since tweens finish on exact values. The checks close to
        // the ends and the middle find curves that jump there.
        EXPECT_EQ(Evaluate(ease, 0), 0) << name;
        EXPECT_EQ(Evaluate(ease, 1), 1) << name;
        EXPECT_NEAR(Evaluate(ease, 0.0001f), 0, 0.02f) << name;
        EXPECT_NEAR(Evaluate(ease, 0.9999f), 1, 0.02f) << name;
        if (name.starts_with("InOut")) {
            EXPECT_NEAR(Evaluate(ease, 0.4999f), 0.5f, 0.02f) << name;
        }
    });
    EXPECT_FLOAT_EQ(Evaluate(Ease::InCubic, 0.5f), 0.125f);
    // Some eases leave the range from 0 to 1 on the way, so code that uses the result must not
    // count on that range.
    EXPECT_LT(Evaluate(Ease::InBack, 0.3f), 0);
    EXPECT_GT(Evaluate(Ease::OutElastic, 0.15f), 1);
}

TEST(EaseTest, CurvesAreReadFromJson) {
    Curve curve;
    EXPECT_EQ(curve.Evaluate(0.25f), 0.25f) << "an empty curve is a straight line";
    ASSERT_TRUE(FromJsonText(R"([[0, 0], [0.5, 2, "InQuad"], [1, 1]])", curve));
    // A key's ease shapes the part that leads to it. At 0.25 half of that part is done, and InQuad
    // gives 0.25 of the height 2. At 0.75 the way from 2 to 1 is straight, which gives 1.5.
    EXPECT_FLOAT_EQ(curve.Evaluate(0.25f), 0.5f);
    EXPECT_FLOAT_EQ(curve.Evaluate(0.75f), 1.5f);
    // After the last key the curve keeps its value.
    EXPECT_EQ(curve.Evaluate(2), 1);
    EXPECT_EQ(ToJson(curve).dump(), R"([[0.0,0.0],[0.5,2.0,"InQuad"],[1.0,1.0]])");
    EXPECT_FALSE(FromJsonText(R"([[0, 0], [1]])", curve));
    Ease ease = Ease::Linear;
    // An unknown name is refused and leaves the old value untouched.
    EXPECT_FALSE(FromJsonText(R"("OutBoing")", ease));
    EXPECT_EQ(ease, Ease::Linear);
}

}  // namespace
