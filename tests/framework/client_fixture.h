// A client with the basic services. Its time only passes when the test calls `Step`.
#pragma once

#include <gtest/gtest.h>

#include "framework/core/analytics_service.h"
#include "framework/core/client.h"
#include "framework/core/mono_service.h"
#include "framework/core/timer_service.h"
#include "framework/logs/debugger.h"
#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"

namespace Foundation {

// Records the names and categories of reported events.
class AnalyticsRecorder final : public BaseService<>, public IAnalyticsService {
public:
    using IAnalyticsService::Emit;
    void Emit(const std::string& name, EventCategory category, AnalyticsFields) override {
        Emitted.push_back(name + " " + stage::EnumName(category));
    }
    std::vector<std::string> Emitted;
};

class ClientTest : public testing::Test {
protected:
    ClientTest() {
        Debugger::SetEnableLogs(true);
        _logListener = stage::OnLogLine().Subscribe([this](const stage::LogLine& line) {
            if (line.type != stage::LogType::Log) _errors.push_back(line.text);
        });
        Inject<IAnalyticsService>(std::make_shared<AnalyticsRecorder>());
        Inject<MonoService>(std::make_shared<MonoService>());
        Inject<ITimerService>(std::make_shared<TimerService>());
    }

    // Registers a service and starts it immediately. The client does this with services that other services need when
    // they start.
    template <class T, class S>
    std::shared_ptr<S> Inject(std::shared_ptr<S> service) {
        Services().template Inject<T>(service);
        Services().template AllowEarlyResolve<T>();
        service->Init(Services(), *_client.GetConfigResolver());
        return service;
    }

    ServiceResolver& Services() { return *_client.GetServiceResolver(); }
    void Step(double seconds = 1.0 / 60.0, int frames = 1) {
        for (int i = 0; i < frames; ++i) _loop.Step(seconds);
    }

    // Returns the errors, exceptions and warnings that were logged since the last call.
    std::vector<std::string> TakeErrors() { return std::exchange(_errors, {}); }

    stage::Stage _stage{{.drivenClocks = true}};
    stage::Loop& _loop = stage::Get<stage::Loop>();
    Client _client;
    std::vector<std::string> _errors;
    stage::Subscription _logListener;
};

}  // namespace Foundation
