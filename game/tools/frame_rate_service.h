// Limits the frame rate, and can show the current one on the screen.
#pragma once

#include <string>

#include "framework/core/base_engine_behaviour.h"
#include "framework/core/base_service.h"
#include "stage/screen/text.h"

namespace Engine {

class FrameRateServiceConfig final : public BaseServiceConfig {
public:
    int TargetFrameRate = 60;
    bool ShowFPSCounter = false;
    // The template of the counter. It must contain a text.
    std::string Style = "tools/FPSCounter";
    STAGE_DESCRIBE(FrameRateServiceConfig, (BaseServiceConfig), TargetFrameRate, ShowFPSCounter, Style)
};

// A script that writes the current frame rate into the first text in its object, once a second.
class FpsCounterMonoScript : public BaseEngineBehaviour {
    void OnStart() override;

    stage::Subscription _seconds;
    STAGE_DESCRIBE(FpsCounterMonoScript, (BaseEngineBehaviour))
};
// FpsCounterMonoScript under the name that templates use.
class FpsCounterMono final : public FpsCounterMonoScript {
    STAGE_DESCRIBE(FpsCounterMono, (FpsCounterMonoScript))
};

class FrameRateService final : public BaseService<FrameRateServiceConfig> {
    void Initialize() override;
    void OnDispose() override;
    void ShowCounter();

    stage::Ref<stage::Object> _fpsCounter;
};

}  // namespace Engine
