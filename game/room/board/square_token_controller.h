// Tokens lie on squares. Daubed, they fly to the medal that counts them; those that come in pieces wait for each other
// first. What counts nowhere fades where it lies.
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

    // The bonus keeps it, and `onLoaded` hears of it unless it had come before.
    void LoadPicture(const std::shared_ptr<SquareBonusData>& bonus, std::function<void()> onLoaded = {}) const;
    void ShowFullPicture(const SquareBonusData& token, RoomEffectView& flying) const;
    void DaubToken(SquareController& square);
    // Of a card that won.
    void Clear(int cardPosition) { Leave(_pieces.TakeAll(cardPosition)); }

private:
    struct Tokens {
        std::string Id;
        int Amount;
    };

    void OnInitialize(ResultCallback operationComplete) override;
    // As the catalogue calls it. Of fragments there is one kind, called like their effect.
    std::string IdOf(const SquareBonusData& bonus) const;
    // As it flies.
    void LoadFullPicture(const std::string& tokenId, const ResultCallbackOf<stage::Sprite>& onLoaded) const;

    void AddPiece(SquareController& square, const std::string& tokenId);
    // It counts for the round, and the medal hears of it when it lands.
    void Collect(const SquareController& square, const std::string& tokenId, int amount);
    void Fade(const SquareController& square);
    // Where pieces meet, as the game wants it: halfway between those that are in sight, or in the middle of the board.
    stage::Ref<stage::RectTransform> MeetingPlace(const std::vector<TokenPieces::Piece>& pieces) const;
    // What they make flies on from there.
    void Join(const std::vector<TokenPieces::Piece>& pieces, const std::string& tokenId);
    void Leave(const std::vector<TokenPieces::Piece>& pieces);
    // From the square, or from where its pieces have met.
    void Fly(const Target& from, std::function<stage::Vector3()> place, const Tokens& tokens);

    TokenPieces _pieces;
    // Of a token that counts no more, and of pieces that meet.
    std::shared_ptr<const stage::Template> _fading, _joining;
};

}  // namespace Engine
