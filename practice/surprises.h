// What players get besides what they have won: a happy hour now and then, and a surprise after some rounds.
#pragma once

#include "protocol/sharedPackagesAndItems.pb.h"

namespace practice {

class Player;

// The player's next happy hour, when it is due; newcomers have none until level 10. It begins as he is told of it, so
// that nobody comes back from a round to the rest of one.
pellavo::Items HappyHourFor(Player& player);

// For every fifth round a mystery chest, and once, when he is no newcomer any more, a double achievement for the room's
// collection. A round that has enough to tell by itself leaves them to the next one.
pellavo::Items SurpriseAfterRound(Player& player, int roomId, bool tellsEnough);

}  // namespace practice
