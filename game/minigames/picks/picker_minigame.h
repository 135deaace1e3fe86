// Games in which the player picks cells: of one board, of one for which dice grant the picks, or of several boards.
// The server has decided everything when they begin.
#pragma once

#include <vector>

#include "game/minigames/base_minigame_controller.h"
#include "game/minigames/picks/pick_board.h"

namespace Engine {

class MinigamePickerController : public BaseMinigameController {
public:
    // Of the last board, with everything else on it after a jackpot.
    std::map<MinigameItemType, std::int64_t> GetCollectedItems() const override;

private:
    std::shared_ptr<PopupControllerBase> CreateGame(const Answer& answer) override;

    std::vector<MinigameStepData> _steps;
};

// Several boards, of which none counts for all.
class MinigameTieredPickerController final : public MinigamePickerController {
public:
    std::map<MinigameItemType, std::int64_t> GetCollectedItems() const override { return {}; }
};

}  // namespace Engine
