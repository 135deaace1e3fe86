// The order in which popups appear, and how they close.
#include <random>

#include "framework/core/base_feature.h"
#include "framework/core/feature_resolver.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/sound_service.h"
#include "stage/assets/template.h"
#include "stage/screen/picture_pages.h"
#include "stage/screen/surface.h"
#include "stage/screen/text.h"
#include "tests/framework/places.h"
#include "tests/framework/ui_fixture.h"

namespace Foundation {

namespace {

// A view whose timing the tests control. By default it appears at once and takes 0.2 seconds to
// leave, and the two flags below change one half each.
class NoteView final : public BasePopupView<> {
public:
    stage::Ref<stage::Button> _closeButton;
    bool IsStuck = false;
    bool IsSlow = false;

private:
    // Without IsSlow the callback runs inside this call, so the show transition takes no time. The
    // slow variant keeps the popup in that transition for 0.2 seconds, long enough for a test to
    // stop there.
    void In(Callback onComplete) override {
        if (!IsSlow) return onComplete();
        Tweens().Register(stage::Tween::Scale(*_closeButton, 1, 0.2f)).OnComplete(std::move(onComplete));
    }
    void Out(Callback onComplete) override {
        // A stuck view drops the callback, so it never reports that it has left. Otherwise leaving
        // takes 0.2 seconds, and NextPopupWaitsForTheLastToClose counts its frames by that
        // duration, so change both together.
        if (!IsStuck) Tweens().Register(stage::Tween::Scale(*this, 0, 0.2f)).OnComplete(std::move(onComplete));
    }
    STAGE_DESCRIBE(NoteView, (BasePopupView<>), _closeButton)
};

// A popup whose stages are replaceable functions. The defaults succeed at once or do nothing, so a
// test replaces just the stage it is about. A function can still be replaced after the popup was
// requested, as long as its stage has not been reached.
class Note final : public BasePopupController<NoteView> {
public:
    std::string Name;
    std::function<void(ResultCallback)> Prepare = [](ResultCallback done) { done({}); };
    std::function<void(NoteView&)> SetUp = [](NoteView&) {};
    std::function<void(ResultCallback)> Finish = [](ResultCallback done) { done({}); };
    std::function<void()> OnEnd = [] {};
    std::function<void()> OnStep = [] {};

private:
    void PopupStateChanged() override { OnStep(); }
    void OnDispose() override { OnEnd(); }
    void OnPreLoadAssets(ResultCallback onComplete) override { Prepare(std::move(onComplete)); }
    void OnPostLoadAssets(ResultCallback onComplete) override { Finish(std::move(onComplete)); }
    void OnViewLoaded() override {
        // The button is connected before SetUp runs, so it already closes the popup when SetUp
        // throws.
        Keep(View()->_closeButton->OnClick.Subscribe([this] { View()->Close(); }));
        SetUp(*View());
    }
};
REGISTER_SCREEN(NoteView, Note);

constexpr auto Regular = PopupDisplayMode::Regular;
constexpr auto HidePrevious = PopupDisplayMode::OnTopHidePrevious;
constexpr auto ShowPrevious = PopupDisplayMode::OnTopShowPrevious;

}  // namespace

// The fixture collects the names of popups as they appear and close in two strings. Tests request
// popups, let time pass, and compare the collected letters with the expected order.
class PopupsTest : public UiTest {
protected:
    // The state machine has two places, each with a way to the other, and starts in the lobby. A
    // popup that is allowed only in the room is therefore held back unless a test changes the
    // place.
    PopupsTest() {
        _fsm->AddState(Place::Lobby, std::make_shared<PlaceState>()).AddTransition(Way::ToRoom, Place::Room);
        _fsm->AddState(Place::Room, std::make_shared<PlaceState>()).AddTransition(Way::ToLobby, Place::Lobby);
        _fsm->SetInitialState(Place::Lobby);
        _shownListener = _popups->OnPopupShown.Subscribe([this](PopupControllerBase& popup) { Write(_shown, popup); });
        _closedListener =
            _popups->OnPopupClosed.Subscribe([this](PopupControllerBase& popup) { Write(_closed, popup); });
    }

    // The name is set before the request, so the listeners can already read it if the popup
    // appears early. The popup is returned so that a test can still alter it, look at its state or
    // close it by its id.
    std::shared_ptr<Note> Show(std::string name, PopupDisplayMode mode = Regular, PopupOptions options = {}) {
        auto note = Factory().Create<Note>();
        note->Name = std::move(name);
        _popups->Show(note, mode, {}, std::move(options));
        return note;
    }
    // Return the names of the popups that appeared, or closed, since the last call.
    std::string Shown() { return std::exchange(_shown, {}); }
    // Reading also empties the list, so some tests call this just to discard names before the next
    // round.
    std::string Closed() { return std::exchange(_closed, {}); }
    // Twenty steps of 0.1 seconds make 2 seconds, well beyond the 0.2 seconds a view needs to
    // leave.
    void Settle() { Step(0.1, 20); }

private:
    // The cast is unchecked. It holds because the popups in these tests are all of type Note;
    // showing another type here would be undefined behaviour.
    static void Write(std::string& list, PopupControllerBase& popup) { list += static_cast<Note&>(popup).Name; }

    std::string _shown, _closed;
    // Declared after the strings, the listeners are destroyed before the strings they write to.
    stage::Subscription _shownListener, _closedListener;
};

TEST_F(PopupsTest, WaitingPopupsAppearByPriority) {
    struct Case {
        const char* Name;
        std::vector<std::pair<PopupDisplayMode, PopupOptions>> Asked;
        // The popups that appear, in order. "a" was requested first.
        const char* Order;
    };
    const PopupOptions important{.Priority = 100};
    const std::vector<Case> cases{
        {"in the order in which they were asked for", {{Regular, {}}, {Regular, {}}, {Regular, {}}}, "abc"},
        {"by priority", {{Regular, {}}, {Regular, important}}, "ba"},
        {"on top before all others", {{Regular, important}, {HidePrevious, {}}}, "ba"},
        {"the latest on top first", {{ShowPrevious, important}, {HidePrevious, {}}}, "ba"},
        {"not where they may not show", {{Regular, {.AllowedStates = {Place::Room}}}, {Regular, {}}}, "b"},
        {"not when they may not show", {{Regular, {.AllowedStates = {{Place::Lobby, [] { return false; }}}}}}, ""},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.Name);
        // All requests must be in the queue before the first choice is made. Without the block,
        // "a" could appear merely because it came first, and priorities would go untested.
        _popups->ChangeBlockState(true);
        char name = 'a';
        // Popups are named by their position in the list: the first is "a", the second "b". In the
        // case "by priority", "b" has priority 100 and overtakes "a", which gives "ba".
        for (const auto& [mode, options] : test.Asked) Show({name++}, mode, options);
        Settle();
        EXPECT_EQ(Shown(), "");
        _popups->ChangeBlockState(false);
        // Closing the current popup until none is active brings up the waiting ones in turn, so
        // the collected names show the whole order.
        for (Settle(); _popups->IsActiveAnyPopup(); Settle()) _popups->CloseCurrent(PopupCloseCommand::Close, {});
        EXPECT_EQ(Shown(), test.Order);
        // Popups that were not allowed to show are still waiting, such as "a" in the room-only
        // case. They must go, or they would be left over for the next case.
        _popups->CloseAllPopups(PopupCloseCommand::Close, {});
    }
}

TEST_F(PopupsTest, PopupStaysInvisibleUntilReady) {
    const auto note = Factory().Create<Note>();
    ResultCallback finish;
    // Keeping the callback instead of calling it holds the popup in its last loading stage until
    // the test calls finish.
    note->Finish = [&](ResultCallback done) { finish = std::move(done); };
    _popups->Show(note, Regular, {}, PopupOptions());
    Step(0.1, 5);
    ASSERT_TRUE(finish);
    const stage::Object& view = note->GetView()->GetObject();
    EXPECT_TRUE(view.IsActiveInHierarchy()) << "the view's components must already be active";
    EXPECT_LT(stage::GroupStateOf(view).alpha, 0.01f);
    // In a window, the graphics card may not have all images yet. The popup must stay invisible until it has them.
    auto& pictures = stage::Get<stage::PicturePages>();
    pictures.UploadToGpu = [](const auto&) { return true; };
    pictures.AddStandIn(*stage::Texture::White());
    // The popup's own loading ends here, so from now on just the picture that was added above can
    // keep it invisible.
    finish({});
    Step(0.02, 3);
    EXPECT_LT(stage::GroupStateOf(view).alpha, 0.01f);
    pictures.BeginQueuing();
    Step(0.02, 2);
    EXPECT_EQ(stage::GroupStateOf(view).alpha, 1);
}

TEST_F(PopupsTest, BlockedPopupsAppearAfterTheBlock) {
    // A popup that was held back must appear even in states that don't show popups automatically.
    for (const bool isAutomatic : {true, false}) {
        _fsm->CurrentState()->TriggerPopupsAutomatically = isAutomatic;
        // This block lasts until End is called on the returned subscription, unlike
        // ChangeBlockState, which is switched on and off by value.
        stage::Subscription block = _popups->Block();
        Show("a");
        Settle();
        EXPECT_EQ(Shown(), "");
        block.End();
        Settle();
        EXPECT_EQ(Shown(), "a");
        _popups->CloseCurrent(PopupCloseCommand::Close, {});
        Settle();
    }
}

TEST_F(PopupsTest, NextPopupWaitsForTheLastToClose) {
    constexpr double Leaving = 0.2, Frame = 0.02;
    bool isOver = false;
    const auto over = _popups->OnNoMorePopupsToShow.Subscribe([&] { isOver = true; });
    Show("a");
    Show("b");
    Settle();
    EXPECT_EQ(Shown(), "a");
    // Closing "a" must bring up "b", and closing "b" must bring up nothing.
    for (const auto& [leaving, next] : {std::pair("a", "b"), {"b", ""}}) {
        _popups->CloseCurrent(PopupCloseCommand::Close, {});
        // 0.2 / 0.02 is 10 frames, less one is 9. After 0.18 seconds the popup is still leaving,
        // so neither its end nor the next popup may be reported yet. The 4 frames that follow
        // reach 0.26 seconds, past the end of the animation.
        Step(Frame, static_cast<int>(Leaving / Frame) - 1);
        EXPECT_EQ(Closed() + Shown(), "");
        EXPECT_FALSE(isOver);
        Step(Frame, 4);
        EXPECT_EQ(Closed(), leaving);
        EXPECT_EQ(Shown(), next);
        Settle();
    }
    EXPECT_TRUE(isOver);
}

TEST_F(PopupsTest, DoubleTapClosesOnlyOnePopup) {
    constexpr double Frame = 0.02;
    constexpr stage::Vector2 Beside{5, 5};
    stage::Get<stage::Pointers>();
    // A tap takes two frames, one for the touch and one for the release.
    const auto tap = [&](stage::Vector2 place) {
        for (const auto phase : {stage::TouchPhase::Began, stage::TouchPhase::Ended}) {
            stage::Get<stage::Input>().FeedTouch(1, phase, place);
            Step(Frame);
        }
    };
    // The pauses run from the start of one tap to the start of the next. The first two fall within
    // the 0.2 seconds in which "a" leaves, the others after it, when "b" may already be on its way
    // in.
    for (const double pause : {0.06, 0.14, 0.3, 0.38}) {
        SCOPED_TRACE(pause);
        const auto first = Show("a");
        Show("b");
        Settle();
        EXPECT_EQ(Shown(), "a");
        const auto& button = static_cast<NoteView&>(*first->PopupView())._closeButton;
        // The position is taken while "a" is open, because the second tap must hit the same spot
        // when that button may be gone.
        const stage::Vector2 place = stage::Camera::WorldToScreen(button->GetTransform().Position());
        int taps = 0;
        const stage::Subscription counting = button->OnClick.Subscribe([&] { ++taps; });
        tap(place);
        // The first tap already used two frames of the pause. For 0.06 seconds, which is 3 frames,
        // one frame remains to wait.
        Step(Frame, static_cast<int>(pause / Frame) - 2);
        tap(place);
        Settle();
        // The second tap must neither press the button of "a" again nor close "b", whatever the
        // pause.
        EXPECT_EQ(taps, 1);
        EXPECT_EQ(Closed(), "a");
        EXPECT_EQ(Shown(), "b");
        // By now "b" has been open for a while, so a tap beside it closes it and leaves nothing
        // for the next round.
        tap(Beside);
        Settle();
        EXPECT_EQ(Closed(), "b");
    }
    // A single tap outside a popup closes it, unless the popup has only just appeared.
    Show("c");
    while (Shown().empty()) Step(Frame);
    tap(Beside);
    Settle();
    EXPECT_EQ(Closed(), "");
    tap(Beside);
    Settle();
    EXPECT_EQ(Closed(), "c");
}

TEST_F(PopupsTest, AutomaticPopupsWaitForABreak) {
    int ends = 0;
    const auto listener = _popups->OnNoMorePopupsToShow.Subscribe([&] { ++ends; });
    const auto closeTop = [this] {
        _popups->CloseCurrent(PopupCloseCommand::Close, {});
        Settle();
    };
    // While this mark lasts, "a" and "b" have to wait, whereas "x" may appear although it was
    // requested last.
    stage::Subscription busy = _popups->MarkBusy();
    Show("a", Regular, {.WaitsWhileBusy = true});
    Show("b", Regular, {.WaitsWhileBusy = true, .Priority = 5});
    Show("x");
    Settle();
    EXPECT_EQ(Shown(), "x");
    closeTop();
    EXPECT_GT(ends, 0) << "popups that wait for a break must not delay the end";

    busy.End();
    Settle();
    EXPECT_EQ(Shown(), "b");
    // The new mark must be set before "b" closes, or "a" would use the gap. Resetting the counter
    // makes sure that the signal checked below comes from the closing of "b".
    busy = _popups->MarkBusy();
    ends = 0;
    closeTop();
    EXPECT_EQ(Shown(), "") << "popup a is late: the player is busy again";
    EXPECT_GT(ends, 0);
    busy.End();
    Settle();
    EXPECT_EQ(Shown(), "a");
}

TEST_F(PopupsTest, HiddenPopupReturnsWhenTheNextIsPostponed) {
    const auto below = Show("a");
    Settle();
    Show("b", HidePrevious, {.WaitsWhileBusy = true});
    // One step of 0.05 seconds is shorter than the 0.2 seconds the view needs to leave, so "a" is
    // caught halfway through hiding to make room for "b".
    Step(0.05, 1);
    EXPECT_EQ(below->State(), PopupState::HideTransition);
    // Becoming busy now postpones "b" before it has appeared. Popup "a" must then come back, or
    // the player would be left with no popup at all.
    const stage::Subscription busy = _popups->MarkBusy();
    Settle();
    EXPECT_EQ(below->State(), PopupState::Shown);
}

TEST_F(PopupsTest, ClosingAWaitingPopupSignalsTheEnd) {
    Show("a");
    Settle();
    const auto waiting = Show("b");
    // The block keeps "b" in the queue while "a" closes, so "b" can be closed without ever having
    // appeared.
    const stage::Subscription block = _popups->Block();
    _popups->CloseCurrent(PopupCloseCommand::Close, {});
    Settle();
    int ends = 0;
    // Subscribing after "a" is gone means that only signals caused by closing the waiting popup,
    // or following it, are counted.
    const auto listener = _popups->OnNoMorePopupsToShow.Subscribe([&] { ++ends; });
    _popups->Close(waiting->Id());
    Settle();
    EXPECT_EQ(ends, 1);
}

TEST_F(PopupsTest, CloseAllFollowsItsCommand) {
    // The letters are the popups each command must close. "a" and "b" are open and "w" is an
    // ordinary waiting popup, so they go in all three cases. "k", whose close reaction is None,
    // survives CloseIfActive, and "o", which must wait for the room, goes only with Close.
    for (const auto& [command, closed] :
        std::map<PopupCloseCommand, std::string>{{PopupCloseCommand::CloseIfActive, "abw"},
            {PopupCloseCommand::CloseIfActiveOrDetention, "abkw"}, {PopupCloseCommand::Close, "abkow"}}) {
        SCOPED_TRACE(stage::EnumName(command));
        Show("a");
        Settle();
        Show("b", ShowPrevious);
        Show("w");
        Show("k", Regular, {.CloseReaction = PopupCloseReaction::None});
        Show("o", Regular, {.AllowedStates = {Place::Room}});
        Settle();
        bool isDone = false;
        _popups->CloseAllPopups(command, [&](const Result<>& result) { isDone = result.Success(); });
        EXPECT_FALSE(isDone) << "popup b is still closing";
        Show("x");
        Settle();
        EXPECT_TRUE(isDone);
        std::string gone = Closed();
        // The order of closing doesn't matter here, so the names are sorted to match the
        // alphabetical strings above.
        std::ranges::sort(gone);
        EXPECT_EQ(gone, closed + "x") << "popup x was requested too late to be closed";
        // The milder commands leave popups waiting. They are removed, and their names discarded,
        // before the next command is tried.
        _popups->CloseAllPopups(PopupCloseCommand::Close, {});
        Settle();
        Closed();
    }
}

TEST_F(PopupsTest, FaultyPopupsDontBlockTheNext) {
    struct Case {
        const char* Name;
        std::function<void(Note&)> Spoil;
        // The time allowed after the request to close. The popup that never gets ready and the one
        // that never goes away need more, because nothing but a time limit of the popup system can
        // end them.
        double SecondsAtMost;
    };
    const std::vector<Case> cases{
        {"fails to prepare",
            [](Note& note) { note.Prepare = [](ResultCallback done) { done(Result<>::Failure("")); }; }, 1},
        {"throws while it prepares", [](Note& note) { note.Prepare = [](ResultCallback) { throw 1; }; }, 1},
        {"throws when its view is there", [](Note& note) { note.SetUp = [](NoteView&) { throw 1; }; }, 1},
        {"throws at every step", [](Note& note) { note.OnStep = [] { throw 1; }; }, 1},
        {"throws when it ends", [](Note& note) { note.OnEnd = [] { throw 1; }; }, 1},
        {"never gets ready", [](Note& note) { note.Prepare = [](ResultCallback) {}; }, 31},
        {"never goes away", [](Note& note) { note.SetUp = [](NoteView& view) { view.IsStuck = true; }; }, 9},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.Name);
        const auto faulty = Factory().Create<Note>();
        faulty->Name = "f";
        test.Spoil(*faulty);
        int answers = 0;
        // Besides the popup's own fault, the callback that was passed to Show throws an exception.
        const auto answer = [&](const Result<>&) {
            // The answer is counted before the exception is thrown, so a second call would be
            // noticed as well.
            ++answers;
            throw 1;
        };
        _popups->Show(faulty, Regular, answer, {});
        Show("n");
        // Half a second lets the popup run into its fault before it is asked to close.
        Step(0.1, 5);
        _popups->Close(faulty->Id());
        // The time is spent in steps of 0.1 seconds, so 31 seconds become 310 steps.
        Step(0.1, static_cast<int>(test.SecondsAtMost * 10));
        EXPECT_EQ(Closed(), "f");
        // Depending on the fault, "f" may have appeared or not, so just the last name is checked.
        EXPECT_EQ(Shown().back(), 'n');
        EXPECT_EQ(answers, 1);
        EXPECT_FALSE(_popups->IsLoadingAnyPopup());
        _popups->CloseAllPopups(PopupCloseCommand::Close, {});
        Settle();
        Closed();
    }
}

TEST_F(PopupsTest, ClosingAPopupRestoresTheMusic) {
    const auto sounds = Inject<SoundService>(std::make_shared<SoundService>());
    const PopupOptions options{.PopupMusic = "music_dailyclaim"};
    sounds->LoadAndPlayMusic("music_harbour_light");
    Settle();
    // Switch from the room's music to the lobby's music, and immediately open a popup with its own music.
    sounds->LoadAndPlayMusic("music_Lobby_theme");
    // No time passes between the change of music and this request, so the popup opens during the
    // switch. The music to restore is the one requested last, not the one that was playing before
    // it.
    Show("a", Regular, options);
    Settle();
    EXPECT_EQ(sounds->GetCurrentMusicClip(), "music_dailyclaim");
    _popups->CloseCurrent(PopupCloseCommand::Close, {});
    Settle();
    EXPECT_EQ(sounds->GetCurrentMusicClip(), "music_Lobby_theme");

    Show("b", Regular, options);
    Settle();
    // Start the music of a room while the popup is still open. When the popup closes, the room's music must go on, and
    // the lobby's music must not return.
    sounds->LoadAndPlayMusic("music_harbour_light");
    _popups->CloseCurrent(PopupCloseCommand::Close, {});
    Settle();
    EXPECT_EQ(sounds->GetCurrentMusicClip(), "music_harbour_light");
}

TEST_F(PopupsTest, CloseCrossWithoutButtonIsReported) {
    // The template has a close cross but no button component for it to use.
    stage::ParseTemplate(R"({ "PopupCloseButton": {} })", "popup")->Instantiate();
    Step();
    EXPECT_EQ(TakeErrors().size(), 1u);
}

// The owner of a popup may be disposed at any time, which closes the popup.
TEST_F(PopupsTest, DisposingTheOwnerShowsTheNextPopup) {
    // The using declaration makes AddController public here, so that the test can hand a popup to
    // the owner.
    class Owner final : public BaseController<> {
        void OnInitialize(ResultCallback done) override { done({}); }

    public:
        using BaseController::AddController;
    };
    // The step is shorter than the 0.2-second transitions, so they aren't skipped. The loop has no
    // time limit: the requested state must be one that the popup will reach and hold until the
    // next check.
    const auto show = [&](Note& note, PopupState until) {
        while (note.State() != until) Step(0.05);
    };
    // Reach brings a queued popup to the state When, at which point the owner is disposed.
    struct Case {
        PopupState When;
        std::function<void(Note&)> Reach;
    };
    const std::vector<Case> cases{
        {PopupState::Queued, [](Note&) {}},
        {PopupState::StartedLoadingAssets,
            [&](Note& note) {
                // Never answering keeps the popup in its loading state.
                note.Prepare = [](ResultCallback) {};
                show(note, PopupState::StartedLoadingAssets);
            }},
        {PopupState::ShowTransition,
            [&](Note& note) {
                // Without the slow view, the show transition would be over before a step could
                // reveal it.
                note.SetUp = [](NoteView& view) { view.IsSlow = true; };
                show(note, PopupState::ShowTransition);
            }},
        {PopupState::Shown, [&](Note& note) { show(note, PopupState::Shown); }},
        {PopupState::HideTransition,
            [&](Note& note) {
                show(note, PopupState::Shown);
                _popups->Close(note.Id());
            }},
        {PopupState::Hidden,
            [&](Note& note) {
                show(note, PopupState::Shown);
                // A second popup on top hides this one. It stays open after the owner is gone,
                // which the check of IsActiveAnyPopup below allows for.
                Show("t", HidePrevious);
                show(note, PopupState::Hidden);
            }},
    };
    // Finds what a touch in the middle of the screen would hit: a popup or its blocker while one
    // is open, and nothing afterwards.
    const auto touched = [] {
        return stage::Get<stage::Pointers>().ObjectAt(stage::Get<stage::Surface>().Size() * 0.5f);
    };
    for (const Case& test : cases) {
        for (const bool isAlone : {true, false}) {
            SCOPED_TRACE(stage::EnumName(test.When) + (isAlone ? ", alone" : ", between two others"));
            int answers = 0, ends = 0;
            const auto owner = Factory().Create<Owner>();
            owner->Initialize();
            const auto note = Factory().Create<Note>();
            note->Name = "o";
            note->OnEnd = [&] { ++ends; };
            // The owner now disposes the popup along with itself.
            owner->AddController(note);

            if (!isAlone) Show("a");
            Settle();
            // The block keeps the popup in the queue for the first case, and lets "z" be queued
            // behind it for the others. HidePrevious later brings the popup up even while "a" is
            // open.
            _popups->ChangeBlockState(true);
            _popups->Show(note, HidePrevious, [&](const Result<>&) { ++answers; }, {});
            if (!isAlone) Show("z");
            if (test.When != PopupState::Queued) {
                _popups->ChangeBlockState(false);
                test.Reach(*note);
            }
            ASSERT_EQ(note->State(), test.When);
            owner->Dispose();
            // In the queued case the block was still on while the owner was disposed. It ends here
            // so that "z" can appear.
            _popups->ChangeBlockState(false);
            Settle();
            // The requester gets exactly one answer and the popup ends once, even if it was never
            // visible.
            EXPECT_EQ(answers, 1);
            EXPECT_EQ(ends, 1);
            // A popup is left if there were neighbours, or if "t" was opened to hide this one.
            EXPECT_EQ(_popups->IsActiveAnyPopup(), !isAlone || test.When == PopupState::Hidden);

            for (; _popups->IsActiveAnyPopup(); Settle()) {
                EXPECT_TRUE(touched());
                _popups->CloseCurrent(PopupCloseCommand::Close, {});
            }
            const std::string shown = Shown();
            EXPECT_EQ(shown.find('z') != std::string::npos, !isAlone);
            EXPECT_FALSE(touched()) << "no blocker may remain";
            Closed();
        }
    }
}

TEST_F(PopupsTest, PopupsEndBeforeTheirFeatures) {
    class Album final : public BaseFeature {};
    const auto features = Services().Resolve<FeatureResolver>();
    features->Inject(std::make_shared<Album>());
    std::string ended;
    // At every change of state, the popup notes its name if the feature can still be resolved, and
    // "too late" otherwise.
    for (const char* name : {"shown", "waiting"})
        Show(name)->OnStep = [&, name] { ended += features->Resolve<Album>() ? name : "too late"; };
    Settle();
    // Discards the changes of state from appearing, so that just those caused by quitting remain.
    ended.clear();
    _client.QuitApplication();
    // Both popups change state once while the feature still exists, and the waiting one ends
    // before the visible one.
    EXPECT_EQ(ended, "waitingshown");
}

// Popups are requested, closed and held back in random order, even by each other's callbacks.
TEST_F(PopupsTest, RandomPopupRequestsNeverBlockTheQueue) {
    // Each seed gives one repeatable run, and the trace names the seed of a failure.
    for (unsigned seed = 0; seed < 100; ++seed) {
        SCOPED_TRACE(seed);
        std::mt19937 random(seed);
        // The remainder gives the same numbers with every standard library, which
        // std::uniform_int_distribution does not promise.
        const auto oneOf = [&](int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); };
        std::vector<std::shared_ptr<Note>> notes;
        std::size_t answers = 0;
        // Declared before it is assigned, because the callbacks made by show call it in turn.
        std::function<void()> act;
        stage::Subscription busy;
        const auto actAgain = [&] {
            // The limit ends the recursion between callbacks and requests. Once 40 popups exist,
            // late callbacks do nothing, so they can't disturb the final checks.
            if (notes.size() < 40) act();
        };
        const auto show = [&] {
            const auto note = notes.emplace_back(Factory().Create<Note>());
            // Half of the 12 outcomes give the popup a fault or a callback that interferes; the
            // rest leave it ordinary.
            switch (oneOf(12)) {
                case 0: note->Prepare = [](ResultCallback done) { done(Result<>::Failure("")); }; break;
                case 1: note->SetUp = [](NoteView&) { throw 1; }; break;
                case 2: note->SetUp = [](NoteView& view) { view.Close(); }; break;
                case 3: note->SetUp = [=](NoteView&) { actAgain(); }; break;
                case 4: note->OnStep = actAgain; break;
                case 5: note->OnEnd = actAgain; break;
            }
            PopupOptions options{.Priority = static_cast<std::int16_t>(oneOf(3))};
            options.CloseReaction = static_cast<PopupCloseReaction>(oneOf(2));
            options.WaitsWhileBusy = oneOf(4) == 0;
            if (oneOf(3) == 0) options.AllowedStates = {static_cast<Place>(oneOf(2))};
            // The shift yields 1, 2 or 4, as the display modes are separate bits.
            _popups->Show(
                note, static_cast<PopupDisplayMode>(1 << oneOf(3)), [&](const Result<>&) { ++answers; }, options);
        };
        act = [&] {
            // Without any popups the only outcome is 0, which requests one. This also keeps the
            // cases that pick a random popup from dividing by zero. Otherwise 4 of 13 outcomes, 0
            // to 3, request a popup.
            switch (oneOf(notes.empty() ? 1 : 13)) {
                case 4: return _popups->CloseCurrent(PopupCloseCommand::Close, {});
                case 5: return _popups->Close(notes[random() % notes.size()]->Id());
                case 6: return _popups->ChangeBlockState(true);
                case 7: return _popups->ChangeBlockState(false);
                case 8:
                    return _popups->CloseAllPopups(
                        static_cast<PopupCloseCommand>(oneOf(3)), [=](const Result<>&) { actAgain(); });
                case 9:
                    return _fsm->PerformTransition(_fsm->CurrentState()->Is(Place::Lobby) ? Way::ToRoom : Way::ToLobby);
                case 10: return void(busy = _popups->MarkBusy());
                case 11: return busy.End();
                // The popup may be in any state here, even closed or disposed already.
                case 12: return notes[random() % notes.size()]->Dispose();
                default: return show();
            }
        };
        while (notes.size() < 40) {
            act();
            // Zero to three steps pass, so some actions follow each other at the same moment and
            // others fall into a transition.
            Step(0.05, oneOf(4));
        }

        // Everything that may rightly hold popups back is lifted first. If "n" still fails to
        // appear below, the queue itself is stuck.
        busy.End();
        Settle();
        _popups->ChangeBlockState(false);
        for (Settle(); _popups->IsActiveAnyPopup(); Settle()) _popups->CloseCurrent(PopupCloseCommand::Close, {});
        Shown();
        Show("n");
        Settle();
        ASSERT_EQ(Shown(), "n");
        // Popups that are not allowed in the current place are still waiting. They must be closed
        // too before the answers are counted.
        _popups->CloseAllPopups(PopupCloseCommand::Close, {});
        Settle();
        // Popup "n" is not in the list and doesn't count its answer, so it leaves both numbers
        // unchanged.
        ASSERT_EQ(answers, notes.size()) << "each popup must call back exactly once";
    }
}

}  // namespace Foundation
