// Tokens that consist of pieces: each piece stays on its square until the player has daubed all pieces of a token.
#pragma once

#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace Engine {

struct SquareData;

class TokenPieces {
public:
    struct Piece {
        std::string TokenId;
        int Amount = 1;
        int CardPosition = 0;
        // The square that holds the piece.
        std::shared_ptr<SquareData> Square;
    };
    // How many of each piece make a whole token.
    using Recipe = std::vector<std::pair<std::string, int>>;

    void Add(Piece piece) { _waiting.push_back(std::move(piece)); }
    // Takes the oldest pieces that make a whole token. While some are missing, takes nothing and returns an empty list.
    std::vector<Piece> TakeWhole(const Recipe& recipe);
    // Takes the pieces of one card. If `cardPosition` is 0, takes the pieces of all cards.
    std::vector<Piece> TakeAll(int cardPosition = 0);
    std::size_t Count() const { return _waiting.size(); }

private:
    std::vector<Piece> _waiting;
};

}  // namespace Engine
