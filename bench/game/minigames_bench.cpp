// No frame may take more than 50 ms while a minigame opens, or more than 16 ms while a prize appears.
#include <benchmark/benchmark.h>

#include "bench/game/watch.h"
#include "framework/ui/popups/popup_service.h"
#include "game/round/room_feature.h"
#include "game/session/state_ids.h"
#include "stage/core/log.h"
#include "stage/screen/surface.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

// Opens the minigames of the first three rooms, and picks one cell in each.
void Minigames(benchmark::State& state) {
    struct Board {
        int Room;
        const char* Cell;
    };
    stage::SetConsoleLog(false);
    double opening = 0, playing = 0;
    for (auto _ : state)
        for (const auto& [room, cell] : {Board{1, "Cell1"}, Board{2, "Drawer1"}, Board{3, "Porthole1"}}) {
            Game game(WithPictures, "assets", {.seed = 1, .level = 60, .more = {"--medals"}});
            game.EnterLobby();
            stage::Get<stage::Surface>().Resize(2400, 1080);
            Watch(1);
            Game::GetFeature<RoomFeature>()->ForceJoinRoom(room);
            game.WaitUntil([] { return IsIn(StateId::Room); }, "the room");
            game.WaitFor("Buy 2");
            Watch(1);
            Game::GetService<IPopupService>()->CloseAllPopups(PopupCloseCommand::Close);
            Watch(1);
            game.Press("PlayMinigame");
            opening = std::max(opening, Watch(2));
            while (!game.TryPress(cell)) {
                // The instructions of a minigame cover its cells.
                game.TryPress("Start");
                Watch(0.2);
            }
            playing = std::max(playing, Watch(1.5));
        }
    state.counters["slowest frame of opening, ms"] = opening;
    state.counters["slowest frame of playing, ms"] = playing;
}
BENCHMARK(Minigames)->Unit(benchmark::kMillisecond)->Iterations(1);

}  // namespace
}  // namespace Engine
