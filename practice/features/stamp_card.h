// The stamp card: a stamp for every two dollars, and a reward for the tenth.
#pragma once

namespace pellavo {
class UserStateGetAfterResponse;
}

namespace practice {

class Player;

// Tells the client about the player's stamp card. Begins a new card if one is due.
void DescribeStampCard(Player& player, pellavo::UserStateGetAfterResponse& state);

}  // namespace practice
