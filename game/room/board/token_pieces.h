// Tokens that come in pieces: each waits on its square until those that belong together are there.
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
        // Where it waits.
        std::shared_ptr<SquareData> Square;
    };
    // How much of each piece makes a whole token.
    using Recipe = std::vector<std::pair<std::string, int>>;

    void Add(Piece piece) { _waiting.push_back(std::move(piece)); }
    // The oldest that make one; empty, and nothing is taken, while some are missing.
    std::vector<Piece> TakeWhole(const Recipe& recipe);
    // Those of one card, or all.
    std::vector<Piece> TakeAll(int cardPosition = 0);
    std::size_t Count() const { return _waiting.size(); }

private:
    std::vector<Piece> _waiting;
};

}  // namespace Engine
