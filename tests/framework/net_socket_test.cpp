/*
 * Runs the client's socket service against a practice server and moves time forward with Step, so
 * that timeouts and pauses of many seconds pass quickly. The fixture collects what both sides see:
 * requests and connections as the server counts them, and status changes as the client reports
 * them. Tests usually connect, disturb the network or the server, let a measured time pass and
 * compare these records. The later tests follow pushes from the server through ordering, removal
 * of repeats and replay after a reconnect.
 */
#include "framework/net/internet_connection_service.h"
#include "protocol/cmdDataAlive.pb.h"
#include "protocol/cmdDataReload.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "protocol/messages.pb.h"
#include "stage/wire/listener.h"
#include "tests/framework/practice_fixture.h"

namespace Foundation {
namespace {

using pellavo::AliveRequest;
using pellavo::AliveResponse;
using pellavo::Reload;

class SocketTest : public PracticeTest {
protected:
    SocketTest() {
        // Commands and listeners need this mapping from message type to event name; without it,
        // Emit returns -1. "Alive" is also the name by which tests tell the server which command
        // to refuse, delay or drop.
        _socket->MapEvent("AliveResponse", "Alive");
        _socket->MapEvent("Reload", "Reload");
        _server.onTraffic = [this](const practice::Traffic& traffic) {
            if (traffic.kind == practice::Traffic::Request) _requests.push_back(traffic);
            if (traffic.kind == practice::Traffic::Connected) ++_connections;
        };
        // The subscription starts before any test connects, so the first "Connected " is recorded
        // too.
        _statusListener = _socket->OnConnectionStatusChange.Subscribe([this](const auto& status) {
            // An exclamation mark means that the status came with a failure: "Disconnected! " when
            // the client gave up, "Disconnected " when a working connection was ended on purpose.
            _statuses += stage::EnumName(status.Data()) + (status.Success() ? " " : "! ");
        });
    }

    // Sends a command, and appends its result to `answers`.
    int Ask(std::string& answers) {
        // `answers` is captured by reference, so the string must outlive the command. The number
        // returned is the one that DisposeRequest accepts.
        return _socket->Emit<AliveResponse>(AliveRequest(), stage::InAnyCase([&](const auto& answer) {
            answers += answer.Success() ? "ok " : std::to_string(answer.ErrorCode()) + " ";
        }));
    }

    // Adds the number of each push to `played` when the push takes effect.
    stage::Subscription ListenForPushes(std::string& played) {
        return _socket->Register<Reload>(
            [&](const auto& push) { played += std::to_string(push.Data().index()) + " "; });
    }
    // The number serves both as content and as sequence number, so `played` shows the order in
    // which sequence numbers took effect.
    void Push(int sequence) {
        Reload push;
        push.set_index(sequence);
        _player.Push(push, sequence);
    }

    std::vector<practice::Traffic> _requests;
    int _connections = 0;
    std::string _statuses;
    stage::Subscription _statusListener;
};

// The first answer is kept three times: by the caller, by `first` and by `third`. `second` is
// ended by `first` before its turn, and the exception in `first` must not keep the answer from
// `third`.
TEST_F(SocketTest, AnswersReachTheirCallerAndAllListeners) {
    Connect();
    std::vector<std::shared_ptr<const AliveResponse>> heard;
    const auto keep = [&](const ApiResponse<AliveResponse>& response) { heard.push_back(response.SharedData()); };
    stage::Subscription second;
    const auto first = _socket->Register<AliveResponse>([&](const auto& response) {
        keep(response);
        second.End();
        throw std::runtime_error("a listener's own fault");
    });
    second = _socket->Register<AliveResponse>(keep);
    const auto third = _socket->Register<AliveResponse>(keep);

    stage::Subscription late;
    const auto keepAndListen = [&](const ApiResponse<AliveResponse>& response) {
        keep(response);
        late = _socket->Register<AliveResponse>(keep);
    };
    // Request numbers start at 0, so 0 is a success here and only -1 means that nothing was sent.
    EXPECT_EQ(_socket->Emit<AliveResponse>(AliveRequest(), stage::InAnyCase(keepAndListen)), 0);
    // This command is disposed before any time passes. Its answer would raise the count above
    // three, whether it reached the callback or a listener.
    _socket->DisposeRequest(_socket->Emit<AliveResponse>(AliveRequest(), stage::InAnyCase(keep)));
    Step(0.01, 3);
    ASSERT_EQ(heard.size(), 3u)
        << "a removed listener is skipped, a new one waits, and a disposed request doesn't call back";
    EXPECT_GT(heard[0]->servertime(), 0);
    EXPECT_EQ(heard[0], heard[1]) << "the message is decoded only once";
    EXPECT_EQ(heard[0], heard[2]);
}

// Here the messages pass through the loopback address instead of memory. Client and server share
// one thread, so the loop must serve them in turn: blocking on either side would stop the other.
TEST_F(SocketTest, WorksOverRealSockets) {
    stage::wire::Listener listener;
    stage::Get<stage::Network>().Use(nullptr);
    std::string answers;
    _socket->Connect("http://127.0.0.1:" + std::to_string(listener.Port()), {{"jwt", _player.GetAccount().jwt()}},
        stage::InAnyCase([&](const auto&) { Ask(answers); }));
    // Real sockets need real time, so the limit uses the system's steady clock and not the stepped
    // time of the client. It keeps a lost connection from hanging the test.
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(10);
    while (answers.empty() && std::chrono::steady_clock::now() < end) {
        listener.Poll(_server);
        Step(0.0001);
    }
    EXPECT_EQ(answers, "ok ");
}

// Both calls fail at once and log one error each: Emit returns -1 and Register an inactive
// subscription. The type is also listed in UnmappedEvents.
TEST_F(SocketTest, UnmappedMessageTypesAreReported) {
    EXPECT_EQ(_socket->Emit<pellavo::UserStateGetBeforeResponse>(pellavo::UserStateGetBeforeRequest()), -1);
    EXPECT_FALSE(_socket->Register<pellavo::UserStateGetBeforeResponse>({}).IsActive());
    EXPECT_EQ(TakeErrors().size(), 2u);
    const auto unmapped = _socket->UnmappedEvents();
    EXPECT_TRUE(std::find(unmapped.begin(), unmapped.end(), "UserStateGetBeforeResponse") != unmapped.end());
}

// Codes 5 and 777 are final, so the command is sent once. Code 666 and a missing answer lead to
// another try. An answer delayed by 15 s misses the first try of 10 s, so a second one is sent,
// but the caller still hears "ok " only once.
TEST_F(SocketTest, CommandsAreRepeatedUntilTheyAreAnswered) {
    Connect();
    std::string answers;
    const struct {
        const char* what;
        std::function<void()> prepare;
        const char* answer;
        std::size_t sent;
    } cases[] = {
        {"refused", [&] { _server.RefuseNext("Alive", 5); }, "5 ", 1},
        {"bad request", [&] { _server.RefuseNext("Alive", 777); }, "777 ", 1},
        {"once more", [&] { _server.RefuseNext("Alive", 666); }, "ok ", 2},
        {"answer lost", [&] { _server.DropNextAnswer("Alive"); }, "ok ", 2},
        {"slow", [&] { _server.DelayNext("Alive", 15); }, "ok ", 2},
        {"never", [&] { _server.DelayNext("Alive", 100); }, "4000 ", 3},
    };
    for (const auto& [what, prepare, answer, sent] : cases) {
        SCOPED_TRACE(what);
        answers.clear();
        _requests.clear();
        prepare();
        Ask(answers);
        Step(0.05, 200);
        if (sent == 3) {
            // 200 and 420 steps make 31 s. The three tries end after 10 + 0.5 + 10 + 1 + 10 = 31.5
            // s, so the error 4000 must still be missing here and arrive during the next 11 s.
            Step(0.05, 420);
            EXPECT_EQ(answers, "") << "10 s for each of three tries, with 0.5 and 1 s between them";
        }
        Step(0.05, 220);
        EXPECT_EQ(answers, answer);
        ASSERT_EQ(_requests.size(), sent);
        // Every try carries the same msgId, which marks it as a repeat and not as a new command.
        for (const auto& request : _requests) EXPECT_EQ(request.msgId, _requests[0].msgId);
    }
}

// One command is sent before the restart and one after it, with no step between them. Each must be
// answered exactly once, over the second connection if necessary.
TEST_F(SocketTest, ReconnectsAndRepeatsCommandsAfterServerRestart) {
    Connect();
    std::string answers;
    Ask(answers);
    _network->Restart();
    Ask(answers);
    Step(0.05, 10);
    EXPECT_EQ(_statuses, "Connected Reconnect ");
    std::string checked;
    // With false, the check reports the current state at once, which is "no ". With true, it
    // waits, and reports "ok " when the client is connected again.
    _socket->CheckConnection(
        stage::InAnyCase([&](const Result<>& result) { checked += result.Success() ? "ok " : "no "; }), false);
    _socket->CheckConnection(
        stage::InAnyCase([&](const Result<>& result) { checked += result.Success() ? "ok " : "no "; }), true);
    EXPECT_EQ(checked, "no ");

    Step(0.05, 500);
    EXPECT_EQ(_statuses, "Connected Reconnect Connected ");
    EXPECT_EQ(checked, "no ok ");
    EXPECT_EQ(answers, "ok ok ");
    EXPECT_EQ(_connections, 2);
}

// A new session must ignore the answers to earlier commands: its data already includes their changes, which would then
// count twice.
TEST_F(SocketTest, NewSessionCancelsPendingCommands) {
    Connect();
    std::string answers;
    // The answer is due after 5 s, but the new session starts after 0.5 s. The pending command
    // then ends with error code 0, and the 15 s at the end show that the late answer adds nothing.
    _server.DelayNext("Alive", 5);
    Ask(answers);
    Step(0.1, 5);
    Connect();
    EXPECT_EQ(answers, "0 ");
    Step(0.5, 30);
    EXPECT_EQ(answers, "0 ");
}

// The game server stays reachable throughout. A failed internet check alone makes the client drop
// its connection, and the new attempt succeeds because only the host "internet" has gone.
TEST_F(SocketTest, ReconnectsWhenInternetCheckFails) {
    InternetConnectionConfig config;
    config.DebugBlockConnectionCheck = false;
    config.ConnectionCheckInterval = 1000;
    config._dns = "http://internet/";
    _client.GetConfigResolver()->SetConfig(config);
    const auto internet = Inject<InternetConnectionService>(std::make_shared<InternetConnectionService>());
    // Create the socket service after the internet service, because it looks up the internet service when it starts.
    const auto socket = std::make_shared<SocketService>();
    socket->Init(Services(), *_client.GetConfigResolver());
    _statusListener = socket->OnConnectionStatusChange.Subscribe(
        [this](const auto& status) { _statuses += stage::EnumName(status.Data()) + " "; });
    socket->Connect(_server.Address(), {{"jwt", _player.GetAccount().jwt()}}, {});

    // The host must be listening before the checks start, or the first check would fail and cause
    // a reconnect too early. The practice server can play this role as well, because any reply
    // will do.
    _network->Listen("internet", _server);
    internet->InitializeConnectionCheck();
    Step(0.05, 50);
    EXPECT_EQ(_statuses, "Connected ");
    _network->StopListening("internet");
    Step(0.05, 50);
    EXPECT_EQ(_statuses, "Connected Reconnect Connected ");
}

// The attempts and pauses take 50 + 15 = 65 s. After 64.5 s the client must still be trying, and
// after 65.5 s it must have given up.
TEST_F(SocketTest, ALongOutageEndsTheConnection) {
    Connect();
    _network->SetReachable(false);
    std::string answers;
    Ask(answers);
    // The client makes five attempts of 10 s each, with pauses of 1, 2, 4 and 8 s.
    Step(0.05, 1290);
    EXPECT_EQ(_statuses, "Connected Reconnect ");
    Step(0.05, 20);
    EXPECT_EQ(_statuses, "Connected Reconnect Disconnected! ");
    EXPECT_EQ(answers, "4000 ");
}

// The client reconnects immediately the first time, then after 1, 2, 4 and 8 s.
TEST_F(SocketTest, RepeatedDisconnectsSlowDownReconnecting) {
    Connect();
    // The first connection lasts 10 s, long enough for the first reconnect to be immediate.
    Step(0.05, 200);
    // The new handler passes all traffic on to this copy, so that `_connections` keeps counting.
    const auto onTraffic = _server.onTraffic;
    _server.onTraffic = [&](const practice::Traffic& traffic) {
        onTraffic(traffic);
        // After(0) puts the drop off until the server has finished handling the new connection.
        if (traffic.kind == practice::Traffic::Connected) _server.After(0, [&] { _player.Drop(); });
    };
    _player.Drop();
    Step(0.05, 10);
    EXPECT_EQ(_connections, 2);
    Step(0.05, 160);
    // The second connection comes at once, and the next three after 1, 2 and 4 s, 7 s in total. By
    // now 8.5 s have passed; the next one is due at about 15 s. When that is dropped too, the
    // client gives up.
    EXPECT_EQ(_connections, 5);
    Step(0.05, 200);
    EXPECT_TRUE(_statuses.ends_with("Connected Reconnect Disconnected! ")) << _statuses;

    // The replacement refers to local variables of this test, and the server outlives them.
    _server.onTraffic = onTraffic;
}

// After a connection that lasted several seconds, the client reconnects immediately.
TEST_F(SocketTest, OccasionalDisconnectsReconnectImmediately) {
    Connect();
    // Eight drops are more than the five attempts after which the client would give up, so each
    // connection of 5.5 s must reset both the count and the pause.
    for (int connections = 2; connections < 10; ++connections) {
        Step(0.05, 110);
        _player.Drop();
        Step(0.05, 10);
        EXPECT_EQ(_connections, connections);
    }
}

TEST_F(SocketTest, ForcedDisconnectIsPermanent) {
    std::string answers;
    // The second call must change nothing: `_statuses` shows a single "Disconnected ".
    const auto forceAnd = [&](const char* reason) {
        _socket->ForceDisconnect(reason, SocketDisconnectType::AFK);
        _socket->ForceDisconnect("a second reason", SocketDisconnectType::AFK);
    };
    Connect();
    Ask(answers);
    forceAnd("while connected");
    Step(0.05, 1000);
    EXPECT_EQ(_statuses, "Connected Disconnected ");
    EXPECT_EQ(answers, "") << "a forced disconnect leaves commands unanswered";
    EXPECT_EQ(_connections, 1);
    EXPECT_TRUE(_socket->IsDisposed());
    // A disposed socket stays closed. Neither a new command nor another Connect opens a second
    // connection, even after 50 s.
    Ask(answers);
    _socket->Connect(_server.Address(), {}, {});
    Step(0.05, 1000);
    EXPECT_EQ(_connections, 1);
}

TEST_F(SocketTest, ForcedDisconnectStopsReconnecting) {
    _socket->Connect("http://nowhere", {}, {});
    // After 10.25 s the client hasn't used up its attempts. It was never connected, so it hasn't
    // reported "Reconnect " either.
    Step(0.05, 205);
    EXPECT_EQ(_statuses, "");
    _socket->ForceDisconnect("while waiting", SocketDisconnectType::AFK);
    EXPECT_EQ(_statuses, "Disconnected! ");
    Step(0.05, 500);
    EXPECT_EQ(_statuses, "Disconnected! ");
}

// Each of the three callbacks holds a copy of `waiting`, which makes four owners with the local
// variable. Nothing has been answered when the application quits, so quitting itself must release
// them.
TEST_F(SocketTest, QuittingReleasesPendingCallbacks) {
    const auto internet = Inject<InternetConnectionService>(std::make_shared<InternetConnectionService>());
    const auto waiting = std::make_shared<int>();
    internet->CheckConnection(stage::InAnyCase([waiting](const auto&) {}));
    _socket->CheckConnection(stage::InAnyCase([waiting](const auto&) {}), true);
    _socket->Connect("http://nowhere", {}, stage::InAnyCase([waiting](const auto&) {}));
    EXPECT_EQ(waiting.use_count(), 4);
    _client.QuitApplication();
    EXPECT_EQ(waiting.use_count(), 1) << "a pending callback may hold its service: both would stay in memory";
}

TEST_F(SocketTest, PushesTakeEffectInOrderAndOnce) {
    Connect();
    std::string played;
    const auto listener = ListenForPushes(played);
    const auto push = [&](std::initializer_list<int> sequences) {
        played.clear();
        for (const int sequence : sequences) Push(sequence);
        Step(0.01, 3);
        return played;
    };
    // Number 0 stands outside the order in every mode: it takes effect at once and never fills a
    // gap.
    EXPECT_EQ(push({9, 3, 9, 0}), "9 3 0 ") << "outside a room, any order is allowed, but no repeats";
    _socket->StopSequence();
    // Starting a sequence forgets the earlier numbers: 9 was played above, and is played again
    // below.
    _socket->StartSequence();
    // The first number, 5, sets the start. 7 and 8 wait for 6 while 0 passes them. 6 then releases
    // all three, the repeated 7 and 6 are dropped, and 9 follows directly.
    EXPECT_EQ(push({5, 7, 8, 0, 7, 6, 6, 9}), "5 0 6 7 8 9 ");
    EXPECT_EQ(push({11}), "");
    // A gap may stay open for 10 s. 11 waits for 9 s here, so 10 can still close the gap.
    Step(0.05, 180);
    EXPECT_EQ(push({10}), "10 11 ") << "the missing push has arrived just in time";

    _socket->StopSequence();
    _socket->StartSequence();
    EXPECT_EQ(push({3, 5}), "3 ") << "each room has its own sequence numbers";
    // 9.5 s after push 5 the client still waits for push 4; one second later the limit has passed
    // and it disconnects for good.
    Step(0.05, 190);
    EXPECT_FALSE(_socket->ForcedDisconnect());
    Step(0.05, 20);
    EXPECT_TRUE(_socket->ForcedDisconnect()) << "push 4 has never arrived";
    EXPECT_EQ(_statuses, "Connected Disconnected ");
}

// Pushes 4 to 8 are sent while the player is away, and reach the client as a replay after it
// reconnects. Push 9 comes during the replay, and a second drop interrupts it. Still, each push
// must take effect once and in order.
TEST_F(SocketTest, ReconnectedPlayerReceivesMissedPushes) {
    Connect();
    std::string played, modes;
    const auto listener = ListenForPushes(played);
    const auto modeListener = _socket->OnReplayMode.Subscribe([&](bool isOn) { modes += isOn ? "on " : "off "; });
    const auto push = [&](int number) {
        Reload push;
        push.set_index(number);
        _player.PushInRoom(push);
    };
    _player.JoinRoom();
    _socket->StartSequence();
    for (int number = 1; number <= 3; ++number) push(number);
    Step(0.01, 3);
    EXPECT_EQ(played, "1 2 3 ");

    _player.Drop();
    for (int number = 4; number <= 8; ++number) push(number);
    Step(0.01, 6);
    push(9);
    EXPECT_EQ(modes, "on ");
    Step(0.01, 3);
    _player.Drop();
    Step(0.01, 30);
    EXPECT_EQ(played, "1 2 3 4 5 6 7 8 9 ");
    // The second reconnect may switch replay mode again, so only the last state is certain.
    EXPECT_TRUE(modes.ends_with("off "));
}

TEST_F(SocketTest, ReplayCanDeliverFirstPushOfARoom) {
    Connect();
    std::string played;
    const auto listener = ListenForPushes(played);
    _player.JoinRoom();
    _socket->StartSequence();
    _player.Drop();
    Reload push;
    // Pushes 1 to 3 are sent before the client is back, and 4 just after. The client hasn't seen
    // any number of this room yet, so it must not take 4 for the first one and drop the replayed 1
    // to 3.
    for (int number = 1; number <= 4; ++number) {
        push.set_index(number);
        _player.PushInRoom(push);
        while (number == 3 && _connections < 2) Step(0.001);
    }
    Step(0.01, 20);
    EXPECT_EQ(played, "1 2 3 4 ");
}

TEST_F(SocketTest, RepeatedPushDoesntBlockTheNext) {
    const SocketConfig config;
    SequenceBuffer buffer(config, Services().Resolve<ITimerService>());
    std::string played;
    buffer.OnRelease = [&](const messages::CmdPush& push) { played += std::to_string(push.sequence()) + " "; };
    buffer.StartSequence();
    // The pairs are sequence number and push id. 6 repeats id 77, so it isn't played, but it still
    // counts as received; otherwise 7 would wait for it. (0, 78) is a repeat too. Id 0 is never
    // treated as a repeat, so both 8 and 9 are played.
    for (const auto& [sequence, id] : {std::pair(5, 77), {6, 77}, {7, 78}, {0, 78}, {8, 0}, {9, 0}}) {
        const auto push = std::make_shared<messages::CmdPush>();
        push->set_sequence(sequence);
        push->set_pushsequence(id);
        buffer.ProcessPush(push);
    }
    EXPECT_EQ(played, "5 7 8 9 ");
}

// Listeners are looked up while the push is being delivered: `third` joins in time to hear it, and
// `second` is ended before its turn. A listener added from the callback of a command, in contrast,
// has to wait for the next message.
TEST_F(SocketTest, ListenerAddedDuringPushReceivesIt) {
    Connect();
    std::string heard;
    stage::Subscription second, third;
    const auto first = _socket->Register<Reload>([&](const auto&) {
        heard += "first ";
        third = _socket->Register<Reload>([&](const auto&) { heard += "third "; });
        second.End();
    });
    second = _socket->Register<Reload>([&](const auto&) { heard += "second "; });
    Push(0);
    Step(0.01, 3);
    EXPECT_EQ(heard, "first third ");
}

}  // namespace
}  // namespace Foundation
