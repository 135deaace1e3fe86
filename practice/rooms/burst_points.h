// The Popcorn Palace: some numbers are wrapped in another one, and pots of corn fill with the daubs around them.
#pragma once

#include "practice/rooms/cards.h"

namespace practice {

constexpr int PopcornPalace = 15;

// Each in a number of the same column that is not on the card.
void WrapNumbers(Card& card, Chance& chance);
void PlacePots(Card& card, Chance& chance);

}  // namespace practice
