// The hall's card: a stamp for every two dollars, and something for the tenth.
#pragma once

namespace pellavo {
class UserStateGetAfterResponse;
}

namespace practice {

class Player;

// He gets a new one when he comes in, if one is due.
void TellStampCard(Player& player, pellavo::UserStateGetAfterResponse& state);
// One card with the stamps of both. What a full one is worth waits in its letter.
void TakeOverStamps(Player& from, Player& to);

}  // namespace practice
