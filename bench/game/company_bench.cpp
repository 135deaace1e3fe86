// A room of 500 in which something happens all the time: no frame above 16 ms.
#include <benchmark/benchmark.h>

#include "bench/game/watch.h"
#include "game/player/user_state_feature.h"
#include "practice/player.h"
#include "protocol/cmdDataChatMsg.pb.h"
#include "protocol/cmdDataNewPlayerJoin.pb.h"
#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/screen/painter.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

pellavo::NewPlayerJoin Player(int id) {
    pellavo::NewPlayerJoin player;
    player.set_name("Player " + std::to_string(id));
    player.mutable_setting()->set_user_id(id);
    player.mutable_setting()->mutable_cosmetics()->set_caravatar("tin_runabout");
    return player;
}

// 20 pushes a second, the leaderboard open or the chat.
void BusyRoom(benchmark::State& state, const char* tab) {
    constexpr double FrameSeconds = 1.0 / 60;
    stage::SetConsoleLog(false);
    double worst = 0;
    for (auto _ : state) {
        Game game(WithPictures);
        game.EnterLobby();
        game.Pass(1);
        game.Press("Play");
        game.WaitFor("Buy 1");
        game.Pass(0.5);
        game.Press(tab);
        practice::Player& me = *game.server.FindPlayer(Game::GetFeature<UserStateFeature>()->GetUserId());
        for (int id = 1; id <= 500; ++id) me.Push(Player(id));
        game.Pass(1);
        for (int frame = 0; frame < 600; ++frame) {
            if (frame % 6 == 0) me.Push(Player(1000 + frame));
            if (frame % 6 == 3) {
                pellavo::ChatMsg line;
                line.set_user_id(frame % 50 + 1);
                line.set_username("Player");
                line.set_msg("Good luck, all <sprite=luck>");
                me.Push(line);
            }
            const auto start = std::chrono::steady_clock::now();
            stage::Get<stage::Loop>().Step(FrameSeconds);
            benchmark::DoNotOptimize(stage::Get<stage::Painter>().Paint());
            const std::chrono::duration<double, std::milli> spent = std::chrono::steady_clock::now() - start;
            // Letters and pictures are drawn once.
            if (frame >= 60) worst = std::max(worst, spent.count());
        }
    }
    state.counters["slowest frame, ms"] = worst;
}
BENCHMARK_CAPTURE(BusyRoom, ranks, "RanksTab")->Unit(benchmark::kMillisecond)->Iterations(1);
BENCHMARK_CAPTURE(BusyRoom, chat, "ChatTab")->Unit(benchmark::kMillisecond)->Iterations(1);

}  // namespace
}  // namespace Engine
