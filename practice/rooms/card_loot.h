// What bingo cards carry besides their numbers. The player gets it after the round, even if the card hasn't won. Only
// bonuses on squares have to be covered.
#pragma once

#include <vector>

#include "practice/rooms/cards.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace practice {

class Player;

// Adds prizes to new cards: some bonuses on squares and, on the first card, a collectible. It is from the tier that the
// player is at in the collection of the room or its continent. Players with at least four cards sometimes get a chest.
// If the catalogue has bags of the room's collectibles, the last card may have one.
void AddLoot(Player& player, int roomId, std::vector<Card>& cards, Chance& chance);

struct Loot {
    pellavo::Items collectibles, chests;
    std::vector<pellavo::Items> bagfuls;
};
// What the player gets for these cards after the round.
Loot LootOf(const std::vector<Card>& cards);

}  // namespace practice
