// Squares that the server has scattered over the card, in groups. Once enough squares of a group are daubed, the card
// wins or, with some groups, is disqualified.
#pragma once

#include <map>
#include <string>

#include "game/round/patterns/pattern.h"
#include "stage/core/ordered_map.h"

namespace Engine {

struct RandomPatternPosition {
    int Position = 0;
    // Whether the square only looks like part of the group, and doesn't count.
    bool Dummy = false;
};

struct RandomPatternGroup {
    std::string GroupId;
    int Priority = 0;
    int RequiredCount = 0;
    int DistributedCount = 0;
    // Limits how many of the group's daubed squares are marked on the card.
    int VisibleCount = 0;
    bool Disqualify = false;
    std::vector<RandomPatternPosition> Positions;
    // Daubed squares that count, in the order in which they were found.
    std::vector<int> PatternPosition;
    bool PatternAchieved = false;
};

class RandomPattern final : public BasePattern {
public:
    using Groups = stage::OrderedMap<std::string, RandomPatternGroup>;

    void CreateData(const BoardData& board, const pellavo::GameContent& content) override;
    PatternsGroupResult Check(const CardData& card) override;

    // The groups of each card, by card position.
    const std::map<int, Groups>& Cards() const { return _cards; }

private:
    std::map<int, Groups> _cards;
};

}  // namespace Engine
