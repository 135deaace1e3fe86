// Chain reactions on bingo cards: a covered square can set off bombs, sparks, and the popcorn pots around it.
#pragma once

#include <optional>

#include "practice/rooms/hand.h"

namespace pellavo {
class SharedBonus;
}

namespace practice {

// Covers a square for free, and sets off what is on it.
void CoverForFree(Hand& hand, int cardNumber, int square, pellavo::SharedBonus& bonus, Chance& chance);

// Everything that a daub of this square sets off. Nullopt if there is nothing, as for most squares.
std::optional<pellavo::SharedBonus> SetOff(Hand& hand, int cardNumber, int square, Chance& chance);

}  // namespace practice
