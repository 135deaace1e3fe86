// The piggy bank, which saves credits while one plays.
#pragma once

namespace pellavo {
class GameSummaryResponse;
}

namespace practice {

class Player;

// On top of what he has won. Only rounds whose end he has seen put something in.
void FillPiggyBank(Player& player, int bingos, pellavo::GameSummaryResponse& summary);

}  // namespace practice
