// What players get besides what they have won: a happy hour now and then, and a surprise after some rounds.
#pragma once

#include "protocol/sharedPackagesAndItems.pb.h"

namespace practice {

class Player;

// The player's next happy hour, when it is due. It begins as he is told of it, so that nobody comes back from a round
// to the rest of one.
pellavo::Items HappyHourFor(Player& player);

// After the second round in a room a double achievement for its collection, after every third a mystery chest.
pellavo::Items SurpriseAfterRound(Player& player, int roomId);

}  // namespace practice
