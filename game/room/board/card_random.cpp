#include "game/room/board/card_random.h"

#include <algorithm>

#include "framework/core/utilities.h"
#include "game/room/play/bingo_alerts.h"
#include "game/round/bingo_feature.h"

namespace Engine {

namespace {

// One of the group's pieces, but none of those taken. When all of them are, any.
int DrawIndex(const RandomPatternGroup& group, const std::vector<int>& taken = {}) {
    std::vector<int> left;
    for (int index = 0; index < group.RequiredCount; ++index)
        if (std::ranges::find(taken, index) == taken.end()) left.push_back(index);
    return left.empty() ? stage::Get<stage::Random>().Range(0, std::max(1, group.RequiredCount)) : GetRandom(left);
}

}  // namespace

void CardRandomController::OnViewLoaded() {
    if (const auto pattern = GetFeature<BingoFeature>()->Pattern<RandomPattern>())
        if (const auto card = pattern->Cards().find(Data()->CardPosition); card != pattern->Cards().end())
            _groups = card->second;
    CardBaseController::OnViewLoaded();
}

void CardRandomController::AddBingoAlertOptionalControllers() { AddBingoAlert<BingoAlertRandomController>(); }

void CardRandomController::ShowCovered(SquareController& square, bool) {
    const int position = square.Position();
    for (const auto& [id, group] : _groups)
        for (const RandomPatternPosition& place : group.Positions) {
            if (place.Position != position) continue;
            if (!_pieces.contains(position)) _pieces[position] = DrawPiece(group, place);
            const auto piece = _pieces[position];
            return piece ? square.View()->SetRandomPattern(id, *piece) : square.View()->SetEmpty();
        }
    square.View()->SetEmpty();
}

std::optional<int> CardRandomController::DrawPiece(const RandomPatternGroup& group, const RandomPatternPosition&) {
    const int covered = CountVisible(group);
    return covered == 1 || covered <= group.VisibleCount ? std::optional(0) : std::nullopt;
}

std::optional<int> CardSequenceRandomController::DrawPiece(const RandomPatternGroup& group,
                                                           const RandomPatternPosition& place) {
    const auto primer = _primerIndexesPerGroup.try_emplace(group.GroupId, DrawIndex(group)).first->second;
    auto& shown = _daubedNoDummyIndexesPerGroup[group.GroupId];
    const int missing = group.RequiredCount - static_cast<int>(shown.size());
    int piece = primer;
    if (place.Dummy) piece = DrawIndex(group, {primer});
    else if (missing <= 0) {
        if (Visible(group) > group.VisibleCount) return {};
        piece = DrawIndex(group);
    } else {
        if (missing > 1) {
            std::vector<int> taken = shown;
            taken.push_back(primer);
            piece = DrawIndex(group, taken);
        }
        shown.push_back(piece);
    }
    CountVisible(group);
    return piece;
}

}  // namespace Engine
