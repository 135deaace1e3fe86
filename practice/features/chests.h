// Chests. `chest` is an id from the catalogue.
#pragma once

#include <string>

namespace pellavo {
class Items;
class TimedClaim;
}  // namespace pellavo

namespace practice {

class Player;

// Draws what is in the player's next chest. The caller has to grant it.
pellavo::Items OpenChest(Player& player, const std::string& chest);

// Tells the client when the player can get the next free chest.
void DescribeFreeChest(Player& player, pellavo::TimedClaim& claim);

// The rank of a chest, from 0 for the cheapest.
int RankOfChest(const std::string& chest);

}  // namespace practice
