// What the connection to the game server costs the main thread: a command with its answer, and the busiest frame when
// the player returns to a round.
#include <benchmark/benchmark.h>

#include "framework/core/analytics_service.h"
#include "framework/core/client.h"
#include "framework/core/mono_service.h"
#include "framework/net/command_channel.h"
#include "framework/net/proto_serializer.h"
#include "practice/accounts.pb.h"
#include "practice/player.h"
#include "practice/server.h"
#include "protocol/cmdDataAlive.pb.h"
#include "protocol/cmdDataInstanceStateChange.pb.h"
#include "stage/core/clock.h"
#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/net/network.h"
#include "stage/wire/memory_network.h"

namespace Foundation {
namespace {

// The server runs in the same thread, so all figures include its work.
struct ConnectedClient {
    // The server listens and the network is in use before the socket connects. The services are
    // injected before they are initialized, and the events are mapped before any message can
    // arrive.
    ConnectedClient() {
        stage::SetConsoleLog(false);
        network->Listen("practice", server);
        stage::Get<stage::Network>().Use(network);
        auto& services = *client.GetServiceResolver();
        services.Inject<IAnalyticsService>(std::make_shared<SilentAnalytics>());
        services.Inject<MonoService>(std::make_shared<MonoService>());
        services.Inject<ITimerService>(std::make_shared<TimerService>());
        services.Inject<IProtoSerializer>(std::make_shared<ProtoSerializer>());
        services.Inject<ISocketService>(socket);
        services.InitializeServices();
        // Links the name of a message type with the name of its event. The two differ here: an
        // AliveResponse belongs to the event "Alive".
        socket->MapEvent("AliveResponse", "Alive");
        socket->MapEvent("InstanceStateChange", "InstanceStateChange");
        socket->Connect(server.Address(), {{"jwt", player.GetAccount().jwt()}}, {});
        // Gives the connection ten frames to get ready, so that connecting is not part of what the
        // benchmarks measure.
        for (int i = 0; i < 10; ++i) Step();
    }
    // Runs one frame of the game and then lets the server catch up with the same clock. The clock
    // is driven by the loop, so the server has to be polled after the step to see the new time.
    void Step() {
        loop.Step();
        server.Poll(stage::Get<stage::Clock>().RealTime());
    }

    // Drops every event, so analytics add nothing to the figures. The using-declaration keeps the
    // inherited overloads of Emit from being hidden by the override.
    class SilentAnalytics final : public BaseService<>, public IAnalyticsService {
        using IAnalyticsService::Emit;
        void Emit(const std::string&, EventCategory, AnalyticsFields) override {}
    };

    // The members depend on their order: `loop` is taken from the stage, and `player` refers to an
    // account that `server` has just signed in.
    stage::Stage stage{{.drivenClocks = true}};
    stage::Loop& loop = stage::Get<stage::Loop>();
    std::shared_ptr<stage::wire::MemoryNetwork> network = std::make_shared<stage::wire::MemoryNetwork>();
    practice::Server server;
    practice::Player& player = server.SignIn("", 0);
    Client client;
    std::shared_ptr<SocketService> socket = std::make_shared<SocketService>();
};

// Must take at most 50 µs, including the frame that carries the command.
void CommandAndAnswer(benchmark::State& state) {
    ConnectedClient client;
    std::int64_t answers = 0;
    pellavo::AliveRequest request;
    request.set_time("1735689600000");
    for (auto _ : state) {
        client.socket->Emit<pellavo::AliveResponse>(
            request, stage::InAnyCase([&](const auto& answer) { answers += answer.Success(); }));
        // Only the loop runs here, without a poll of the server, so the answer has to arrive
        // within this same step.
        client.loop.Step();
    }
    // Each successful answer adds 1. If answers came one frame late, 1000 passes would count only
    // 999, and the run would fail. A refused command is missing from the count too.
    if (answers != state.iterations()) state.SkipWithError("some answers came late");
}
BENCHMARK(CommandAndAnswer)->Unit(benchmark::kMicrosecond);

// No frame may take more than 4 ms.
void ReturnIntoARound(benchmark::State& state) {
    constexpr int Missed = 500;
    pellavo::InstanceStateChange push;
    push.set_instance_id("a-room-with-a-long-name");
    for (int i = 0; i < 75; ++i) push.add_balls(i);
    for (int i = 0; i < 100; ++i) push.add_userids(1'000'000 + i);

    double worst = 0;
    for (auto _ : state) {
        // Each pass needs a new client, because the return can be measured only once per
        // connection. Building it counts in the benchmark's own time, so the figure to compare
        // with the limit is the counter of the worst frame.
        ConnectedClient client;
        int heard = 0;
        const auto listener = client.socket->Register<pellavo::InstanceStateChange>([&](const auto&) { ++heard; });
        client.player.JoinRoom();
        client.socket->StartSequence();
        // The connection is cut before the pushes are sent, so the player misses all 500 and gets
        // them after coming back.
        client.player.Drop();
        for (int i = 0; i < Missed; ++i) client.player.PushInRoom(push);
        // Runs until the listener has heard every missed push. The frames that reconnect are
        // measured as well.
        while (heard < Missed) {
            const auto start = std::chrono::steady_clock::now();
            client.loop.Step();
            const std::chrono::duration<double, std::milli> time = std::chrono::steady_clock::now() - start;
            worst = std::max(worst, time.count());
            // The poll lies outside the measured time, but what the server does during the step
            // itself still counts.
            client.server.Poll(stage::Get<stage::Clock>().RealTime());
        }
    }
    state.counters["worst frame in ms"] = worst;
}
BENCHMARK(ReturnIntoARound)->Unit(benchmark::kMillisecond)->Iterations(20);

}  // namespace
}  // namespace Foundation
