/*
 * Hands waiting pieces over to the caller, either as one complete set or by card. Pieces that are
 * handed over leave the shared list, and the others keep their order, oldest first.
 */
#include "game/room/board/token_pieces.h"

#include <algorithm>
#include <iterator>

namespace Engine {

std::vector<TokenPieces::Piece> TokenPieces::TakeWhole(const Recipe& recipe) {
    // The search works on a copy, so a kind that is still short leaves the waiting pieces
    // untouched.
    std::vector<Piece> whole, left = _waiting;
    for (const auto& [tokenId, needed] : recipe) {
        int missing = needed;
        for (auto piece = left.begin(); piece != left.end() && missing > 0;) {
            if (piece->TokenId != tokenId) {
                ++piece;
                continue;
            }
            // With 3 needed and two pieces of amount 2, both are taken.
            missing -= piece->Amount;
            whole.push_back(std::move(*piece));
            piece = left.erase(piece);
        }
        if (missing > 0) return {};
    }
    if (!whole.empty()) _waiting = std::move(left);
    return whole;
}

std::vector<TokenPieces::Piece> TokenPieces::TakeAll(int cardPosition) {
    // With position 0 the condition is false for each piece, so all are taken.
    const auto taken = std::stable_partition(_waiting.begin(), _waiting.end(),
        [cardPosition](const Piece& piece) { return cardPosition != 0 && piece.CardPosition != cardPosition; });
    std::vector<Piece> pieces(std::make_move_iterator(taken), std::make_move_iterator(_waiting.end()));
    _waiting.erase(taken, _waiting.end());
    return pieces;
}

}  // namespace Engine
