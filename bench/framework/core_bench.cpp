/*
 * Measures what the framework core costs the main thread: a frame with many running timers, a
 * queue of operations, one logged error and one service lookup. Each benchmark builds its own
 * RunningClient before its timed loop, so starting the stage and the services is not part of the
 * figures. The values gathered in callbacks go to DoNotOptimize at the end, because the compiler
 * could otherwise drop work whose result nobody reads.
 */
#include <benchmark/benchmark.h>

#include "framework/core/ab_testing_service.h"
#include "framework/core/client.h"
#include "framework/core/mono_service.h"
#include "framework/core/operations_queue.h"
#include "framework/core/timer_service.h"
#include "framework/logs/debugger.h"
#include "framework/logs/file_logger_service.h"
#include "framework/logs/logger_service.h"
#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"

namespace Foundation {
namespace {

// The order of the members matters: the stage is built before the client and destroyed after it.
// The constructor body runs when both exist, and it injects all services before it initializes
// them.
struct RunningClient {
    RunningClient() {
        stage::SetConsoleLog(false);
        auto& services = *client.GetServiceResolver();
        services.Inject<MonoService>(std::make_shared<MonoService>());
        services.Inject<ITimerService>(std::make_shared<TimerService>());
        services.Inject<ABTestingService>(std::make_shared<ABTestingService>());
        services.Inject<LoggerService>(std::make_shared<LoggerService>());
        services.Inject<FileLoggerService>(std::make_shared<FileLoggerService>());
        services.InitializeServices();
    }
    stage::Stage stage{{.drivenClocks = true}};
    Client client;
};

// Must take at most 0.2 ms.
void FrameWithThousandTimers(benchmark::State& state) {
    RunningClient running;
    double left = 0;
    const auto timers = running.client.GetServiceResolver()->Require<ITimerService>();
    // A duration of 1e9 keeps the timers from running out during the benchmark, so every frame has
    // the same load of 1000 tick callbacks.
    for (int i = 0; i < 1000; ++i)
        timers->StartTimer(
            1e9, [] {}, false, stage::InAnyCase([&](double seconds) { left += seconds; }));
    for (auto _ : state) stage::Get<stage::Loop>().Step();
    benchmark::DoNotOptimize(left);
}
BENCHMARK(FrameWithThousandTimers)->Unit(benchmark::kMicrosecond);

// Must take at most 0.1 ms.
void QueueOfHundredSteps(benchmark::State& state) {
    RunningClient running;
    int steps = 0;
    for (auto _ : state) {
        // The queue is new in each pass, so the figure includes adding the hundred steps as well
        // as running them. Each step calls `done` at once, so no waiting is included.
        OperationsQueue queue;
        for (int i = 0; i < 100; ++i)
            queue.Then([&](ResultCallback done) {
                ++steps;
                done({});
            });
        queue.Run("hundred steps");
    }
    benchmark::DoNotOptimize(steps);
}
BENCHMARK(QueueOfHundredSteps)->Unit(benchmark::kMicrosecond);

// Must take at most 5 µs. The file is already open.
void LogLineIntoFile(benchmark::State& state) {
    RunningClient running;
    for (auto _ : state)
        Debugger::LogError("[Feature][Room] OnCardPurchased: no card in the answer",
            R"({"room": 7, "cards": 3, "serverKey": "8f2c61d0", "address": "https://host/buy?id=5"})");
}
BENCHMARK(LogLineIntoFile)->Unit(benchmark::kMicrosecond);

void ResolveService(benchmark::State& state) {
    RunningClient running;
    // The lookup goes through the resolver in every pass. Keeping the pointer outside the loop
    // would leave nothing to measure.
    for (auto _ : state) benchmark::DoNotOptimize(running.client.GetServiceResolver()->Resolve<ITimerService>());
}
BENCHMARK(ResolveService)->Unit(benchmark::kNanosecond);

}  // namespace
}  // namespace Foundation
