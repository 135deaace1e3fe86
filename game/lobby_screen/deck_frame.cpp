/*
 * Places the deck and its two arrows in the space that DeckMargins leaves free. Enabling, resizing
 * and changed margins all lead to Arrange, which gets a scale from FitInto and then positions
 * everything around the middle of that space.
 */
#include "game/lobby_screen/deck_frame.h"

#include "game/lobby_screen/postcard_navigation_widget_view.h"
#include "game/lobby_screen/postcard_transitions.h"
#include "game/lobby_screen/postcard_view.h"
#include "stage/core/stage.h"

namespace Engine {

STAGE_REGISTER(DeckFrame);

void DeckFrame::OnEnable() {
    _following = stage::Get<DeckMargins>().OnChanged.Subscribe([this] { Arrange(); });
    Arrange();
}

// Starts with the most neighbours and stops at the first number whose scale reaches 0.88. If none
// does, the result for 0 neighbours stands. Example: a 400 by 600 card, neighbours of 100, arrows
// of 80 and a room of 600 by 900 give 0.75 with two neighbours, then 1 with one, arrows below.
DeckFrame::Fit DeckFrame::FitInto(stage::Vector2 room) const {
    constexpr float SmallestWithNeighbours = 0.88f;
    Fit fit{};
    for (int neighbours = _mostNeighbours; neighbours >= 0; --neighbours) {
        const float width = _cardSize.x + 2 * _neighbourWidth * static_cast<float>(neighbours);
        const float beside = std::min((room.x - 2 * _arrowSize) / width, room.y / _cardSize.y);
        const float above = std::min(room.x / width, (room.y - _arrowSize) / _cardSize.y);
        // The minimum of 0.1 keeps the scale positive even if the margins take up the whole rect.
        fit = {neighbours, std::max({0.1f, beside, above}), above > beside};
        if (fit.Scale >= SmallestWithNeighbours) break;
    }
    return fit;
}

void DeckFrame::Arrange() {
    if (!GetRect() || !_deck || !_leftArrow || !_rightArrow || _cardSize.x <= 0 || _cardSize.y <= 0) return;
    const stage::Padding& taken = stage::Get<DeckMargins>().Taken();
    const Fit fit = FitInto(
        GetRect()->Size() - stage::Vector2{taken.Along(stage::Axis::Horizontal), taken.Along(stage::Axis::Vertical)});
    _deck->SetLocalScale({fit.Scale, fit.Scale, 1});
    if (_cards) _cards->SetNeighbours(fit.Neighbours);

    const stage::Vector2 middle{(taken.Left - taken.Right) / 2, (taken.Bottom - taken.Top) / 2};
    const stage::Vector2 deck =
        stage::Vector2{_cardSize.x + 2 * _neighbourWidth * static_cast<float>(fit.Neighbours), _cardSize.y} * fit.Scale;
    const stage::Vector2 arrow =
        fit.AreArrowsBelow ? stage::Vector2{_arrowSize, -deck.y / 2} : stage::Vector2{(deck.x + _arrowSize) / 2, 0};
    // Raised by half an arrow, so that the deck and the row of arrows are centred together.
    _deck->SetAnchoredPosition(middle + stage::Vector2{0, fit.AreArrowsBelow ? _arrowSize / 2 : 0});
    _leftArrow->SetAnchoredPosition(middle + stage::Vector2{-arrow.x, arrow.y});
    _rightArrow->SetAnchoredPosition(middle + arrow);
}

}  // namespace Engine
