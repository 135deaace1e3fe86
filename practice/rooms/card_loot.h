// What bingo cards carry besides their numbers. The player gets it after the round, even if the card hasn't won. But a
// bonus on a square counts only if the square was daubed, or covered for free.
#pragma once

#include <vector>

#include "practice/rooms/cards.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace practice {

class Player;

// Adds prizes to new cards: bonuses on some squares and, on the first card, a collectible of the tier that the player
// is completing. The last card sometimes has a bag of collectibles; on a single card, the bag replaces the collectible.
// Players with at least four cards sometimes get a chest.
void AddLoot(Player& player, int roomId, std::vector<Card>& cards, Chance& chance);

struct Loot {
    pellavo::Items collectibles, chests;
    std::vector<pellavo::Items> bagfuls;
};
// What the player gets for these cards after the round.
Loot LootOf(const std::vector<Card>& cards);

}  // namespace practice
