// No frame may take more than 50 ms while the season's road with its 60 prizes opens, or more than 16 ms while it
// scrolls.
#include <benchmark/benchmark.h>

#include "bench/game/watch.h"
#include "stage/core/log.h"
#include "stage/scene/scene.h"
#include "stage/screen/surface.h"
#include "stage/widgets/scroll_view.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

void SeasonsRoad(benchmark::State& state) {
    stage::SetConsoleLog(false);
    double opening = 0, scrolling = 0;
    for (auto _ : state) {
        Game game(WithPictures, "assets", {.seed = 1, .level = 13, .more = {"--season-level 8"}});
        game.EnterLobby(2);
        stage::Get<stage::Surface>().Resize(2400, 1080);
        game.Press("HaveALook");
        opening = std::max(opening, Watch(1.5));
        auto& road = *stage::Get<stage::Scene>().Root().Descendant("Levels")->Parent()->Find<stage::ScrollView>();
        for (int step = 0; step <= 60; ++step) {
            road.SetHorizontalPosition(static_cast<float>(step) / 60);
            scrolling = std::max(scrolling, Watch(0.01));
        }
    }
    state.counters["slowest frame of opening, ms"] = opening;
    state.counters["slowest frame of scrolling, ms"] = scrolling;
}
BENCHMARK(SeasonsRoad)->Unit(benchmark::kMillisecond)->Iterations(3);

}  // namespace
}  // namespace Engine
