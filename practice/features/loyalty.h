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

// What his tier grants him. The lowest one, until his level opens the programme.
const pellavo::LoyaltyProgram_Tier& LoyaltyTierOf(Player& player);

struct StatusChange {
    int before = 0;
    int after = 0;
};
// More in higher tiers.
StatusChange GainPoints(Player& player, int points);
StatusChange GainPointsForMoney(Player& player, int cents);

// Fills `previousLsp` and `newLsp` of whatever message has them.
template <class TTold>
void GainPointsForMoney(Player& player, int cents, TTold& told) {
    const StatusChange change = GainPointsForMoney(player, cents);
    told.set_previouslsp(change.before);
    told.set_newlsp(change.after);
}

// After his experience, which may have opened the programme.
void GainPointsForRound(Player& player, pellavo::GameSummaryResponse& summary);

// The higher one counts.
void TakeOverStatus(Player& from, Player& to);

}  // namespace practice
