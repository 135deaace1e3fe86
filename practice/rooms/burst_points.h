// The Popcorn Palace: some numbers are wrapped in another one, and pots of corn fill with the daubs around them.
#pragma once

#include "practice/rooms/hand.h"

namespace pellavo {
class SharedBonus;
}

namespace practice {

constexpr int PopcornPalace = 15;

// Each in a number of the same column that is not on the card.
void WrapNumbers(Card& card, Chance& chance);
void PlacePots(Card& card, Chance& chance);

// As a card was dealt: they are empty, and the squares below some are covered.
void SetUpPots(PlayedCard& card);
// A daub fills those around it. One that is full covers some squares beside it, and its own when it doesn't come back.
void FillPots(PlayedCard& card, int cardNumber, int daubedSquare, pellavo::SharedBonus& confirmed);

}  // namespace practice
