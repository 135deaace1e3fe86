/*
 * Plays the game in two phases. First the server is told of the start, and a chain of steps from
 * ShowReady to StartPlaying shows the drawers and closes them again. Then AskForNext sets an
 * image, clicks open drawers, and a hit gives that drawer a new image before the next question.
 * _isAsking, _isOver and _openCells control this phase: a click counts only while a question is
 * open, and TryEndGame waits until the last opened drawer has closed.
 */
#include "game/minigames/memory/memory_prime_popup.h"

#include <cmath>

#include "framework/ui/sound_service.h"
#include "framework/ui/widgets/timer_text.h"
#include "game/minigames/memory/memory_cell.h"
#include "game/minigames/memory/memory_minigame.h"
#include "game/minigames/minigame_popup.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"

namespace Engine {

// Whether a drawer can be opened while another one hasn't closed yet.
enum class GameMode { AwaitPreviousShownCardToHide, ShowCardsWithNoRestrictions };
BOOST_DESCRIBE_ENUM(GameMode, AwaitPreviousShownCardToHide, ShowCardsWithNoRestrictions)

class MinigameMemoryPrimePopupView final : public BaseMinigamePopupView {
public:
    struct StartGameTimings {
        float ShowReadyDelay = 0.5f, ShowReadyTime = 1, ShowAllCardsTime = 2, ShowGoDelay = 1, StartPlayDelay = 1;
        STAGE_DESCRIBE(
            StartGameTimings, (), ShowReadyDelay, ShowReadyTime, ShowAllCardsTime, ShowGoDelay, StartPlayDelay)
    };
    struct PlayTimings {
        // How long a drawer takes to open, and how long it stays open after a right or a wrong choice.
        float ShowTime = 0.3f, AfterWonFreezeMatchedCardsTime = 1, LoseCardShowTime = 0.4f;
        // The first is the extra wait after a found drawer has closed, before it gets its new
        // image. The second is the least time between two clicks that open a drawer.
        float PrimeCardDelayToStayHiddenTime = 0.2f, AllowToClickNextCardDelay = 0.4f;
        STAGE_DESCRIBE(PlayTimings, (), ShowTime, AfterWonFreezeMatchedCardsTime, LoseCardShowTime,
            PrimeCardDelayToStayHiddenTime, AllowToClickNextCardDelay)
    };

    GameMode _gameMode = GameMode::ShowCardsWithNoRestrictions;
    std::vector<std::shared_ptr<const stage::Sprite>> _skins;
    std::vector<stage::Ref<MinigameMemoryCell>> _playCards;
    // What the player has to find.
    stage::Ref<stage::Image> _primeCard;
    stage::Ref<stage::Object> _ready, _go, _timeIsUp;
    stage::Ref<TimerText> _gameTimerText;
    stage::Ref<stage::Text> _prizeCounterText;
    stage::Ref<MemoryRoundReward> _roundReward;
    // Seconds.
    StartGameTimings _startGameTimings;
    PlayTimings _playTimings;
    float _closePopupDelay = 1;
    // The ticking sound at the end of the game, and how many seconds before the end it starts.
    std::string _tickSound = "sfx_Lobby_Continent_switch";
    int _tickSoundOffsetSeconds = 5;
    stage::WiredEvent<> _onPrimeShown, _onPrimeHidden, _onHit, _onMiss;
    stage::WiredEvent<MinigameItemData> _onItemSumChanged;

    STAGE_DESCRIBE(MinigameMemoryPrimePopupView, (BaseMinigamePopupView), _gameMode, _skins, _playCards, _primeCard,
        _ready, _go, _timeIsUp, _gameTimerText, _prizeCounterText, _roundReward, _startGameTimings, _playTimings,
        _closePopupDelay, _tickSound, _tickSoundOffsetSeconds, _onPrimeShown, _onPrimeHidden, _onHit, _onMiss,
        _onItemSumChanged)
};

REGISTER_SCREEN(MinigameMemoryPrimePopupView, MinigameMemoryPrimePopupController);

namespace {

std::shared_ptr<const stage::Sprite> PictureOf(const MinigameMemoryPrimePopupView& view, int skin) {
    // A negative number becomes huge in this cast, so it fails the check below and gives no
    // picture.
    const auto index = static_cast<std::size_t>(skin);
    return index < view._skins.size() ? view._skins[index] : nullptr;
}

}  // namespace

TimerPtr MinigameMemoryPrimePopupController::After(float seconds, std::function<void()> next) {
    return GetTimerService()->StartTimer(seconds, WhileAlive([this, next = std::move(next)] {
        if (View()) next();
    }));
}
void MinigameMemoryPrimePopupController::After(float seconds, Next next) {
    // Run watches one timer at a time, which fits steps that follow each other but not drawers
    // that open in parallel.
    Data()->Minigame->Run(After(seconds, [this, next] { (this->*next)(); }));
}

void MinigameMemoryPrimePopupController::SetSkin(MinigameMemoryCell& cell, int skin) {
    cell.SetSkin(skin, PictureOf(*View(), skin));
}

void MinigameMemoryPrimePopupController::OnViewLoaded() {
    // The data is empty in tests that only show this screen (see ScreenRegistry).
    if (!Data()->Minigame) return;
    const auto view = View();
    _skins = SkinCollection(static_cast<int>(view->_skins.size()));
    for (const auto& part : {view->_ready, view->_go, view->_timeIsUp}) part->Hide();
    view->_roundReward->GetObject().Hide();
    view->_prizeCounterText->SetText("0");
    for (const auto& cell : view->_playCards) {
        cell->Init();
        // With 20 images and 16 drawers, each drawer gets its own and 4 stay in reserve for OnHit.
        SetSkin(*cell, _skins.GetNewSkin());
        Keep(cell->OnClick.Subscribe([this](MinigameMemoryCell& clicked) { OnCellClicked(clicked); }));
    }
    // The rules can't be opened when the game is over.
    Keep(view->_infoButton->OnClick.Subscribe([this] {
        if (!_isOver) Data()->Minigame->TryOpenInfoPopup();
    }));
    // Before play begins, all drawers are open for a moment. Close them while the player reads the rules: their timer
    // is paused, so the player could otherwise study the open drawers for as long as they like.
    Keep(Data()->Minigame->OnInfoPopup.Subscribe([this] {
        if (_isShowingAll && View()) OpenAll(!Data()->Minigame->IsInfoPopupOpen());
    }));
    OnTick(Data()->Minigame->DurationSeconds());
    Data()->Minigame->RequestStartGameplay(WhileAlive([this] {
        if (View()) After(View()->_startGameTimings.ShowReadyDelay, &MinigameMemoryPrimePopupController::ShowReady);
    }));
}

void MinigameMemoryPrimePopupController::ShowReady() {
    View()->_ready->Show();
    After(View()->_startGameTimings.ShowReadyTime, &MinigameMemoryPrimePopupController::ShowAll);
}

void MinigameMemoryPrimePopupController::ShowAll() {
    View()->_ready->Hide();
    _isShowingAll = true;
    OpenAll(true);
    After(View()->_startGameTimings.ShowAllCardsTime, &MinigameMemoryPrimePopupController::HideAll);
}

void MinigameMemoryPrimePopupController::OpenAll(bool areOpen) {
    for (const auto& cell : View()->_playCards) areOpen ? cell->Select() : cell->Unselect();
}

void MinigameMemoryPrimePopupController::HideAll() {
    // Without this, the OnInfoPopup subscription would open the drawers again when the player
    // leaves the rules during play.
    _isShowingAll = false;
    OpenAll(false);
    After(View()->_startGameTimings.ShowGoDelay, &MinigameMemoryPrimePopupController::ShowGo);
}

void MinigameMemoryPrimePopupController::ShowGo() {
    View()->_go->Show();
    After(View()->_startGameTimings.StartPlayDelay, &MinigameMemoryPrimePopupController::StartPlaying);
}

void MinigameMemoryPrimePopupController::StartPlaying() {
    View()->_go->Hide();
    for (const auto& cell : View()->_playCards) cell->EnableClicks(true);
    // No image has the number -1, so none is avoided for the first question.
    _prime = _skins.GetAnyUsingSkin(-1);
    AskForNext();
    _timer = GetTimerService()->StartTimer(Data()->Minigame->DurationSeconds(), WhileAlive([this] {
        // If a drawer is still open, TryEndGame does nothing now and is called again when it has
        // closed.
        _isOver = true;
        TryEndGame();
    }),
        false, WhileAlive([this](double left) { OnTick(left); }));
    Data()->Minigame->Run(_timer);
}

void MinigameMemoryPrimePopupController::AskForNext() {
    View()->_primeCard->SetSprite(PictureOf(*View(), _prime));
    View()->_onPrimeShown.Raise();
    _isAsking = true;
}

void MinigameMemoryPrimePopupController::OnTick(double secondsLeft) {
    if (!View()) return;
    const double left = std::max(secondsLeft, 0.0);
    // The text rounds down but the sound counts rounded up: at 4.3 s left, the text gets 4 and the
    // sound's second is 5.
    View()->_gameTimerText->FormatTime(std::floor(left));
    const int second = static_cast<int>(std::ceil(left));
    // However often this is called, the sound plays at most once for each whole second.
    if (std::exchange(_lastSecond, second) == second) return;
    if (_timer && second > 0 && second <= View()->_tickSoundOffsetSeconds && !_hasEnded)
        GetSoundService()->LoadAndPlaySound(View()->_tickSound);
}

void MinigameMemoryPrimePopupController::OnCellClicked(MinigameMemoryCell& cell) {
    const auto& times = View()->_playTimings;
    const double now = stage::Get<stage::Clock>().Time();
    // With a delay of 0.4 s, a click 0.3 s after the last accepted one is ignored. It doesn't set
    // _lastClick either, so impatient clicks don't lengthen the wait.
    if (!_isAsking || _isOver || cell.IsOpen() || now - _lastClick < times.AllowToClickNextCardDelay) return;
    if (View()->_gameMode == GameMode::AwaitPreviousShownCardToHide && _openCells > 0) return;
    _lastClick = now;
    // Each opened drawer must lower this count again exactly once, after a miss here or at the end
    // of OnHit, or the game would never end.
    ++_openCells;
    cell.Select();
    // Judges the choice only when the drawer has opened. Waits in this part don't go through Run,
    // which must keep watching the game clock, so drawers go on closing while the rules are open.
    After(times.ShowTime, [this, shown = stage::Ref<MinigameMemoryCell>(&cell)] {
        // A drawer that was opened too late counts as a miss.
        if (_isAsking && !_isOver && shown->Skin() == _prime) return OnHit(*shown);
        View()->_onMiss.Raise();
        After(View()->_playTimings.LoseCardShowTime, [this, shown] {
            shown->Unselect();
            --_openCells;
            TryEndGame();
        });
    });
}

void MinigameMemoryPrimePopupController::OnHit(MinigameMemoryCell& cell) {
    const auto view = View();
    // Another drawer that is still opening can't hit the same image now, so one question gives one
    // reward.
    _isAsking = false;
    const MinigameItemData& reward = Data()->Minigame->MatchFound();
    cell.Match(reward);
    GetSoundService()->LoadAndPlaySound("sfx_minigame_found");
    view->_roundReward->Show(reward);
    view->_onItemSumChanged.Raise({reward.Type, _sums[reward.Type] += reward.Amount});
    view->_prizeCounterText->SetText(std::to_string(++_found));
    view->_onHit.Raise();
    // The found drawer still counts as open, so the game can't end before it has closed.
    if (Data()->Minigame->IsNoMoreRewards()) _isOver = true;
    // The order matters. Say the drawers hold 4, 7 and 2, the image to find is 7 and 9 is in
    // reserve: the next is 4 or 2, not 9, which no drawer shows yet, and the found drawer gets 9.
    // Returning 7 first would make GetNewSkin give it straight back.
    const int next = _skins.GetAnyUsingSkin(_prime), fresh = _skins.GetNewSkin();
    _skins.ReturnSkin(std::exchange(_prime, next));
    After(view->_playTimings.AfterWonFreezeMatchedCardsTime,
        [this, fresh, found = stage::Ref<MinigameMemoryCell>(&cell)] {
            found->Unselect();
            View()->_onPrimeHidden.Raise();
            // Waits until the drawer has closed, or the player would see the image change. With
            // the default times, the next question comes 1 + 0.3 + 0.2 = 1.5 s after the hit.
            After(View()->_playTimings.ShowTime + View()->_playTimings.PrimeCardDelayToStayHiddenTime,
                [this, fresh, found] {
                    SetSkin(*found, fresh);
                    --_openCells;
                    if (!_isOver) AskForNext();
                    TryEndGame();
                });
        });
}

// Ends the game if time is up or there is nothing left to win, but not before all drawers have closed.
void MinigameMemoryPrimePopupController::TryEndGame() {
    // The exchange comes last, so a call that is too early leaves _hasEnded false and a later one
    // can still end the game.
    if (!View() || !_isOver || _openCells > 0 || std::exchange(_hasEnded, true)) return;
    if (_timer) _timer->StopTimer();
    for (const auto& cell : View()->_playCards) cell->EnableClicks(false);
    // Also shown when the rewards have run out before the time.
    View()->_timeIsUp->Show();
    After(View()->_closePopupDelay, &MinigameMemoryPrimePopupController::Close);
}

void MinigameMemoryPrimePopupController::Close() {
    Data()->Minigame->OnMinigameEnd();
    View()->Close();
}

void MinigameMemoryPrimePopupController::OnChildrenDisposed() {
    if (_timer) _timer->StopTimer();
}

}  // namespace Engine
