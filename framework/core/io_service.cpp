/*
 * Holds queued work and runs it from MonoService's OnUpdate, oldest first, at most one piece per
 * call.
 */
#include "framework/core/io_service.h"

#include "framework/core/mono_service.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"

namespace Foundation {

STAGE_REGISTER(IOServiceConfig);

void IOService::Initialize() {
    if (const auto mono = GetMonoService()) Keep(mono->OnUpdate.Subscribe([this](double) { Update(); }));
}

void IOService::Update() {
    const int interval = std::max(GetConfig().Interval, 1);
    if (_actionsQueue.empty() || stage::Get<stage::Clock>().FrameCount() % interval != 0) return;
    // Popped before it runs, so an action that throws isn't run again.
    const auto action = std::move(_actionsQueue.front());
    _actionsQueue.pop();
    action();
}

}  // namespace Foundation
