// Chests, by the ids that the catalogue gives them.
#pragma once

#include <string>

namespace pellavo {
class TimedClaim;
}

namespace practice {

class Player;

// The free one that comes now and then.
void TellFreeChest(Player& player, pellavo::TimedClaim& claim);

// How precious one is, from 0 for the plainest.
int RankOfChest(const std::string& chest);

}  // namespace practice
