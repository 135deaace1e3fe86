/*
 * Plays picking games on one board, and on several boards in a row. A click takes the next roll,
 * whichever cell was hit, and starts a routine that counts the find after the reveal delay. The
 * routine of the last pick goes on to open the other cells and raises OnMinigameEnd. The hub
 * answers that event by starting the next board, and keeps its own sums over all boards.
 */
#include "game/minigames/picks/pick_board.h"

#include "framework/logs/debugger.h"

namespace Engine {

STAGE_REGISTER(MinigamePickerView);
STAGE_REGISTER(MinigamePickerViewHub);

void MinigamePickerView::StartGame(MinigameStepData step) {
    _step = std::move(step);
    // If the server has sent more items than the board has cells, don't show the rest. The player still gets them with
    // the reward.
    _step.Rolls.resize(std::min(_step.Rolls.size(), _cells.size()));
    _activeCells = _cells;
    for (const auto& cell : _cells) {
        cell->Init();
        _clicks += cell->OnClick.Subscribe([this](MinigameItemCellView& clicked) { OnCellViewClicked(clicked); });
    }
    _events.OnRollsChanged.Raise(std::ssize(_step.Rolls));
    _events.OnInit.Raise();
}

void MinigamePickerView::OnCellViewClicked(MinigameItemCellView& cell) {
    // Nothing erased means that the cell was picked before.
    const bool isOpen = std::erase(_activeCells, stage::Ref<MinigameItemCellView>(&cell)) == 0;
    if (isOpen || _currentRoll == _step.Rolls.size()) return;
    const MinigameItemData& found = _step.Rolls[_currentRoll++];
    cell.EnableClicks(false);
    cell.Select(found);
    if (_currentRoll == _step.Rolls.size())
        for (const auto& other : _activeCells) other->EnableClicks(false);
    // The number left is fixed at the click, because more cells can be picked during the delay.
    // With 3 rolls, quick clicks pass 2, 1 and 0, so only the last routine completes the game.
    stage::StartRoutine(*this, CountPick(found, std::ssize(_step.Rolls) - static_cast<std::int64_t>(_currentRoll)));
}

// The find is taken by value, so the routine has its own copy when it resumes after the click
// handler has returned.
stage::Routine MinigamePickerView::CountPick(MinigameItemData found, std::int64_t picksLeft) {
    co_await stage::WaitForSeconds(RevealDelay);
    AddItem(found);
    _events.OnRollsChanged.Raise(picksLeft);
    if (picksLeft == 0) co_await CompleteGame(found.Type);
}

stage::Routine MinigamePickerView::CompleteGame(MinigameItemType lastFind) {
    const bool isJackpot = lastFind == MinigameItemType::Jackpot, isFail = lastFind == MinigameItemType::Fail;
    const RevealType reason = isJackpot ? RevealType::Jackpot : isFail ? RevealType::Fail : RevealType::NoRolls;
    const float delay = isJackpot ? _jackpotEndDelayPerActiveCell
                        : isFail  ? _failEndDelayPerActiveCell
                                  : _noRollsEndDelayPerActiveCell;
    // A board without unpicked cells takes precedence over a jackpot or a fail.
    const auto& end = _activeCells.empty() ? _events.OnEndWithAllPicked
                      : isJackpot          ? _events.OnEndWithJackpot
                      : isFail             ? _events.OnEndWithFail
                                           : _events.OnEndWithNoRolls;
    // With the default delays, a fail with 6 cells left gives 0.2 * 6 + 2 = 3.2 seconds.
    end.Raise(delay * static_cast<float>(_activeCells.size()) + _closePopupDelay);
    for (std::size_t i = 0; i < std::min(_activeCells.size(), _step.Reveals.size()); ++i) {
        co_await stage::WaitForSeconds(delay);
        const MinigameItemData& hidden = _step.Reveals[i];
        _activeCells[i]->EndGame(hidden, reason);
        // A jackpot also wins what the other cells hide, except fails. After any other ending they
        // are only shown.
        if (isJackpot && hidden.Type != MinigameItemType::Fail) AddItem(hidden);
    }
    co_await stage::WaitForSeconds(_closePopupDelay);
    OnMinigameEnd.Raise();
}

void MinigamePickerView::AddItem(const MinigameItemData& item) {
    // The event carries the running total and not the amount of this find: 5 coins and then 3
    // raise 5 and then 8.
    _events.OnItemSumChanged.Raise({item.Type, _sums[item.Type] += item.Amount});
    OnItemWon.Raise(item);
}

void MinigamePickerViewHub::StartGame(std::vector<MinigameStepData> steps) {
    _steps = std::move(steps);
    if (_steps.size() != _pickers.size()) Debugger::LogError("steps count must equal pickers count");
    StartStep();
}

void MinigamePickerViewHub::StartStep() {
    // Ends at the shorter of the two lists, so a mismatch never indexes past either. Without any
    // steps, the game ends at once.
    if (_step >= std::min(_steps.size(), _pickers.size())) return OnMinigameEnd.Raise();
    for (std::size_t i = 0; i < _pickers.size(); ++i) _pickers[i]->GetObject().SetActive(i == _step);
    MinigamePickerView& board = *_pickers[_step];
    _board += board.OnItemWon.Subscribe([this](const MinigameItemData& item) {
        _events.OnItemSumChanged.Raise({item.Type, _sums[item.Type] += item.Amount});
        OnItemWon.Raise(item);
    });
    _board += board.OnMinigameEnd.Subscribe([this] {
        ++_step;
        StartStep();
    });
    _events.OnStep.Raise(static_cast<std::int64_t>(_step));
    board.StartGame(_steps[_step]);
}

}  // namespace Engine
