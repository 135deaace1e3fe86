/*
 * Each daubed square gets an image piece through ShowDaubed, which finds the square's group, asks
 * the virtual DrawPiece once per position and keeps the answer in _pieces. DrawPiece looks at the
 * entries that are already there, so the order in which squares are daubed decides what they show.
 * Redraw empties _pieces, and the choice starts over.
 */
#include "game/room/board/card_random.h"

#include <algorithm>
#include <vector>

#include "framework/core/utilities.h"
#include "game/room/play/bingo_alerts.h"
#include "game/round/bingo_feature.h"

namespace Engine {

namespace {

// Picks one of the group's pieces that isn't taken, or any piece if all are.
int DrawIndex(const RandomPatternGroup& group, const std::vector<int>& taken = {}) {
    std::vector<int> left;
    for (int index = 0; index < group.RequiredCount; ++index)
        if (std::ranges::find(taken, index) == taken.end()) left.push_back(index);
    // The upper bound is at least 1, even for a group whose RequiredCount is 0.
    return left.empty() ? stage::Get<stage::Random>().Range(0, std::max(1, group.RequiredCount)) : GetRandom(left);
}

}  // namespace

void CardRandomController::OnViewLoaded() {
    // If the round has no such pattern, or the pattern has no entry for this card, _groups stays
    // empty and ShowDaubed leaves its squares empty.
    if (const auto pattern = GetFeature<BingoFeature>()->Pattern<RandomPattern>())
        if (const auto card = pattern->Cards().find(Data()->CardPosition); card != pattern->Cards().end())
            _groups = card->second;
    CardController::OnViewLoaded();
}

void CardRandomController::AddBingoAlertOptionalControllers() { AddBingoAlert<BingoAlertRandomController>(); }

void CardRandomController::ShowDaubed(SquareController& square, bool) {
    const int position = square.Position();
    for (const auto& [id, group] : _groups)
        for (const RandomPatternPosition& place : group.Positions) {
            if (place.Position != position) continue;
            // DrawPiece runs before the entry exists, so it doesn't count the square being drawn.
            // An empty result is stored too, and the square stays empty when it is drawn again.
            if (!_pieces.contains(position)) _pieces.emplace(position, DrawPiece(group, place));
            const auto piece = _pieces.at(position);
            return piece ? square.View()->SetRandomPattern(id, *piece) : square.View()->SetEmpty();
        }
    square.View()->SetEmpty();
}

// Chooses all pieces again, because a shuffle has moved the daubed squares to other positions.
void CardRandomController::Redraw() {
    _pieces.clear();
    CardController::Redraw();
}

int CardRandomController::CountDaubed(const RandomPatternGroup& group) const {
    return static_cast<int>(std::ranges::count_if(
        group.Positions, [this](const RandomPatternPosition& place) { return _pieces.contains(place.Position); }));
}

std::optional<int> CardRandomController::DrawPiece(const RandomPatternGroup& group, const RandomPatternPosition&) {
    const int daubed = CountDaubed(group);
    return daubed == 0 || daubed < group.VisibleCount ? std::optional(0) : std::nullopt;
}

std::optional<int> CardSequenceRandomController::DrawPiece(
    const RandomPatternGroup& group, const RandomPatternPosition& place) {
    // The primer outlives Redraw, which clears only the pieces.
    const auto primer = _primerIndexesPerGroup.try_emplace(group.GroupId, DrawIndex(group)).first->second;
    if (place.Dummy) return DrawIndex(group, {primer});
    std::vector<int> taken{primer};
    int missing = group.RequiredCount;
    for (const RandomPatternPosition& other : group.Positions) {
        const auto known = Pieces().find(other.Position);
        if (other.Dummy || known == Pieces().end()) continue;
        --missing;
        if (known->second) taken.push_back(*known->second);
    }
    // With RequiredCount 3 and primer 1, the first two squares get 0 and 2 in random order, and
    // the third gets 1.
    if (missing > 1) return DrawIndex(group, taken);
    if (missing == 1) return primer;
    return CountDaubed(group) > group.VisibleCount ? std::nullopt : std::optional(DrawIndex(group));
}

}  // namespace Engine
