// The loyalty programme: points for rounds and for money, and the tiers that they lead to.
//
//     LoyaltyTierOf(player).bonuses().vouchercentcap();
//     GainPointsForMoney(player, cents, *push.mutable_loyalty());
#pragma once

namespace pellavo {
class GameSummaryResponse;
class LoyaltyProgram_Tier;
}  // namespace pellavo

namespace practice {

class Player;

// The player's loyalty tier with its bonuses. It is the lowest one until the player's level opens the programme.
const pellavo::LoyaltyProgram_Tier& LoyaltyTierOf(Player& player);

struct StatusChange {
    int before = 0;
    int after = 0;
};
// Adds points, which count for more in higher tiers.
StatusChange GainPoints(Player& player, int points);
StatusChange GainPointsForMoney(Player& player, int cents);

// Adds points for money, and fills in `previousLsp` and `newLsp` of a message.
template <class TTold>
void GainPointsForMoney(Player& player, int cents, TTold& told) {
    const StatusChange change = GainPointsForMoney(player, cents);
    told.set_previouslsp(change.before);
    told.set_newlsp(change.after);
}

// Adds points for a round. Call this after GainXp, which may open the programme.
void GainPointsForRound(Player& player, pellavo::GameSummaryResponse& summary);

// Keeps the higher status when two accounts are merged.
void TakeOverStatus(Player& from, Player& to);

}  // namespace practice
