// Minigames in which the player picks cells: on one board, on several, or after rolling dice for the number of picks.
// The server decides all results before the game begins.
#pragma once

#include <vector>

#include "game/minigames/base_minigame_controller.h"
#include "game/minigames/picks/pick_board.h"

namespace Engine {

class MinigamePickerController : public BaseMinigameController {
public:
    // What was won on the last board. After a jackpot, that includes all other cells.
    std::map<MinigameItemType, std::int64_t> GetCollectedItems() const override;

private:
    std::shared_ptr<PopupControllerBase> CreateGame(const Answer& answer) override;

    std::vector<MinigameStepData> _steps;
};

// A game with several boards. It reports no collected items, because it would know only those of the last board.
class MinigameTieredPickerController final : public MinigamePickerController {
public:
    std::map<MinigameItemType, std::int64_t> GetCollectedItems() const override { return {}; }
};

}  // namespace Engine
