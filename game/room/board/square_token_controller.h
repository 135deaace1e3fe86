// Minigame tokens on squares. When the player daubs such a square, its token flies to the minigame's medal, a button
// that counts the tokens. Some tokens consist of pieces, which stay on their squares until all of them are daubed. A
// token fades away if no medal counts it.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "game/room/board/token_pieces.h"
#include "game/room/effects/room_game_animation.h"
#include "game/round/card_data.h"

namespace Engine {

class SquareTokenController final : public RoomGameAnimationController {
public:
    SquareTokenController() { SetDefaultAssetName("TokenFlight"); }

    // Loads the token's image, stores it in the bonus, and calls back. Does nothing if the bonus isn't a token, or
    // already has its image.
    void LoadPicture(const std::shared_ptr<SquareBonusData>& bonus, std::function<void()> onLoaded = {}) const;
    void ShowFullPicture(const SquareBonusData& token, RoomEffectView& flying) const;
    void DaubToken(SquareController& square);
    // Removes the waiting pieces of a card that has won.
    void Clear(int cardPosition) { RemoveFromSquares(_pieces.TakeAll(cardPosition)); }

private:
    struct Tokens {
        std::string Id;
        int Amount;
    };

    void OnInitialize(ResultCallback operationComplete) override;
    // Returns the token's id in the catalogue. Key fragments have no id: for them, returns the name of their effect.
    std::string IdOf(const SquareBonusData& bonus) const;
    // Loads the image of a flying token.
    void LoadFullPicture(const std::string& tokenId, const ResultCallbackOf<stage::Sprite>& onLoaded) const;

    void AddPiece(SquareController& square, const std::string& tokenId);
    // Adds the tokens to those won in this round, and lets them fly to their medal.
    void Collect(const SquareController& square, const std::string& tokenId, int amount);
    void Fade(const SquareController& square);
    // Returns the place where pieces meet. The minigame's settings decide whether it is halfway between their squares
    // or in the middle of the board.
    stage::Ref<stage::RectTransform> MeetingPlace(const std::vector<TokenPieces::Piece>& pieces) const;
    // Brings the pieces together. The whole token then flies to its medal.
    void Join(const std::vector<TokenPieces::Piece>& pieces, const std::string& tokenId);
    void RemoveFromSquares(const std::vector<TokenPieces::Piece>& pieces);
    // Lets tokens fly to their medal from `place`: their square, or the point where their pieces have met.
    void Fly(const Target& from, std::function<stage::Vector3()> place, const Tokens& tokens);

    TokenPieces _pieces;
    // The templates for a token that isn't counted any more, and for pieces that meet.
    std::shared_ptr<const stage::Template> _fading, _joining;
};

}  // namespace Engine
