/*
 * Sorts the scattered targets of each card into groups, then finds on each check which groups have
 * enough daubed squares. CreateData has to run before Check, which looks the groups up by card
 * position. The squares counted so far stay in the group between checks, so they keep the order in
 * which they were found.
 */
#include "game/round/patterns/random_pattern.h"

#include "game/round/board_feature.h"
#include "game/round/patterns/catalogue_patterns.h"

namespace Engine {

void RandomPattern::CreateData(const BoardData& board, const pellavo::GameContent& content) {
    _cards.clear();
    for (const auto& [cardPosition, card] : board.Cards()) {
        Groups& groups = _cards[cardPosition];
        ForEachTarget(*card, content, [&](const auto& group, const PatternTarget& target, int position) {
            // The first target of a group on a card creates the group with its settings; later
            // targets just add their position.
            if (!groups.Contains(group.id()))
                groups.Add(group.id(), {.GroupId = group.id(),
                                           .Priority = group.priority(),
                                           .RequiredCount = group.requiredcount(),
                                           .DistributedCount = group.distributedcount(),
                                           .VisibleCount = group.visiblecount(),
                                           .Disqualify = group.disqualify()});
            groups[group.id()].Positions.push_back({position, target.dummy()});
        });
    }
}

PatternsGroupResult RandomPattern::Check(const CardData& card) {
    PatternsGroupResult result;
    const SquareSet daubed = card.DaubedSquares();
    for (auto& [id, group] : _cards[card.CardPosition]) {
        auto& counted = group.PatternPosition;
        // Remove positions that aren't daubed any more: a shuffle may have moved their squares away.
        std::erase_if(counted, [daubed](int position) { return !(daubed & SquareBit(position)); });
        for (const RandomPatternPosition& place : group.Positions)
            if (!place.Dummy && (daubed & SquareBit(place.Position)) &&
                std::find(counted.begin(), counted.end(), place.Position) == counted.end())
                counted.push_back(place.Position);
        // Worked out anew on each check, so it can become false again: with RequiredCount 3,
        // squares 4, 9 and 12 are enough, but once 9 is erased they aren't.
        group.PatternAchieved = static_cast<int>(counted.size()) >= group.RequiredCount;
        if (group.PatternAchieved)
            result.Add({.Positions = counted, .Disqualify = group.Disqualify, .Priority = group.Priority});
    }
    return result;
}

}  // namespace Engine
