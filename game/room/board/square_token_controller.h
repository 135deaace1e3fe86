// Tokens of the room's minigame lie on squares. Daubed, they count for the round and fly off; those that come in pieces
// wait for each other first.
#pragma once

#include <memory>

#include "framework/engine.h"
#include "framework/ui/controller.h"
#include "game/room/board/token_pieces.h"

namespace Engine {

class BonusDisappearController;
class SquareController;

class SquareTokenController final : public BaseController<> {
public:
    void DaubToken(SquareController& square);
    // Of a card that won.
    void Clear(int cardPosition) { _pieces.Clear(cardPosition); }

private:
    void OnInitialize(ResultCallback operationComplete) override;
    // With those of this round, the player has all that it takes.
    bool IsComplete() const;

    TokenPieces _pieces;
    std::shared_ptr<BonusDisappearController> _flight;
};

}  // namespace Engine
