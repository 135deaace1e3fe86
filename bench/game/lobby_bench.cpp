// Scrolling through the deck: no frame above 16 ms. Travelling to another continent: none above 50 ms.
#include <benchmark/benchmark.h>

#include "bench/game/watch.h"
#include "game/lobby/lobby_room_feature.h"
#include "stage/core/log.h"
#include "stage/screen/surface.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

void Lobby(benchmark::State& state) {
    stage::SetConsoleLog(false);
    double scrolling = 0, travelling = 0;
    for (auto _ : state) {
        Game game;
        game.WaitFor("Guest");
        game.Press("Guest");
        game.WaitFor("World tour");
        stage::Get<stage::Surface>().Resize(2400, 1080);
        Watch(2);
        for (const char* const arrow : {"RightArrow", "RightArrow", "LeftArrow", "LeftArrow"}) {
            game.Press(arrow);
            scrolling = std::max(scrolling, Watch(0.5));
        }
        for (const int continent : {2, 3, 4, 5, 1}) {
            Game::GetFeature<LobbyRoomFeature>()->SetContinentActionButton(continent);
            travelling = std::max(travelling, Watch(1.5));
        }
    }
    state.counters["scrolling, ms"] = scrolling;
    state.counters["travelling, ms"] = travelling;
}
BENCHMARK(Lobby)->Unit(benchmark::kMillisecond)->Iterations(3);

}  // namespace
}  // namespace Engine
