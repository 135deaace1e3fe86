// Looks up winning patterns in the catalogue. A bingo card has only their ids, in its pattern targets.
#pragma once

#include <string>

#include "content/gcMain.pb.h"
#include "framework/logs/debugger.h"
#include "game/round/card_data.h"
#include "protocol/cmdDataPurchaseCards.pb.h"

namespace Engine {

using PatternTarget = pellavo::PurchaseCardsResponse_Card_PatternTarget;

// FindPattern and FindGroup log an error and return null if the catalogue has no match.
inline const pellavo::Pattern* FindPattern(const pellavo::GameContent& content, const std::string& id) {
    for (const pellavo::Pattern& pattern : content.patterns())
        if (pattern.id() == id) return &pattern;
    Debugger::LogError("[Feature][Bingo] The catalogue has no such pattern", id);
    return nullptr;
}

inline const pellavo::Pattern_Group* FindGroup(const pellavo::GameContent& content, const PatternTarget& target) {
    const pellavo::Pattern* const pattern = FindPattern(content, target.pattern());
    if (!pattern) return nullptr;
    for (const auto& group : pattern->groups())
        if (group.id() == target.group()) return &group;
    Debugger::LogError("[Feature][Bingo] The pattern has no such group", target.pattern() + " " + target.group());
    return nullptr;
}

// Calls `take(group, target, position)` for each target on the card. Skips targets with an unknown pattern, and those
// beyond the edge of the card.
template <class Take>
void ForEachTarget(const CardData& card, const pellavo::GameContent& content, Take take) {
    for (const PatternTarget& target : card.Dealt().patterntargets()) {
        const pellavo::Pattern_Group* const group = FindGroup(content, target);
        if (group && card.HasCell(target.x(), target.y()))
            take(*group, target, SquarePositionUtils::ConvertFromGrid(card, target.x(), target.y()));
    }
}

}  // namespace Engine
