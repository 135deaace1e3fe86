/*
 * Feeds simulated input and time to the client's services and checks how they react: who gets the
 * back button, when an idle or absent player is disconnected or the app restarted, and in which
 * frames queued work runs. The services are injected into the fixture, and nothing happens until a
 * test moves the clock with `Step`, `Pass` or a change of visibility or focus. `Step(0.5, 1810)`
 * means 1810 frames of half a second.
 */
#include "framework/core/back_handle_service.h"
#include "framework/core/io_service.h"
#include "framework/net/command_channel.h"
#include "framework/net/proto_serializer.h"
#include "framework/states/reload_service.h"
#include "stage/core/clock.h"
#include "stage/net/network.h"
#include "stage/widgets/input.h"
#include "stage/wire/memory_network.h"
#include "tests/framework/client_fixture.h"

namespace Foundation {
namespace {

// A handler with a fixed answer that records each call. `OnAsked` runs before the answer is
// returned, so a test can change the registrations in the middle of a press. The journal is held
// by reference and must outlive the screen.
class Screen final : public stage::Disposable, public IBackHandleFeatureListener {
public:
    Screen(std::string& journal, std::string name, BackHandleResult answer)
        : _journal(journal), _name(std::move(name)), _answer(answer) {}
    BackHandleResult OnBackButtonPressed() override {
        _journal += _name + " ";
        if (OnAsked) OnAsked();
        return _answer;
    }
    std::function<void()> OnAsked;

private:
    std::string& _journal;
    const std::string _name;
    const BackHandleResult _answer;
};

// Overrides the restart to note its reason, so the test can go on and count restarts.
class RestartingClient final : public Client {
public:
    std::vector<std::string> Reasons;

private:
    void RestartApp(std::string_view reason) override { Reasons.emplace_back(reason); }
};

TEST_F(ClientTest, BackButtonCallsTopmostHandlerFirst) {
    const auto service = Inject<IBackHandleService>(std::make_shared<BackHandleService>());
    std::string journal;
    const auto make = [&](const char* name, BackHandlePriority priority, BackHandleResult answer) {
        auto screen = std::make_shared<Screen>(journal, name, answer);
        service->Register(*screen, priority);
        return screen;
    };
    const auto press = [&] {
        journal.clear();
        // The key goes down and up in separate frames, yet the handlers must be called once for
        // the whole press.
        for (const bool down : {true, false}) {
            stage::Get<stage::Input>().FeedKey(stage::Key::Escape, down);
            Step();
        }
        return journal;
    };
    const auto states = make("states", BackHandlePriority::FSM, BackHandleResult::Handled);
    const auto first = make("first", BackHandlePriority::Popup, BackHandleResult::Skipped);
    auto second = make("second", BackHandlePriority::Popup, BackHandleResult::Skipped);
    const auto guide = make("guide", BackHandlePriority::API, BackHandleResult::Skipped);
    // The priorities run from API through Popup to FSM, and within Popup the later registration
    // comes first. `Skipped` hands the press on to the next handler.
    EXPECT_EQ(press(), "guide second first states ");

    // "second" is removed while the press is already being handed round, and must not be called
    // even in that round.
    guide->OnAsked = [&] { service->Unregister(*second); };
    EXPECT_EQ(press(), "guide first states ");

    service->Register(*first, BackHandlePriority::FSM);
    EXPECT_EQ(TakeErrors().size(), 1u);
    EXPECT_EQ(press(), "guide first states ")
        << "the handler is called once, and before the older one of the same priority";
}

TEST_F(ClientTest, IdlePlayersAreDisconnected) {
    Inject<IProtoSerializer>(std::make_shared<ProtoSerializer>());
    const auto socket = Inject<ISocketService>(std::make_shared<SocketService>());
    RestartingClient client;
    Inject<ReloadService>(std::make_shared<ReloadService>());
    // 1810 frames of 0.5 s are 905 s, which is longer than the limit, but the socket isn't
    // connected yet.
    Step(0.5, 1810);
    EXPECT_FALSE(socket->ForcedDisconnect()) << "the idle time must not count before the sign-in";

    stage::Get<stage::Network>().Use(std::make_shared<stage::wire::MemoryNetwork>());
    stage::Get<stage::Input>().FeedTouch(1, stage::TouchPhase::Began, {});
    stage::Get<stage::Input>().FeedTouch(1, stage::TouchPhase::Ended, {});
    socket->Connect("http://nowhere", {}, {});
    // 1798 frames are 899 s, just short of the limit. The touch then starts a new count: 1799
    // frames bring it to 899.5 s, and the last 10 to 904.5 s.
    Step(0.5, 1798);
    stage::Get<stage::Input>().FeedTouch(1, stage::TouchPhase::Began, {});
    stage::Get<stage::Input>().FeedTouch(1, stage::TouchPhase::Ended, {});
    Step(0.5, 1799);
    EXPECT_FALSE(socket->ForcedDisconnect()) << "the touch has restarted the idle time";
    Step(0.5, 10);
    EXPECT_TRUE(socket->ForcedDisconnect());

    // Returns the number of restarts so far, not just those of this absence.
    const auto leave = [&](double seconds) {
        _loop.SetHidden(true);
        stage::Get<stage::Clock>().Pass(seconds);
        _loop.SetHidden(false);
        return client.Reasons.size();
    };
    EXPECT_EQ(leave(899), 0u);
    EXPECT_EQ(leave(901), 1u);
    EXPECT_EQ(client.Reasons.at(0), "Restart after focus change");
}

TEST_F(ClientTest, ComputerSleepCountsAsAbsence) {
    Inject<IProtoSerializer>(std::make_shared<ProtoSerializer>());
    const auto socket = Inject<ISocketService>(std::make_shared<SocketService>());
    Inject<ReloadService>(std::make_shared<ReloadService>());
    stage::Get<stage::Network>().Use(std::make_shared<stage::wire::MemoryNetwork>());
    socket->Connect("http://nowhere", {}, {});
    // These 300 s without input and the sleep of 890 s make 1190 s together, yet no disconnect is
    // expected, so the two must not be added up.
    Step(0.5, 600);
    for (const double seconds : {890, 910}) {
        stage::Get<stage::Clock>().Pass(seconds);
        // When the computer wakes up, it first asks for the password, so the game doesn't have the focus yet.
        _loop.OnFocus.Raise(false);
        // Input right after waking must not hide the absence: after 910 s the disconnect is still
        // expected.
        stage::Get<stage::Input>().FeedKey(stage::Key::Return, true);
        Step();
        EXPECT_EQ(socket->ForcedDisconnect(), seconds > 900);
    }
}

TEST_F(ClientTest, WorkIsSpreadOverFrames) {
    const auto service = Inject<IOService>(std::make_shared<IOService>());
    std::vector<std::int64_t> frames;
    for (int i = 0; i < 2; ++i) service->Enqueue([&] { frames.push_back(stage::Get<stage::Clock>().FrameCount()); });
    Step(0.1, 10);
    // These are the clock's own frame numbers. The two jobs run three frames apart although they
    // were queued together.
    EXPECT_EQ(frames, (std::vector<std::int64_t>{3, 6}));
}

}  // namespace
}  // namespace Foundation
