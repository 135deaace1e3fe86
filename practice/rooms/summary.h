// What a round has brought somebody, as its summary tells him.
#pragma once

namespace pellavo {
class GameSummaryResponse;
}

namespace practice {

class Player;
struct Hand;
struct RoomRules;

// All of it stands in `finalItems`, once; nothing is granted yet.
void SumUp(Player& player, const RoomRules& rules, const Hand& hand, pellavo::GameSummaryResponse& answer);
// For whoever is not there: what he has learnt only stands in it.
void SumUpForLater(Player& player, const RoomRules& rules, const Hand& hand, pellavo::GameSummaryResponse& answer);

}  // namespace practice
