/*
 * Scales the deck to fit its rectangle, and places the arrows where they leave the deck larger.
 */
#include "game/lobby/deck_frame.h"

namespace Engine {

STAGE_REGISTER(DeckFrame);

void DeckFrame::Arrange() {
    if (!GetRect() || !_deck || !_leftArrow || !_rightArrow || _deckSize.x <= 0 || _deckSize.y <= 0) return;
    const stage::Vector2 room = GetRect()->Size();
    const float beside = std::min((room.x - 2 * _arrowSize) / _deckSize.x, room.y / _deckSize.y);
    const float above = std::min(room.x / _deckSize.x, (room.y - _arrowSize) / _deckSize.y);
    // With arrows of 100, a deck of 400 by 300 in a room of 600 by 1000 fits at scale 1 between
    // the arrows but at 1.5 above them, so they go below. On a tie they stay at the sides.
    const bool areArrowsBelow = above > beside;
    // The minimum also covers a room too small for the arrows, where the computed scale is zero or
    // negative.
    const float scale = std::max(0.1f, areArrowsBelow ? above : beside);
    _deck->SetLocalScale({scale, scale, 1});

    const stage::Vector2 deck = _deckSize * scale;
    _deck->SetAnchoredPosition({0, areArrowsBelow ? _arrowSize / 2 : 0});
    const stage::Vector2 arrow =
        areArrowsBelow ? stage::Vector2{_arrowSize, -deck.y / 2} : stage::Vector2{(deck.x + _arrowSize) / 2, 0};
    _leftArrow->SetAnchoredPosition({-arrow.x, arrow.y});
    _rightArrow->SetAnchoredPosition(arrow);
}

}  // namespace Engine
