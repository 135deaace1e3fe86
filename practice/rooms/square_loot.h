// What features lay on the squares of cards, and what the covered ones bring when the round is summed up. Each has its
// own beside its handlers:
//
//     void DealFragments(Player&, const RoomRules&, Hand& hand, Chance& chance) {
//         for (PlayedCard& card : hand.cards)
//             if (const int square = card.PlainSquare(chance)) card.bonuses[square] = {"treasureIslandKeyFragments",
//             2};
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
    // The player's cards are told with all that it adds to their bonuses. Not called at the rehearsal.
    void (*Deal)(Player& player, const RoomRules& room, Hand& hand, Chance& chance) = nullptr;
    // Whatever becomes the player's belongs into `finalItems`, and is granted with them. `hand.Collected` counts.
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
