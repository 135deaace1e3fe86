/*
 * Checks how input that arrives between two steps of the loop becomes the state that a frame sees.
 * Fed events wait for the next step, and a touch shows its beginning and its end in separate
 * frames, even if both arrive together.
 */
#include "stage/widgets/input.h"

#include <gtest/gtest.h>

#include "stage/core/loop.h"
#include "stage/core/stage.h"

namespace {

using namespace stage;

TEST(Input, TouchesLastAtLeastOneFrame) {
    Stage stage{{.drivenClocks = true}};
    Loop& loop = Get<Loop>();
    Input& input = Get<Input>();

    input.FeedMouseMove({10, 10});
    input.FeedMouseButton(MouseButton::Left, true);
    // The move comes before the step that shows the press, so the touch begins at the newer place,
    // x = 14.
    input.FeedMouseMove({14, 10});
    EXPECT_TRUE(input.Touches().empty()) << "input must not change within a frame";
    loop.Step();
    ASSERT_EQ(input.Touches().size(), 1u);
    EXPECT_EQ(input.Touches()[0].phase, TouchPhase::Began);
    EXPECT_EQ(input.Touches()[0].position, (Vector2{14, 10}));
    loop.Step();
    EXPECT_EQ(input.Touches()[0].phase, TouchPhase::Stationary);
    input.FeedMouseButton(MouseButton::Left, false);
    loop.Step();
    EXPECT_EQ(input.Touches()[0].phase, TouchPhase::Ended);
    loop.Step();
    EXPECT_TRUE(input.Touches().empty());
    for (const TouchPhase phase : {TouchPhase::Began, TouchPhase::Ended}) input.FeedTouch(5, phase, {10, 10});
    loop.Step();
    ASSERT_EQ(input.Touches().size(), 1u);
    EXPECT_EQ(input.Touches()[0].phase, TouchPhase::Began) << "a short touch is not lost";
    loop.Step();
    EXPECT_EQ(input.Touches()[0].phase, TouchPhase::Ended);
    loop.Step();
    EXPECT_TRUE(input.Touches().empty());

    // One finger begins, ends and begins again before a single step. The old touch needs two
    // frames for its phases, and after the third only the new one may be left.
    for (const TouchPhase phase : {TouchPhase::Began, TouchPhase::Ended, TouchPhase::Began})
        input.FeedTouch(5, phase, {10, 10});
    for (int frame = 0; frame < 3; ++frame) loop.Step();
    EXPECT_EQ(input.Touches().size(), 1u) << "the finger has returned within a slow frame, and still counts";
    input.FeedReleaseAll();
    loop.Step();

    input.FeedKey(Key::Escape, true);
    input.FeedKey(Key::Escape, false);
    loop.Step();
    EXPECT_TRUE(input.WasPressed(Key::Escape)) << "a short press is not lost";
    EXPECT_FALSE(input.IsHeld(Key::Escape));
    loop.Step();
    EXPECT_FALSE(input.WasPressed(Key::Escape));
}

TEST(Input, HeldKeysRepeatTextButTriggerOnce) {
    Stage stage{{.drivenClocks = true}};
    Input& input = Get<Input>();
    // Desktops repeat a key until it is released.
    for (int frame = 0; frame < 3; ++frame) {
        for (const Key key : {Key::Escape, Key::Return, Key::Backspace}) input.FeedKey(key, true);
        Get<Loop>().Step();
        EXPECT_EQ(input.WasPressed(Key::Escape), frame == 0);
        // The first frame has a stroke for each of the three keys. A repeat gives only one, and
        // must not count as a new press of Escape.
        EXPECT_EQ(input.Strokes().size(), frame == 0 ? 3u : 1u);
    }
}

}  // namespace
