/*
 * Sets the target frame rate and, if the configuration asks for it, puts a frame counter on the
 * screen. The counter is a copy of a template, to which the service adds a script that refreshes
 * the text once per second. The service destroys the copy when it is disposed.
 */
#include "game/tools/frame_rate_service.h"

#include <cmath>

#include "framework/core/mono_service.h"
#include "stage/assets/assets.h"
#include "stage/assets/template.h"
#include "stage/core/clock.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"

namespace Engine {

STAGE_REGISTER(FrameRateServiceConfig);
STAGE_REGISTER(FpsCounterMonoScript);
STAGE_REGISTER(FpsCounterMono);

void FpsCounterMonoScript::OnStart() {
    const auto mono = GetService<MonoService>();
    const stage::Ref<stage::Text> number = GetObject().FindInChildren<stage::Text>();
    if (!mono || !number) return;
    _seconds = mono->OnPerSecondUpdate.Subscribe([number](double) {
        // Uses a single frame time, not an average over the second: 0.0167 s gives 59.9, shown as
        // 60.
        number->SetText(std::to_string(std::lrint(1 / stage::Get<stage::Clock>().UnscaledDeltaTime())));
    });
}

void FrameRateService::Initialize() {
    stage::Get<stage::Loop>().SetTargetFrameRate(GetConfig().TargetFrameRate);
    if (GetConfig().ShowFPSCounter) ShowCounter();
}

void FrameRateService::ShowCounter() {
    const auto style = stage::Get<stage::Assets>().Load<stage::Template>(GetConfig().Style);
    if (!style) return;
    _fpsCounter = &style->Instantiate();
    _fpsCounter->SetPersistent(true);
    _fpsCounter->Add<FpsCounterMonoScript>();
}

void FrameRateService::OnDispose() {
    if (_fpsCounter) _fpsCounter->Destroy();
}

}  // namespace Engine
