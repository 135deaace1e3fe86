/*
 * Plays the game as a chain of timed steps: OnViewLoaded shows the open drawers, then
 * CloseDrawers, ShuffleDrawers and StartPlaying follow through After. From then on, clicks and the
 * game clock drive it. It ends either in OnPair, when drawers or rewards run out, or in the
 * clock's callback, which hands over to RevealNext. _startedFinish lets only one of the two
 * endings happen, and both lead to Close.
 */
#include "game/minigames/memory/memory_pairs_popup.h"

#include <algorithm>
#include <cmath>

#include "framework/ui/sound_service.h"
#include "framework/ui/widgets/progress_view.h"
#include "framework/ui/widgets/timer_text.h"
#include "game/minigames/memory/memory_cell.h"
#include "game/minigames/memory/memory_minigame.h"
#include "game/minigames/minigame_popup.h"

namespace Engine {

class MinigameMemoryPopupView final : public BaseMinigamePopupView {
public:
    struct InternalEvents {
        stage::WiredEvent<> OnStart, OnWrong, OnAllCollected, OnComplete;
        // Raised with a type of item, and how much of it the player has won in this game.
        stage::WiredEvent<MinigameItemData> OnItemSumChanged;
        STAGE_DESCRIBE(InternalEvents, (), OnStart, OnWrong, OnAllCollected, OnComplete, OnItemSumChanged)
    };

    // One image for each pair.
    std::vector<std::shared_ptr<const stage::Sprite>> _skins;
    // Drawers next to each other in this list start as a pair, so their number must be even for
    // each to have a partner.
    std::vector<stage::Ref<MinigameMemoryCell>> _cells;
    stage::Ref<TimerText> _timer;
    stage::Ref<ImageProgressView> _timeBar;
    stage::Ref<MemoryRoundReward> _roundReward;
    // Seconds.
    float _showAllTime = 2.5f, _closeTime = 0.3f, _shuffleTime = 0.8f, _wrongTime = 0.5f;
    // The first is waited once for each pair that RevealNext shows: 3 pairs take 1.2 s.
    float _failEndDelayPerActiveCell = 0.4f, _closePopupDelay = 1;
    InternalEvents _events;

    STAGE_DESCRIBE(MinigameMemoryPopupView, (BaseMinigamePopupView), _skins, _cells, _timer, _timeBar, _roundReward,
        _showAllTime, _closeTime, _shuffleTime, _wrongTime, _failEndDelayPerActiveCell, _closePopupDelay, _events)
};

REGISTER_SCREEN(MinigameMemoryPopupView, MinigameMemoryPopupController);

// Hands each step's timer to Run, which watches one timer at a time, so a new step must start only
// after the previous timer has ended or stopped.
void MinigameMemoryPopupController::After(float seconds, void (MinigameMemoryPopupController::*next)()) {
    Data()->Minigame->Run(GetTimerService()->StartTimer(seconds, WhileAlive([this, next] {
        if (View()) (this->*next)();
    })));
}

void MinigameMemoryPopupController::OnViewLoaded() {
    // The data is empty in tests that only show this screen (see ScreenRegistry).
    if (!Data()->Minigame) return;
    const auto view = View();
    Keep(view->_infoButton->OnClick.Subscribe([this] { Data()->Minigame->TryOpenInfoPopup(); }));
    // A copy, because found pairs are erased from it while the view keeps its full list.
    _activeCells = view->_cells;
    Shuffle(view->_skins);
    for (std::size_t i = 0; i < _activeCells.size(); ++i) {
        const auto& cell = _activeCells[i];
        cell->Init();
        Keep(cell->OnClick.Subscribe([this](MinigameMemoryCell& clicked) { OnCellClicked(clicked); }));
        // Drawers 0 and 1 get image 0, drawers 2 and 3 image 1, and so on. With fewer images than
        // pairs, the last drawers get none here.
        if (i / 2 < view->_skins.size()) cell->SetSkin(static_cast<int>(i / 2), view->_skins[i / 2]);
        cell->Select();
    }
    view->_roundReward->GetObject().Hide();
    OnTick(Data()->Minigame->DurationSeconds());
    After(view->_showAllTime, &MinigameMemoryPopupController::CloseDrawers);
}

void MinigameMemoryPopupController::CloseDrawers() {
    for (const auto& cell : _activeCells) cell->Unselect();
    After(View()->_closeTime, &MinigameMemoryPopupController::ShuffleDrawers);
}

void MinigameMemoryPopupController::ShuffleDrawers() {
    // The drawers keep their order in _activeCells. Each takes the image of a random drawer and
    // moves in from that drawer's place, so it looks as if they had changed places.
    auto places = _activeCells;
    Shuffle(places);
    // Read all images before setting any: if two drawers swap, the second would otherwise read the
    // image just written to the first.
    std::vector<int> skins;
    for (const auto& cell : places) skins.push_back(cell->Skin());
    for (std::size_t i = 0; i < places.size(); ++i) {
        if (const auto skin = static_cast<std::size_t>(skins[i]); skin < View()->_skins.size())
            _activeCells[i]->SetSkin(skins[i], View()->_skins[skin]);
        _activeCells[i]->MoveFrom(*places[i], View()->_shuffleTime);
    }
    After(View()->_shuffleTime, &MinigameMemoryPopupController::StartPlaying);
}

void MinigameMemoryPopupController::StartPlaying() {
    Data()->Minigame->RequestStartGameplay(WhileAlive([this] {
        if (!View()) return;
        for (const auto& cell : _activeCells) cell->EnableClicks(true);
        View()->_events.OnStart.Raise();
        _timer = GetTimerService()->StartTimer(Data()->Minigame->DurationSeconds(), WhileAlive([this] {
            // Tests and sets the flag in one go, so time running out after the last pair changes
            // nothing.
            if (!View() || std::exchange(_startedFinish, true)) return;
            for (const auto& cell : _activeCells) cell->EnableClicks(false);
            Data()->Minigame->OnMinigameEnd();
            View()->_events.OnComplete.Raise();
            RevealNext();
        }),
            false, WhileAlive([this](double left) { OnTick(left); }));
        Data()->Minigame->Run(_timer);
    }));
}

void MinigameMemoryPopupController::OnTick(double secondsLeft) {
    if (!View()) return;
    const double left = std::max(secondsLeft, 0.0);
    // Rounds up, so 0.2 s left still shows as 1 and 0 appears only when time is up.
    View()->_timer->FormatTime(std::ceil(left));
    View()->_timeBar->SetProgress(static_cast<float>(left), static_cast<float>(Data()->Minigame->DurationSeconds()));
}

void MinigameMemoryPopupController::OnCellClicked(MinigameMemoryCell& cell) {
    if (cell.IsOpen() || _startedFinish) return;
    cell.Select();
    // Empties the field for either outcome, so the next click starts a new pair even while two
    // wrong drawers are still open.
    const auto first = std::exchange(_lastClickedCell, {});
    if (!first) {
        _lastClickedCell = &cell;
        return;
    }
    if (first->Skin() == cell.Skin()) return OnPair(*first, cell);
    View()->_events.OnWrong.Raise();
    // Not handed to Run, which has to keep watching the game clock.
    GetTimerService()->StartTimer(
        View()->_wrongTime, WhileAlive([this, first, second = stage::Ref<MinigameMemoryCell>(&cell)] {
            // Close the two drawers, unless the game has ended: open drawers stay open then.
            if (!View() || _startedFinish) return;
            first->Unselect();
            second->Unselect();
        }));
}

void MinigameMemoryPopupController::OnPair(MinigameMemoryCell& first, MinigameMemoryCell& second) {
    const MinigameItemData& reward = Data()->Minigame->MatchFound();
    for (MinigameMemoryCell* const cell : {&first, &second}) {
        cell->Match(reward);
        std::erase(_activeCells, stage::Ref<MinigameMemoryCell>(cell));
    }
    GetSoundService()->LoadAndPlaySound("sfx_minigame_found", RevealDelay);
    View()->_roundReward->Show(reward);
    View()->_events.OnItemSumChanged.Raise({reward.Type, _sums[reward.Type] += reward.Amount});
    // With 8 pairs but 5 rewards, the fifth pair ends the game.
    if (!_activeCells.empty() && !Data()->Minigame->IsNoMoreRewards()) return;
    _startedFinish = true;
    if (_timer) _timer->StopTimer();
    Data()->Minigame->OnMinigameEnd();
    View()->_events.OnAllCollected.Raise();
    After(View()->_closePopupDelay, &MinigameMemoryPopupController::Close);
}

void MinigameMemoryPopupController::RevealNext() {
    // _found no longer changes here, so the list stays the same from call to call and _revealed
    // can index it.
    const auto left = Data()->Minigame->RewardsLeft();
    if (_revealed == left.size() || _activeCells.empty())
        return After(View()->_closePopupDelay, &MinigameMemoryPopupController::Close);
    const MinigameItemData& reward = left[_revealed++];
    const int skin = _activeCells.front()->Skin();
    std::erase_if(_activeCells, [&](const auto& cell) {
        if (cell->Skin() != skin) return false;
        cell->TimeLeft(reward);
        return true;
    });
    After(View()->_failEndDelayPerActiveCell, &MinigameMemoryPopupController::RevealNext);
}

void MinigameMemoryPopupController::Close() { View()->Close(); }

void MinigameMemoryPopupController::OnChildrenDisposed() {
    if (_timer) _timer->StopTimer();
}

}  // namespace Engine
