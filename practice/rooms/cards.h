// Deals cards and balls, and decides whether a card has a bingo. The client has its own code for that, so each checks
// the other.
#pragma once

#include <random>
#include <set>
#include <vector>

#include "protocol/cmdDataPurchaseCards.pb.h"

namespace practice {

using Card = pellavo::PurchaseCardsResponse_Card;
using Chance = std::mt19937_64;

constexpr int NumbersInAColumn = 15;

// What happens to covered squares. In some rooms they disappear, and the rest of their column moves up or down.
enum class Gaps { Stay, CloseFromBelow, CloseFromAbove };

// Deals a card with five columns of five numbers and a free square in the centre, and the patterns that win in this
// room.
Card DealCard(int roomId, Chance& chance);
std::vector<int> DrawBalls(Chance& chance);

// Whether these numbers, together with the free squares, complete a pattern of the card.
bool HasBingo(const Card& card, const std::set<int>& numbers);

}  // namespace practice
