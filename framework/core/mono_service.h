// The game's regular updates, and events such as a pause. Services and screens subscribe to these events, not to the
// engine's loop.
#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "framework/core/base_service.h"
#include "stage/core/late_callback.h"

namespace Foundation {

class MonoConfig final : public BaseServiceConfig {
public:
    // The number of frames from one slow update to the next.
    int SlowUpdateRate = 10;
    STAGE_DESCRIBE(MonoConfig, (BaseServiceConfig), SlowUpdateRate)
};

class MonoService final : public BaseService<MonoConfig> {
public:
    // Raised fifty times in each second of game time, whatever the frame rate. Passes the length of the current frame
    // in seconds, not the fixed step of 0.02.
    stage::Event<double> OnFixedUpdate;
    // If several of these events are due in a frame, they are raised in this order. Each passes the seconds of game
    // time since it was last raised.
    stage::Event<double> OnUpdate;
    stage::Event<double> OnPerSecondUpdate;
    stage::Event<double> OnSlowUpdate;
    stage::Event<double> OnLateUpdate;

    stage::Event<bool> OnApplicationFocusEvent;
    stage::Event<bool> OnApplicationPauseEvent;
    stage::Event<> OnApplicationQuitEvent;

    // Calls back after this number of frames, during Update or LateUpdate. With 0, calls back in the current frame,
    // unless its Update or LateUpdate is already over.
    void WaitForUpdateFrames(int frames, stage::LateCallback<> callback);
    void WaitForLateUpdateFrames(int frames, stage::LateCallback<> callback);

private:
    struct WaitForFramesHandler {
        std::int64_t TriggerFrame;
        std::function<void()> Action;
    };
    using WaitList = std::vector<WaitForFramesHandler>;

    void Initialize() override;
    void OnDispose() override;
    void Update();
    void LateUpdate();
    void OnApplicationQuit();
    static void RunDue(WaitList& waiting);

    WaitList _waitForNextFrameUpdate;
    WaitList _waitForNextFrameLateUpdate;
    double _fixedUpdateTimeSum = 0;
    double _slowUpdateTimeSum = 0;
    int _slowUpdateFrameCount = 0;
    double _perSecondUpdateTimeSum = 0;
    bool _applicationQuitting = false;
};

}  // namespace Foundation
