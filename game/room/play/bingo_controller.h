// Claims: the player presses a card's bingo button, or the room claims by itself, and the card shows what came of it.
#pragma once

#include <set>

#include "framework/engine.h"
#include "framework/ui/controller.h"

namespace Engine {

class BoardController;

class BingoController final : public BaseController<> {
public:
    // After everything that may complete a pattern.
    void CheckAutoBingo(int cardPosition, bool forcePlayBingoAlert);
    // True for a square that wins at once.
    bool TryRequestInstantBingo(int cardPosition, int position);

private:
    void OnInitialize(ResultCallback operationComplete) override;

    void OnBingoButton(int cardPosition, bool cooldown);
    void OnBingoAchieved(int cardPosition, int rank);
    void OnBingoCheckFailed(int cardPosition);
    void OnBingoRequestFailed(int cardPosition);
    // With the next ball, where he has nothing to press.
    void ClaimAgain();

    // Runs for the card, if there is one.
    template <class Show>
    void ShowOnCard(int cardPosition, Show show) const;
    // False where nothing was complete.
    bool ClaimAndWait(int cardPosition);
    // One that is covered, and whose claim nobody has judged.
    bool ClaimStar(int cardPosition);
    // Nothing can be pressed until a claim is answered.
    void CoverScreen(bool covered);
    void CoolDown(int cardPosition);

    std::shared_ptr<BoardController> _board;
    bool _isCovered = false;
    std::set<int> _unjudged;
};

}  // namespace Engine
