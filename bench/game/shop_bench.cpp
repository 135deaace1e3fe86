// The shop has to be open 400 ms after the press. No frame may take more than 16 ms while the player changes tabs.
#include <benchmark/benchmark.h>

#include "bench/game/watch.h"
#include "stage/core/log.h"
#include "stage/screen/surface.h"
#include "tests/game/game.h"

namespace Engine {
namespace {

void Shop(benchmark::State& state) {
    stage::SetConsoleLog(false);
    double opening = 0, slowestOpening = 0, changing = 0;
    for (auto _ : state) {
        Game game(WithPictures, "assets", practice::Options{.level = 12});
        game.EnterLobby();
        stage::Get<stage::Surface>().Resize(2400, 1080);
        Watch(2);
        game.Press("Shop");
        double work = 0;
        // The shop counts as open once CoinsTab accepts a press. Watch(0.01) runs exactly one
        // frame, since a second would begin at 16.7 ms, so the tab is tried before each frame. The
        // loop gives up after 600 frames, or ten seconds of game time.
        for (int frames = 0; frames < 600 && !game.TryPress("CoinsTab"); ++frames) {
            const double frame = Watch(0.01);
            work += frame;
            slowestOpening = std::max(slowestOpening, frame);
        }
        // Main-thread time summed over all frames, not elapsed time; the slowest of the iterations
        // counts.
        opening = std::max(opening, work);
        Watch(2);
        // CoinsTab was pressed last, so it comes at the end here: each press then leads to a
        // different tab.
        for (const char* const tab : {"CreditsTab", "PowerUpsTab", "GemsTab", "ChestsTab", "CoinsTab"}) {
            game.Press(tab);
            changing = std::max(changing, Watch(0.5));
        }
    }
    state.counters["opening, ms"] = opening;
    state.counters["slowest frame of it, ms"] = slowestOpening;
    state.counters["changing tabs, ms"] = changing;
}
BENCHMARK(Shop)->Unit(benchmark::kMillisecond)->Iterations(3);

}  // namespace
}  // namespace Engine
