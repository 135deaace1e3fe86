// Chests, by the ids that the catalogue gives them.
#pragma once

#include <string>

namespace pellavo {
class Items;
class TimedClaim;
}  // namespace pellavo

namespace practice {

class Player;

// What he finds in his next one. It is his as soon as it is granted.
pellavo::Items OpenChest(Player& player, const std::string& chest);

// The free one that comes now and then.
void TellFreeChest(Player& player, pellavo::TimedClaim& claim);

// How precious one is, from 0 for the plainest.
int RankOfChest(const std::string& chest);

}  // namespace practice
