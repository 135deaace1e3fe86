// What players get besides their winnings: a happy hour from time to time, and a surprise after some rounds.
#pragma once

#include "protocol/sharedPackagesAndItems.pb.h"

namespace practice {

class Player;

// The boosters of the player's next happy hour. Empty if it isn't due, and for new players below level 10. The hour
// begins when the player is told of it, so that nobody returns from a round to find it half over.
pellavo::Items HappyHourFor(Player& player);

// A mystery chest for every fifth round, and once, when the player is no longer new, a double achievement for the
// room's collection. If the round has enough news of its own (`tellsEnough`), the surprise waits for the next one.
pellavo::Items SurpriseAfterRound(Player& player, int roomId, bool tellsEnough);

}  // namespace practice
