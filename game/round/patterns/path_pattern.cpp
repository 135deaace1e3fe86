#include "game/round/patterns/path_pattern.h"

#include <algorithm>
#include <array>
#include <span>

namespace Engine {

namespace {

using enum PathPatternDirection;
using Cells = std::vector<GridCell>;

// The order in which the search tries the directions, for each edge of the card that a path can lead to.
constexpr std::array<std::array<PathPatternDirection, 4>, 4> FirstSteps{{
    {Top, Left, Right, Bottom},
    {Bottom, Left, Right, Top},
    {Left, Bottom, Top, Right},
    {Right, Bottom, Top, Left},
}};

constexpr PathPatternDirection Opposite(PathPatternDirection direction) {
    constexpr std::array opposites{Bottom, Top, Right, Left};
    return opposites[static_cast<std::size_t>(direction)];
}

Cells Edge(const CardData& card, PathPatternDirection edge) {
    Cells cells;
    const bool isRow = edge == Top || edge == Bottom;
    for (int i = 1; i <= (isRow ? card.Columns : card.Rows); ++i)
        cells.push_back(
            isRow ? GridCell{i, edge == Top ? 1 : card.Rows} : GridCell{edge == Left ? 1 : card.Columns, i});
    return cells;
}

// Knows which squares of a card are next to each other.
class Neighbours {
public:
    explicit Neighbours(const CardData& card) : _rows(card.Rows), _count(card.Rows * card.Columns) {
        for (int position = 1; position <= _count; ++position) {
            if (card.IsSquareUpBorder(position)) _top |= SquareBit(position);
            if (card.IsSquareDownBorder(position)) _bottom |= SquareBit(position);
        }
    }

    // Returns 0 at the edge of the card.
    int Next(int position, PathPatternDirection direction) const {
        switch (direction) {
            case Top: return _top & SquareBit(position) ? 0 : position - 1;
            case Bottom: return _bottom & SquareBit(position) ? 0 : position + 1;
            case Left: return std::max(0, position - _rows);
            case Right: return position + _rows > _count ? 0 : position + _rows;
        }
        return 0;
    }

    // Returns all squares that a path from `position` can reach. The path uses only squares in `free`.
    SquareSet Reach(int position, SquareSet free) const {
        SquareSet reached = SquareBit(position), before = 0;
        while (reached != before) {
            before = reached;
            reached |=
                ((reached & ~_top) >> 1 | (reached & ~_bottom) << 1 | reached >> _rows | reached << _rows) & free;
        }
        return reached;
    }

private:
    const int _rows, _count;
    SquareSet _top = 0, _bottom = 0;
};

// Returns the path in reverse, from the target to the first square after the start. Returns an empty path if there is
// none. The search enters a square only if the target can still be reached from there, so it never has to turn back.
std::vector<int> FindWay(
    const Neighbours& neighbours, SquareSet free, int start, int target, std::span<const PathPatternDirection> steps) {
    std::vector<int> way;
    free &= ~SquareBit(start);
    for (int position = start; position != target || way.empty();) {
        int next = 0;
        for (const PathPatternDirection step : steps) {
            const int candidate = neighbours.Next(position, step);
            if (!candidate || !(free & SquareBit(candidate))) continue;
            if (!(neighbours.Reach(candidate, free) & SquareBit(target))) continue;
            next = candidate;
            break;
        }
        if (!next) return {};
        free &= ~SquareBit(next);
        way.push_back(position = next);
    }
    std::reverse(way.begin(), way.end());
    return way;
}

}  // namespace

Cells PathPattern::StartPositions(const CardData& card) const { return Edge(card, Opposite(_direction)); }
Cells PathPattern::TargetPositions(const CardData& card) const { return Edge(card, _direction); }

std::optional<Cells> PathPattern::CheckPath(
    const CardData& card, GridCell start, GridCell target, const Cells& reserved) const {
    if (!card.IsSquareGridBorder(start) || !card.IsSquareGridBorder(target)) return std::nullopt;
    SquareSet free = card.DaubedSquares();
    for (const GridCell cell : reserved)
        if (card.IsSquareGridBorder(cell)) free &= ~SquareBit(SquarePositionUtils::ConvertFromGrid(card, cell));
    const auto way = FindWay(Neighbours(card), free, SquarePositionUtils::ConvertFromGrid(card, start),
        SquarePositionUtils::ConvertFromGrid(card, target), FirstSteps[static_cast<std::size_t>(_direction)]);
    if (way.empty()) return std::nullopt;
    Cells cells;
    for (const int position : way) cells.push_back(SquarePositionUtils::ConvertToGrid(card, position));
    return cells;
}

PatternsGroupResult PathPattern::Check(const CardData& card) {
    PatternsGroupResult result;
    const Neighbours neighbours(card);
    const SquareSet daubed = card.DaubedSquares();
    const Cells targets = TargetPositions(card);
    for (const GridCell start : StartPositions(card)) {
        const int from = SquarePositionUtils::ConvertFromGrid(card, start);
        if (!(daubed & SquareBit(from))) continue;
        const SquareSet reached = neighbours.Reach(from, daubed);
        for (const GridCell target : targets) {
            const int to = SquarePositionUtils::ConvertFromGrid(card, target);
            if (!(reached & SquareBit(to))) continue;
            if (auto way = FindWay(neighbours, daubed, from, to, FirstSteps[static_cast<std::size_t>(_direction)]);
                !way.empty())
                result.Add({.Positions = std::move(way)});
        }
    }
    return result;
}

}  // namespace Engine
