// A jigsaw of 20 pieces, the largest there is.
#include <benchmark/benchmark.h>

#include "bench/game/watch.h"
#include "game/collections/puzzle.h"

namespace Engine {
namespace {

// In the background, but nobody sees it before.
void CutAJigsaw(benchmark::State& state) {
    const stage::Texture picture(1200, 570, {200, 100, 50, 255});
    const PuzzleConfigData puzzle = *TryGetPuzzleConfig(20);
    for (auto _ : state)
        for (int i = 0; i < puzzle.PuzzleLength(); ++i) benchmark::DoNotOptimize(CutPiece(picture, puzzle, i).Width());
}
BENCHMARK(CutAJigsaw)->Unit(benchmark::kMillisecond);

// In one frame.
void DrawItsSeams(benchmark::State& state) {
    const PuzzleConfigData puzzle = *TryGetPuzzleConfig(20);
    for (auto _ : state)
        benchmark::DoNotOptimize(
            DrawSeams({1200, 570}, puzzle, [](int, int) { return stage::Color{1, 1, 1, 1}; }).Width());
}
BENCHMARK(DrawItsSeams)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace Engine
