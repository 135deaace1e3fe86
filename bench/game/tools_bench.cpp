// What the debug tools cost during a round of four cards, while their panel is closed.
#include <benchmark/benchmark.h>

#include "bench/game/watch.h"
#include "game/tools/tools.h"
#include "stage/core/log.h"
#include "stage/core/main_thread.h"
#include "stage/screen/surface.h"
#include "tests/game/game.h"
#include "tests/game/sample_round.h"

namespace Engine {
namespace {

// Returns the milliseconds that an average frame takes while balls are called.
double FrameOfARound(bool hasTools) {
    Tools::AreWanted = hasTools;
    Game game(WithPictures);
    game.EnterLobby();
    stage::Get<stage::Surface>().Resize(2400, 1080);
    SampleRound round;
    game.WaitFor("Buy 4");
    round.Buy(4);
    Watch(3);
    round.Begin();
    Watch(3);
    constexpr double Seconds = 15;
    const double start = stage::MainThreadCpuSeconds();
    for (int ball = 0; ball < 20; ++ball) {
        round.CallNextBall();
        Watch(Seconds / 20);
    }
    const double spent = (stage::MainThreadCpuSeconds() - start) * 1000;
    Tools::AreWanted = false;
    return spent / (Seconds * 60);
}

// Alternates between rounds with and without the tools, so that other work on the machine affects both in the same way.
// Then compares the fastest round of each kind.
void ToolsInARound(benchmark::State& state) {
    stage::SetConsoleLog(false);
    double without = 1e9, with = 1e9;
    for (auto _ : state) {
        without = std::min(without, FrameOfARound(false));
        with = std::min(with, FrameOfARound(true));
    }
    state.counters["frame, ms"] = without;
    state.counters["more with tools, ms"] = with - without;
}
BENCHMARK(ToolsInARound)->Unit(benchmark::kMillisecond)->Iterations(8);

}  // namespace
}  // namespace Engine
