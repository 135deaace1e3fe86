// 250 players enter one room of the practice server at the same moment, over real connections. Meanwhile, a player
// outside the room must get each answer within half a second.
#include <algorithm>
#include <atomic>
#include <chrono>
#include <optional>
#include <thread>

#include <benchmark/benchmark.h>

#include "practice/accounts.pb.h"
#include "practice/handlers.h"
#include "practice/player.h"
#include "practice/server.h"
#include "protocol/cmdDataAlive.pb.h"
#include "protocol/cmdDataJoinRoom.pb.h"
#include "protocol/messages.pb.h"
#include "stage/core/log.h"
#include "stage/net/beast_client.h"
#include "stage/wire/listener.h"
#include "stage/wire/session.h"

namespace practice {
namespace {

using Clock = std::chrono::steady_clock;
using std::chrono::milliseconds;

// The bench signs in Crowd + 1 players: numbers 0 to 249 join the room, and number 250 is the
// bystander.
constexpr int Crowd = 250, TheirRoom = 1;

double MillisecondsSince(Clock::time_point start) {
    return std::chrono::duration<double, std::milli>(Clock::now() - start).count();
}

// A server with a real port and a file for the players, like the program practice_server.
class RunningServer {
public:
    // The thread starts in the body of the constructor, when all members are ready and LetIn has
    // finished, so sign-ins never overlap with polling. The listener is polled before and after
    // the server's turn, so that what the server has just produced needn't wait for the next
    // round, 2 ms later.
    RunningServer() {
        _thread = std::thread([this] {
            for (const auto start = Clock::now(); !_isOver; std::this_thread::sleep_for(milliseconds(2))) {
                _listener.Poll(_server);
                _server.Poll(MillisecondsSince(start) / 1000);
                _listener.Poll(_server);
            }
        });
    }
    // The thread uses the listener and the server, so it has to end before these members are
    // destroyed. A std::thread that is still joinable in its destructor would also terminate the
    // program.
    ~RunningServer() {
        _isOver = true;
        _thread.join();
        std::filesystem::remove(_file);
    }
    // Takes a number from 0 to Crowd, without checking it. Each number has its own key, so no two
    // guests share a player.
    std::string AddressFor(int guest) const {
        return "ws://127.0.0.1:" + std::to_string(_listener.Port()) +
               "/socket.io/?EIO=4&jwt=" + _keys[static_cast<std::size_t>(guest)];
    }

private:
    // Runs while the members are being initialized, so it may use only those declared above _keys.
    std::vector<std::string> LetIn() {
        std::vector<std::string> keys;
        // The bound is included, which gives 251 keys: 250 for the crowd and the last for the
        // bystander.
        for (int i = 0; i <= Crowd; ++i) {
            Player& player = _server.SignIn("", 0);
            (*Handlers::FindCommand("UserStateGetBefore"))(player, "");
            keys.push_back(player.GetAccount().jwt());
        }
        return keys;
    }

    const std::filesystem::path _file = std::filesystem::temp_directory_path() / "pellavo-crowd";
    Server _server{{.file = _file, .seed = 1, .bots = 8}};
    stage::wire::Listener _listener;
    const std::vector<std::string> _keys = LetIn();
    // Written by the thread that owns this object and read by the server's thread, hence atomic.
    std::atomic<bool> _isOver = false;
    std::thread _thread;
};

// A client that sends one command at a time.
class Guest {
public:
    // The handler keeps `this`, so a guest must stay at its address. That's why the crowd is a
    // vector of pointers: growing it moves the pointers, not the guests.
    Guest(stage::BeastClient& network, const std::string& address)
        : _session(network.Open(address), stage::wire::Revision::Four) {
        _session.onEvent = [this](const stage::wire::Packet& event) {
            if (event.event == "response") _answeredIn = MillisecondsSince(_askedAt);
        };
    }
    bool IsIn() const { return _session.IsOpen(); }
    // The handler takes any "response" for the answer without comparing msgid, so ask again only
    // after IsAnswered. The old answer is cleared and the clock started before the request leaves,
    // so that the wait includes sending.
    void Ask(const std::string& command, const google::protobuf::Message& params) {
        messages::CmdRequest request;
        request.set_name(command);
        request.set_msgid(std::to_string(++_questions));
        request.set_params(Encode(params));
        _answeredIn.reset();
        _askedAt = Clock::now();
        _session.Emit("request", Encode(request));
    }

    bool IsAnswered() const { return _answeredIn.has_value(); }
    // Returns how long the answer took, or has taken so far.
    double MillisecondsWaited() const { return _answeredIn.value_or(MillisecondsSince(_askedAt)); }

private:
    stage::wire::Session _session;
    std::optional<double> _answeredIn;
    Clock::time_point _askedAt;
    int _questions = 0;
};

void ACrowdComesIn(benchmark::State& state) {
    stage::SetConsoleLog(false);
    double longest = 0, lastSeat = 0;
    for (auto _ : state) {
        // Declared first and so destroyed last: the guests and their network go before the server
        // does.
        const RunningServer server;
        stage::BeastClient network{""};
        std::vector<std::unique_ptr<Guest>> crowd;
        for (int i = 0; i < Crowd; ++i) crowd.push_back(std::make_unique<Guest>(network, server.AddressFor(i)));
        Guest bystander(network, server.AddressFor(Crowd));
        // Everybody must be connected before the first question, or the waits would include
        // connecting.
        while (!bystander.IsIn() || !std::ranges::all_of(crowd, [](const auto& guest) { return guest->IsIn(); }))
            network.Poll();

        pellavo::JoinRoomRequest join;
        join.set_roomid(TheirRoom);
        for (const auto& guest : crowd) guest->Ask("join_room", join);
        bystander.Ask("Alive", pellavo::AliveRequest());
        for (const auto start = Clock::now(); MillisecondsSince(start) < 3000;) {
            network.Poll();
            // An unanswered question counts with its time so far, so a stall shows up even if the
            // answer never comes.
            longest = std::max(longest, bystander.MillisecondsWaited());
            if (bystander.IsAnswered()) bystander.Ask("Alive", pellavo::AliveRequest());
        }
        // A guest still without an answer counts with more than 3000 ms. Both maxima run over all
        // iterations.
        for (const auto& guest : crowd) lastSeat = std::max(lastSeat, guest->MillisecondsWaited());
    }
    state.counters["longest wait elsewhere in ms"] = longest;
    state.counters["last seat in ms"] = lastSeat;
}
// Each iteration lasts at least the fixed 3 seconds, so the counters tell the result, not the
// iteration time.
BENCHMARK(ACrowdComesIn)->Unit(benchmark::kMillisecond)->Iterations(3);

}  // namespace
}  // namespace practice
