// Plays over a network with all kinds of failures. The same seed repeats the same failures.
// PELLAVO_EVENINGS=200 also plays one hour with each of the seeds 1 to 200.
#include <cstdlib>
#include <random>

#include "practice/handlers.h"
#include "protocol/cmdDataAlive.pb.h"
#include "protocol/cmdDataJoinRoom.pb.h"
#include "protocol/cmdDataLeaveRoom.pb.h"
#include "protocol/cmdDataPlayerLeft.pb.h"
#include "tests/framework/practice_fixture.h"

namespace Foundation {
namespace {

using pellavo::AliveRequest;
using pellavo::AliveResponse;

// How often the server executed each command.
std::map<std::string, int> executions;

// Commands that the practice server carries out for this test. Earn writes the number of the
// command into the field `time`, and `test_earn` counts it under that number, so a command that
// arrives twice shows up with a count of 2.
const practice::Handlers handlers{
    practice::Command("test_earn",
        [](practice::Player& player, const AliveRequest& request, AliveResponse&) {
            player.Change<AliveResponse>();
            ++executions[request.time()];
        }),
    practice::Command("test_join", [](practice::Player& player, const pellavo::JoinRoomRequest&,
                                       pellavo::JoinRoomResponse&) { player.JoinRoom(); }),
    practice::Command("test_leave", [](practice::Player& player, const pellavo::LeaveRoomRequest&,
                                        pellavo::LeaveRoomResponse&) { player.LeaveRoom(); }),
};

// Simulates one player whose client, network and server run in one process on a clock that the
// test moves. Play causes random events and failures, End lets things settle and compares the
// notes of both sides: `executions` from the server and `_commands` from the client. Call Play
// before End, and read `trace` and `complaints` afterwards. Only one evening may exist at a time,
// because `executions` is global and the constructor clears it.
class Evening {
public:
    explicit Evening(std::uint64_t seed)
        : _random(seed),
          _stage({.drivenClocks = true, .seed = seed}),
          _network(std::make_shared<stage::wire::MemoryNetwork>(seed, stage::wire::Faults{.shortestDelay = 0.01,
                                                                          .longestDelay = 0.4,
                                                                          .cuts = 30,
                                                                          .silences = 6,
                                                                          .restarts = 4,
                                                                          .downtime = 5})),
          _server({.seed = seed}),
          _userId(_server.SignIn("", 0).Id()) {
        executions.clear();
        _network->Listen("practice", _server);
        _stage.Get<stage::Network>().Use(_network);
        _server.onTraffic = [this](const practice::Traffic& traffic) { trace += ToText(traffic) + '\n'; };
    }

    void Play(double seconds) {
        // In the first round `_lastStep` is 0, so every Chance fails and nothing touches `_phone`
        // before Step has created it.
        for (const double end = Now() + seconds; Now() < end; Step()) {
            if (Chance(1)) Earn();
            if (Chance(0.03)) ChangeRooms();
            if (Chance(0.002)) {
                // Must be set before the disconnect: Step complains about a forced disconnect
                // unless the phone is already asleep.
                _phone->isAsleep = true;
                _phone->socket->ForceDisconnect("asleep", SocketDisconnectType::AFK);
            }
            // An unreachable network always becomes reachable here, so an outage lasts 100 s on
            // average.
            if (Chance(0.01)) _network->SetReachable(!_network->IsReachable() || Chance(0.8));
            if (Chance(0.05)) _server.RefuseNext("test_earn", Chance(0.5) ? 666 : 3);
            if (Chance(0.05)) _server.DelayNext("test_earn", static_cast<double>(_random() % 20));
            if (Chance(0.05)) _server.DropNextAnswer("test_earn");
            if (practice::Player& player = *_server.FindPlayer(_userId); player.IsInRoom() && Chance(2)) {
                pellavo::PlayerLeft push;
                // Numbers start at 1 and go up by 1 for each push, so Hear can notice a gap or a
                // wrong order, and 0 is free to mean that no push was heard.
                push.set_sequence(++_pushed);
                player.PushInRoom(push);
            }
        }
    }

    // Ends all failures, waits until all messages have arrived, and checks that each command was executed and answered
    // correctly.
    void End() {
        _network->SetFaults({});
        _network->SetReachable(true);
        // No new commands or failures are started in these two minutes; delayed messages and
        // repeated requests get the time to finish.
        for (const double end = Now() + 120; Now() < end;) Step();

        for (const auto& [number, command] : _commands) {
            const auto complain = [&, &number = number](const char* what) { Complain("command " + number + what); };
            // Looks before reading, since operator[] would add an entry for a command that never
            // reached the server, and the summary below counts the entries.
            const int times = executions.contains(number) ? executions[number] : 0;
            if (times > 1) complain(" was carried out twice");
            if (command->answers > 1) complain(" was answered twice");
            if (command->isGood && times == 0) complain(" succeeded without being carried out");
            // A missing answer is accepted if the request was disposed or if the connection of its
            // phone has ended for good. A refused command may also remain without execution, as
            // long as its answer reports the failure.
            if (command->answers == 0 && !command->isDisposed && command->phone->IsAlive())
                complain(" was never answered");
        }
        trace += std::to_string(_commands.size()) + " commands, " + std::to_string(executions.size()) +
                 " carried out; " + std::to_string(_pushed) + " pushes, " + std::to_string(_told) + " heard\n";
        _phone.reset();
    }

    std::string trace;
    std::vector<std::string> complaints;

private:
    // One session of the game, until its connection ends for good.
    struct Phone {
        std::unique_ptr<Client> client = std::make_unique<Client>();
        std::shared_ptr<SocketService> socket;
        stage::Subscription listener;
        bool isAsleep = false;
        bool isJoining = false;
        bool isInRoom = false;
        // 0 means that no push was heard since the player joined the room.
        int lastPush = 0;

        bool IsAlive() const { return socket->ConnectionStatus() != SocketConnectionStatus::Disconnected; }
    };
    struct Sent {
        // The phone that sent the command, which may no longer be the current one when End asks
        // whether it is alive.
        std::shared_ptr<Phone> phone;
        int answers = 0;
        bool isGood = false;
        bool isDisposed = false;
    };

    double Now() { return _stage.Get<stage::Clock>().RealTime(); }
    // Returns true `rate` times per second on average.
    bool Chance(double rate) { return static_cast<double>(_random() % 1'000'000) < rate * _lastStep * 1e6; }
    void Complain(const std::string& what) { complaints.push_back(std::to_string(Now()) + " " + what); }

    // Moves the time to the next event on the network, but by 0.25 s at most, so that the client's timers run on time.
    void Step() {
        // Without a next event the distance is taken as 1 s and cut to 0.25 s. An event that is
        // already due would give 0 or less; the lower limit of 0.005 s makes sure that the time
        // moves on and the loops end.
        _lastStep = std::clamp(_network->NextDue().value_or(Now() + 1) - Now(), 0.005, 0.25);
        _server.Poll(Now());
        if (!_phone || !_phone->IsAlive()) Start();
        _stage.Get<stage::Loop>().Step(_lastStep);
        // The exchange marks the phone as asleep, so each phone complains once at most.
        if (_phone->socket->ForcedDisconnect() && !std::exchange(_phone->isAsleep, true))
            Complain("the pushes were out of order");
    }

    void Start() {
        trace += std::to_string(Now()) + " the game starts\n";
        if (_phone) _phone->client->QuitApplication();
        _phone = std::make_shared<Phone>();
        ServiceResolver& services = *_phone->client->GetServiceResolver();
        // Sets up a service at once instead of waiting for the whole client. In its Init a service
        // can therefore find only what was added before it, which is why the socket service comes
        // last. T doesn't appear in the arguments, so the calls have to name it with `template
        // operator()`.
        const auto add = [&]<class T>(auto service) {
            services.Inject<T>(service);
            services.AllowEarlyResolve<T>();
            service->Init(services, *_phone->client->GetConfigResolver());
        };
        _phone->socket = std::make_shared<SocketService>();
        add.template operator()<IAnalyticsService>(std::make_shared<AnalyticsRecorder>());
        add.template operator()<MonoService>(std::make_shared<MonoService>());
        add.template operator()<ITimerService>(std::make_shared<TimerService>());
        add.template operator()<IProtoSerializer>(std::make_shared<ProtoSerializer>());
        add.template operator()<ISocketService>(_phone->socket);
        _phone->socket->MapEvent("AliveResponse", "test_earn");
        _phone->socket->MapEvent("JoinRoomResponse", "test_join");
        _phone->socket->MapEvent("LeaveRoomResponse", "test_leave");
        _phone->socket->MapEvent("PlayerLeft", "PlayerLeft");
        // The listener gets a plain pointer: the phone owns the socket and the listener, and a
        // shared pointer in here could keep the phone alive forever.
        _phone->listener = _phone->socket->Register<pellavo::PlayerLeft>(
            [this, phone = _phone.get()](const auto& push) { Hear(*phone, push.Data().sequence()); });
        _phone->socket->Connect(_server.Address(), {{"jwt", _server.FindPlayer(_userId)->GetAccount().jwt()}}, {});
    }

    void Hear(Phone& phone, int number) {
        ++_told;
        trace += std::to_string(Now()) + " hears " + std::to_string(number) + '\n';
        // The first push after joining may have any number. After 7, only 8 is right; 7 again or 9
        // is a complaint.
        if (phone.isInRoom && phone.lastPush && number != phone.lastPush + 1)
            Complain("push " + std::to_string(number) + " came after " + std::to_string(phone.lastPush));
        phone.lastPush = number;
    }

    void Earn() {
        const std::string number = std::to_string(_commands.size());
        // Commands are never removed, so the size gives each a new number, even across restarts of
        // the game. The entry exists before Emit, so no answer can come too early to be counted.
        const auto command = _commands[number] = std::make_shared<Sent>(Sent{_phone});
        AliveRequest request;
        request.set_time(number);
        const int id =
            _phone->socket->Emit<AliveResponse>(request, stage::InAnyCase([this, number, command](const auto& answer) {
                ++command->answers;
                command->isGood = answer.Success();
                trace += std::to_string(Now()) + " answer to " + number + ": " + answer.ToString() + '\n';
            }));
        if (!Chance(0.1)) return;
        _phone->socket->DisposeRequest(id);
        command->isDisposed = true;
    }

    void ChangeRooms() {
        // The copy ties the answer to the phone that asked. If the game restarts in the meantime,
        // a late answer changes the old phone and not the new one.
        const auto phone = _phone;
        if (phone->isJoining) return;
        if (phone->isInRoom) {
            // Cleared before the request is sent: pushes that are still on their way may arrive,
            // but their order is no longer checked.
            phone->isInRoom = false;
            phone->socket->StopSequence();
            phone->socket->Emit<pellavo::LeaveRoomResponse>(pellavo::LeaveRoomRequest());
            return;
        }
        phone->isJoining = true;
        phone->socket->Emit<pellavo::JoinRoomResponse>(
            pellavo::JoinRoomRequest(), stage::InAnyCase([phone](const auto& answer) {
                phone->isJoining = false;
                if (answer.Failed()) return;
                phone->isInRoom = true;
                phone->lastPush = 0;
                phone->socket->StartSequence();
            }));
    }

    std::mt19937_64 _random;
    stage::Stage _stage;
    const std::shared_ptr<stage::wire::MemoryNetwork> _network;
    practice::Server _server;
    // Initialised by signing in at `_server`, so it must stay declared after it.
    const int _userId;
    std::shared_ptr<Phone> _phone;
    std::map<std::string, std::shared_ptr<Sent>> _commands;
    // Seconds of the last step, which turn the rates of Chance into probabilities: a rate of 1 and
    // a step of 0.25 s succeed for 250,000 of 1,000,000 numbers.
    double _lastStep = 0;
    int _pushed = 0;
    int _told = 0;
};

std::string Play(std::uint64_t seed, double seconds) {
    SCOPED_TRACE("seed " + std::to_string(seed));
    Evening evening(seed);
    evening.Play(seconds);
    evening.End();
    EXPECT_EQ(evening.complaints, std::vector<std::string>());
    return evening.trace;
}

TEST(Evening, CommandsRunOnceDespiteNetworkFailures) {
    stage::SetConsoleLog(false);
    const std::string trace = Play(1, 600);
    EXPECT_EQ(trace, Play(1, 600));
    // Makes sure that the seed has an effect; otherwise the comparison above would prove little.
    EXPECT_NE(trace, Play(2, 600));

    const char* const wanted = std::getenv("PELLAVO_EVENINGS");
    for (int seed = 1; wanted && seed <= std::atoi(wanted); ++seed) {
        const std::string hour = Play(seed, 3600);
        // Prints the summary, which is the last line of the trace. The search starts before the
        // final line break: in "a\nb\n" it finds the first break, and "b\n" remains.
        std::printf("evening %d: %s", seed, hour.substr(hour.rfind('\n', hour.size() - 2) + 1).c_str());
    }
    stage::SetConsoleLog(true);
}

}  // namespace
}  // namespace Foundation
