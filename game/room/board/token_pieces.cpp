#include "game/room/board/token_pieces.h"

namespace Engine {

std::vector<TokenPieces::Piece> TokenPieces::TakeWhole(const Recipe& recipe) {
    std::vector<Piece> whole, left = _waiting;
    for (const auto& [tokenId, needed] : recipe) {
        int missing = needed;
        for (auto piece = left.begin(); piece != left.end() && missing > 0;) {
            if (piece->TokenId != tokenId) {
                ++piece;
                continue;
            }
            missing -= piece->Amount;
            whole.push_back(std::move(*piece));
            piece = left.erase(piece);
        }
        if (missing > 0) return {};
    }
    if (!whole.empty()) _waiting = std::move(left);
    return whole;
}

void TokenPieces::Clear(int cardPosition) {
    std::erase_if(_waiting, [cardPosition](const Piece& piece) { return piece.CardPosition == cardPosition; });
}

}  // namespace Engine
