// What the tools cost whoever plays with them: a round of four cards, with the panel closed.
#include <benchmark/benchmark.h>

#include "bench/game/watch.h"
#include "game/tools/tools.h"
#include "stage/core/log.h"
#include "stage/core/work_in_place.h"
#include "stage/screen/surface.h"
#include "tests/game/game.h"
#include "tests/game/sample_round.h"

namespace Engine {
namespace {

// In milliseconds, of an average frame, while balls come and squares are daubed.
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
    const double start = stage::SecondsAtWork();
    for (int ball = 0; ball < 20; ++ball) {
        round.CallNextBall();
        Watch(Seconds / 20);
    }
    const double spent = (stage::SecondsAtWork() - start) * 1000;
    Tools::AreWanted = false;
    return spent / (Seconds * 60);
}

// The best of several rounds each, by turns: whatever else the machine does disturbs both alike.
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
