// The piggy bank, which saves credits while the player plays.
#pragma once

namespace pellavo {
class GameSummaryResponse;
}

namespace practice {

class Player;

// Adds credits to the piggy bank for these bingos, on top of what the player has won. Not called for rounds whose
// summary is sent to the player's inbox.
void FillPiggyBank(Player& player, int bingos, pellavo::GameSummaryResponse& summary);

}  // namespace practice
