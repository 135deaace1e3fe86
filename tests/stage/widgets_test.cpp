/*
 * Plays taps, drags and wheel turns to buttons, toggles, sliders and scroll views, and checks what
 * they report and where they end up. The fixture builds a stage with driven clocks and one canvas,
 * on which the tests make their widgets. Simulated touches go into Input, and a step of the loop
 * follows to bring them to the widgets. Changes made by code, such as SetValue, are checked
 * without a step.
 */
#include <gtest/gtest.h>

#include "stage/assets/template.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/motion/animator.h"
#include "stage/scene/transform.h"
#include "stage/screen/canvas.h"
#include "stage/screen/image.h"
#include "stage/screen/surface.h"
#include "stage/widgets/button.h"
#include "stage/widgets/scroll_view.h"
#include "stage/widgets/slider.h"
#include "stage/widgets/toggle.h"

namespace {

using namespace stage;

class WidgetsTest : public testing::Test {
protected:
    WidgetsTest() {
        Get<Pointers>();
        _canvas.Add<Canvas>();
    }
    template <class T>
    T& Make(Vector2 position, Vector2 size) {
        Object& object = Object::Create("widget", &_canvas);
        object.GetRect()->SetSize(size);
        object.GetRect()->SetAnchoredPosition(position);
        object.Add<Image>().SetCatchesPointer(true);
        return object.Add<T>();
    }
    // Taps the widget. `offset` is in canvas units from its middle.
    void Tap(const Component& widget, Vector2 offset = {}) {
        // Touches are fed in screen positions, so the offset goes from the widget's own space to
        // the world and then to the screen.
        const Vector2 at = Camera::WorldToScreen(widget.GetTransform().PointToWorld(offset));
        _input.FeedTouch(1, TouchPhase::Began, at);
        _loop.Step();
        _input.FeedTouch(1, TouchPhase::Ended, at);
        _loop.Step();
    }
    void Drag(const Component& widget, Vector2 by, int frames) {
        // Both ends are fixed before the first touch, so the path stays the same even if the
        // widget moves during the drag.
        const Vector2 from = Camera::WorldToScreen(widget.GetTransform().Position());
        const Vector2 to = Camera::WorldToScreen(widget.GetTransform().PointToWorld(by));
        _input.FeedTouch(1, TouchPhase::Began, from);
        _loop.Step();
        // The way is split into equal parts: 300 units in 20 frames are 15 units a frame. The
        // number of frames therefore sets the speed, which matters for lists that glide on after
        // the release.
        for (int i = 1; i <= frames; ++i) {
            _input.FeedTouch(
                1, TouchPhase::Moved, from + (to - from) * (static_cast<float>(i) / static_cast<float>(frames)));
            _loop.Step();
        }
        _input.FeedTouch(1, TouchPhase::Ended, to);
        _loop.Step();
    }

    // Must stay above the members below, which ask for services and create an object while they
    // are initialised. It is also destroyed after them.
    Stage _stage{{.drivenClocks = true}};
    Loop& _loop = Get<Loop>();
    Input& _input = Get<Input>();
    Object& _canvas = Object::Create("canvas");
};

TEST_F(WidgetsTest, DisabledButtonsIgnoreClicks) {
    auto& button = Make<Button>({}, {300, 100});
    int clicks = 0;
    const auto counting = button.OnClick.Subscribe([&] { ++clicks; });
    Tap(button);
    EXPECT_EQ(clicks, 1);
    button.SetInteractable(false);
    Tap(button);
    EXPECT_EQ(button.State(), WidgetState::Disabled);
    button.SetInteractable(true);
    // The button itself is interactive again, so only the group above it can refuse the next tap.
    auto& group = _canvas.Add<CanvasGroup>();
    group.SetInteractable(false);
    Tap(button);
    EXPECT_EQ(clicks, 1) << "a disabled group must disable its buttons";
    EXPECT_EQ(button.State(), WidgetState::Disabled);
    group.SetAlpha(0.5f);
    _loop.Step();
    EXPECT_EQ(button.State(), WidgetState::Disabled) << "a screen that fades must keep its buttons' colours";
    group.SetInteractable(true);
    _loop.Step();
    group.SetInteractable(false);
    Tap(button);
    EXPECT_EQ(clicks, 1);
    EXPECT_NE(button.State(), WidgetState::Disabled);
}

TEST_F(WidgetsTest, ButtonsCanAnimateTheirState) {
    auto& button = Make<Button>({}, {300, 100});
    button.SetLook(WidgetLook::Animation);
    button.SetInteractable(false);
    button.GetObject().SetActive(false);
    // The button is enabled before its animator, and sets a trigger immediately. The animator must still obey it.
    auto& animator = button.GetObject().Add<Animator>();
    auto controller = std::make_shared<AnimatorController>();
    // One layer, whose states have the names of the button's states. No transitions are listed,
    // yet the animator must move between them.
    controller->Layers = {{{{"Normal"}, {"Pressed"}, {"Disabled"}}}};
    animator.SetController(controller);
    button.GetObject().SetActive(true);
    _loop.Step();
    EXPECT_EQ(animator.CurrentState().Name, "Disabled");
    button.SetInteractable(true);
    _loop.Step();
    EXPECT_EQ(animator.CurrentState().Name, "Normal");
}

TEST_F(WidgetsTest, OnlyOneToggleOfAGroupIsOn) {
    // The toggles lie 200 units to either side, so a tap in the middle of one misses the other.
    // Both refer to the ToggleGroup of the row.
    Object& row = ParseTemplate(R"({
        "name": "row", "ToggleGroup": {},
        "children": [
            { "name": "a", "rect": { "position": [-200, 0] }, "Image": {}, "Toggle": { "_group": "." } },
            { "name": "b", "rect": { "position": [200, 0] }, "Image": {}, "Toggle": { "_group": "." } }
        ]
    })",
        "row")
                      ->Instantiate(&_canvas);
    Toggle &a = *row.Child("a")->Find<Toggle>(), &b = *row.Child("b")->Find<Toggle>();
    std::string told;
    // Both listeners append to one string, so it records the order too: the old toggle reports off
    // before the new one reports on.
    const auto hearA = a.OnValueChanged.Subscribe([&](bool on) { told += on ? "a+" : "a-"; });
    const auto hearB = b.OnValueChanged.Subscribe([&](bool on) { told += on ? "b+" : "b-"; });

    Tap(a);
    Tap(b);
    Tap(b);
    EXPECT_EQ(told, "a+a-b+") << "pressing the chosen toggle again must not switch it off";
    EXPECT_EQ(row.Find<ToggleGroup>()->Chosen(), &b);
    auto& late = Make<Toggle>({0, 200}, {100, 100});
    // It is switched on before it joins, so the conflict with b arises in SetGroup. Nothing
    // listens to this toggle, so the string gains only b's change.
    late.SetOn(true);
    late.SetGroup(row.Find<ToggleGroup>());
    EXPECT_EQ(told, "a+a-b+b-") << "a toggle that joins while it is on becomes the chosen one";
    late.SetOnSilently(false);
    EXPECT_EQ(told, "a+a-b+b-");

    auto& alone = Make<Toggle>({0, -200}, {100, 100});
    Tap(alone);
    // The second tap follows within a few frames. If it counted too, the toggle would be back
    // where it began.
    Tap(alone);
    EXPECT_TRUE(alone.IsOn()) << "a double tap must change the toggle once";
}

TEST_F(WidgetsTest, SlidersFollowTheFinger) {
    auto& slider = Make<Slider>({}, {400, 60});
    slider.SetRange(0, 10);
    slider.SetWholeNumbers(true);
    int changes = 0;
    const auto counting = slider.OnValueChanged.Subscribe([&](float) { ++changes; });
    // The slider is 400 wide, so 80 to the right of its middle is (200 + 80) / 400 = 0.7 of the
    // way, which is 7 in the range from 0 to 10.
    Tap(slider, {80, 0});
    EXPECT_EQ(slider.Value(), 7);
    // The value is 7 already, so this must not report a change.
    slider.SetValue(7);
    EXPECT_EQ(changes, 1);
    Drag(slider, {500, 0}, 10);
    EXPECT_EQ(slider.Value(), 10);
    slider.SetWholeNumbers(false);
    // The press in the middle gives 5, and 4 units more give 204 / 400 of 10, which is 5.1. The
    // old value of 10 has no influence.
    Drag(slider, {4, 0}, 1);
    EXPECT_NEAR(slider.Value(), 5.1f, 0.01f) << "a small drag must move the slider";
}

TEST_F(WidgetsTest, ListsScrollBounceAndGlide) {
    auto& view = Make<ScrollView>({}, {400, 400});
    Object& content = Object::Create("content", &view.GetObject());
    // The content hangs from the top edge of the view. With 1400 units in a view of 400, it can
    // scroll by 1000, and its y is (1 - normalized position) * 1000: 0 at the top, 500 for 0.5.
    content.GetRect()->SetAnchors({0, 1}, {1, 1});
    content.GetRect()->SetPivot({0.5f, 1});
    content.GetRect()->SetSize({400, 1400});
    view.SetContent(content.GetRect());
    int changes = 0;
    const auto counting = view.OnValueChanged.Subscribe([&](Vector2) { ++changes; });

    EXPECT_EQ(view.NormalizedPosition().y, 1);
    view.SetVerticalPosition(0.5f);
    EXPECT_EQ(changes, 1) << "changes made by code must be reported";
    EXPECT_NEAR(content.GetRect()->AnchoredPosition().y, 500, 0.01f);

    view.SetVerticalPosition(1);
    Drag(view, {0, -300}, 20);
    // At the top, a drag downwards pulls the content against its end. It follows, but by less than
    // the 300 units of the finger.
    const float pulled = content.GetRect()->AnchoredPosition().y;
    EXPECT_LT(pulled, -40) << "the list can be pulled beyond its end";
    EXPECT_GT(pulled, -299);
    for (int i = 0; i < 60; ++i) _loop.Step();
    EXPECT_NEAR(content.GetRect()->AnchoredPosition().y, 0, 0.01f) << "the list must return to its end";

    // This drag moves 25 units a frame, so the list still has speed when the finger lifts.
    Drag(view, {0, 150}, 6);
    const float thrown = content.GetRect()->AnchoredPosition().y;
    for (int i = 0; i < 120; ++i) _loop.Step();
    EXPECT_GT(content.GetRect()->AnchoredPosition().y, thrown + 50) << "a list that was thrown must glide on";

    view.SetVerticalPosition(0.5f);
    const Vector2 middle = Get<Surface>().Size() * 0.5f;
    // The fingers start 50 and 100 below the middle and reach it in the same frame. Then finger 1
    // goes on alone, and the list must not follow it.
    for (const int finger : {1, 2})
        _input.FeedTouch(finger, TouchPhase::Began, middle - Vector2{0, 50.0f * static_cast<float>(finger)});
    _loop.Step();
    for (const int finger : {1, 2}) _input.FeedTouch(finger, TouchPhase::Moved, middle);
    _loop.Step();
    const float held = content.GetRect()->AnchoredPosition().y;
    _input.FeedTouch(1, TouchPhase::Moved, middle + Vector2{0, 30});
    _loop.Step();
    EXPECT_EQ(content.GetRect()->AnchoredPosition().y, held) << "only one finger may move the list";
    _input.FeedReleaseAll();
    _loop.Step();

    // Called directly, this begins a drag without a finger, so no release will end it. A drag that
    // survived the disabling would keep the list from returning from -100.
    view.OnDragBegin({});
    view.SetEnabled(false);
    view.SetEnabled(true);
    content.GetRect()->SetAnchoredPosition({0, -100});
    for (int i = 0; i < 60; ++i) _loop.Step();
    EXPECT_NEAR(content.GetRect()->AnchoredPosition().y, 0, 0.01f) << "disabling the list must end the drag";

    view.SetVerticalPosition(0.9f);
    // The mouse has to be over the list before the wheel turns. From 0.9, the top is 100 units
    // away.
    _input.FeedMouseMove(Get<Surface>().Size() * 0.5f);
    _input.FeedWheel({0, 100});
    _loop.Step();
    EXPECT_NEAR(view.NormalizedPosition().y, 1, 0.001f) << "the wheel stops at the top";

    view.SetVelocity({0, -4000});
    float lowest = 0, largestStep = 0, last = content.GetRect()->AnchoredPosition().y;
    for (int i = 0; i < 60; ++i) {
        _loop.Step();
        const float now = content.GetRect()->AnchoredPosition().y;
        lowest = std::min(lowest, now);
        // Counts only the steps back towards the end, and not the larger ones on the fast way out.
        if (i > 0 && now > last) largestStep = std::max(largestStep, now - last);
        last = now;
    }
    EXPECT_LT(lowest, -100) << "a fast list runs beyond its end";
    EXPECT_LT(largestStep, 20) << "the list must return smoothly";
    EXPECT_NEAR(last, 0, 0.01f);

    // The content becomes a list of its own, 1400 high with only 100 to show. The drag starts on
    // it and must reach the outer list, where 150 units lead from 1 to about 0.85.
    ScrollView& inner = content.Add<ScrollView>();
    content.Add<Image>();
    Object& little = Object::Create("little", &content);
    little.GetRect()->SetSize({400, 100});
    inner.SetContent(little.GetRect());
    Drag(view, {0, 150}, 6);
    EXPECT_LT(view.NormalizedPosition().y, 0.95f) << "an inner list that has nothing to scroll must not stop the drag";
}

}  // namespace
