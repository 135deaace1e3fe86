// Measures the slowest frame while the notice board with the quests opens.
#include <benchmark/benchmark.h>

#include "bench/game/watch.h"
#include "stage/core/log.h"
#include "stage/screen/surface.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

void Quests(benchmark::State& state) {
    stage::SetConsoleLog(false);
    double opening = 0;
    for (auto _ : state) {
        Game game(WithPictures, "assets", {.seed = 1, .level = 16});
        game.EnterLobby(5);
        stage::Get<stage::Surface>().Resize(2400, 1080);
        Watch(1);
        game.Press("Board");
        opening = std::max(opening, Watch(2));
    }
    state.counters["slowest frame of opening, ms"] = opening;
}
BENCHMARK(Quests)->Unit(benchmark::kMillisecond)->Iterations(3);

}  // namespace
}  // namespace Engine
