// The memory game with pairs in drawers. At first, all drawers are open and show their images. Then they close and
// change places, and the player finds as many pairs as possible before time is up.
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <vector>

#include "framework/core/timer_service.h"
#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/minigames/minigame_item_type.h"

namespace Engine {

class MinigameMemoryCell;
class MinigameMemoryController;
class MinigameMemoryPopupView;

struct MemoryGame {
    std::shared_ptr<MinigameMemoryController> Minigame;
};

class MinigameMemoryPopupController final : public BasePopupController<MinigameMemoryPopupView, const MemoryGame> {
    void OnViewLoaded() override;
    void OnChildrenDisposed() override;

    void CloseDrawers();
    void ShuffleDrawers();
    void StartPlaying();
    void OnTick(double secondsLeft);
    void OnCellClicked(MinigameMemoryCell& cell);
    void OnPair(MinigameMemoryCell& first, MinigameMemoryCell& second);
    // Shows the pairs that are left, one after the other.
    void RevealNext();
    void After(float seconds, void (MinigameMemoryPopupController::*next)());
    void Close();

    // The drawers whose pair hasn't been found yet.
    std::vector<stage::Ref<MinigameMemoryCell>> _activeCells;
    // The drawer that the player has opened first, until they open a second one.
    stage::Ref<MinigameMemoryCell> _lastClickedCell;
    std::map<MinigameItemType, std::int64_t> _sums;
    TimerPtr _timer;
    std::size_t _revealed = 0;
    bool _startedFinish = false;
};

}  // namespace Engine
