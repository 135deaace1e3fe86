// The Popcorn Palace. On its cards, some numbers are hidden under a layer with another number, and popcorn pots fill up
// when squares around them are daubed.
#pragma once

#include "practice/rooms/hand.h"

namespace pellavo {
class SharedBonus;
}

namespace practice {

constexpr int PopcornPalace = 15;

// Hides some numbers under layers. Each layer has a number from the same column that isn't on the card.
void WrapNumbers(Card& card, Chance& chance);
void PlacePots(Card& card, Chance& chance);

// Sets up the pots of a new card. They are empty, and the squares below some of them count as covered.
void SetUpPots(PlayedCard& card);
// Fills the pots around a daubed square. A full pot bursts, and some squares beside it then count as daubed. If the pot
// disappears, its own square counts as daubed, too.
void FillPots(PlayedCard& card, int cardNumber, int daubedSquare, pellavo::SharedBonus& confirmed);

}  // namespace practice
