// What a feature puts on squares of bingo cards, and what covered squares pay when the round is summed up. Define a
// SquareLoot beside the feature's handlers:
//
//     void DealFragments(Player&, const RoomRules&, Hand& hand, Chance& chance) {
//         for (PlayedCard& card : hand.cards)
//             if (const int square = card.PlainSquare(chance))
//                 card.bonuses[square] = {"treasureIslandKeyFragments", 2};
//     }
//     const SquareLoot keys{.Deal = DealFragments, .Pay = PayFragments};
#pragma once

#include "practice/rooms/cards.h"

namespace pellavo {
class GameSummaryResponse;
}

namespace practice {

class Player;
struct Hand;
struct RoomRules;

struct SquareLoot {
    // Called when the player has bought cards, except in the tutorial. Add bonuses to the cards' `bonuses`: the client
    // is then told about them.
    void (*Deal)(Player& player, const RoomRules& room, Hand& hand, Chance& chance) = nullptr;
    // Called when the round is summed up. Add what the player gets to `finalItems`, which are granted afterwards.
    // `hand.Collected` counts the bonuses on covered squares.
    void (*Pay)(
        Player& player, const RoomRules& room, const Hand& hand, pellavo::GameSummaryResponse& summary) = nullptr;

    const bool isKnown = Enlist(*this);

private:
    static bool Enlist(const SquareLoot& loot);
};

void DealSquareLoot(
    Player& player, const RoomRules& room, Hand& hand, pellavo::PurchaseCardsResponse& answer, Chance& chance);
void PaySquareLoot(Player& player, const RoomRules& room, const Hand& hand, pellavo::GameSummaryResponse& summary);

}  // namespace practice
