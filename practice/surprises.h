// What players get besides their winnings: a happy hour from time to time, and a surprise after some rounds.
#pragma once

#include "protocol/sharedPackagesAndItems.pb.h"

namespace practice {

class Player;

// The boosters of the player's next happy hour. Empty if it isn't due, and for new players below level 10. The hour
// begins when the player is told of it, so that nobody returns from a round to find it half over.
pellavo::Items HappyHourFor(Player& player);

// The surprise after a round. Empty if there is none, or if the round has enough other news (`tellsEnough`). A mystery
// chest is due every five rounds. Players who are no longer new also get a booster, but only once: it doubles the
// reward for completing a set in this room.
pellavo::Items SurpriseAfterRound(Player& player, int roomId, bool tellsEnough);

}  // namespace practice
