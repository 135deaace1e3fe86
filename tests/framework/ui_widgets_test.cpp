// Buttons, switches, labels and countdowns as screens use them.
#include "framework/texts/localized_label.h"
#include "framework/ui/sound_service.h"
#include "framework/ui/widgets/progress_view.h"
#include "framework/ui/widgets/timer_text.h"
#include "framework/ui/widgets/toggle_switch.h"
#include "stage/core/json.h"
#include "stage/screen/canvas.h"
#include "stage/screen/picture_pages.h"
#include "stage/screen/surface.h"
#include "tests/framework/ui_fixture.h"

namespace Foundation {
namespace {

class WidgetsTest : public CanvasTest {
protected:
    // Moves the pointer to the widget, presses and releases, with a frame after each, so the
    // widget sees them as separate events. The pointer stays on the widget afterwards, which
    // matters to checks of hovering.
    void Tap(const stage::Component& widget, stage::MouseButton button = stage::MouseButton::Left) {
        auto& input = stage::Get<stage::Input>();
        input.FeedMouseMove(stage::Camera::WorldToScreen(widget.GetTransform().Position()));
        Step();
        input.FeedMouseButton(button, true);
        Step();
        input.FeedMouseButton(button, false);
        Step();
    }
};

TEST_F(WidgetsTest, ButtonsClickOnceAndGrowOnHover) {
    auto& button = Make<ExtendedButton>(R"({ "name": "Play", "rect": { "size": [300, 100] }, "Image": {},
        "ExtendedButton": { "_deactivateOnClick": true } })");
    int clicks = 0, presses = 0;
    const auto clicking = button.OnClick.Subscribe([&] { ++clicks; });
    const auto pressing = button.OnPointerDownEvent.Subscribe([&](const stage::PointerEvent&) { ++presses; });
    Step();

    // A disabled button must not react at all; the sum is 0 only if both counters are.
    button.SetInteractable(false);
    Tap(button);
    EXPECT_EQ(presses + clicks, 0);
    button.SetInteractable(true);
    Tap(button, stage::MouseButton::Right);
    EXPECT_EQ(presses, 1);
    EXPECT_EQ(clicks, 0) << "other mouse buttons press, but don't click";
    Tap(button);
    // The second tap finds the button disabled, because _deactivateOnClick is set.
    Tap(button);
    EXPECT_EQ(clicks, 1) << "the button is disabled by its first click";
    const auto analytics = std::dynamic_pointer_cast<AnalyticsRecorder>(Services().Resolve<IAnalyticsService>());
    EXPECT_EQ(std::count(analytics->Emitted.begin(), analytics->Emitted.end(), "btn_pressed completed"), 3);

    // The animations of the taps end first. Then the pointer moves away, so that the scale can be
    // compared with exactly 1.
    Step(0.1, 10);
    stage::Get<stage::Input>().FeedMouseMove({0, 0});
    Step(0.1, 5);
    EXPECT_EQ(button.GetTransform().LocalScale(), stage::Vector3(1, 1, 1));
    // The button lies in the middle of the surface, so this brings the pointer back onto it.
    stage::Get<stage::Input>().FeedMouseMove(stage::Get<stage::Surface>().Size() * 0.5f);
    Step(0.1, 5);
    EXPECT_NEAR(button.GetTransform().LocalScale().x, 1.1f, 1e-4f);
    // Hiding must reset the scale at once: no further frame is stepped, and an enlarged button
    // would otherwise come back enlarged.
    button.GetObject().Hide();
    EXPECT_EQ(button.GetTransform().LocalScale(), stage::Vector3(1, 1, 1));
}

TEST_F(WidgetsTest, TargetsKeepTheirSizeWhileTheRootGrows) {
    stage::Object& root = stage::Object::Create("root");
    stage::Object& target = stage::Object::Create("icon", &root);
    target.GetTransform().SetLocalScale({2, 2, 1});
    GraphicScaleGovernor governor;
    // The governor is a plain object and not part of a template, so the test has to resolve the
    // paths in its JSON itself, starting from the root.
    struct Context final : stage::ReadContext {
        explicit Context(stage::Object& root) : _root(root) {}
        void FindObject(const std::string& path, std::function<void(stage::Object*)> found) override {
            found(_root.Descendant(path));
        }
        stage::Object& _root;
    } context(root);
    stage::FromJson(
        stage::Json::parse(R"({ "_mode": "ScaleRootCounterScaleTargets", "_targets": ["icon"] })"), governor, context);
    // With a duration of 0, the hover scale is reached within the call, and the checks need no
    // step.
    governor.Init(&root.GetTransform(), {.HoverScale = {1.1f, 1.1f, 1.1f}, .HoverDuration = 0});
    governor.StartHoverScale(true);
    EXPECT_NEAR(root.GetTransform().LocalScale().x, 1.1f, 1e-5f);
    // The target shrinks as its parent grows: 2 / 1.1 is about 1.818, and multiplied by the root's
    // 1.1 this gives the original 2 again.
    EXPECT_NEAR(target.GetTransform().LocalScale().x, 2 / 1.1f, 1e-5f);
    // The hover ends while the punch is still running. If the punch weren't finished first, the
    // root would not come back to exactly 1.
    governor.StartPunchScale();
    governor.StartHoverScale(false);
    EXPECT_EQ(root.GetTransform().LocalScale(), stage::Vector3(1, 1, 1)) << "one animation ends before the next begins";
}

TEST_F(WidgetsTest, SwitchesChangeOnceOnADoubleTap) {
    auto& toggle = Make<ToggleSwitch>(R"({ "ToggleSwitch": { "_isOnGO": "On", "_isOffGO": "Off" }, "children": [
        { "name": "On", "Image": {}, "ExtendedButton": {} }, { "name": "Off", "Image": {}, "ExtendedButton": {} }] })");
    std::string told;
    const auto listening = toggle.OnValueChanged.Subscribe([&](bool on) { told += on ? "+" : "-"; });
    Step();
    // The initial value is not announced; listeners hear of changes only.
    EXPECT_EQ(told, "");
    Tap(toggle);
    Tap(toggle);
    EXPECT_EQ(told, "+") << "a double tap changes the switch once";
    // After half a second a tap counts again.
    Step(0.5);
    Tap(toggle);
    // The tap has already switched it off. Setting the same value by code is still announced, so a
    // second "-" follows.
    toggle.SetOn(false);
    EXPECT_EQ(told, "+--");
    // Without events the switch still changes its value; only the listeners are left out.
    toggle.SetFireEvents(false);
    Step(0.5);
    Tap(toggle);
    EXPECT_EQ(told, "+--");
    EXPECT_TRUE(toggle.IsOn());
}

TEST_F(WidgetsTest, LabelsFollowTheLanguage) {
    // The service is injected before the labels are made, and they find it without further help.
    const auto texts = Inject<ILocalizationService>(std::make_shared<LocalizationService>());
    auto& label = Make<ExtendedRichTextLabel>(
        R"({ "ExtendedRichTextLabel": { "_text": "as drawn", "_localizationKey": "common.close" } })");
    auto& proxy = Make<RichTextLocalizationProxy>(
        R"({ "Text": { "_text": "x" }, "RichTextLocalizationProxy": { "_localizationKey": "common.ok" } })");
    EXPECT_EQ(label.GetText(), "common.close") << "keys are shown until a vocabulary is loaded";
    texts->LoadSelectedOrDefaultLanguage({});
    Step(0.1, 3);
    EXPECT_EQ(label.GetText(), "Close");
    // The proxy has no text of its own and writes into the Text component beside it.
    EXPECT_EQ(proxy.Find<stage::Text>()->GetText(), "Ok");
    // A key given later replaces the one from the template and takes effect at once.
    label.Translate("common.cancel");
    EXPECT_EQ(label.GetText(), "Cancel");
}

TEST_F(WidgetsTest, NewCountdownReplacesTheOld) {
    auto& timer = Make<TimerText>(R"({ "Text": {}, "TimerText": { "_textComponent": "." } })");
    std::string ended;
    timer.SetTime(std::chrono::seconds(5), [&] { ended += "first "; });
    // The second countdown replaces both the time and the callback, so "first" must never appear.
    timer.SetTime(std::chrono::seconds(65), [&] { ended += "second "; });
    EXPECT_EQ(timer.Find<stage::Text>()->GetText(), "00:01:05");
    // The countdown follows the clock and not the number of frames. 65 - 60 - 1.1 leaves 3.9
    // seconds, which are shown as 3.
    stage::Get<stage::Clock>().Pass(60);  // away for a minute
    Step(1.1);
    EXPECT_EQ(timer.Find<stage::Text>()->GetText(), "00:00:03");
    Step(1.1, 5);
    // The text is emptied while it is compared, so each part of the test sees only its own
    // callbacks.
    EXPECT_EQ(std::exchange(ended, {}), "second ");

    // After 1.1 seconds 0.4 are left, although no full second is. The callback must wait for the
    // second step.
    timer.SetTime(std::chrono::milliseconds(1500), [&] { ended += "exact "; });
    Step(1.1);
    EXPECT_EQ(ended, "") << "the countdown must not end too early";
    Step(1.1);
    EXPECT_EQ(std::exchange(ended, {}), "exact ");

    // The first callback sets a countdown itself. The call after it is newer and must win, and 3.3
    // seconds would be enough for either to end.
    timer.SetTime({}, [&] { timer.SetTime(std::chrono::seconds(1), [&] { ended += "replaced "; }); });
    timer.SetTime(std::chrono::seconds(2), [&] { ended += "last "; });
    Step(1.1, 3);
    EXPECT_EQ(ended, "last ");
}

TEST_F(WidgetsTest, HiddenCountdownsEndWithTheirObject) {
    auto& timer = Make<TimerText>(R"({ "active": false, "TimerText": {} })");
    // The callback holds a copy of this pointer, so the count falls back to 1 only when the
    // callback itself is gone.
    const auto owner = std::make_shared<int>();
    timer.SetTime(std::chrono::hours(1), [owner] {});
    // The object was never active, so the clean-up can't depend on the timer having been shown.
    timer.GetObject().Destroy();
    Step();
    EXPECT_EQ(owner.use_count(), 1) << "the countdown must release its callback";
}

TEST_F(WidgetsTest, ProgressShowsInTextAndPicture) {
    auto& bar = Make<ImageProgressView>(R"({ "Text": {}, "Image": { "_type": "Filled" },
        "ImageProgressView": { "_progressTxt": ".", "_image": "." } })");
    bar.SetProgress(45.9f, 100);
    // The percentage is cut off and not rounded, while the picture keeps the exact share of 0.459.
    EXPECT_EQ(bar.Find<stage::Text>()->GetText(), " 45% ");
    EXPECT_NEAR(bar.Find<stage::Image>()->FillAmount(), 0.459f, 1e-5f);
    // A goal of 0 must give 0% instead of a division by zero.
    bar.SetProgress(1, 0);
    EXPECT_EQ(bar.Find<stage::Text>()->GetText(), " 0% ");
}

TEST_F(WidgetsTest, PartAppearsOnceAllItsPicturesAreLoaded) {
    auto& pictures = stage::Get<stage::PicturePages>();
    const auto open = [&]() -> stage::CanvasGroup& {
        // One picture is registered as missing before the part is made, so that the part has
        // something to wait for.
        pictures.AddStandIn(*stage::Texture::White());
        return Make<stage::CanvasGroup>(R"({ "CanvasGroup": {}, "ShowsWhenImagesReady": { "_canvasGroup": "." } })");
    };
    const stage::CanvasGroup& machine = open();
    Step(0.02, 8);
    EXPECT_LT(machine.Alpha(), 0.01f) << "one picture is still missing";
    // The pictures are now dealt with, and the part must be fully visible within the same 0.16
    // seconds in which it stayed hidden before.
    pictures.BeginQueuing();
    Step(0.02, 8);
    EXPECT_EQ(machine.Alpha(), 1);

    const stage::CanvasGroup& late = open();
    // This time the picture stays missing. The part may wait longer than 0.16 seconds, but no
    // longer than 0.6.
    Step(0.1, 6);
    EXPECT_EQ(late.Alpha(), 1) << "the part appears after a while even without all pictures";
}

}  // namespace
}  // namespace Foundation
