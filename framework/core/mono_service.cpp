/*
 * Turns the phases of the engine's loop into events for subscribers, and runs callbacks that wait
 * for a later frame. Update feeds one frame time to the fixed, normal, per-second and slow events,
 * with a running sum for all but the normal one. Each wait list goes through RunDue after its
 * phase's event, so what a subscriber queues with 0 frames still runs in that phase.
 */
#include "framework/core/mono_service.h"

#include "framework/logs/debugger.h"
#include "stage/core/clock.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"

namespace Foundation {

STAGE_REGISTER(MonoConfig);

namespace {

constexpr double FixedStep = 0.02;

}  // namespace

void MonoService::Initialize() {
    auto& loop = stage::Get<stage::Loop>();
    Keep(loop.At(stage::Phase::Update).Subscribe([this] { Update(); }));
    Keep(loop.At(stage::Phase::LateUpdate).Subscribe([this] { LateUpdate(); }));
    Keep(loop.OnFocus.Subscribe([this](bool hasFocus) { OnApplicationFocusEvent.Raise(hasFocus); }));
    Keep(loop.OnPause.Subscribe([this](bool isPaused) { OnApplicationPauseEvent.Raise(isPaused); }));
    Keep(loop.OnQuit.Subscribe([this] { OnApplicationQuit(); }));
}

void MonoService::Update() {
    const double deltaTime = stage::Get<stage::Clock>().DeltaTime();
    // The remainder is carried over: from a sum of 0, a frame of 0.05 seconds raises the event
    // twice and leaves about 0.01.
    for (_fixedUpdateTimeSum += deltaTime; _fixedUpdateTimeSum >= FixedStep; _fixedUpdateTimeSum -= FixedStep)
        OnFixedUpdate.Raise(deltaTime);
    OnUpdate.Raise(deltaTime);
    RunDue(_waitForNextFrameUpdate);

    _perSecondUpdateTimeSum += deltaTime;
    // The sum drops to 0, not by 1, so a frame of 2.5 seconds gives one call that passes the whole
    // sum.
    if (_perSecondUpdateTimeSum >= 1) OnPerSecondUpdate.Raise(std::exchange(_perSecondUpdateTimeSum, 0));

    _slowUpdateTimeSum += deltaTime;
    // Anything placed after this return runs only in frames with a slow update.
    if (++_slowUpdateFrameCount < GetConfig().SlowUpdateRate) return;
    _slowUpdateFrameCount = 0;
    OnSlowUpdate.Raise(std::exchange(_slowUpdateTimeSum, 0));
}

void MonoService::LateUpdate() {
    OnLateUpdate.Raise(stage::Get<stage::Clock>().DeltaTime());
    RunDue(_waitForNextFrameLateUpdate);
}

void MonoService::WaitForUpdateFrames(int frames, stage::LateCallback<> callback) {
    _waitForNextFrameUpdate.push_back({stage::Get<stage::Clock>().FrameCount() + frames, std::move(callback)});
}

void MonoService::WaitForLateUpdateFrames(int frames, stage::LateCallback<> callback) {
    _waitForNextFrameLateUpdate.push_back({stage::Get<stage::Clock>().FrameCount() + frames, std::move(callback)});
}

void MonoService::RunDue(WaitList& waiting) {
    if (waiting.empty()) return;
    const std::int64_t frame = stage::Get<stage::Clock>().FrameCount();
    // A callback may queue another one, which runs in this same pass if it is due.
    for (std::size_t i = 0; i < waiting.size();) {
        if (waiting[i].TriggerFrame > frame) {
            ++i;
            continue;
        }
        // Moved out and erased before the call, because a callback that queues another may
        // reallocate the vector. The index stays, as the next entry has moved into this place.
        const auto action = std::move(waiting[i].Action);
        waiting.erase(waiting.begin() + static_cast<std::ptrdiff_t>(i));
        try {
            if (action) action();
        } catch (...) {
            Debugger::LogException("[Service][Mono] callback of a later frame");
        }
    }
}

void MonoService::OnApplicationQuit() {
    // The flag stays set, so a repeated quit signal raises nothing.
    if (std::exchange(_applicationQuitting, true)) return;
    OnApplicationQuitEvent.Raise();
}

void MonoService::OnDispose() {
    OnFixedUpdate.Clear();
    OnUpdate.Clear();
    OnPerSecondUpdate.Clear();
    OnSlowUpdate.Clear();
    OnLateUpdate.Clear();
    OnApplicationFocusEvent.Clear();
    OnApplicationPauseEvent.Clear();
    OnApplicationQuitEvent.Clear();
}

}  // namespace Foundation
