/*
 * Implements the blocks that raise events after a delay, in a timed sequence or by platform. The
 * waiting is done by routines, whose handles are kept in the blocks so that StopDelay and Stop can
 * end them.
 */
#include "framework/ui/blocks/event_blocks.h"

#include "framework/core/scene_utils.h"
#include "framework/logs/debugger.h"
#include "framework/platform/device_service.h"

namespace Foundation {

STAGE_REGISTER(EventsHub);
STAGE_REGISTER(EventsMono);
STAGE_REGISTER(EventsWithDelay);
STAGE_REGISTER(SequenceDelay);
STAGE_REGISTER(PlatformEvents);

void EventsWithDelay::TriggerWithDelay(float delay) {
    if (!IsDestroyed()) _delay = stage::StartRoutine(*this, Wait(delay));
}

stage::Routine EventsWithDelay::Wait(float delay) {
    co_await stage::WaitForSeconds(delay);
    // Cleared before the event is raised: if a handler calls TriggerWithDelay again, its new
    // handle must not be erased afterwards.
    _delay = {};
    OnEvent.Raise();
}

void SequenceDelay::Run() {
    if (IsDestroyed()) return;
    if (_coroutine)
        Debugger::LogError("SequenceDelay calls run when previous routine is still running",
            "GO: " + BuildHierarchyName(GetObject(), " / "));
    _events.OnSequenceRun.Raise();
    _coroutine = stage::StartRoutine(*this, RunSteps());
}

stage::Routine SequenceDelay::RunSteps() {
    // The step is a reference into `_delays` that is used across the wait, so the list must not
    // change while the routine runs.
    for (const DelayData& step : _delays) {
        step.OnStart.Raise();
        co_await stage::WaitForSeconds(step.Delay);
        step.OnComplete.Raise();
    }
    _events.OnSequenceComplete.Raise();
    _coroutine = {};
}

void SequenceDelay::Stop() {
    if (!_coroutine) return;
    // The handle is already empty when OnSequenceStop is raised, so a handler can call Run without
    // the error about a running routine.
    std::exchange(_coroutine, {}).Stop();
    _events.OnSequenceStop.Raise();
}

void PlatformEvents::ActivateEvent() {
    switch (GetService<DeviceService>()->GetPlatformType()) {
        case PlatformAppType::Android: return _ifAndroid.Raise();
        case PlatformAppType::Amazon: return _ifAmazon.Raise();
        case PlatformAppType::iOS: return _ifIos.Raise();
        case PlatformAppType::Facebook: return _ifFacebook.Raise();
        case PlatformAppType::Webapp: return _ifWebApp.Raise();
        case PlatformAppType::Unknown: return;
    }
}

}  // namespace Foundation
