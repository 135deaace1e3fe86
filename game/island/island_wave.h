// A wave that rolls over the screen, in place of a loading screen, while the player goes to the island or leaves it.
#pragma once

#include <functional>
#include <string>

#include "framework/core/timer_service.h"
#include "framework/engine.h"
#include "framework/ui/view_controller.h"

namespace Engine {

class TreasureIslandTransitionAnimView;

// Shows the wave. This controller belongs to no application state, because the wave covers the change from one state to
// the next. It disposes of itself when the wave has rolled back.
class TreasureIslandTransitionAnimController final : public BaseViewController<TreasureIslandTransitionAnimView> {
public:
    // Calls back when the wave covers the screen, or immediately if it can't be loaded.
    void Begin(const std::string& assetName, std::function<void()> onCovered);
    // Lets the wave roll back, so that the screen is visible again. Called when the next state has begun, or if the
    // player can't leave the current one.
    void RollBack();

private:
    void OnViewLoaded() override;
    void OnChildrenDisposed() override;
    void Cover();

    std::function<void()> _onCovered;
    TimerPtr _startTransitionDelayTimer, _closeTransitionDelayTimer, _autoDestroyTimer;
};

}  // namespace Engine
