// What analytics cost per frame while no server accepts them.
#include <benchmark/benchmark.h>

#include "framework/core/client.h"
#include "framework/core/mono_service.h"
#include "framework/core/timer_service.h"
#include "framework/net/http_service.h"
#include "framework/net/internet_connection_service.h"
#include "framework/platform/analytics/analytic_service.h"
#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/main_thread.h"
#include "stage/core/stage.h"
#include "stage/system/preferences.h"

namespace Foundation {
namespace {

struct TemporaryFolder {
    const std::filesystem::path path = std::filesystem::temp_directory_path() / "pellavo-analytics-bench";
    ~TemporaryFolder() { std::filesystem::remove_all(path); }
};

// Measures the slowest frame after a day without a server, when the store for unsent events is full. No frame may take
// more than 2 ms, even if it stores another batch of events and a changed setting.
void FrameAfterADayWithoutServer(benchmark::State& state) {
    stage::SetConsoleLog(false);
    const TemporaryFolder folder;
    // Leave `drivenClocks` off: it would run background work on the main thread.
    stage::Stage stage{{.data = folder.path}};
    Client client;
    auto& services = *client.GetServiceResolver();
    AnalyticsServiceConfig config;
    config.EnableAnalyticsEmit = true;
    client.GetConfigResolver()->SetConfig(config);
    services.Inject<MonoService>(std::make_shared<MonoService>());
    services.Inject<ITimerService>(std::make_shared<TimerService>());
    services.Inject<IHttpService>(std::make_shared<HTTPService>());
    services.Inject<InternetConnectionService>(std::make_shared<InternetConnectionService>());
    const auto analytics = std::make_shared<AnalyticService>();
    services.Inject<IAnalyticsService>(analytics);
    services.InitializeServices();
    analytics->StartAnalytics();
    const auto press = [&] {
        for (int i = 0; i < config.AnalyticsEventsBatchCapacity; ++i)
            analytics->Emit(EventName::btn_pressed, EventCategory::completed,
                {{"name", "Button"}, {"root", "LobbyView"}, {"place", std::string(300, 'x')}});
    };
    for (int i = 0; i < 600; ++i) press();
    double longest = 0;
    int tooLong = 0, volume = 0;
    for (auto _ : state) {
        const double begin = stage::MainThreadCpuSeconds();
        press();
        auto& preferences = stage.Get<stage::Preferences>();
        preferences.SetInt("volume", ++volume);
        preferences.Save();
        const double used = (stage::MainThreadCpuSeconds() - begin) * 1000;
        longest = std::max(longest, used);
        tooLong += used > 2;
    }
    state.counters["longest_ms"] = longest;
    state.counters["above_2_ms"] = tooLong;
}
BENCHMARK(FrameAfterADayWithoutServer)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace Foundation
