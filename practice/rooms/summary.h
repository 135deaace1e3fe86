// What the player has won in a round, for its summary.
#pragma once

namespace pellavo {
class GameSummaryResponse;
}

namespace practice {

class Player;
struct Hand;
struct RoomRules;

// Fills in the summary, and gives the player the XP. `finalItems` has all items that the player gets, and the caller
// has to grant them.
void SumUp(Player& player, const RoomRules& rules, const Hand& hand, pellavo::GameSummaryResponse& answer);
// Fills in the summary for a player who is away. They gain its XP when they open the letter with the summary.
void SumUpForLater(Player& player, const RoomRules& rules, const Hand& hand, pellavo::GameSummaryResponse& answer);

}  // namespace practice
