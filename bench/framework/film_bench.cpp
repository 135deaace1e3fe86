// Plays a film of 1280 × 720 pixels. The main thread may spend at most 2 ms per frame on it, because other threads
// decode the film.
#include <algorithm>
#include <chrono>
#include <thread>

#include <benchmark/benchmark.h>

#include "practice/server.h"
#include "stage/core/clock.h"
#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/net/network.h"
#include "stage/scene/object.h"
#include "stage/screen/video_player.h"
#include "stage/wire/memory_network.h"

namespace {

using namespace std::chrono;

void FilmPlays(benchmark::State& state) {
    stage::SetConsoleLog(false);
    // `drivenClocks` stays off, because it would run the background work on the main thread and so
    // count the decoding in each frame.
    stage::Stage stage;
    practice::Server server{{.seed = 1}};
    const auto network = std::make_shared<stage::wire::MemoryNetwork>();
    // The name has to match the host in the film's address below.
    network->Listen("practice", server);
    stage::Get<stage::Network>().Use(network);
    auto& player = stage::Object::Create("film").Add<stage::VideoPlayer>();
    const auto picture = std::make_shared<stage::Texture>(1280, 720);
    player.SetTarget(picture);
    player.SetUrl("http://practice/videos/welcome.mp4");
    player.Play();
    bool hasEnded = false;
    const auto end = player.OnEndReached.Subscribe([&] { hasEnded = true; });
    double worst = 0, all = 0;
    int frames = 0;
    for (auto _ : state)
        while (!hasEnded && frames < 1200) {
            // The measured time covers only the step of the loop. The sleep at the end of the pass
            // stays outside.
            const auto start = steady_clock::now();
            stage::Get<stage::Loop>().Step();
            const double spent = duration<double, std::milli>(steady_clock::now() - start).count();
            // Skips the first half second of the film, so the work of opening it does not count in
            // either figure.
            if (player.Position() > 0.5) {
                worst = std::max(worst, spent);
                all += spent;
                ++frames;
            }
            // Keeps a pace of one frame per 16 ms, counted from the start of the frame: after a
            // step of 2 ms, about 14 ms are left to sleep.
            std::this_thread::sleep_until(start + milliseconds(16));
        }
    // The loop also stops after 1200 counted frames, which is about 19 s at 16 ms each. A film
    // that is still playing then makes the run fail.
    if (!hasEnded) state.SkipWithError("the film did not end");
    state.counters["worst_ms"] = worst;
    // This is the mean of the counted frames. The lower bound of 1 avoids a division by zero if no
    // frame was counted.
    state.counters["usual_ms"] = all / std::max(frames, 1);
}
BENCHMARK(FilmPlays)->Unit(benchmark::kMillisecond)->Iterations(1);

}  // namespace
