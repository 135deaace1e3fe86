// Controllers and their views: loading, data, subviews, transitions and disposal.
#include "framework/ui/action_update_sync_controller.h"
#include "framework/ui/transitions.h"
#include "stage/assets/template.h"
#include "stage/core/loop.h"
#include "stage/scene/scene.h"
#include "stage/screen/text.h"
#include "tests/framework/ui_fixture.h"

namespace Foundation {

struct Gift {
    std::string From;
};

// A ribbon is never initialized by the tests themselves. It is registered as a screen and sits in
// a gift view's `_ribbon`, so its own controller must come with the gift.
class RibbonView final : public SubView<> {
public:
    stage::Ref<stage::Text> _color;
    STAGE_DESCRIBE(RibbonView, (SubView<>), _color)
};
// The text is written once, when the view has loaded. It therefore also shows whether a view kept
// its subviews when it passed to another controller.
class RibbonController final : public BaseViewController<RibbonView> {
    void OnViewLoaded() override { View()->_color->SetText("red"); }
};
REGISTER_SCREEN(RibbonView, RibbonController);

class GiftView final : public BaseView<const Gift> {
public:
    stage::Ref<stage::Text> _title;
    stage::Ref<stage::Button> _openButton;
    stage::Ref<RibbonView> _ribbon;
    // While this is true, the view never reports the end of its way out. Tests use it to hold a
    // transition open until something else has to end it.
    bool IsStuck = false;

private:
    // When stuck, the callback is dropped without being called, so whoever waits for it depends on
    // the controller to finish the transition.
    void Out(Callback onComplete) override {
        if (!IsStuck) BaseView::Out(std::move(onComplete));
    }
    // This runs for the first data and again for data injected later, so the title must depend on
    // nothing but the current data.
    void OnDataInjected() override { _title->SetText("A gift from " + Data()->From); }
    STAGE_DESCRIBE(GiftView, (BaseView<const Gift>), _title, _openButton, _ribbon)
};

class GiftController final : public BaseViewController<GiftView, const Gift> {
public:
    int Opened = 0;
    using BaseViewController::Populate;

private:
    void OnViewLoaded() override {
        // The handler captures this controller, so the subscription is handed to Keep rather than
        // left on its own. When a view moves to another controller, presses must stop counting
        // here.
        Keep(View()->_openButton->OnClick.Subscribe([this] { ++Opened; }));
    }
};
REGISTER_SCREEN(GiftView, GiftController);

class GlowTransition final : public Transition {
    // Endless loops mean that the tween never completes. The transition must still call back,
    // which the case "it glows without end" checks.
    void In() override { Play(stage::Tween::Scale(*this, 2, 1)).SetLoops(stage::Tween::Endless); }
    STAGE_DESCRIBE(GlowTransition, (Transition))
};
STAGE_REGISTER(GlowTransition);

class ScreensTest : public UiTest {
protected:
    // Returns the titles of all gifts on the screen.
    std::vector<std::string> Gifts() {
        // The titles are read from the scene and not from controllers, so views that outlive their
        // controller are noticed too.
        std::vector<std::string> titles;
        for (GiftView* view : stage::Get<stage::Scene>().Root().FindAllInChildren<GiftView>())
            titles.push_back(view->_title->GetText());
        return titles;
    }
    std::vector<std::string> _answers;
    // One word is added for each call, so the size of _answers tells how often a controller has
    // called back, and the words tell with which result.
    ResultCallback _listen = [this](
                                 const Result<>& result) { _answers.push_back(result.Success() ? "ready" : "failed"); };
};

TEST_F(ScreensTest, ScreenShowsItsDataAndSubviews) {
    const auto gift = Factory().Create<GiftController>(Gift{"Ann"});
    gift->Initialize(_listen);
    // Initialize returns before the view exists. Code that needs the view has to wait for the
    // callback or, as here, for the next step.
    EXPECT_FALSE(gift->View());
    Step();
    EXPECT_EQ(_answers, std::vector<std::string>{"ready"});
    EXPECT_EQ(Gifts(), std::vector<std::string>{"A gift from Ann"});
    EXPECT_EQ(gift->View()->_ribbon->_color->GetText(), "red") << "the subview has its own controller";
    Press(*gift->View()->_openButton);
    EXPECT_EQ(gift->Opened, 1);

    // New data reaches the existing view at once: the title is checked without a step in between.
    gift->InjectData(std::make_shared<Gift>("Bob"));
    EXPECT_EQ(Gifts(), std::vector<std::string>{"A gift from Bob"});
    // The view only has to be gone after the following step, so nothing is checked directly after
    // Dispose.
    gift->Dispose();
    Step();
    EXPECT_EQ(Gifts(), std::vector<std::string>());
    EXPECT_EQ(TakeErrors(), std::vector<std::string>());
}

TEST_F(ScreensTest, DisposedScreenStillCallsBack) {
    bool isSeen = false;
    // The scene is inspected in the draw phase of each frame, because a check after Step would
    // miss a view that appeared and vanished in between. The subscription is declared after isSeen
    // and so ends before the variable it writes to.
    const auto watching = stage::Get<stage::Loop>().At(stage::Phase::Draw).Subscribe([&] {
        for (GiftView* view : stage::Get<stage::Scene>().Root().FindAllInChildren<GiftView>())
            isSeen |= view->GetObject().IsActiveInHierarchy();
    });
    const auto gift = Factory().Create<GiftController>(Gift{"Ann"});
    gift->Initialize(_listen);
    // The controller is disposed while its view is still loading. It must report success all the
    // same, since callers wait for that answer, and the view that arrives late must be removed
    // unseen.
    gift->Dispose();
    Step(0.1, 2);
    EXPECT_FALSE(isSeen) << "the view must not be visible for a single frame";
    EXPECT_EQ(_answers, std::vector<std::string>{"ready"}) << "the controller must call back";
    EXPECT_EQ(Gifts(), std::vector<std::string>());

    const auto quick = Factory().Create<GiftController>(Gift{"Bob"});
    // Here the controller is disposed from inside its own callback, in the middle of its
    // initialization.
    quick->Initialize([&](const Result<>&) { quick->Dispose(); });
    Step(0.1, 2);
    EXPECT_EQ(Gifts(), std::vector<std::string>());

    const auto leaving = Factory().Create<GiftController>(Gift{"Cid"});
    leaving->Initialize();
    Step();
    // From here on the view's way out cannot finish by itself. The count stays at 1, the answer of
    // the first gift, until Dispose adds the second.
    leaving->View()->IsStuck = true;
    leaving->StartAutoOutTransition(_listen);
    EXPECT_EQ(_answers.size(), 1u);
    leaving->Dispose();
    EXPECT_EQ(_answers.size(), 2u) << "disposing the controller must end its transition";
}

TEST_F(ScreensTest, PopulateCreatesAViewForEachElement) {
    const auto box = Factory().Create<GiftController>(Gift{"all"});
    box->Initialize();
    Step();
    const std::vector<Gift> gifts{{"Ann"}, {"Bob"}, {"Cid"}};
    stage::Object& list = stage::Get<stage::Scene>().Root();
    // The first argument is the view to copy and the last holds the elements; the controllers come
    // back in the order of the elements. Their views can be used at once, without a step.
    const auto copies = box->Populate<GiftController>(*box->View(), list, gifts);
    EXPECT_EQ(copies.back()->View()->_title->GetText(), "A gift from Cid");
    // When a controller is passed instead of a view, it takes the first element itself. Three
    // controllers are returned, but only two views are new.
    EXPECT_EQ(box->Populate(copies.front(), list, gifts).size(), 3u) << "the first element already has a controller";
    // One box, three copies and two more from the second call make 6.
    EXPECT_EQ(Gifts().size(), 6u);
    // The copies were placed under the scene's root and not under the box, yet they must disappear
    // together with the controller that populated them.
    box->Dispose();
    Step();
    EXPECT_EQ(Gifts(), std::vector<std::string>());
}

// A list may reuse a row's view for another element, which has its own controller.
TEST_F(ScreensTest, ViewCanGetAnotherController) {
    const auto first = Factory().Create<GiftController>(Gift{"Ann"});
    first->Initialize();
    Step();
    // The reference is taken before the view changes hands, so that the test can follow the same
    // row through three controllers.
    const stage::Ref<GiftView> row = first->View();
    const auto second = Factory().Create<GiftController>(Gift{"Bob"});
    // Passing a view skips loading. The previous controller is disposed during this call, not in
    // the next frame.
    second->Initialize(*row);
    EXPECT_TRUE(first->IsDisposed());
    Step();
    EXPECT_EQ(Gifts(), std::vector<std::string>{"A gift from Bob"});
    Press(*row->_openButton);
    // Both counters are checked in one number: 0 * 10 + 1 is 1, while a press that reached the old
    // controller would give 10 or more.
    EXPECT_EQ(first->Opened * 10 + second->Opened, 1);
    EXPECT_EQ(row->_ribbon->_color->GetText(), "red") << "subviews keep their content";

    // With the row stuck, a callback can't come from the view. The first controller must therefore
    // answer by itself.
    row->IsStuck = true;
    first->StartAutoOutTransition(_listen);
    EXPECT_EQ(_answers.size(), 1u) << "the old controller no longer owns the view";
    const auto third = Factory().Create<GiftController>(Gift{"Cid"});
    // The second controller's transition hangs until the third takes the row. That ends the
    // transition, whose callback disposes the third controller while it is still being
    // initialized. It has to exist before this line, because the callback refers to it.
    second->StartAutoOutTransition([&](const Result<>&) { third->Dispose(); });
    third->Initialize(*row);
    Step();
    EXPECT_EQ(Gifts(), std::vector<std::string>());
    EXPECT_EQ(TakeErrors(), std::vector<std::string>());
}

TEST_F(ScreensTest, ChangesInOneFrameRunOnce) {
    const auto sync = Factory().Create<ActionUpdateSyncController>();
    sync->Initialize();
    std::string done;
    // Both actions are requested in the same frame, so the later one replaces the earlier. Two
    // frames follow, to show that "b" isn't repeated either.
    sync->Sync([&] { done += "a"; });
    sync->Sync([&] { done += "b"; });
    Step(0.1, 2);
    EXPECT_EQ(done, "b");

    const auto brief = Factory().Create<ActionUpdateSyncController>();
    // This controller has no view to load, so it calls back within Initialize, and the check needs
    // no step.
    brief->Initialize([&](const Result<>&) { brief->Dispose(); });
    EXPECT_TRUE(brief->IsDisposed()) << "a controller can be disposed while it is being initialized";
}

// States and popups wait for transitions. Each transition must call back, even if a part is missing, hidden or
// destroyed.
TEST_F(ScreensTest, TransitionsAlwaysCallBack) {
    struct Case {
        const char* Name;
        const char* Screen;
        // This is applied right after the transition has started. A plain function pointer is
        // enough, since the lambdas below capture nothing.
        void (*Meanwhile)(stage::Object& screen);
        // The transition must have called back after this many seconds.
        double After;
    };
    // The path "." stands for the object that carries the component, so the screen fades itself.
    // The next template fades a child, which can be destroyed separately.
    constexpr const char* Fading = R"({ "CanvasGroup": {}, "FadeTransition": { "_canvasGroup": "." } })";
    constexpr const char* FadingChild =
        R"({ "FadeTransition": { "_canvasGroup": "Child" }, "children": [{ "name": "Child", "CanvasGroup": {} }] })";
    const auto nothing = [](stage::Object&) {};
    const std::vector<Case> cases{
        {"no animator", R"({ "AnimatorTransition": {} })", nothing, 0},
        {"an animator without states", R"({ "Animator": {}, "AnimatorTransition": { "_animator": "." } })", nothing, 0},
        {"no clips", R"({ "ClipPlayer": {}, "LegacyAnimationTransition": { "_animation": "." } })", nothing, 0},
        {"nothing to fade", R"({ "FadeTransition": {} })", nothing, 0},
        {"it glows without end", R"({ "GlowTransition": {} })", nothing, 0},
        {"nothing to grow", R"({ "ScaleTransition": {} })", nothing, 0},
        {"all is well", Fading, nothing, 1},
        {"the screen is hidden", Fading, [](stage::Object& screen) { screen.Hide(); }, 1},
        {"the screen is destroyed", Fading, [](stage::Object& screen) { screen.Destroy(); }, 0.1},
        {"what fades is destroyed", FadingChild, [](stage::Object& screen) { screen.Child(0)->Destroy(); }, 0.2},
        {"the transition is reversed", Fading,
            [](stage::Object& screen) {
                // The way out starts while the way in is still running. The first callback must
                // come from this interruption, and the fade out gets no callback of its own.
                screen.Find<Transition>()->StartTransition(Transition::TransitionType::Out, {});
            },
            0},
    };
    using State = Transition::State;
    for (const Case& test : cases) {
        SCOPED_TRACE(test.Name);
        stage::Object& screen = stage::ParseTemplate(test.Screen, test.Name)->Instantiate();
        int reports = 0;
        screen.Find<Transition>()->StartTransition(Transition::TransitionType::In, [&] { ++reports; });
        // The reference becomes null when the screen is destroyed. A destroyed transition counts
        // as completed, so the checks below hold for each case.
        const auto state = [view = stage::Ref<Transition>(screen.Find<Transition>())] {
            return view ? view->CurrenState() : State::Completed;
        };
        // A transition may finish within the call that starts it. Its state must agree with the
        // callback: either still In without a report, or completed with one.
        EXPECT_EQ(state(), reports == 0 ? State::In : State::Completed);
        test.Meanwhile(screen);
        // The margin of 0.05 absorbs rounding in the sum of tenths. For 1 second the loop makes
        // ten steps and requires silence before each; for 0 it makes none, and the single step
        // below must be enough.
        for (double time = 0; time < test.After - 0.05; time += 0.1) {
            EXPECT_EQ(reports, 0) << time;
            Step(0.1);
        }
        Step(0.1);
        EXPECT_EQ(reports, 1);
        // Two more seconds show that no second report follows, and that a reversed transition
        // comes to its end as well.
        Step(0.1, 20);
        EXPECT_EQ(reports, 1);
        EXPECT_EQ(state(), State::Completed);
    }
    EXPECT_EQ(TakeErrors(), std::vector<std::string>());
}

}  // namespace Foundation
