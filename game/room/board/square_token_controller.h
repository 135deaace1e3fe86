// Tokens of the room's minigame lie on squares. Daubed, they count for the round and fly off; those that come in pieces
// wait for each other first.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "game/room/board/token_pieces.h"
#include "game/room/effects/room_game_animation.h"
#include "game/round/card_data.h"

namespace Engine {

class SquareTokenController final : public RoomGameAnimationController {
public:
    SquareTokenController() { SetDefaultAssetName("TokenTakeAnim"); }

    // The bonus keeps it once it has come.
    void LoadPicture(const std::shared_ptr<SquareBonusData>& bonus) const;
    void DaubToken(SquareController& square);
    // Of a card that won.
    void Clear(int cardPosition) { Leave(_pieces.TakeAll(cardPosition)); }

private:
    void OnInitialize(ResultCallback operationComplete) override;
    std::string IdOf(const SquareBonusData& bonus) const;
    // With those of this round, the player has all that it takes.
    bool IsComplete() const;

    void Fly(const SquareController& square);
    // The pieces meet where the last one lies, and make one token.
    void Join(const std::vector<TokenPieces::Piece>& pieces, const TokenPieces::Piece& last);
    void Leave(const std::vector<TokenPieces::Piece>& pieces);

    TokenPieces _pieces;
    // A piece on its way to the others.
    std::shared_ptr<const stage::Template> _piece;
};

}  // namespace Engine
