// The hall's card: a stamp for every two dollars, and something for the tenth.
#pragma once

namespace pellavo {
class UserStateGetAfterResponse;
}

namespace practice {

class Player;

// He gets a new one when he comes in, if one is due.
void TellStampCard(Player& player, pellavo::UserStateGetAfterResponse& state);

}  // namespace practice
