// What the player has won in a round, for its summary.
#pragma once

namespace pellavo {
class GameSummaryResponse;
}

namespace practice {

class Player;
struct Hand;
struct RoomRules;

// Fills in the summary. `finalItems` has everything that the player gets, and the caller has to grant it.
void SumUp(Player& player, const RoomRules& rules, const Hand& hand, pellavo::GameSummaryResponse& answer);
// Fills in the summary for a player who is away. They gain its XP when they open the letter with the summary.
void SumUpForLater(Player& player, const RoomRules& rules, const Hand& hand, pellavo::GameSummaryResponse& answer);

}  // namespace practice
