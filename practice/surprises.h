// What players get besides what they have won: happy hours by the clock, and a surprise after some rounds.
#pragma once

#include "protocol/sharedPackagesAndItems.pb.h"

namespace practice {

class Player;

// The happy hour that runs now, once for each player. Nothing when he has been told of it.
pellavo::Items HappyHourFor(Player& player);

// After the second round in a room a double achievement for its collection, after every third a mystery chest.
pellavo::Items SurpriseAfterRound(Player& player, int roomId);

}  // namespace practice
