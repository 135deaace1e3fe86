// Plays a round with four bingo cards, and gets a bingo on all of them at the same time. No frame may take more than 16
// ms, including the time to compute the triangles that are drawn.
#include <benchmark/benchmark.h>

#include "bench/game/watch.h"
#include "game/round/auto_daub_feature.h"
#include "game/round/balls_line_feature.h"
#include "game/round/board_feature.h"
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
        Game game(WithPictures);
        game.EnterLobby();
        stage::Get<stage::Preferences>().SetInt(OneRowKey, 1);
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
        // Accept the claims here, and delay the server's answers: it doesn't know this round, and would refuse them.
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

// Uses power-ups on six bingo cards: first six kinds, one after another, then two at the same time. Finally, auto-daub
// marks the numbers of 20 balls.
void EffectsOnSixCards(benchmark::State& state) {
    stage::SetConsoleLog(false);
    double first = 0, many = 0, autoDaub = 0;
    for (auto _ : state) {
        Game game(WithPictures);
        game.EnterLobby();
        stage::Get<stage::Surface>().Resize(2400, 1080);
        Watch(1);
        SampleRound round;
        game.WaitFor("Buy 4");
        round.Buy(6, game.server);
        Watch(3);
        round.Begin();
        Watch(7);
        const auto use = [&](PowerUpType type) {
            ChargePowerUp(type, game.server);
            Watch(0.1);
            game.Press("PowerUp");
        };
        for (const PowerUpType type : {PowerUpType::Daub, PowerUpType::DoubleDaub, PowerUpType::Coins,
                 PowerUpType::Houses, PowerUpType::BingoCredits, PowerUpType::InstanceBingo}) {
            use(type);
            first = std::max(first, Watch(2));
        }
        use(PowerUpType::DoubleDaub);
        use(PowerUpType::Coins);
        many = std::max(many, Watch(2));
        for (int ball = 0; ball < 20; ++ball) round.CallNextBall();
        Watch(1);
        Game::GetFeature<AutoDaubFeature>()->AutoDaub(true);
        autoDaub = std::max(autoDaub, Watch(4));
    }
    state.counters["first, ms"] = first;
    state.counters["many, ms"] = many;
    state.counters["auto-daub, ms"] = autoDaub;
}
BENCHMARK(EffectsOnSixCards)->Unit(benchmark::kMillisecond)->Iterations(1);

}  // namespace
}  // namespace Engine
