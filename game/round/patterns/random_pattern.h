// Squares that the server has scattered over the card, in groups. A group wins, or loses, once enough of it is daubed.
#pragma once

#include <map>
#include <string>

#include "game/round/patterns/pattern.h"
#include "stage/core/ordered_map.h"

namespace Engine {

struct RandomPatternPosition {
    int Position = 0;
    // Looks like one of the group, and never counts.
    bool Dummy = false;
};

struct RandomPatternGroup {
    std::string GroupId;
    int Priority = 0;
    int RequiredCount = 0;
    int DistributedCount = 0;
    // So many daubed squares are marked at most.
    int VisibleCount = 0;
    bool Disqualify = false;
    std::vector<RandomPatternPosition> Positions;
    // Those that count already, in the order in which they did first.
    std::vector<int> PatternPosition;
    bool PatternAchieved = false;
};

class RandomPattern final : public BasePattern {
public:
    using Groups = stage::OrderedMap<std::string, RandomPatternGroup>;

    void CreateData(const BoardData& board, const pellavo::GameContent& content) override;
    PatternsGroupResult Check(const CardData& card) override;

    // By card position.
    const std::map<int, Groups>& Cards() const { return _cards; }

private:
    std::map<int, Groups> _cards;
};

}  // namespace Engine
