// Application states: their screens appear and disappear with them, and after a failed state the client returns to a
// working one.
#include "framework/ui/popups/system_alerts_service.h"
#include "stage/scene/scene.h"
#include "tests/framework/ui_fixture.h"

namespace Foundation {

namespace {

// The enums are described so that states can be named: the tests compare StateIdName with "Hall"
// or "Cellar".
enum class Chamber { Door, Hall, Cellar };
BOOST_DESCRIBE_ENUM(Chamber, Door, Hall, Cellar)
enum class Passage { ToHall, ToCellar, ToDoor };
BOOST_DESCRIBE_ENUM(Passage, ToHall, ToCellar, ToDoor)

class RoomView final : public BaseView<> {
    STAGE_DESCRIBE(RoomView, (BaseView<>))
};
class RoomController final : public BaseViewController<RoomView> {
public:
    // The time that the screen takes to appear, and to disappear.
    static inline double Seconds = 0;

private:
    void OnViewLoaded() override {}
    // Both directions are replaced by a plain timer, so the tests decide exactly how long a screen
    // is on its way.
    void StartAutoIn(ResultCallback done) override { Wait(std::move(done)); }
    void StartAutoOut(ResultCallback done) override { Wait(std::move(done)); }
    void Wait(ResultCallback done) {
        // Seconds is read when a wait begins. A later change affects the next transition, not one
        // that is running. As the field is static, tests that change it set it back to 0.
        GetTimerService()->StartTimer(Seconds, stage::InAnyCase([done = std::move(done)] { done({}); }));
    }
};
REGISTER_SCREEN(RoomView, RoomController);

// A room whose entry can be made to fail in two ways: with Fault alone it reports a failure once
// its screen is ready, and with Throws it raises an exception instead.
class RoomState final : public FSMState {
public:
    std::string Fault;
    bool Throws = false;
    int BackPresses = 0;

private:
    void HandleBackButton() override { ++BackPresses; }
    void OnStateEnter(ResultCallback onComplete) override {
        // The screen is created before anything fails, so a failed visit leaves one behind that
        // the client has to remove. The callback copies onComplete, because it can run after this
        // method has returned.
        CreateController<RoomController>()->Initialize([=, this](const Result<>&) {
            // A throwing room must not also report a result, so the callback stays silent then.
            if (!Throws) onComplete(Fault.empty() ? Result<>() : Result<>::Failure(Fault));
        });
        if (Throws) throw std::runtime_error(Fault);
    }
};

// Closes each alert immediately, and records its message.
class PatientPlayer final : public BaseService<>, public ISystemAlertsService {
public:
    using ISystemAlertsService::ShowAlertMessage;
    void ShowAlertMessage(std::optional<AlertInfo> alert, ResultCallback onClosed) override {
        // "sorry" stands for an alert without a message of its own, which lets the tests tell it
        // from one that brings its own text.
        Seen.push_back(alert && alert->Message ? *alert->Message : "sorry");
        // The alert counts as closed before the call returns, so whoever waits for the player
        // continues at once.
        onClosed({});
    }
    void ShowSmartAlertMessage(std::optional<AlertInfo> alert, ResultCallback onClosed) override {
        ShowAlertMessage(std::move(alert), std::move(onClosed));
    }
    void ShowSocketDisconnectionAlert(ResultCallback onClosed) override { ShowAlertMessage({}, std::move(onClosed)); }
    std::vector<std::string> Seen;
};

class StatesTest : public UiTest {
protected:
    StatesTest() {
        _player = Inject<ISystemAlertsService>(std::make_shared<PatientPlayer>());
        for (const Chamber place : {Chamber::Door, Chamber::Hall, Chamber::Cellar}) {
            _rooms[place] = std::make_shared<RoomState>();
            // Every room can lead to the hall and the cellar, but none has a way to the door. The
            // cellar alone is no fallback, so it serves as the state that fails.
            _fsm->AddState(place, _rooms[place], {.IsFallback = place != Chamber::Cellar})
                .AddTransition(Passage::ToHall, Chamber::Hall)
                .AddTransition(Passage::ToCellar, Chamber::Cellar);
        }
        _fsm->SetInitialState(Chamber::Door);
        // The initial state is entered in this step; each test starts behind the door.
        Step();
    }

    // Performs the transition, and returns the name of the state that the client has reached.
    std::string Go(Passage way) {
        _fsm->PerformTransition(way);
        // One second is enough while screens take no time. With slower screens, the name returned
        // may still be that of the old state.
        Step(0.1, 10);
        return _fsm->CurrentState()->StateIdName();
    }
    std::size_t ScreenCount() { return stage::Get<stage::Scene>().Root().FindAllInChildren<RoomView>().size(); }

    std::shared_ptr<PatientPlayer> _player;
    std::map<Chamber, std::shared_ptr<RoomState>> _rooms;
};

TEST_F(StatesTest, ScreensFollowTheirState) {
    std::string ready;
    // The listener is told when a state is ready, not when it is requested, so the string lists
    // completed entries only.
    const auto listener = _fsm->OnStateChange.Subscribe([&](FSMState& state) { ready += state.StateIdName() + " "; });
    EXPECT_EQ(Go(Passage::ToHall), "Hall");
    EXPECT_EQ(Go(Passage::ToCellar), "Cellar");
    // Going to the current state is a visit of its own: it is announced again and gets a new
    // number. Door, Hall, Cellar and Cellar make 4.
    EXPECT_EQ(Go(Passage::ToCellar), "Cellar");
    EXPECT_EQ(ready, "Hall Cellar Cellar ");
    EXPECT_EQ(_fsm->StateNumber(), 4) << "each visit has its own number";
    EXPECT_EQ(ScreenCount(), 1u);
    EXPECT_EQ(TakeErrors(), std::vector<std::string>());

    // Three requests come in one frame. The first is carried out, and each of the other two is
    // refused with an error.
    _fsm->PerformTransition(Passage::ToHall);
    _fsm->PerformTransition(Passage::ToCellar);
    _fsm->PerformTransition(Passage::ToDoor);
    Step(0.1, 10);
    EXPECT_EQ(_fsm->CurrentState()->StateIdName(), "Hall");
    EXPECT_EQ(TakeErrors().size(), 2u) << "only one transition at a time";
}

TEST_F(StatesTest, HalfShownScreenStillAnimatesOut) {
    RoomController::Seconds = 1;
    std::string ready;
    const auto listener = _fsm->OnStateChange.Subscribe([&](FSMState& state) { ready += state.StateIdName() + " "; });
    _fsm->PerformTransition(Passage::ToHall);
    // The door takes 1 second to disappear, so after 1.5 seconds the hall is about half shown.
    Step(0.1, 15);
    EXPECT_EQ(Go(Passage::ToCellar), "Hall") << "the half-shown screen is still disappearing";
    Step(0.1, 15);
    EXPECT_EQ(_fsm->CurrentState()->StateIdName(), "Cellar");
    // The hall was left before it had fully appeared, so it is never announced.
    EXPECT_EQ(ready, "Cellar ");
    RoomController::Seconds = 0;
}

TEST_F(StatesTest, BackKeyIsIgnoredDuringTransitions) {
    RoomController::Seconds = 1;
    // This press comes before the transition and is the one that the door counts.
    _fsm->OnBackButtonPressed();
    _fsm->PerformTransition(Passage::ToHall);
    Step(0.1);
    // An ignored press is still reported as handled, so the caller doesn't look for another use
    // for it.
    EXPECT_EQ(_fsm->OnBackButtonPressed(), BackHandleResult::Handled);
    EXPECT_EQ(_rooms[Chamber::Door]->BackPresses, 1) << "the back key is ignored while the screens disappear";
    // 1.6 seconds have passed since the request. The door's screen has gone and the hall's is
    // still appearing, but the key already works again.
    Step(0.1, 15);
    _fsm->OnBackButtonPressed();
    EXPECT_EQ(_rooms[Chamber::Hall]->BackPresses, 1);
    RoomController::Seconds = 0;
}

TEST_F(StatesTest, FailedStateReturnsToTheFallback) {
    EXPECT_EQ(Go(Passage::ToHall), "Hall");
    EXPECT_EQ(Go(Passage::ToCellar), "Cellar");
    _rooms[Chamber::Cellar]->Fault = "dark";
    // Both the door and the hall are fallbacks; the client returns to the hall, which it visited
    // last.
    EXPECT_EQ(Go(Passage::ToCellar), "Hall");
    EXPECT_EQ(_player->Seen, std::vector<std::string>{"sorry"});
    EXPECT_EQ(ScreenCount(), 1u) << "no screen of the failed visit may remain";
    // A failed transition must also release the popups, or none could open in the hall.
    EXPECT_FALSE(_popups->IsLogicallyBlocked());

    // An exception must lead back to the same place as a reported failure.
    _rooms[Chamber::Cellar]->Throws = true;
    EXPECT_EQ(Go(Passage::ToCellar), "Hall");
    _rooms[Chamber::Cellar]->Throws = false;
    _rooms[Chamber::Cellar]->Fault = {};
    EXPECT_EQ(Go(Passage::ToCellar), "Cellar") << "the state can be entered again";
}

TEST_F(StatesTest, RepeatedStateFailuresRestartTheClient) {
    EXPECT_EQ(Go(Passage::ToHall), "Hall");
    _rooms[Chamber::Cellar]->Fault = "dark";
    EXPECT_EQ(Go(Passage::ToCellar), "Hall");
    // After the second failure in a row, the player gets the general message and not another
    // "sorry".
    _fsm->PerformTransition(Passage::ToCellar);
    Step(0.1, 10);
    EXPECT_EQ(_player->Seen, (std::vector<std::string>{"sorry", "Something went wrong"}));
}

TEST_F(StatesTest, MissingFallbackRestartsTheClient) {
    bool hasQuit = false;
    const auto listener = _client.OnClientQuit.Subscribe([&] { hasQuit = true; });
    _rooms[Chamber::Hall]->Fault = "closed";
    _fsm->PerformTransition(Passage::ToHall);
    Step(0.1, 10);
    // The general message comes at once here, with no "sorry" before it, and the client quits when
    // the alert is closed.
    EXPECT_EQ(_player->Seen, std::vector<std::string>{"Something went wrong"});
    EXPECT_TRUE(hasQuit);
    _fsm->PerformTransition(Passage::ToHall);
    Step();
    EXPECT_EQ(ScreenCount(), 0u) << "no state can be entered after the client has quit";
}

}  // namespace
}  // namespace Foundation
