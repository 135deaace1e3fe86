// From the program's start to its first frame in a window, beside a bare window of the same library. Both at most 1.7
// times as much. Wants a display; xvfb-run is one.
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <SDL.h>
#include <benchmark/benchmark.h>

namespace {

// Opens a window, shows one frame and ends.
void ShowBareWindow() {
    SDL_Init(SDL_INIT_VIDEO);
    SDL_Window* window = SDL_CreateWindow("bare", 0, 0, 1280, 720, SDL_WINDOW_RESIZABLE);
    SDL_Renderer* renderer = SDL_CreateRenderer(window, -1, SDL_RENDERER_PRESENTVSYNC);
    SDL_RenderClear(renderer);
    SDL_RenderPresent(renderer);
}

void PlayOneFrame() { execl("build/release/bin/pellavo", "pellavo", "--frames", "1", nullptr); }

void FirstFrame(benchmark::State& state, void (*run)()) {
    long memory = 0;
    for (auto _ : state) {
        const pid_t child = fork();
        if (child == 0) {
            if (!freopen("/dev/null", "w", stderr) || !freopen("/dev/null", "w", stdout)) _exit(1);
            run();
            _exit(0);
        }
        rusage usage{};
        int status = 0;
        wait4(child, &status, 0, &usage);
        if (status != 0) state.SkipWithError("the program failed; is it built, and is there a display?");
        memory = std::max(memory, usage.ru_maxrss);
    }
    state.counters["MB"] = static_cast<double>(memory) / 1024;
}
BENCHMARK_CAPTURE(FirstFrame, Bare, ShowBareWindow)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(5);
BENCHMARK_CAPTURE(FirstFrame, Pellavo, PlayOneFrame)->Unit(benchmark::kMillisecond)->UseRealTime()->Iterations(5);

}  // namespace
