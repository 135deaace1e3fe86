// Starts the game, shows its first frame and ends it, and does the same with a bare window. The game may take at most
// 1.7 times as much time and memory. Needs a display, such as the one that xvfb-run provides.
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <vector>

#include <SDL.h>
#include <benchmark/benchmark.h>

namespace {

struct Run {
    std::vector<double> milliseconds, megabytes;

    void Add(benchmark::State& state, const char* program) {
        static const auto folder = std::filesystem::read_symlink("/proc/self/exe").parent_path();
        const auto start = std::chrono::steady_clock::now();
        const pid_t child = fork();
        if (child == 0) {
            if (!freopen("/dev/null", "w", stderr) || !freopen("/dev/null", "w", stdout)) _exit(1);
            execl((folder / program).c_str(), program, "--frames", "1", nullptr);
            _exit(1);
        }
        rusage usage{};
        int status = 0;
        wait4(child, &status, 0, &usage);
        if (status != 0) state.SkipWithError("the program failed; is there a display?");
        milliseconds.push_back(
            std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
        megabytes.push_back(static_cast<double>(usage.ru_maxrss) / 1024);
    }
};

double Median(std::vector<double> values) {
    std::ranges::sort(values);
    return values[values.size() / 2];
}

void FirstFrame(benchmark::State& state) {
    // Use a new data folder, as on a new device. Stay connected to the display: some display servers restart when the
    // last program has disconnected.
    const std::filesystem::path data =
        std::filesystem::temp_directory_path() / ("pellavo-start-" + std::to_string(getpid()));
    setenv("XDG_DATA_HOME", data.c_str(), 1);
    SDL_Init(SDL_INIT_VIDEO);
    Run bare, game;
    for (auto _ : state) {
        bare.Add(state, "bare_window");
        game.Add(state, "pellavo");
    }
    SDL_Quit();
    std::filesystem::remove_all(data);
    state.counters["bare, ms"] = Median(bare.milliseconds);
    state.counters["ms"] = Median(game.milliseconds);
    state.counters["times the time"] = Median(game.milliseconds) / Median(bare.milliseconds);
    state.counters["bare, MB"] = Median(bare.megabytes);
    state.counters["MB"] = Median(game.megabytes);
    state.counters["times the memory"] = Median(game.megabytes) / Median(bare.megabytes);
}
BENCHMARK(FirstFrame)->Unit(benchmark::kMillisecond)->Iterations(20);

}  // namespace
