// Measures how long it takes to check cards for bingos. The game checks a card whenever a square on it is daubed.
#include <benchmark/benchmark.h>

#include "content/gcMain.pb.h"
#include "game/round/board_feature.h"
#include "game/round/patterns/path_pattern.h"
#include "game/round/patterns/static_pattern.h"
#include "practice/rooms/cards.h"

namespace Engine {
namespace {

std::shared_ptr<pellavo::PurchaseCardsResponse> Buy(int cards, int room) {
    practice::Chance chance(1);
    auto purchase = std::make_shared<pellavo::PurchaseCardsResponse>();
    for (int i = 0; i < cards; ++i) *purchase->add_cards() = practice::DealCard(room, chance);
    return purchase;
}

// Six cards with 300 patterns each. Daubs the ball's number on each card that has it, and checks all patterns.
void BallOnSixCards(benchmark::State& state) {
    auto purchase = Buy(6, 1);
    pellavo::GameContent content;
    practice::Chance chance(2);
    for (int i = 0; i < 300; ++i) {
        auto& pattern = *content.add_patterns();
        pattern.set_id(std::to_string(i));
        for (int cell = 0; cell < 25; ++cell)
            if (chance() % 3 == 0) pattern.add_data(cell);
        for (auto& card : *purchase->mutable_cards()) card.add_patterntargets()->set_pattern(pattern.id());
    }
    const BoardData board(purchase);
    StaticPattern pattern;
    pattern.CreateData(board, content);
    const std::vector<int> balls = practice::DrawBalls(chance);
    std::size_t next = 0;
    for (auto _ : state) {
        const int ball = balls[next++ % balls.size()];
        for (const auto& [number, card] : board.Cards()) {
            for (const auto& [position, square] : card->ShuffledSquares())
                if (square->Number == ball) square->IsDaub = !square->IsDaub;
            benchmark::DoNotOptimize(pattern.Check(*card));
        }
    }
}
BENCHMARK(BallOnSixCards)->Unit(benchmark::kMicrosecond);

// The argument is the percentage of squares that are daubed.
void PathCard(benchmark::State& state) {
    const auto purchase = Buy(1, 9);
    const BoardData board(purchase);
    practice::Chance chance(3);
    PathPattern pattern;
    const CardData& card = *board.FindCard(1);
    for (auto _ : state) {
        state.PauseTiming();
        for (const auto& [position, square] : card.ShuffledSquares())
            square->IsDaub = static_cast<int>(chance() % 100) < state.range(0);
        state.ResumeTiming();
        benchmark::DoNotOptimize(pattern.Check(card));
    }
}
BENCHMARK(PathCard)->Arg(50)->Arg(70)->Arg(90)->Arg(100)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Engine
