// Cards with scattered groups of squares, such as dice. A daubed square shows an image of its group.
#pragma once

#include <map>
#include <optional>
#include <string>

#include "game/room/board/card_controller.h"
#include "game/round/patterns/random_pattern.h"

namespace Engine {

class CardRandomController : public CardController {
public:
    using CardController::Redraw;
    void Redraw() override;

protected:
    void OnViewLoaded() override;
    void AddBingoAlertOptionalControllers() override;
    void ShowDaubed(SquareController& square, bool moves) override;

    // Returns the piece that a position of the group shows from now on, or nullopt if it stays empty.
    virtual std::optional<int> DrawPiece(const RandomPatternGroup& group, const RandomPatternPosition& place);
    // The chosen pieces, by position. A piece is chosen when its position is daubed for the first time.
    const std::map<int, std::optional<int>>& Pieces() const { return _pieces; }
    int CountDaubed(const RandomPatternGroup& group) const;

private:
    RandomPattern::Groups _groups;
    std::map<int, std::optional<int>> _pieces;
};

// Cards with groups of squares. Until a group is complete, the daubed squares that count for it show different images.
// One image, the primer, is kept for the square that completes the group.
class CardSequenceRandomController final : public CardRandomController {
    std::optional<int> DrawPiece(const RandomPatternGroup& group, const RandomPatternPosition& place) override;

    std::map<std::string, int> _primerIndexesPerGroup;
};

}  // namespace Engine
