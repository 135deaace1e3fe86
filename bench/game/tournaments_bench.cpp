// A tournament of 5,000 players. No frame may take more than 16 ms while its list opens, or while the player scrolls
// quickly through it.
#include <benchmark/benchmark.h>

#include "bench/game/watch.h"
#include "content/gcMain.pb.h"
#include "framework/core/action_service.h"
#include "framework/core/feature_resolver.h"
#include "game/session/bingo_actions.h"
#include "game/tournaments/tournament_feature.h"
#include "game/tournaments/tournament_player_view.h"
#include "protocol/cmdDataTournament.pb.h"
#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/scene/scene.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

using Clock = std::chrono::steady_clock;
constexpr int Players = 5000;

// Builds one group whose scores fall in steps of 10 as the ids rise, so the players are already in
// order of rank: player 1 has 49,990 points and player 5,000 has 0.
std::shared_ptr<pellavo::TournamentLeaderboardResponse> Leaderboard() {
    auto answer = std::make_shared<pellavo::TournamentLeaderboardResponse>();
    auto& group = *answer->mutable_leaderboard()->add_groups();
    for (int i = 1; i <= Players; ++i) {
        auto& player = *group.add_players();
        player.set_userid(i);
        player.set_name("Player " + std::to_string(i));
        player.set_score((Players - i) * 10);
        player.mutable_cosmetics()->set_caravatar("tin_runabout");
    }
    return answer;
}

// Returns the elapsed time of the slowest frame in milliseconds. Unlike Watch, it uses the wall
// clock, so other work on the machine can raise the result, and it doesn't call Paint itself.
// `before` runs inside the measured span of each frame, so its cost counts towards that frame; an
// empty function is skipped.
double LongestFrame(int frames, const std::function<void()>& before = {}) {
    double longest = 0;
    for (int frame = 0; frame < frames; ++frame) {
        const auto begin = Clock::now();
        if (before) before();
        stage::Get<stage::Loop>().Step(1 / 60.0);
        longest = std::max(longest, std::chrono::duration<double, std::milli>(Clock::now() - begin).count());
    }
    return longest;
}

void TournamentOfThousands(benchmark::State& state) {
    stage::SetConsoleLog(false);
    // One game serves all iterations, so each must close its popup before the next one opens it
    // again.
    Game game(WithPictures);
    game.EnterLobby();
    game.Pass(3);
    const auto tournaments = Game::GetFeature<TournamentFeature>();
    double opens = 0, flick = 0;
    for (auto _ : state) {
        Game::GetService<IActionService>()->RunAction(BingoActions::ShowTournamentsPopup);
        game.WaitFor("Tournaments");
        game.Pass(2);
        tournaments->GetTournament(TournamentDisplay::Daily)->ParseLeaderboard(Leaderboard());
        const TournamentPlayers& players = tournaments->GetTournament(TournamentDisplay::Daily)->GetTopPlayers();
        game.Press("DailyTab");
        auto& list = *stage::Get<stage::Scene>().Root().FindInChildren<TournamentPlayerListView>();
        // Filling the list happens within the first of the 30 frames, so that its cost is
        // measured. The flag lives in the lambda and is cleared by the first call; the other 29
        // frames show what the list still does afterwards.
        opens = std::max(opens, LongestFrame(30, [&, isFirst = true]() mutable {
            if (std::exchange(isFirst, false)) list.Initialize(players);
        }));
        // Scroll from the first place to the last one in three seconds.
        float place = 1;
        // Position 1 is the first place and 0 the last. Each frame moves by 1/180 before its step,
        // which passes about 28 of the 5,000 players. The lower bound of 0 catches rounding errors
        // in the repeated subtraction.
        flick = std::max(flick, LongestFrame(180, [&] {
            place = std::max(0.0f, place - 1 / 180.0f);
            list.ScrollRect->SetNormalizedPosition({0, place});
        }));
        game.Press("Close");
        game.Pass(2);
    }
    state.counters["opens_ms"] = opens;
    state.counters["flick_ms"] = flick;
}
BENCHMARK(TournamentOfThousands)->Unit(benchmark::kMillisecond)->Iterations(3);

}  // namespace
}  // namespace Engine
