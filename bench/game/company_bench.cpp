// A room with 500 players in which something happens all the time, and a client that receives many messages at once
// after a break. No frame may take more than 16 ms.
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

// Callers pass a different id for each player, because the id becomes both the user id and the
// number in the name.
pellavo::NewPlayerJoin Player(int id) {
    pellavo::NewPlayerJoin player;
    player.set_name("Player " + std::to_string(id));
    player.mutable_setting()->set_user_id(id);
    player.mutable_setting()->mutable_cosmetics()->set_caravatar("tin_runabout");
    return player;
}

pellavo::ChatMsg Line(int id) {
    pellavo::ChatMsg line;
    line.set_user_id(id % 50 + 1);
    line.set_username("Player");
    line.set_msg("Good luck, all <sprite=luck>");
    return line;
}

// Enters a room from the lobby and waits for its cards before it opens the tab. The returned
// player belongs to game.server, so the reference must not outlive the game.
practice::Player& ComeIn(Game& game, const char* tab) {
    game.EnterLobby();
    game.Pass(1);
    game.Press("Play");
    game.WaitFor("Buy 1");
    game.Pass(0.5);
    game.Press(tab);
    return *game.server.FindPlayer(Game::GetFeature<UserStateFeature>()->GetUserId());
}

// Sends 20 pushes per second to a client on which the leaderboard or the chat is open.
void BusyRoom(benchmark::State& state, const char* tab) {
    constexpr double FrameSeconds = 1.0 / 60;
    stage::SetConsoleLog(false);
    double worst = 0;
    for (auto _ : state) {
        Game game(WithPictures);
        practice::Player& me = ComeIn(game, tab);
        for (int id = 1; id <= 500; ++id) me.Push(Player(id));
        game.Pass(1);
        for (int frame = 0; frame < 600; ++frame) {
            // Players come in frames 0, 6, 12 and chat lines in frames 3, 9, 15, so each kind
            // arrives ten times per second and never in the same frame as the other. The new ids
            // run from 1000 to 1594, clear of the 500 that are already there.
            if (frame % 6 == 0) me.Push(Player(1000 + frame));
            if (frame % 6 == 3) me.Push(Line(frame));
            const auto start = std::chrono::steady_clock::now();
            // The game advances by a fixed 1/60 s however long the frame really took, so a slow
            // frame doesn't change how many pushes the next one gets. Painting counts towards the
            // time too.
            stage::Get<stage::Loop>().Step(FrameSeconds);
            benchmark::DoNotOptimize(stage::Get<stage::Painter>().Paint());
            const std::chrono::duration<double, std::milli> spent = std::chrono::steady_clock::now() - start;
            // Don't count the first second, in which most glyphs and images are drawn for the first time.
            if (frame >= 60) worst = std::max(worst, spent.count());
        }
    }
    state.counters["slowest frame, ms"] = worst;
}
BENCHMARK_CAPTURE(BusyRoom, ranks, "RanksTab")->Unit(benchmark::kMillisecond)->Iterations(1);
BENCHMARK_CAPTURE(BusyRoom, chat, "ChatTab")->Unit(benchmark::kMillisecond)->Iterations(1);

void ManyLinesAtOnce(benchmark::State& state) {
    stage::SetConsoleLog(false);
    for (auto _ : state) {
        Game game(WithPictures);
        practice::Player& me = ComeIn(game, "ChatTab");
        for (int id = 1; id <= 50; ++id) me.Push(Player(id));
        // One line and a second of play come first, so that the cost of showing the first message
        // stays out of the result.
        me.Push(Line(0));
        Watch(1);
        for (int id = 0; id < state.range(0); ++id) me.Push(Line(id));
        state.counters["slowest frame, ms"] = Watch(1);
    }
}
BENCHMARK(ManyLinesAtOnce)->Arg(1'000)->Arg(10'000)->Unit(benchmark::kMillisecond)->Iterations(1);

void OneMoreAmongThousands(benchmark::State& state) {
    constexpr int Thousands = 10'000;
    stage::SetConsoleLog(false);
    for (auto _ : state) {
        Game game(WithPictures);
        practice::Player& me = ComeIn(game, "RanksTab");
        for (int id = 1; id <= Thousands; ++id) me.Push(Player(id));
        state.counters["all come, ms"] = Watch(2);
        // This quiet second is the baseline: compare it with the last counter to see what a single
        // new player costs in a list of 10,000.
        state.counters["nobody comes, ms"] = Watch(1);
        me.Push(Player(Thousands + 1));
        state.counters["one more, ms"] = Watch(1);
    }
}
BENCHMARK(OneMoreAmongThousands)->Unit(benchmark::kMillisecond)->Iterations(1);

}  // namespace
}  // namespace Engine
