// Deals cards and balls, and judges who has a bingo. The client has rules of its own for that: the two check each
// other.
#pragma once

#include <random>
#include <set>
#include <vector>

#include "protocol/cmdDataPurchaseCards.pb.h"

namespace practice {

using Card = pellavo::PurchaseCardsResponse_Card;
using Chance = std::mt19937_64;

constexpr int NumbersInAColumn = 15;

// What covered squares leave behind. In some rooms they go, and the rest of their column moves up or down.
enum class Gaps { Stay, CloseFromBelow, CloseFromAbove };

// Five columns of five, with a free square in the middle, and what wins in this room.
Card DealCard(int roomId, Chance& chance);
std::vector<int> DrawBalls(Chance& chance);

// Whether these numbers, and the free squares, complete what the card needs.
bool HasBingo(const Card& card, const std::set<int>& numbers);

}  // namespace practice
