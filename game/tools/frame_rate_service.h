// How many frames a second the game draws at most, and a number over it that tells how many there are.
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
    // The counter's template, with a text in it.
    std::string Style = "tools/FPSCounter";
    STAGE_DESCRIBE(FrameRateServiceConfig, (BaseServiceConfig), TargetFrameRate, ShowFPSCounter, Style)
};

// Writes the number into the text below it, once a second.
class FpsCounterMonoScript : public BaseEngineBehaviour {
    void OnStart() override;

    stage::Subscription _seconds;
    STAGE_DESCRIBE(FpsCounterMonoScript, (BaseEngineBehaviour))
};
// For templates of one's own.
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
