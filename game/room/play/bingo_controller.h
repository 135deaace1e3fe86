// Handles claims: the player presses a card's bingo button, or the room claims for them, and the card shows the result.
#pragma once

#include <set>

#include "framework/engine.h"
#include "framework/ui/controller.h"

namespace Engine {

class BoardController;

class BingoController final : public BaseController<> {
public:
    // Call this after anything that may complete a pattern. It claims the bingo or, if the player has to do that,
    // alerts them.
    void CheckAutoBingo(int cardPosition, bool forcePlayBingoAlert);
    // Claims a bingo if this square wins immediately. Returns false for other squares.
    bool TryRequestInstantBingo(int cardPosition, int position);

private:
    void OnInitialize(ResultCallback operationComplete) override;

    void OnBingoButton(int cardPosition, bool cooldown);
    void OnBingoAchieved(int cardPosition, int rank);
    void OnBingoCheckFailed(int cardPosition);
    void OnBingoRequestFailed(int cardPosition);
    // Repeats failed claims that need no press of the bingo button: all claims in rooms that claim bingos for the
    // player, and elsewhere those for a square that wins immediately. Runs for each new ball.
    void ClaimAgain();

    // Calls `show` for the card, if there is one.
    template <class Show>
    void ShowOnCard(int cardPosition, Show show) const;
    // Returns false if there was nothing to claim.
    bool ClaimAndWait(int cardPosition);
    // If a daubed square of the card wins immediately, claims the bingo for it. Returns false if there is no such
    // square.
    bool ClaimStar(int cardPosition);
    // Blocks all input while a claim is waiting for its answer, and allows it again afterwards.
    void CoverScreen(bool covered);
    void CoolDown(int cardPosition);

    std::shared_ptr<BoardController> _board;
    bool _isCovered = false;
    std::set<int> _failedClaims;
};

}  // namespace Engine
