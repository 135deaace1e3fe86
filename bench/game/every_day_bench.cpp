// Opens the calendar and the box office, and spins the daily wheel. No frame may take more than 50 ms while something
// opens, or more than 16 ms while the wheel turns.
#include <benchmark/benchmark.h>

#include "bench/game/watch.h"
#include "stage/core/log.h"
#include "stage/screen/surface.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

void EveryDay(benchmark::State& state) {
    stage::SetConsoleLog(false);
    double opening = 0, turning = 0;
    for (auto _ : state) {
        Game game(WithPictures, "assets", {.seed = 1, .level = 16, .more = {"--day 3"}});
        game.EnterLobby();
        stage::Get<stage::Surface>().Resize(2400, 1080);
        game.WaitFor("Open day 3");
        game.Press("OpenDay");
        for (int taps = 0; taps < 20 && !game.TryPress("DailyRewards"); ++taps) {
            game.TryPress("Tap");
            Watch(1);
        }
        for (int frames = 0; frames < 600 && !game.TryPress("ClaimDaily"); ++frames)
            opening = std::max(opening, Watch(0.01));
        game.Press("SpinDaily");
        turning = std::max(turning, Watch(3));
    }
    state.counters["slowest frame of opening, ms"] = opening;
    state.counters["slowest frame of turning, ms"] = turning;
}
BENCHMARK(EveryDay)->Unit(benchmark::kMillisecond)->Iterations(2);

}  // namespace
}  // namespace Engine
