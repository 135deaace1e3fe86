// A chain of daubed squares, side by side, from one edge of the card to the opposite one.
#pragma once

#include "game/round/card_data.h"
#include "game/round/patterns/pattern.h"

namespace Engine {

// The edge of the card that a path leads to.
enum class PathPatternDirection { Top, Bottom, Left, Right };
BOOST_DESCRIBE_ENUM(PathPatternDirection, Top, Bottom, Left, Right)

class PathPattern final : public BasePattern {
public:
    void CreateData(const BoardData&, const pellavo::GameContent&) override {}
    // Returns one path for each pair of start and target that are connected.
    PatternsGroupResult Check(const CardData& card) override;

    PathPatternDirection Direction() const { return _direction; }
    void InjectDirection(PathPatternDirection direction) { _direction = direction; }
    std::vector<GridCell> StartPositions(const CardData& card) const;
    std::vector<GridCell> TargetPositions(const CardData& card) const;

    // Returns the path in reverse, from the target to the first cell after the start. Returns nullopt if there is none.
    // The path doesn't use any of the cells in `reserved`.
    std::optional<std::vector<GridCell>> CheckPath(
        const CardData& card, GridCell start, GridCell target, const std::vector<GridCell>& reserved = {}) const;

private:
    PathPatternDirection _direction = PathPatternDirection::Top;
};

}  // namespace Engine
