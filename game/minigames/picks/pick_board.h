// A board of cells to pick from. The server has decided what each pick finds, whichever cell is pressed. After the last
// pick, the board shows what was in the other cells.
#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "framework/engine.h"
#include "game/minigames/item_views.h"
#include "stage/motion/routine.h"

namespace Engine {

struct MinigameStepData {
    // What the picks find, from the first pick to the last, and what is in the other cells.
    std::vector<MinigameItemData> Rolls, Reveals;
};

class MinigamePickerView final : public BaseEngineBehaviour {
public:
    // Raised for each item that a pick has found, even if it isn't a prize. After a jackpot, also raised for each prize
    // in the other cells.
    stage::Event<const MinigameItemData&> OnItemWon;
    // Raised after the last cell has opened and the player has had a moment to look at the board.
    stage::Event<> OnMinigameEnd;

    // Begins the game on this board. Call this only once.
    void StartGame(MinigameStepData step);

private:
    struct InternalEvents {
        stage::WiredEvent<> OnInit;
        // One of these is raised after the last pick, depending on why it was the last. It passes the seconds until
        // OnMinigameEnd, which is raised sooner if the server has sent too few items for the other cells.
        stage::WiredEvent<float> OnEndWithFail, OnEndWithJackpot, OnEndWithNoRolls, OnEndWithAllPicked;
        // Raised with a type of item, and how much of it the player has won on this board.
        stage::WiredEvent<MinigameItemData> OnItemSumChanged;
        // Raised with the number of picks that are left.
        stage::WiredEvent<std::int64_t> OnRollsChanged;
        STAGE_DESCRIBE(InternalEvents, (), OnInit, OnEndWithFail, OnEndWithJackpot, OnEndWithNoRolls,
            OnEndWithAllPicked, OnItemSumChanged, OnRollsChanged)
    };

    void OnCellViewClicked(MinigameItemCellView& cell);
    // Counts what a pick has found as soon as the player can see it.
    stage::Routine CountPick(MinigameItemData found, std::int64_t picksLeft);
    stage::Routine CompleteGame(MinigameItemType lastFind);
    void AddItem(const MinigameItemData& item);

    std::vector<stage::Ref<MinigameItemCellView>> _cells;
    // Seconds to wait after the last cell, and before each cell that wasn't picked.
    float _closePopupDelay = 2;
    float _jackpotEndDelayPerActiveCell = 0.1f, _failEndDelayPerActiveCell = 0.2f, _noRollsEndDelayPerActiveCell = 0.2f;
    InternalEvents _events;

    MinigameStepData _step;
    std::size_t _currentRoll = 0;
    // The cells that haven't been picked, in the board's order.
    std::vector<stage::Ref<MinigameItemCellView>> _activeCells;
    std::map<MinigameItemType, std::int64_t> _sums;
    stage::Subscriptions _clicks;

    STAGE_DESCRIBE(MinigamePickerView, (BaseEngineBehaviour), _cells, _closePopupDelay, _jackpotEndDelayPerActiveCell,
        _failEndDelayPerActiveCell, _noRollsEndDelayPerActiveCell, _events)
};

// Plays several boards, one after the other.
class MinigamePickerViewHub final : public BaseEngineBehaviour {
public:
    stage::Event<const MinigameItemData&> OnItemWon;
    stage::Event<> OnMinigameEnd;

    void StartGame(std::vector<MinigameStepData> steps);

private:
    struct InternalEvents {
        // Raised with the number of the board, from 0.
        stage::WiredEvent<std::int64_t> OnStep;
        stage::WiredEvent<MinigameItemData> OnItemSumChanged;
        STAGE_DESCRIBE(InternalEvents, (), OnStep, OnItemSumChanged)
    };

    void StartStep();

    std::vector<stage::Ref<MinigamePickerView>> _pickers;
    InternalEvents _events;

    std::vector<MinigameStepData> _steps;
    std::size_t _step = 0;
    std::map<MinigameItemType, std::int64_t> _sums;
    stage::Subscriptions _board;

    STAGE_DESCRIBE(MinigamePickerViewHub, (BaseEngineBehaviour), _pickers, _events)
};

}  // namespace Engine
