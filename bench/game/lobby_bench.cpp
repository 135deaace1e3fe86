// No frame may take more than 16 ms while the player scrolls through the rooms, or more than 50 ms while they travel to
// another continent or return from a room. After the return, the game may work for at most 300 ms before the player can
// enter the next room.
#include <benchmark/benchmark.h>

#include "bench/game/watch.h"
#include "game/lobby/lobby_room_feature.h"
#include "stage/core/log.h"
#include "stage/scene/scene.h"
#include "stage/screen/surface.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

bool CanPlay(const Game& game) {
    bool canPlay = false;
    stage::Get<stage::Scene>().Root().ForEach([&](const stage::Object& object) {
        canPlay |= object.Name() == "Play" && object.IsActiveInHierarchy() && game.CanPress(object);
    });
    return canPlay;
}

void Lobby(benchmark::State& state) {
    stage::SetConsoleLog(false);
    double scrolling = 0, travelling = 0, back = 0, slowestBack = 0;
    for (auto _ : state) {
        Game game(WithPictures);
        game.EnterLobby();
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
        game.Press("Play");
        game.WaitFor("Buy 4");
        Watch(3);
        Game::GetFeature<LobbyRoomFeature>()->GoToLobby();
        double work = 0;
        for (int frames = 0; frames < 600 && !CanPlay(game); ++frames) {
            const double frame = Watch(0.01);
            work += frame;
            slowestBack = std::max(slowestBack, frame);
        }
        if (!CanPlay(game)) state.SkipWithError("the game did not return to the lobby");
        back = std::max(back, work);
    }
    state.counters["scrolling, ms"] = scrolling;
    state.counters["travelling, ms"] = travelling;
    state.counters["back, ms"] = back;
    state.counters["slowest frame back, ms"] = slowestBack;
}
BENCHMARK(Lobby)->Unit(benchmark::kMillisecond)->Iterations(3);

}  // namespace
}  // namespace Engine
