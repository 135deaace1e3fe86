// What cards carry besides their numbers. Their owner gets it when the round is over, whether or not they have won.
#pragma once

#include <vector>

#include "practice/rooms/cards.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace practice {

class Player;

// As cards are dealt: a few bonuses on their squares; on the first card a collectible, from the tier that the player is
// at in the room's collection; and in some rounds a chest for whoever plays with four. Where the catalogue has bagfuls
// of the room's collectibles, the last card may carry one.
void AddLoot(Player& player, int roomId, std::vector<Card>& cards, Chance& chance);

struct Loot {
    pellavo::Items collectibles, chests;
    std::vector<pellavo::Items> bagfuls;
};
// What a round with these cards pays for them.
Loot LootOf(const std::vector<Card>& cards);

}  // namespace practice
