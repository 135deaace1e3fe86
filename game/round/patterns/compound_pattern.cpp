/*
 * Tracks which shapes on each card are complete and reports a win once every group has enough of
 * them. CreateData has to run first: it sorts the card's targets into groups and shapes in _cards,
 * which the other methods read. Check and CheckAllGroups write their findings into the same
 * objects that FindShape hands out.
 */
#include "game/round/patterns/compound_pattern.h"

#include "game/round/board_feature.h"
#include "game/round/patterns/catalogue_patterns.h"

namespace Engine {

namespace {

void CheckInstance(SquareSet daubed, CompoundPatternGroupInstance& instance) {
    // Check complete shapes again: a shuffle may have broken them up.
    instance.Achieved = std::all_of(instance.Positions.begin(), instance.Positions.end(),
        [&](int position) { return daubed & SquareBit(position); });
}

// Stops at the required count. If two of three shapes are required and the first two are complete,
// the third keeps its flag from an earlier check, and AchievedPositions leaves it out.
bool CheckGroup(SquareSet daubed, CompoundPatternGroup& group) {
    group.CurrentInstances = 0;
    group.AchievedPositions.clear();
    for (auto& [id, instance] : group.Instances) {
        CheckInstance(daubed, instance);
        if (!instance.Achieved) continue;
        ++group.CurrentInstances;
        group.AchievedPositions.insert(
            group.AchievedPositions.end(), instance.Positions.begin(), instance.Positions.end());
        if (group.Achieved()) return true;
    }
    return false;
}

}  // namespace

void CompoundPattern::CreateData(const BoardData& board, const pellavo::GameContent& content) {
    _cards.clear();
    for (const auto& [cardPosition, card] : board.Cards()) {
        Groups& groups = _cards[cardPosition];
        ForEachTarget(*card, content, [&](const auto& row, const PatternTarget& target, int position) {
            CompoundPatternGroup& group = groups[row.id()];
            group.GroupId = row.id();
            group.RequiredInstances = row.instancesrequired();
            // Targets with the same instance build up one shape: instance 1 at positions 3 and 4
            // and instance 2 at 9 give the shapes [3, 4] and [9].
            CompoundPatternGroupInstance& instance = group.Instances[target.instance()];
            instance.InstanceId = target.instance();
            instance.Positions.push_back(position);
        });
    }
}

// The pointers lead into _cards, so the next CreateData invalidates them.
CompoundPattern::Shape CompoundPattern::FindShape(int cardPosition, int position) const {
    if (const auto card = _cards.find(cardPosition); card != _cards.end())
        for (const auto& [groupId, group] : card->second)
            for (const auto& [instanceId, instance] : group.Instances)
                if (std::ranges::find(instance.Positions, position) != instance.Positions.end())
                    return {&group, &instance};
    return {};
}

PatternsGroupResult CompoundPattern::Check(const CardData& card) {
    const SquareSet daubed = card.DaubedSquares();
    // All groups together form a single result. A square shared by two counted shapes is listed
    // twice.
    PatternResult all;
    for (auto& [id, group] : _cards[card.CardPosition]) {
        if (!CheckGroup(daubed, group)) return {};
        all.Positions.insert(all.Positions.end(), group.AchievedPositions.begin(), group.AchievedPositions.end());
    }
    PatternsGroupResult result;
    result.Add(std::move(all));
    return result;
}

// Leaves CurrentInstances and AchievedPositions as the last Check set them.
void CompoundPattern::CheckAllGroups(const CardData& card) {
    const SquareSet daubed = card.DaubedSquares();
    for (auto& [id, group] : _cards[card.CardPosition])
        for (auto& [instanceId, instance] : group.Instances) CheckInstance(daubed, instance);
}

}  // namespace Engine
