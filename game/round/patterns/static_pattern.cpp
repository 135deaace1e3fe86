/*
 * Turns the patterns named by each card's dealt targets into lists of squares with matching bit
 * masks, and compares the masks with the daubed squares. CreateData fills the shapes by card
 * position, and Check and ClosestDaub read them. Check reports complete shapes, while ClosestDaub
 * looks for a square of the shape that misses the fewest.
 */
#include "game/round/patterns/static_pattern.h"

#include <algorithm>
#include <bit>
#include <limits>
#include <set>

#include "game/round/board_feature.h"
#include "game/round/patterns/catalogue_patterns.h"

namespace Engine {

void StaticPattern::CreateData(const BoardData& board, const pellavo::GameContent& content) {
    _shapes.clear();
    for (const auto& [cardPosition, card] : board.Cards()) {
        std::vector<Shape>& shapes = _shapes[cardPosition];
        std::set<std::string> known;
        for (const PatternTarget& target : card->Dealt().patterntargets()) {
            // Several targets may name the same pattern. One shape is enough, or Check would
            // report it more than once.
            if (!known.insert(target.pattern()).second) continue;
            const pellavo::Pattern* const pattern = FindPattern(content, target.pattern());
            if (!pattern) continue;
            // Cells count from 0: on a card with 5 columns and 5 rows, 24 passes and 25 doesn't.
            const auto isOnCard = [size = card->Columns * card->Rows](int cell) { return cell >= 0 && cell < size; };
            if (!std::ranges::all_of(pattern->data(), isOnCard)) {
                Debugger::LogError(
                    "[Feature][Bingo] A pattern was left out: it has squares beyond the edge of the card",
                    pattern->id());
                continue;
            }
            // Keep a pattern even if it has no squares: it counts as complete, so the card wins without any daub.
            Shape& shape = shapes.emplace_back();
            for (const int cell : pattern->data()) {
                shape.Positions.push_back(SquarePositionUtils::ConvertFromRowPos(*card, cell));
                shape.Squares |= SquareBit(shape.Positions.back());
            }
        }
    }
}

PatternsGroupResult StaticPattern::Check(const CardData& card) {
    PatternsGroupResult result;
    const SquareSet daubed = card.DaubedSquares();
    for (const Shape& shape : _shapes[card.CardPosition])
        if ((shape.Squares & ~daubed) == 0) result.Add({.Positions = shape.Positions});
    return result;
}

std::optional<BasePattern::Hint> StaticPattern::ClosestDaub(
    const BoardData& board, const std::function<bool(int)>& isOpen) const {
    std::optional<Hint> hint;
    int fewest = std::numeric_limits<int>::max();
    for (const auto& [cardPosition, card] : board.Cards()) {
        if (!isOpen(cardPosition)) continue;
        // An instant bingo square on an open card ends the search at once, whatever earlier cards
        // had to offer.
        for (const auto& [position, square] : card->ShuffledSquares())
            if (square->IsInstantBingo) return Hint{cardPosition, position};
        const auto shapes = _shapes.find(cardPosition);
        if (shapes == _shapes.end()) continue;
        const SquareSet daubed = card->DaubedSquares();
        for (const Shape& shape : shapes->second) {
            const int missing = std::popcount(shape.Squares & ~daubed);
            // A complete shape has no square left to suggest. On a tie, the shape found first
            // stays.
            if (missing == 0 || missing >= fewest) continue;
            fewest = missing;
            // The last undaubed square wins: for positions 1, 7 and 13 with 7 daubed, the hint
            // ends up at 13.
            for (const int position : shape.Positions)
                if (!(daubed & SquareBit(position))) hint = Hint{cardPosition, position};
        }
    }
    return hint;
}

}  // namespace Engine
