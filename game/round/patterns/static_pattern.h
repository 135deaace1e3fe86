// Fixed shapes, such as lines and corners. A card wins as soon as one of them is complete.
#pragma once

#include <map>

#include "game/round/card_data.h"
#include "game/round/patterns/pattern.h"

namespace Engine {

class StaticPattern final : public BasePattern {
public:
    void CreateData(const BoardData& board, const pellavo::GameContent& content) override;
    PatternsGroupResult Check(const CardData& card) override;
    std::optional<Hint> ClosestDaub(const BoardData& board, const std::function<bool(int)>& isOpen) const override;

private:
    struct Shape {
        std::vector<int> Positions;
        SquareSet Squares = 0;
    };
    std::map<int, std::vector<Shape>> _shapes;
};

}  // namespace Engine
