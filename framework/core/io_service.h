// Spreads work over several frames: at most one piece every few frames.
#pragma once

#include <functional>
#include <queue>

#include "framework/core/base_service.h"

namespace Foundation {

class IOServiceConfig final : public BaseCommonServiceConfig {
public:
    // The number of frames from one piece of work to the next. With 1 or less, one piece runs in every frame.
    int Interval = 3;
    STAGE_DESCRIBE(IOServiceConfig, (BaseCommonServiceConfig), Interval)
};

class IOService final : public BaseService<IOServiceConfig> {
public:
    void Enqueue(std::function<void()> action) { _actionsQueue.push(std::move(action)); }

private:
    void Initialize() override;
    void Update();

    std::queue<std::function<void()>> _actionsQueue;
};

}  // namespace Foundation
