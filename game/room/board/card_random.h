// Cards whose squares belong to scattered groups, such as dice: a covered square shows a piece of its group's picture.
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
    void ShowCovered(SquareController& square, bool moves) override;

    // What a place of the group shows from now on; nothing when it shall look empty.
    virtual std::optional<int> DrawPiece(const RandomPatternGroup& group, const RandomPatternPosition& place);
    // By position, from when it was covered first.
    const std::map<int, std::optional<int>>& Pieces() const { return _pieces; }
    int CountCovered(const RandomPatternGroup& group) const;

private:
    RandomPattern::Groups _groups;
    std::map<int, std::optional<int>> _pieces;
};

// The pieces are numbered. Each shows once, and the telling one, the primer, when the group is complete.
class CardSequenceRandomController final : public CardRandomController {
    std::optional<int> DrawPiece(const RandomPatternGroup& group, const RandomPatternPosition& place) override;

    std::map<std::string, int> _primerIndexesPerGroup;
};

}  // namespace Engine
