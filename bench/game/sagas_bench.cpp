// The road of a saga must open from the lobby within 500 ms. No frame may take more than 50 ms while it opens, or more
// than 16 ms while the road scrolls.
#include <benchmark/benchmark.h>

#include "bench/game/watch.h"
#include "game/sagas/road/parallax_scroll_view.h"
#include "game/sagas/saga_feature.h"
#include "stage/core/log.h"
#include "stage/scene/scene.h"
#include "stage/screen/surface.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

void SagasRoad(benchmark::State& state) {
    stage::SetConsoleLog(false);
    double arriving = 0, opening = 0, scrolling = 0;
    for (auto _ : state) {
        Game game(WithPictures, "assets", {.seed = 1, .level = 14});
        game.EnterLobby(2);
        stage::Get<stage::Surface>().Resize(2400, 1080);
        Game::GetFeature<SagaFeature>()->ShowSaga("fairytalesaga");
        double seconds = 0;
        for (; !IsIn(StateId::Saga) && seconds < 10; seconds += 1.0 / 60) opening = std::max(opening, Watch(0.01));
        arriving = std::max(arriving, seconds);
        opening = std::max(opening, Watch(2));
        auto& road = *stage::Get<stage::Scene>().Root().Descendant("Line")->Parent()->Find<ParallaxScrollView>();
        for (int step = 0; step <= 60; ++step) {
            road.SetOffset(road.MostOffset() * static_cast<float>(step) / 60);
            scrolling = std::max(scrolling, Watch(0.01));
        }
    }
    state.counters["seconds until it is there"] = arriving;
    state.counters["slowest frame of opening, ms"] = opening;
    state.counters["slowest frame of scrolling, ms"] = scrolling;
}
BENCHMARK(SagasRoad)->Unit(benchmark::kMillisecond)->Iterations(3);

}  // namespace
}  // namespace Engine
