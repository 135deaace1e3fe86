// The player takes the daily rewards, and sometimes restarts the game before the wheel has stopped.
#include "game/daily/daily_claim_feature.h"
#include "game/loyalty/loyalty_feature.h"
#include "practice/daily.pb.h"
#include "tests/game/evening.h"

namespace Engine {
namespace {

// Claims the daily reward, spins the daily and the golden wheel, and compares the times of the
// next claims and the status points with the server's. A restart may cut the visit short at
// several points, and the comparisons then show whether both sides still agree.
void ClaimDailyRewards(Evening& evening) {
    if (!evening.Press("DailyRewards")) return;
    evening.game.Pass(1);
    if (evening.game.Shows("ClaimDaily")) evening.Press("ClaimDaily");
    // The restart comes right after a successful spin. The function must return with it, because
    // the remaining presses belong to the screen that was left.
    if (evening.Press("SpinDaily") && evening.Sometimes(0.2)) return evening.StartAgain();
    // Usually wait until the prize has landed and the golden wheel has appeared.
    if (evening.Sometimes(0.7)) evening.game.Pass(10);
    for (int turns = evening.Between(0, 2); turns > 0; --turns) {
        // A turn is bought only if SpinGolden can't be pressed; a successful spin skips the rest
        // of the condition. The choice between Use and Pay comes up only if the voucher popup
        // appears after BuyTurn.
        if (!evening.Press("SpinGolden") && evening.Press("BuyTurn") && evening.game.Shows("VoucherPopup"))
            evening.Press(evening.Sometimes(0.5) ? "Use" : "Pay");
        // With two turns, the chance of a restart in this loop is 1 - 0.8 * 0.8 = 0.36.
        if (evening.Sometimes(0.2)) return evening.StartAgain();
        if (evening.Sometimes(0.5)) evening.game.Pass(8);
    }
    evening.Press("LeaveWheel");
}

const Activities activities{
    {"opens the calendar", 0.5, StateId::Lobby,
        [](Evening& evening) { evening.Press("OpenDay") && evening.Press("Tap"); }},
    {"takes the daily rewards", 1.5, StateId::Lobby, ClaimDailyRewards},
    {"looks at loyalty tiers", 0.1, StateId::Lobby,
        [](Evening& evening) { evening.Press("Loyalty") && evening.Press("Close"); }},
};

const Comparisons comparisons{
    {"daily rewards",
        []() -> Amounts {
            const DailyClaimData* const data = Game::GetFeature<DailyClaimFeature>()->Data();
            // There is no data to read yet, so nothing is reported instead of three zeros.
            if (!data) return {};
            return std::map<std::string, std::int64_t>{
                {"coins at", data->NextVcClaimAt}, {"spin at", data->NextSpinAt}, {"day at", data->NextDailyClaimAt}};
        },
        [](practice::Player& player) -> Amounts {
            const auto& rewards = player.Recall<practice::DailyRewards>();
            // The labels must be spelled as on the game's side, since they pair up the times.
            return std::map<std::string, std::int64_t>{{"coins at", rewards.nextcoinsat()},
                {"spin at", rewards.nextspinat()}, {"day at", rewards.nextdayat()}};
        }},
    {"status points",
        []() -> Amounts {
            const auto loyalty = Game::GetFeature<LoyaltyFeature>();
            return loyalty->IsOpen() ? Amounts(loyalty->StatusPoints) : Amounts();
        },
        [](practice::Player& player) { return Amounts(player.Recall<practice::StatusPoints>().points()); }},
};

}  // namespace
}  // namespace Engine
