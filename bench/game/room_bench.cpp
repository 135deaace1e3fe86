// Four cards in a row while everything happens at once: no frame above 16 ms, triangles included.
#include <benchmark/benchmark.h>

#include "bench/game/watch.h"
#include "game/round/balls_line_feature.h"
#include "game/round/room_feature.h"
#include "stage/core/log.h"
#include "stage/screen/surface.h"
#include "stage/system/preferences.h"
#include "tests/game/game.h"
#include "tests/game/sample_round.h"

namespace Engine {
namespace {

void RoundOfFourCards(benchmark::State& state) {
    stage::SetConsoleLog(false);
    double beginning = 0, daubs = 0, bingo = 0, end = 0;
    for (auto _ : state) {
        Game game;
        game.WaitFor("Guest");
        game.Press("Guest");
        game.WaitFor("World tour");
        stage::Get<stage::Preferences>().SetInt("mongol_mode", 1);
        stage::Get<stage::Surface>().Resize(2400, 1080);
        Watch(1);
        SampleRound round;
        game.WaitFor("Buy 4");
        Watch(1);
        round.Buy(4);
        Watch(3);
        round.Begin();
        beginning = std::max(beginning, Watch(3));

        for (int position = 1; position <= 5; ++position)
            for (int card = 1; card <= 4; ++card) {
                const int number = round.NumberAt(card, position);
                if (!Game::GetFeature<BallsLineFeature>()->IsAppearedNumber(number)) round.CallBall(number);
                game.Press(std::to_string(card) + ":" + std::to_string(number));
                daubs = std::max(daubs, Watch(0.1));
            }
        // Alerts blink, banners drop, confetti flies, and the round is called over.
        game.network->SetFaults({.shortestDelay = 60, .longestDelay = 60});
        for (int card = 1; card <= 4; ++card) {
            game.Press("Bingo " + std::to_string(card));
            round.AnswerBingo(card);
        }
        bingo = std::max(bingo, Watch(0.3));
        round.End();
        end = std::max(end, Watch(2));
    }
    state.counters["beginning, ms"] = beginning;
    state.counters["daubs, ms"] = daubs;
    state.counters["bingos, ms"] = bingo;
    state.counters["end, ms"] = end;
}
BENCHMARK(RoundOfFourCards)->Unit(benchmark::kMillisecond)->Iterations(3);

}  // namespace
}  // namespace Engine
