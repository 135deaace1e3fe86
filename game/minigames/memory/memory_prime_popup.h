// The memory game with one image to find at a time. First, all drawers are open for a moment. Then the player looks for
// the drawer with a certain image, and after that for the next image, until time is up or nothing is left to win.
#pragma once

#include <cstdint>
#include <map>
#include <memory>

#include "framework/core/timer_service.h"
#include "framework/engine.h"
#include "framework/ui/popups/popup_controller.h"
#include "game/minigames/memory/memory_pairs_popup.h"
#include "game/minigames/memory/skin_collection.h"

namespace Engine {

class MinigameMemoryPrimePopupView;

class MinigameMemoryPrimePopupController final
    : public BasePopupController<MinigameMemoryPrimePopupView, const MemoryGame> {
    using Next = void (MinigameMemoryPrimePopupController::*)();

    void OnViewLoaded() override;
    void OnChildrenDisposed() override;

    void ShowReady();
    void ShowAll();
    void OpenAll(bool areOpen);
    void HideAll();
    void ShowGo();
    void StartPlaying();

    void OnTick(double secondsLeft);
    void OnCellClicked(MinigameMemoryCell& cell);
    void OnHit(MinigameMemoryCell& cell);
    void AskForNext();
    void TryEndGame();
    void Close();

    void SetSkin(MinigameMemoryCell& cell, int skin);
    // Call `next` after this many seconds, unless the popup has closed. The second function waits longer if the player
    // opens the rules or loses the connection.
    TimerPtr After(float seconds, std::function<void()> next);
    void After(float seconds, Next next);

    SkinCollection _skins;
    int _prime = 0;
    int _openCells = 0;
    // The time of the last press that opened a drawer, in seconds.
    double _lastClick = 0;
    std::map<MinigameItemType, std::int64_t> _sums;
    int _found = 0, _lastSecond = 0;
    TimerPtr _timer;
    bool _isShowingAll = false, _isAsking = false, _isOver = false, _hasEnded = false;
};

}  // namespace Engine
