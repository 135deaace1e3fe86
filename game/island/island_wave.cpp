/*
 * Runs the wave on three timers that start when its view has loaded or begins to close. Begin
 * stores the callback, Cover hands control to it once the screen is hidden, and the next change of
 * state makes RollBack uncover the screen and dispose of the controller. The timers use real time.
 */
#include "game/island/island_wave.h"

#include "framework/states/fsm.h"
#include "framework/ui/sound_service.h"
#include "stage/assets/wired_event.h"

namespace Engine {

class TreasureIslandTransitionAnimView final : public BaseView<> {
public:
    // Seconds until the wave covers the screen, seconds until it has rolled back, and the longest time that it may
    // stay.
    float _startTransitionDelay = 0.4f, _closeTransitionDelay = 0.4f, _autoDestroyTime = 20;
    stage::WiredEvent<> _onNewStateReady;

    STAGE_DESCRIBE(TreasureIslandTransitionAnimView, (BaseView<>), _startTransitionDelay, _closeTransitionDelay,
        _autoDestroyTime, _onNewStateReady)
};
REGISTER_SCREEN(TreasureIslandTransitionAnimView, TreasureIslandTransitionAnimController);

void TreasureIslandTransitionAnimController::Begin(const std::string& assetName, std::function<void()> onCovered) {
    _onCovered = std::move(onCovered);
    SetDefaultAssetName(assetName);
    Initialize(WhileAlive([this](const Result<>& loaded) {
        // Without a view there is no covering timer, so the journey continues from here.
        if (loaded.Failed()) Cover();
    }));
}

void TreasureIslandTransitionAnimController::OnViewLoaded() {
    Keep(GetService<ClientFSM>()->OnStateChange.Subscribe([this](const FSMState&) { RollBack(); }));
    const auto after = [this](float seconds, std::function<void()> action) {
        return GetTimerService()->StartTimer(seconds, WhileAlive(std::move(action)), TimeMode::RealTime);
    };
    // The last resort if no change of state arrives: the wave must not hide the screen forever.
    _autoDestroyTimer = after(View()->_autoDestroyTime, [this] { Dispose(); });
    _startTransitionDelayTimer = after(View()->_startTransitionDelay, [this] { Cover(); });
    GetSoundService()->LoadAndPlaySound("sfx_island_wave");
}

void TreasureIslandTransitionAnimController::Cover() {
    // The callback is taken out before it runs, so a second call of Cover does nothing.
    if (const auto onCovered = std::exchange(_onCovered, {})) onCovered();
}

void TreasureIslandTransitionAnimController::RollBack() {
    // An existing timer means that the wave is already rolling back. A second call, for example
    // from the state change after an explicit RollBack, must not raise the event again or start a
    // second timer.
    if (!View() || _closeTransitionDelayTimer) return;
    View()->_onNewStateReady.Raise();
    _closeTransitionDelayTimer = GetTimerService()->StartTimer(
        View()->_closeTransitionDelay, WhileAlive([this] { Dispose(); }), TimeMode::RealTime);
}

void TreasureIslandTransitionAnimController::OnChildrenDisposed() {
    // A timer is null if its phase was never reached.
    for (const TimerPtr& timer : {_startTransitionDelayTimer, _closeTransitionDelayTimer, _autoDestroyTimer})
        if (timer) timer->StopTimer();
}

}  // namespace Engine
