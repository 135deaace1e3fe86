// What goes off when a square is covered: bombs, sparks, and pots of corn around it.
#pragma once

#include <optional>

#include "practice/rooms/hand.h"

namespace pellavo {
class SharedBonus;
}

namespace practice {

// Covers this square for nothing. What lies there goes off.
void CoverForFree(Hand& hand, int cardNumber, int square, pellavo::SharedBonus& bonus, Chance& chance);

// All that a daub of this square sets off. Nothing for most.
std::optional<pellavo::SharedBonus> SetOff(Hand& hand, int cardNumber, int square, Chance& chance);

}  // namespace practice
