// Panels that grow with their content, lists that refresh, and small widgets.
#include "framework/ui/layout/auto_expand_rect.h"
#include "framework/ui/layout/content_size_fitter_extended.h"
#include "framework/ui/layout/input_field_stretch.h"
#include "framework/ui/layout/screen_shape.h"
#include "framework/ui/lists/pull_to_refresh.h"
#include "framework/ui/lists/scroll_helpers.h"
#include "framework/ui/widgets/animation_randomizer.h"
#include "framework/ui/widgets/slider_button.h"
#include "framework/ui/widgets/small_views.h"
#include "framework/ui/widgets/sprite_animator.h"
#include "framework/ui/widgets/warp_rich_text.h"
#include "stage/screen/surface.h"
#include "tests/framework/ui_fixture.h"

namespace Foundation {
namespace {

// Builds small widgets from templates on a canvas, runs frames, and compares the resulting sizes,
// positions and texts with worked numbers. Input arrives either as touches, which pass through the
// camera and the input system, or as direct clicks and calls on the component. Many tests loop
// over a table of settings and expected results. Layouts and animations mostly need a Step between
// a change and its check, because their work is done in the frame.
class LayoutTest : public CanvasTest {
protected:
    // Each call uses finger 1, so began, moved and ended join into one gesture. The step after
    // each phase lets widgets see the phases in separate frames.
    void Touch(stage::TouchPhase phase, stage::Vector3 world) {
        stage::Get<stage::Input>().FeedTouch(1, phase, stage::Camera::WorldToScreen(world));
        Step();
    }
};

TEST_F(LayoutTest, PanelsExpandOnlyOnAllowedSides) {
    struct Case {
        const char* settings;
        // The panel starts 120 high at y 0. With the pivot in the middle, y moves by half of the
        // growth at the top and back by half of the growth at the bottom.
        float needed, height, y, pivot = 0.5f;
    };
    for (const auto& [settings, needed, height, y, pivot] : {
             // The first row names the type, so the others can be bare braces. By default only the
             // top grows: 180 - 120 = 60 more, so y is 30. With a limit of 40 it is 160 and 20,
             // and with a padding of 10 it is 190 and 35. When both sides may shrink, the 30 units
             // are shared and y stays 0. A pivot at the bottom edge doesn't move at all.
             Case{"", 180, 180, 30},
             {R"("_down": { "Expand": true })", 180, 180, 0},
             {R"("_up": { "Expand": true, "MaxExpand": 40 })", 180, 160, 20},
             {R"("_up": { "Expand": true, "Padding": 10 })", 180, 190, 35},
             {"", 90, 120, 0},
             {R"("_up": { "Expand": true, "ShrinkBackToDefault": false })", 90, 90, -15},
             {R"("_up": { "ShrinkBackToDefault": false }, "_down": { "ShrinkBackToDefault": false })", 90, 90, 0},
             {"", 180, 180, 0, 0},
         }) {
        auto& panel = Make<AutoExpandRect>(R"({ "rect": { "size": [300, 120], "pivot": [0.5, )" +
                                           std::to_string(pivot) + R"(] }, "AutoExpandRect": { )" + settings +
                                           R"( }, "children": [{ "rect": { "size": [100, )" + std::to_string(needed) +
                                           R"(] } }] })");
        Step();
        EXPECT_NEAR(panel.GetRect()->Height(), height, 0.01f) << settings << needed;
        EXPECT_NEAR(panel.GetRect()->AnchoredPosition().y, y, 0.01f) << settings << needed;
        // Child takes an index here and a name elsewhere. A bare 0 is also a null pointer
        // constant, so the cast settles which is meant.
        panel.GetObject().Child(std::size_t(0))->Hide();
        panel.RequestRefresh();
        Step();
        // This also holds for the rows that had shrunk to 90: without content, they return to 120.
        EXPECT_EQ(panel.GetRect()->Height(), 120) << "an empty panel has its original height";
        panel.GetObject().Destroy();
    }
    // A stretched rect has no size of its own, only offsets from its parent. The content needs 220
    // of 200 units, so the right edge moves out by 20 and the left one stays.
    auto& stretched = Make<AutoExpandRect>(R"({ "rect": { "size": [200, 100] }, "children": [{ "rect": "stretch",
        "AutoExpandRect": { "_right": { "Expand": true } }, "children": [{ "rect": { "size": [220, 50] } }] }] })");
    Step();
    EXPECT_EQ(stretched.GetRect()->OffsetMax().x, 20);
    EXPECT_EQ(stretched.GetRect()->OffsetMin().x, 0);
}

TEST_F(LayoutTest, FittersGrowWithinTheirLimits) {
    struct Case {
        const char* settings;
        float wish, height, y;
    };
    for (const auto& [settings, wish, height, y] : {
             // Growth starts from 60, and y moves by half of it: a wish of 100 upwards gives 20,
             // both ways 0, downwards -20. In the last row the maximum cuts the wish of 90 to 80,
             // but the default height of 100 is applied after it and wins.
             Case{"", 100, 100, 20},
             {"", 40, 60, 0},
             {R"(, "_growDown": true)", 100, 100, 0},
             {R"(, "_growDown": true, "_growUp": false)", 100, 100, -20},
             {R"(, "_growUp": false)", 100, 60, 0},
             {R"(, "_useMaxHeight": true, "_maxHeight": 80)", 100, 80, 10},
             {R"(, "_useMaxHeight": true, "_maxHeight": 80, "_overrideDefaultSize": true, "_defaultSize": [10, 100])",
                 90, 100, 20},
         }) {
        auto& fitter = Make<ContentSizeFitterExtended>(
            R"({ "rect": { "size": [300, 60] }, "ContentSizeFitterExtended": { "_widthFit": "Preferred", "_heightFit": "Preferred")" +
            std::string(settings) + R"( }, "LayoutElement": { "_preferredSize": [500, )" + std::to_string(wish) +
            "] } }");
        Step(1.0 / 60, 2);
        EXPECT_EQ(fitter.GetRect()->Height(), height) << settings << wish;
        EXPECT_EQ(fitter.GetRect()->AnchoredPosition().y, y) << settings << wish;
        EXPECT_EQ(fitter.GetRect()->Width(), 300) << "without a horizontal direction, the width stays";
        fitter.GetObject().Destroy();
    }
}

TEST_F(LayoutTest, InputFieldsGrowWithTheirText) {
    auto& stretch = Make<InputFieldStretch>(R"({ "rect": { "size": [400, 60], "position": [0, -200] }, "Image": {},
        "InputField": { "_label": "Words", "_lines": "Wrapped" },
        "InputFieldStretch": { "_inputField": ".", "_maxLines": 3, "_maxChars": 500, "_objectToResize": "List", "_objectSideToStartStretch": "Down" },
        "children": [{ "name": "Words", "rect": "stretch", "Text": { "_fontSize": 40 } }, { "name": "List", "rect": { "size": [400, 400] } }] })");
    auto& field = *stretch.GetObject().Find<stage::InputField>();
    const auto& rect = *field.GetRect();
    // Taken before any text is set, so that the later check compares with the untouched field.
    const float bottom = rect.OffsetMin().y;
    const auto heightOf = [&](const std::string& text) {
        field.SetText(text);
        Step();
        return rect.Height();
    };
    EXPECT_EQ(heightOf("one line"), 60);
    const std::string line(24, 'w');
    // Each call replaces the text of the field, and the two are evaluated from left to right. The
    // 24 letters have no space to break at, yet they must wrap. Four such runs already reach the
    // limit of three lines.
    const float two = heightOf(line), all = heightOf(line + line + line + line);
    EXPECT_GT(two, 70);
    EXPECT_GT(all, two);
    EXPECT_EQ(heightOf(line + line + line + line + line + line), all) << "no more than three lines";
    EXPECT_EQ(rect.OffsetMin().y, bottom) << "the field grows upwards";
    EXPECT_NEAR(stretch.GetObject().Child("List")->GetRect()->Height(), 400 - (all - 60), 0.01f)
        << "the list shrinks by the same height";
    // An empty text must undo the growth of the field and give the list its height back.
    EXPECT_EQ(heightOf(""), 60);
    EXPECT_EQ(stretch.GetObject().Child("List")->GetRect()->Height(), 400);
    // The text is cut as it is set, so no step is needed before the check.
    field.SetText(std::string(510, 'x'));
    EXPECT_EQ(field.GetText().size(), 500u);
}

TEST_F(LayoutTest, ValuesFollowTheAspectRatio) {
    auto& scaler =
        Make<AspectRatioScaler>(R"({ "AspectRatioScaler": { "_target": ".", "_squareValue": 0.8, "_wideValue": 1 } })");
    auto& padding = Make<AspectRatioLeftPadding>(
        R"({ "RowLayout": {}, "AspectRatioLeftPadding": { "_target": ".", "_isActive": false, "_defaultValue": 7, "_wideValue": 100 } })");
    // Between the two limits the value is blended: 0.9075 is 0.8 plus 0.5375 of the 0.2 between
    // them. Portrait and 4:3 stay at the square value, and the widest shape gets the full wide
    // value.
    for (const auto& [width, height, value] :
        {std::tuple{1920, 1080, 0.9075f}, {1080, 1920, 0.8f}, {1600, 1200, 0.8f}, {2400, 1080, 1.0f}}) {
        stage::Get<stage::Surface>().Resize(width, height);
        scaler.UpdatedDimensions();
        EXPECT_NEAR(scaler.GetTransform().LocalScale().x, value, 1e-4f) << width << " x " << height;
    }
    // The surface still has the last shape of the loop, 2400 x 1080, so an active padding takes
    // its wide value of 100. One that starts inactive leaves the layout at 0; the default of 7 is
    // written only when it is switched off.
    const auto left = [&] { return padding.Find<stage::RowLayout>()->GetPadding().Left; };
    EXPECT_EQ(left(), 0);
    padding.SetIsActive(true);
    EXPECT_EQ(left(), 100);
    padding.SetIsActive(false);
    EXPECT_EQ(left(), 7);
    // The numbers fit three items of 100 and two gaps of 10, 320 in all, squeezed into 200 by a
    // factor of 0.625. Items of 62.5 and gaps of 6.25 put the centres at 31.25, 100 and 168.75.
    // With Top the same places are measured from the upper edge, so the first child is the lowest
    // in both cases.
    for (const auto& [anchor, places] :
        {std::pair{"Bottom", std::array{31.25f, 100.0f, 168.75f}}, {"Top", std::array{-168.75f, -100.0f, -31.25f}}}) {
        auto& stack = Make<VerticalCustomLayout>(
            R"({ "rect": { "size": [100, 200] }, "VerticalCustomLayout": { "_spacing": 10, "_anchorType": ")" +
            std::string(anchor) + R"(" }, "children": [{}, {}, {}] })");
        for (std::size_t i = 0; i < 3; ++i)
            EXPECT_EQ(stack.GetObject().Child(i)->GetRect()->AnchoredPosition().y, places[i]);
    }
}

TEST_F(LayoutTest, NarrowRowsSqueezeTheirItems) {
    const struct {
        const char* anchor;
        float width;
        // Centres of the cells, measured from the anchored side. Three cells of 100 with gaps of
        // 10 need 320 units. A width of 160 halves both, so cells of 50 with gaps of 5 have their
        // centres at 25, 80 and 135.
        std::array<float, 3> places;
    } Cases[] = {
        {"Left", 400, {50, 160, 270}},
        {"Center", 400, {-110, 0, 110}},
        {"Right", 400, {-270, -160, -50}},
        {"Left", 160, {25, 80, 135}},
    };
    for (const auto& [anchor, width, places] : Cases) {
        auto& row = Make<HorizontalCustomLayout>(
            R"({ "rect": { "size": [)" + std::to_string(width) +
            R"(, 100] }, "HorizontalCustomLayout": { "_cellWidth": 100, "_spacing": 10, "_anchorType": ")" + anchor +
            R"(" }, "children": [{}, {}, {}] })");
        for (std::size_t i = 0; i < places.size(); ++i)
            EXPECT_EQ(row.GetObject().Child(i)->GetRect()->AnchoredPosition().x, places[i]) << anchor << " " << width;
    }
}

TEST_F(LayoutTest, PullToRefreshRequestsOnce) {
    for (const bool isAtBottom : {false, true}) {
        auto& view = Make<UIRefreshView>(
            R"({ "rect": { "size": [400, 500] }, "Image": { "_catchesPointer": true }, "ScrollView": { "_content": "Content" },
            "UIRefreshView": { "_scrollRect": ".", "_isAtBottom": )" +
            std::string(isAtBottom ? "true" : "false") +
            R"(, "_loadingElement": "Dots", "_loadingRect": "Dots", "_loadingCanvas": "Dots" }, "children": [
            { "name": "Content", "rect": { "anchor": "top stretch", "pivot": [0.5, 1], "height": 1500 }, "ColumnLayout": {},
              "ContentSizeFitter": { "_heightFit": "Preferred" }, "children": [
                { "name": "Dots", "rect": { "size": [100, 80] }, "CanvasGroup": {}, "LayoutElement": {} },
                { "name": "Rows", "rect": { "size": [100, 1500] } }] }] })");
        const auto refresh = Factory().Create<UIRefreshController>();
        refresh->Initialize(view);
        int asked = 0;
        refresh->SetRefreshAction([&] { ++asked; });
        // Drags from the middle of the view to each distance in turn and lets go at the last one.
        // The list must not be empty, because its last element is read.
        const auto pull = [&](std::initializer_list<float> ways) {
            // The gesture has to start with the list at the end where it refreshes: 0 is the
            // bottom and 1 the top.
            view.Scroll()->SetVerticalPosition(isAtBottom ? 0 : 1);
            Step();
            // The direction that pulls the list past its end: upwards at the bottom, downwards at
            // the top.
            const float down = isAtBottom ? 1.0f : -1.0f;
            const stage::Transform& place = view.GetTransform();
            Touch(stage::TouchPhase::Began, place.Position());
            // Four moves for each distance, all measured from the middle: 400 gives 100, 200, 300
            // and 400, and a following 20 gives 5, 10, 15 and 20.
            for (const float way : ways)
                for (int part = 1; part <= 4; ++part)
                    Touch(stage::TouchPhase::Moved, place.PointToWorld({0, down * way * static_cast<float>(part) / 4}));
            // Checked before the finger is lifted. Only the last distance counts, so 400 followed
            // by 20 is no longer a pull.
            EXPECT_EQ(view.IsPulled(), ways.end()[-1] > 150);
            Touch(stage::TouchPhase::Ended, place.PointToWorld({0, down * ways.end()[-1]}));
            Step(1.0 / 60, 90);
        };
        pull({60});
        pull({400, 20});
        EXPECT_EQ(asked, 0) << "going back before letting go cancels the refresh";
        pull({400});
        EXPECT_EQ(asked, 1);
        const auto dots = [&] { return view.LoadingDots()->BoundsIn(*view.GetRect()).Center().y; };
        // Half of the view is 250 and half of the dots is 40, so dots that touch the edge from
        // inside have their centre at 210.
        EXPECT_NEAR(dots(), isAtBottom ? -210 : 210, 1) << "the loading dots must be visible";
        refresh->EndRefreshing(true);
        Step(1.0 / 60, 60);
        EXPECT_FALSE(view.IsPulled());
        EXPECT_NEAR(view.Scroll()->NormalizedPosition().y, isAtBottom ? 0 : 1, 0.001f);
        // A finished refresh must leave the view ready for the next one.
        pull({400});
        EXPECT_EQ(asked, 2);
        // The refresh action holds a reference to `asked`, which ends with this round of the loop.
        refresh->Dispose();
    }
}

TEST_F(LayoutTest, LinkedListsAndArrowsScroll) {
    auto& arrows = Make<ScrollRectArrowControls>(R"({ "children": [
        { "name": "List", "rect": { "size": [600, 100] }, "ScrollView": { "_content": "Content", "_horizontal": true, "_vertical": false },
          "children": [{ "name": "Content", "rect": { "anchor": "left", "pivot": [0, 0.5], "size": [1000, 100] },
            "ScrollRectArrowControls": { "_scrollRect": "List", "_leftArrow": "Left", "_rightArrow": "Right", "_leftArrowVisibility": 0 } }] },
        { "name": "Left", "Button": {} }, { "name": "Right", "Button": {} },
        { "name": "Other", "ScrollView": { "_content": "Scenery" }, "children": [{ "name": "Scenery" }] },
        { "name": "Link", "LinkedScrollRects": { "_linkToScrollRect": "List", "_scrollRect": "Other", "_multiplier": -1 } }] })");
    // The component sits on the content of the list, so the arrows and the other list are searched
    // from the root.
    stage::Object& all = arrows.GetObject().Root();
    const auto shown = [&] {
        return std::pair(all.Descendant("Left")->IsActive(), all.Descendant("Right")->IsActive());
    };
    Step();
    EXPECT_EQ(shown(), std::pair(false, true));
    Press(*all.Descendant("Right")->Find<stage::Button>());
    // Runs 2.1 seconds, so the scrolling that the arrow started has come to rest before the exact
    // comparison.
    Step(0.1, 21);
    EXPECT_EQ(arrows.GetRect()->AnchoredPosition().x, -100);
    EXPECT_EQ(all.Descendant("Scenery")->GetRect()->AnchoredPosition().x, 100)
        << "the linked list moves the opposite way";
    EXPECT_EQ(shown(), std::pair(true, true));
    // The content of 1000 in a view of 600 can travel 400 units. Within 5 units of that end the
    // list counts as fully scrolled, so the right arrow is hidden at -395 and shown at -394.
    for (const auto& [position, isRightShown] : {std::pair{-395.0f, false}, {-394.0f, true}}) {
        arrows.GetRect()->SetAnchoredPosition({position, 0});
        Step();
        EXPECT_EQ(shown().second, isRightShown) << position;
    }
}

TEST_F(LayoutTest, SpriteAnimationKeepsItsFrameRate) {
    auto& film = Make<SpriteAnimator>(R"({ "Image": {}, "SpriteAnimator": { "_image": "." } })");
    const auto texture = std::make_shared<stage::Texture>(8, 8);
    // A reference, so later changes reach the animator without being assigned again.
    auto& params = film.AnimParams;
    for (const char* name : {"0", "1", "2", "3"})
        params.Sprites.push_back(std::make_shared<const stage::Sprite>(name, texture, stage::Rect{0, 0, 8, 8}));
    params.ChangeSpriteTime = 0.1f;
    params.NumberOfLoops = 2;
    const auto shown = [&] { return film.Find<stage::Image>()->GetSprite()->AssetName(); };
    const auto watch = [&](int pictures) {
        std::string seen;
        for (int i = 0; i < pictures; ++i) {
            // Two steps of 0.05 seconds make one picture of 0.1, so each character in the result
            // stands for one change.
            Step(0.05, 2);
            seen += shown();
        }
        return seen;
    };
    // Pausing before the start must not keep the animation from running.
    film.PauseAnimation();
    film.StartAnimation();
    EXPECT_EQ(shown(), "0");
    // The start already shows 0, so the two loops read 123 and 0123. After them the animation
    // rests on its first picture.
    EXPECT_EQ(watch(10), "1230123000");

    params.InfiniteLoop = true;
    film.StartAnimation();
    EXPECT_EQ(watch(2), "12");
    film.PauseAnimation();
    EXPECT_EQ(watch(2), "22");
    film.UnPauseAnimation();
    // One single step of an hour moves the animation by one picture only, from 2 to 3.
    Step(3600);
    EXPECT_EQ(shown(), "3");
    EXPECT_EQ(watch(4), "0123") << "the animation must not catch up after an hour";
    // Starting without pictures has no result to compare; the test only has to get through it.
    params.Sprites.clear();
    film.StartAnimation();
    Step(1);
}

TEST_F(LayoutTest, SliderButtonsStepAndNotify) {
    auto& slider = Make<SliderButton>(
        R"({ "Slider": { "_value": 0.95 }, "SliderButton": { "_slider": ".", "_fillAmountText": "Text", "_upBtn": "Up", "_downBtn": "Down",
          "_fillAmountSteps": 0.1, "_sentValueModifier": 100, "_recivedValueModifier": 0.01 }, "children": [
        { "name": "Text", "Text": {} }, { "name": "Up", "ExtendedButton": {} }, { "name": "Down", "ExtendedButton": {} }] })");
    std::string told;
    const auto note = [&](const char* what) {
        // `what` is copied because the handler outlives the call that made it, while `told` lives
        // as long as the test.
        return [&, what](float value) { told += what + std::to_string(static_cast<int>(std::lround(value))) + " "; };
    };
    // The subscriptions are kept in variables, declared after `told` and so destroyed before it.
    const auto up = slider.OnValueUp.Subscribe(note("up")), down = slider.OnValueDown.Subscribe(note("down")),
               changed = slider.OnValueChanged.Subscribe(note(""));
    Step();
    const auto press = [&](const char* name) { Press(*slider.GetObject().Child(name)->Find<stage::Button>()); };
    press("Up");
    press("Up");
    // The first press goes from 0.95 to the limit of 1, sent as 100: first the change, then the
    // press. The second press changes nothing, so only the press itself is told.
    EXPECT_EQ(std::exchange(told, ""), "100 up100 up100 ") << "only changes are reported";
    // Received values are multiplied by 0.01, so 5 becomes 0.05 and is sent back as 5. A step of
    // 0.1 down then stops at 0.
    slider.InjectSliderValue(5);
    press("Down");
    EXPECT_EQ(told, "5 0 down0 ");
    EXPECT_EQ(slider.GetObject().Child("Text")->Find<stage::Text>()->GetText(), "0");
}

TEST_F(LayoutTest, ProgressIsShownAsText) {
    auto& progress = Make<ProgressUpdater>(
        R"({ "SlicedFilledImage": {}, "ProgressUpdater": { "_progressBar": ".", "_richText": "Text" }, "children": [{ "name": "Text", "Text": {} }] })");
    const auto text = [&] { return progress.GetObject().Child("Text")->Find<stage::Text>()->GetText(); };
    // Halves go to the even number: 12.5 becomes 12 and 13.5 becomes 14. Parts above 1 are capped
    // at 100%.
    for (const auto& [part, words] : {std::pair{0.125f, "12%"}, {0.135f, "14%"}, {1.5f, "100%"}}) {
        progress.SetProgress(part);
        EXPECT_EQ(text(), words);
    }
    // Switches from a percentage to the two amounts, with thousands shortened to K.
    progress.SetStyle(false);
    progress.SetProgress(125000, 250000);
    EXPECT_EQ(text(), "125K/250K");
    progress.SetProgress(3, 0);
    EXPECT_EQ(text(), "0/0") << "a goal of 0 is shown as no progress";

    auto& toggle = Make<ToggleView>(
        R"({ "Toggle": {}, "ToggleView": { "_toggle": ".", "_activeGo": "On", "_inactiveGo": "Off" }, "children": [{ "name": "On" }, { "name": "Off" }] })");
    // Off comes first, so the second round is a real change whatever the toggle started with.
    for (const bool isOn : {false, true}) {
        toggle.SetOn(isOn);
        EXPECT_EQ(toggle.GetObject().Child("On")->IsActive(), isOn);
        EXPECT_EQ(toggle.GetObject().Child("Off")->IsActive(), !isOn);
    }
}

TEST_F(LayoutTest, HintsCloseWithTheNextTouch) {
    auto& hint = Make<Hint>(
        R"({ "Image": { "_catchesPointer": true }, "Hint": { "target": "Words" }, "children": [{ "name": "Words", "rect": { "scale": 0 } }] })");
    const auto scale = [&] { return hint.GetObject().Child("Words")->GetTransform().LocalScale().x; };
    Step();
    Touch(stage::TouchPhase::Began, hint.GetTransform().Position());
    Touch(stage::TouchPhase::Ended, hint.GetTransform().Position());
    Step(0.1, 4);
    EXPECT_EQ(scale(), 1);
    // A touch outside the hint closes it as soon as it begins, without being lifted.
    Touch(stage::TouchPhase::Began, {-4, 4});
    Step(0.1, 4);
    EXPECT_EQ(scale(), 0);
}

TEST_F(LayoutTest, CopiedAnimationsVaryInSpeed) {
    std::set<float> speeds;
    for (int i = 0; i < 20; ++i) {
        auto& randomizer = Make<AnimatorRandomizer>(R"({ "Animator": {}, "AnimatorRandomizer": {} })");
        const float speed = randomizer.Find<stage::Animator>()->Speed();
        EXPECT_TRUE(speed >= 0.75f && speed <= 1.35f);
        speeds.insert(speed);
    }
    // The set drops equal speeds, so up to four of the 20 copies may repeat one by chance.
    EXPECT_GT(speeds.size(), 15u);
    Make<AnimationRandomizer>(R"({ "AnimationRandomizer": {} })");
    EXPECT_TRUE(TakeErrors().empty()) << "without an animator, the component does nothing";
}

TEST_F(LayoutTest, WarpedTextFollowsItsCurve) {
    // 17 equal letters, so the one with index 8 lies in the middle, under the peak of the curve.
    auto& text = Make<stage::Text>(R"({ "rect": { "size": [800, 100] }, "Text": { "_text": "iiiiiiiiiiiiiiiii" },
        "WarpRichText": { "VertexCurve": [[0, 0], [0.5, 40], [1, 0]] } })");
    stage::Mesh mesh;
    text.Build(mesh, 1);
    // A copy, because Apply changes the vertices of the mesh in place.
    const std::vector<stage::Vertex> straight = mesh.Vertices;
    text.Find<WarpRichText>()->Apply(mesh);
    const auto lift = [&](std::size_t letter) {
        // Each letter has four vertices. The rise of two of them is added up here, and the checks
        // halve it to get the average.
        const std::size_t at = letter * 4;
        return mesh.Vertices[at].position.y + mesh.Vertices[at + 2].position.y - straight[at].position.y -
               straight[at + 2].position.y;
    };
    // The outer letters get a wider tolerance: the curve is 0 at the very ends, and their centres
    // lie a little inside.
    EXPECT_NEAR(lift(0) / 2, 0, 6);
    EXPECT_NEAR(lift(8) / 2, 40, 3) << "the middle is lifted most";
    EXPECT_NEAR(lift(16) / 2, 0, 6);
}

}  // namespace
}  // namespace Foundation
