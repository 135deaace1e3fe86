/*
 * Feeds mouse and touch input into a small scene and checks which handlers are called, in which
 * order. A list that can be dragged contains a button, and the button's face is the image that
 * catches the pointer, so events have to find their way from the face up to the handlers of its
 * ancestors. Handlers append words to a shared journal; Do clears it, runs input steps with one
 * loop step after each, and returns the words. The later tests cover the rules that ignore presses
 * on something that has just appeared under the finger, with time moved on by hand through the
 * clock.
 */
#include "stage/widgets/pointer.h"

#include <gtest/gtest.h>

#include "stage/core/clock.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/scene/transform.h"
#include "stage/screen/canvas.h"
#include "stage/screen/image.h"
#include "stage/screen/surface.h"
#include "stage/widgets/double_tap.h"

namespace {

using namespace stage;

std::string journal;

class Clickable : public Component, public PointerDownHandler, public PointerClickHandler, public PointerHoverHandler {
public:
    void OnPointerDown(const PointerEvent&) override { journal += "down "; }
    void OnPointerClick(const PointerEvent&) override { journal += "click "; }
    // A selling button asks for 0.8 seconds, the limit that the purchase test approaches from both
    // sides.
    double PauseBeforePress() const override { return sells ? 0.8 : 0; }
    void OnPointerEnter(const PointerEvent&) override { journal += "enter "; }
    void OnPointerExit(const PointerEvent&) override { journal += "exit "; }

    bool sells = false;
};

// Handles presses but not clicks, so it shows whether such a handler gets in the way of a
// Clickable on the same object.
class Listener : public Component, public PointerDownHandler {
public:
    void OnPointerDown(const PointerEvent&) override { journal += "heard "; }
};

class Draggable : public Component, public DragHandler {
public:
    void OnDragBegin(const PointerEvent&) override { journal += "begin "; }
    void OnDrag(const PointerEvent&) override { journal += "drag "; }
    void OnDragEnd(const PointerEvent&) override { journal += "end "; }
};

class PointerTest : public testing::Test {
protected:
    PointerTest() {
        journal.clear();
        Get<Pointers>();
        _canvas.Add<Canvas>();
        _list.GetRect()->SetSize({600, 600});
        _list.Add<Image>().SetCatchesPointer(true);
        _list.Add<Draggable>();
        _button.GetRect()->SetSize({200, 100});
        _button.Add<Clickable>();
        _face.GetRect()->Stretch();
        _face.Add<Image>().SetCatchesPointer(true);
        Get<Loop>().Step();
    }
    // Each step gets a loop step of its own, so a press and its release never fall into the same
    // frame.
    std::string Do(std::initializer_list<std::function<void()>> steps) {
        journal.clear();
        for (const auto& step : steps) {
            step();
            Get<Loop>().Step();
        }
        return journal;
    }
    // The middle is read when the step runs, not when it is made, so steps follow a later change
    // of _middle.
    std::function<void()> MoveTo(Vector2 offset) {
        return [this, offset] { _input.FeedMouseMove(_middle + offset); };
    }
    std::function<void()> Button(bool down, MouseButton button = MouseButton::Left) {
        return [this, down, button] { _input.FeedMouseButton(button, down); };
    }

    // All calls use touch 1, so successive phases belong to the same finger.
    std::function<void()> Finger(TouchPhase phase, Vector2 offset = {}) {
        return [this, phase, offset] { _input.FeedTouch(1, phase, _middle + offset); };
    }

    // Members are initialized in the order of their declaration. The stage must come first,
    // because the members below it are obtained from it, and each object must follow its parent.
    Stage _stage{{.drivenClocks = true}};
    Input& _input = Get<Input>();
    Vector2 _middle = Get<Surface>().Size() * 0.5f;
    Object& _canvas = Object::Create("canvas");
    Object& _list = Object::Create("list", &_canvas);
    Object& _button = Object::Create("button", &_list);
    Object& _face = Object::Create("face", &_button);
};

TEST_F(PointerTest, ClicksReachAllHandlersOfTheNearestObject) {
    EXPECT_EQ(Do({MoveTo({}), Button(true), Button(false)}), "enter down click ");
    _button.Add<Listener>();
    EXPECT_EQ(Do({Button(true), Button(false)}), "down heard click ") << "a listener must not disable the button";
    EXPECT_EQ(Do({Button(true, MouseButton::Right), Button(false, MouseButton::Right)}), "down heard ")
        << "only the primary button clicks";
    // The pointer leaves the button but stays on the list, so the movement becomes a drag of the
    // list and the release ends it.
    EXPECT_EQ(Do({Button(true), MoveTo({0, 280}), Button(false)}), "down heard exit begin drag end ")
        << "releasing the button elsewhere is no click";

    journal.clear();
    // A click from code brings no press with it, and it works although the pointer has been moved
    // off the button. It is given the face and finds the handler on the parent.
    EXPECT_TRUE(Get<Pointers>().Click(_face));
    EXPECT_EQ(journal, "click ");
}

TEST_F(PointerTest, DraggingAListCancelsButtonClicks) {
    EXPECT_EQ(Do({MoveTo({}), Button(true), MoveTo({3, 0}), Button(false)}), "enter down click ")
        << "a small movement must not prevent the click";
    // The journal has no "exit ", so the pointer is still over the button on release: the drag
    // itself has cancelled the click. The distance that starts a drag lies between 3 and 30.
    EXPECT_EQ(
        Do({MoveTo({}), Button(true), MoveTo({30, 0}), MoveTo({40, 0}), Button(false)}), "down begin drag drag end ");
    EXPECT_EQ(Do({MoveTo({}), Button(true), MoveTo({30, 0}), Button(true, MouseButton::Right),
                  Button(false, MouseButton::Right), MoveTo({40, 0}), Button(false)}),
        "down begin drag drag end ")
        << "another mouse button must not end the drag";
}

TEST_F(PointerTest, GroupsCanLetThePointerThrough) {
    // The group sits on the button but also covers the face inside it, so the pointer falls
    // through to the list, whose only handler is for drags.
    _button.Add<CanvasGroup>().SetCatchesPointer(false);
    EXPECT_EQ(Do({MoveTo({}), Button(true), Button(false)}), "");
    EXPECT_EQ(Get<Pointers>().ObjectAt(_middle), &_list);
}

TEST_F(PointerTest, DoubleTapIgnoresAButtonThatJustAppeared) {
    Object& next = Object::Create("next", &_list);
    // The new object is larger than the button and comes after it among the list's children, so it
    // covers the button when shown.
    next.GetRect()->SetSize({400, 400});
    next.Add<Clickable>();
    next.Add<Image>().SetCatchesPointer(true);
    next.Hide();

    Do({MoveTo({}), Button(true), Button(false)});
    EXPECT_EQ(Do({Button(true), Button(false)}), "down click ") << "the same button is still there";
    next.Show();
    // Two pixels are not enough to count as aiming, so the next press still belongs to the button
    // that was there before.
    Do({MoveTo({2, 2})});
    EXPECT_EQ(Do({Button(true), Button(false)}), "");
    Do({MoveTo({60, 0})});
    EXPECT_EQ(Do({Button(true), Button(false)}), "down click ") << "the player has aimed at the new button";

    next.Hide();
    Do({MoveTo({}), Button(true), Button(false)});
    next.Show();
    // Now it is time, not movement, that makes the press count: the pointer moves by only one
    // pixel.
    Get<Clock>().Pass(DoubleTap::MaxInterval);
    Do({MoveTo({1, 1})});
    EXPECT_EQ(Do({Button(true), Button(false)}), "down click ") << "the player has had time to see the new button";
}

TEST_F(PointerTest, PurchaseButtonsIgnoreRepeatedTaps) {
    Object& offer = Object::Create("offer", &_list);
    offer.GetRect()->SetSize({400, 400});
    offer.Add<Clickable>().sells = true;
    offer.Add<Image>().SetCatchesPointer(true);
    offer.Hide();
    const auto tapAfter = [&](double seconds) {
        Get<Clock>().Pass(seconds);
        return Do({Button(true), Button(false)});
    };

    Do({MoveTo({})});
    tapAfter(0);
    Do({[] { Get<Clock>().Pass(3); }, [&] { offer.Show(); }});
    // Each ignored tap starts the pause anew. The four taps span 2 seconds, well over 0.8, but
    // each comes only 0.5 after the previous one; the tap after 0.81 seconds is the first to pass.
    for (int tap = 0; tap < 4; ++tap)
        EXPECT_EQ(tapAfter(0.5), "") << "the offer has appeared under the finger, tap " << tap;
    EXPECT_EQ(tapAfter(0.81), "down click ") << "the player has had time to see the offer";
    // Hides and shows the offer in separate frames, so that it really disappears. As the player
    // has already tapped this offer, 0.5 seconds then suffice, while 0.1 do not.
    const auto coverForAMoment = [&] { Do({[&] { offer.Hide(); }, [&] { offer.Show(); }}); };
    coverForAMoment();
    EXPECT_EQ(tapAfter(0.5), "down click ") << "the player buys several packs on purpose";
    EXPECT_EQ(tapAfter(0.1), "down click ") << "the player is tapping on this offer";
    coverForAMoment();
    EXPECT_EQ(tapAfter(0.1), "") << "a double tap must buy only once";

    // Tap repeatedly, each time at a slightly different point. Some of these taps miss the offer that has just
    // appeared.
    offer.GetRect()->SetAnchoredPosition({200, 0});
    // Taps the button while the offer is hidden, then shows the offer under the finger. The
    // offer's left edge is now in the middle, so x = 10 lies on it and negative x beside it.
    const auto comeAgain = [&] {
        Do({[&] { offer.Hide(); }, MoveTo({10, 0})});
        tapAfter(1);
        Do({[&] { offer.Show(); }});
    };
    comeAgain();
    // Even taps at -20 hit the button and click; odd taps at 20 hit the offer and are ignored.
    // Moving to and fro across the edge is not taken for aiming.
    for (int tap = 0; tap < 4; ++tap) {
        const bool isBeside = tap % 2 == 0;
        Do({MoveTo({isBeside ? -20.0f : 20.0f, 0})});
        EXPECT_EQ(tapAfter(0.5), isBeside ? "down click " : "") << tap;
    }

    comeAgain();
    // The latest tap was 260 pixels away, yet the one at 10 is ignored, because the finger has
    // returned to where it had tapped before.
    for (int tap = 0; tap < 4; ++tap) {
        Do({MoveTo({-250, 0})});
        tapAfter(0.25);
        Do({MoveTo({10, 0})});
        EXPECT_EQ(tapAfter(0.25), "") << "both thumbs tap in turn, tap " << tap;
    }

    for (const bool isUpright : {false, true}) {
        if (isUpright) Get<Surface>().Resize(720, 1600);
        // The surface may have changed its size, and MoveTo counts from this point.
        _middle = Get<Surface>().Size() * 0.5f;
        comeAgain();
        Do({MoveTo({100, 0})});
        EXPECT_EQ(tapAfter(0.1), "down click ") << "the player has aimed at the offer, upright: " << isUpright;
    }
}

// These presses look accidental, but must work. The only one that must be ignored is on an offer that has appeared
// under a finger that didn't move.
TEST_F(PointerTest, DeliberateQuickTapsStillWork) {
    const auto tap = [&](float x) { return Do({MoveTo({x, 0}), Button(true), Button(false)}); };
    // The button is 200 wide, so its local point 100 is the right edge. It is converted to screen
    // pixels because the pointer's offsets are in those, whatever the canvas scale.
    const float edge = Camera::WorldToScreen(_button.GetRect()->PointToWorld({100, 0})).x - _middle.x;
    Object& neighbour = Object::Create("neighbour", &_list);
    neighbour.GetRect()->SetSize({200, 100});
    // The neighbour's left edge touches the button's right edge: its centre at 200 minus half its
    // width is 100.
    neighbour.GetRect()->SetAnchoredPosition({200, 0});
    neighbour.Add<Listener>();
    neighbour.Add<Image>().SetCatchesPointer(true);
    tap(edge + 5);
    EXPECT_EQ(tap(edge + 5), "heard ") << "no clickable object has disappeared there";
    Clickable& offer = neighbour.Add<Clickable>();
    Get<Clock>().Pass(1);
    tap(edge - 5);
    EXPECT_EQ(tap(edge + 5), "exit enter heard down click ") << "the first button is still beside it";
    Get<Clock>().Pass(1);
    tap(edge - 5);
    _button.GetRect()->SetAnchoredPosition({-20, 0});
    EXPECT_EQ(tap(edge - 20), "down click ") << "the button has only moved";
    _button.GetRect()->SetAnchoredPosition({});

    offer.sells = true;
    // With the neighbour hidden, the first tap hits no clickable object. After the given action
    // the neighbour is back under the same point, and only the words of the final press are
    // returned, as the move before it has its own Do.
    const auto comeAfter = [&](const std::function<void()>& act) {
        neighbour.Hide();
        tap(edge + 10);
        act();
        neighbour.Show();
        Do({MoveTo({edge + 10, 0})});
        return Do({Button(true), Button(false)});
    };
    const auto wait = [&] { Get<Clock>().Pass(2); };
    const auto tapElsewhere = [&] {
        tap(edge - 150);
        wait();
    };
    const auto scroll = [&] { Do({Button(true), MoveTo({0, 100}), Button(false)}); };
    // Even 2 seconds, more than the pause of 0.8, don't help if the finger has stayed where it
    // was.
    EXPECT_EQ(comeAfter(wait), "") << "the finger has not moved";
    EXPECT_EQ(comeAfter(tapElsewhere), "heard down click ");
    // Scrolling involves no waiting at all, so the movement alone makes the press deliberate.
    EXPECT_EQ(comeAfter(scroll), "heard down click ");
}

TEST_F(PointerTest, HoverEndsWhenTheFingerIsLifted) {
    const auto moved = Finger(TouchPhase::Moved, {2, 0}), lifted = Finger(TouchPhase::Ended, {2, 0});
    EXPECT_EQ(Do({Finger(TouchPhase::Began), moved, lifted}), "enter down click exit ");
    Get<DoubleTap>().NoteNewFront();
    // The whole touch is swallowed: not even "enter " is reported.
    EXPECT_EQ(Do({Finger(TouchPhase::Began), moved, lifted}), "")
        << "a press right after a popup appeared must be ignored";
    Get<Clock>().Pass(DoubleTap::MaxInterval);
    // The release ends both press and hover without a click, and the later phases of the same
    // touch bring nothing more.
    EXPECT_EQ(Do({Finger(TouchPhase::Began), [this] { _input.FeedReleaseAll(); }, moved, lifted}), "enter down exit ")
        << "losing the window must end the press";
}

}  // namespace
