// A wave that rolls over the screen, in place of a loading screen, while the player goes to the island or leaves it.
#pragma once

#include <functional>
#include <string>

#include "framework/core/timer_service.h"
#include "framework/engine.h"
#include "framework/ui/view_controller.h"

namespace Engine {

class TreasureIslandTransitionAnimView;

// Belongs to no state, and ends by itself once the next one has come.
class TreasureIslandTransitionAnimController final : public BaseViewController<TreasureIslandTransitionAnimView> {
public:
    // Calls back when it covers everything, or at once when nobody has drawn it.
    void Begin(const std::string& assetName, std::function<void()> onCovered);
    // The player stays where he is.
    void CallOff();

private:
    void OnViewLoaded() override;
    void OnChildrenDisposed() override;
    void Cover();

    std::function<void()> _onCovered;
    TimerPtr _startTransitionDelayTimer, _closeTransitionDelayTimer, _autoDestroyTimer;
};

}  // namespace Engine
