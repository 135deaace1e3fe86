// Daily rewards: coins at the box office, a spin of the wheel, and a day of the calendar. Also the golden wheel, whose
// spins cost tokens.
#include "practice/features/daily.h"

#include <algorithm>

#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/clock.h"
#include "practice/daily.pb.h"
#include "practice/daily_text.h"
#include "practice/deeds.h"
#include "practice/features/accounts.h"
#include "practice/features/loyalty.h"
#include "practice/features/seller.h"
#include "practice/former.h"
#include "practice/handlers.h"
#include "practice/json_table.h"
#include "practice/levels.h"
#include "practice/option.h"
#include "practice/player.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "protocol/cmdDataDailyClaimClaimDaily.pb.h"
#include "protocol/cmdDataDailyClaimClaimSpin.pb.h"
#include "protocol/cmdDataDailyClaimClaimVc.pb.h"
#include "protocol/cmdDataDailyClaimFetch.pb.h"
#include "protocol/cmdDataGoldenSpinClaim.pb.h"
#include "protocol/cmdDataGoldenSpinFetch.pb.h"
#include "stage/system/numbers.h"

namespace practice {

namespace {

using std::chrono::days;
using std::chrono::hours;
using std::chrono::milliseconds;

// The least that a player gets each day. DailyClaimConfig.json has the same values.
constexpr std::int64_t LeastCoins = 1000, LeastCredits = 3;
// Less than a day, so that players who come at the same time every evening are never too early.
constexpr std::int64_t BetweenCoins = milliseconds(hours{20}).count();
constexpr std::int64_t DayWaits = milliseconds(hours{48}).count();
constexpr const char* TurnPack = "golden_spin";

const Option givenDay{"--day N", "lets players open day N of the calendar; with 0, they have had today's rewards"};

struct Prize {
    std::string item;
    std::int64_t amount;
};

struct Plan {
    struct Day {
        std::string asset;
        std::vector<Prize> prizes;
    };
    std::vector<Prize> dailyWheel, goldenWheel;
    std::string board;
    std::vector<std::string> weeks;
    std::vector<Day> days;
};

template <class TTexts>
std::vector<Prize> ReadPrizes(const TTexts& texts) {
    std::vector<Prize> prizes;
    for (const std::string& text : texts) {
        const std::size_t space = text.find(' ');
        prizes.push_back({text.substr(0, space), stage::ReadNumber(text.substr(space + 1)).value()});
    }
    return prizes;
}

const Plan& TheDailyPlan() {
    static const Plan plan = [] {
        const auto read = ReadTable<DailyPlan>("daily.json", DailyText);
        Plan made{.dailyWheel = ReadPrizes(read.dailywheel()),
            .goldenWheel = ReadPrizes(read.goldenwheel()),
            .board = read.board(),
            .weeks = {read.weeks().begin(), read.weeks().end()}};
        for (const auto& day : read.days()) made.days.push_back({day.asset(), ReadPrizes(day.prizes())});
        return made;
    }();
    return plan;
}

// The amount of a prize, raised by `percent`. Coins are also multiplied by the player's level tier. Coins and credits
// are rounded up. Everything else is rounded down, so that one chest stays one chest.
std::int64_t AmountOf(Player& player, const Prize& prize, int percent = 0) {
    const std::int64_t amount = prize.amount * (prize.item == "coins" ? std::max(LevelTierOf(player), 1) : 1);
    const bool isRoundedUp = prize.item == "coins" || prize.item == "bingoCredits";
    return (amount * (100 + percent) + (isRoundedUp ? 99 : 0)) / 100;
}

pellavo::Items WrapPrize(Player& player, const Prize& prize, int percent = 0) {
    return MakeItems({{prize.item, AmountOf(player, prize, percent)}});
}

// The times of rewards

DailyRewards& RewardsOf(Player& player) {
    auto& rewards = player.Change<DailyRewards>();
    Server& server = player.GetServer();
    const auto day = stage::ReadNumber(givenDay.Of(server).value_or(""));
    // Apply --day only once for each start of the program, even if the server restarts itself in the meantime.
    if (const std::int64_t start = server.GetOptions().start.time_since_epoch().count();
        day && rewards.placedsince() != start) {
        rewards.set_placedsince(start);
        const bool isDue = *day > 0;
        rewards.set_days(isDue ? *day - 1 : 1);
        rewards.set_nextdayat(isDue ? Now(player) : NextMidnight(player));
        rewards.set_nextcoinsat(isDue ? 0 : Now(player) + BetweenCoins);
        rewards.set_nextspinat(rewards.nextcoinsat());
    }
    // Correct times that were set while the clock was ahead.
    rewards.set_nextcoinsat(std::min(rewards.nextcoinsat(), Now(player) + BetweenCoins));
    rewards.set_nextspinat(std::min(rewards.nextspinat(), Now(player) + BetweenCoins));
    const std::int64_t midnight = NextMidnight(player);
    // Whether the player can continue this run of days, because its next day hasn't expired. If the next day begins too
    // long after midnight, the clock was wrong when it was stored: don't use that run.
    const auto isInARow = [latest = midnight + DayWaits, now = Now(player)](const DailyRewards& run) {
        return run.nextdayat() <= latest && run.nextdayat() + DayWaits > now;
    };
    const bool goesOn = isInARow(rewards);
    if (goesOn && rewards.nextdayat() <= midnight) return rewards;
    const auto former = goesOn ? std::nullopt : RestoreFormer(rewards, isInARow);
    if (rewards.days() > 0) KeepFormer(rewards);
    if (former) {
        rewards.set_days(std::max(rewards.days(), former->days()));
        rewards.set_nextdayat(former->nextdayat());
    } else if (rewards.nextdayat() <= midnight) {
        // The player has stayed away for too long: the calendar starts again.
        rewards.set_days(0);
        rewards.set_nextdayat(0);
    }
    // Open the next day at midnight at the latest. The stored time is later if the player has travelled, or if the
    // clock has gone back. When the clock is right again, RestoreFormer restores the stored time.
    rewards.set_nextdayat(std::min(rewards.nextdayat(), midnight));
    return rewards;
}

void DescribeTimes(const DailyRewards& rewards, pellavo::SharedDailyClaim& told) {
    told.set_nextvcclaimat(rewards.nextcoinsat());
    told.set_nextspinat(rewards.nextspinat());
    told.set_nextdailyclaimat(rewards.nextdayat());
    told.set_nextdailyclaimday(rewards.days() % static_cast<int>(TheDailyPlan().days.size()) + 1);
    if (rewards.days() > 0) told.set_nextdailyretentionlossat(rewards.nextdayat() + DayWaits);
}

void RefuseBefore(Player& player, int level, std::int64_t time) {
    if (LevelOf(player) < level || Now(player) < time) throw Refusal{};
}

// Claiming rewards

template <class TSpins>
void ShowWheel(Player& player, const std::vector<Prize>& prizes, TSpins& spins) {
    if (LevelOf(player) < LevelForWheels) return;
    for (const Prize& prize : prizes) {
        auto& spin = *spins.Add();
        spin.set_slice(spins.size());
        *spin.mutable_package()->mutable_items() = WrapPrize(player, prize);
    }
}

template <class TAnswer>
void TurnDailyWheel(Player& player, const std::vector<Prize>& prizes, int percent, TAnswer& answer) {
    const auto slice = player.GetServer().Random() % prizes.size();
    answer.set_rolledindex(static_cast<int>(slice));
    answer.set_finalamount(static_cast<int>(AmountOf(player, prizes[slice], percent)));
    *answer.mutable_items() = Grant(player, WrapPrize(player, prizes[slice], percent));
    Count(player, "wheels");
}

void FetchCalendar(Player& player, const pellavo::DailyClaimFetchRequest&, pellavo::DailyClaimFetchResponse& answer) {
    if (LevelOf(player) < LevelForDailyCoins) return;
    DescribeTimes(RewardsOf(player), *answer.mutable_dailyclaim());
    answer.mutable_dailyspinrpg()->set_id("daily");
    ShowWheel(player, TheDailyPlan().dailyWheel, *answer.mutable_dailyspinrpg()->mutable_spins());
    const auto& bonuses = LevelBonuses(player);
    *answer.mutable_dailyvc()->mutable_leveltierpackage()->mutable_items() = MakeItems(
        {{"coins", bonuses.dailycoinsbonusamount()}, {"bingoCredits", bonuses.dailybingocreditsbonusamount()}});
    auto& calendar = *answer.mutable_dailycalendar();
    calendar.mutable_asset()->set_name(TheDailyPlan().board);
    for (const std::string& week : TheDailyPlan().weeks) calendar.add_weeks()->mutable_asset()->set_name(week);
    for (const auto& day : TheDailyPlan().days) calendar.add_days()->mutable_asset()->set_name(day.asset);
}

void ClaimCoins(Player& player, const pellavo::DailyClaimClaimVcRequest&, pellavo::DailyClaimClaimVcResponse& answer) {
    auto& rewards = RewardsOf(player);
    RefuseBefore(player, LevelForDailyCoins, rewards.nextcoinsat());
    rewards.set_nextcoinsat(Now(player) + BetweenCoins);
    DescribeTimes(rewards, *answer.mutable_dailyclaim());
    const auto& level = LevelBonuses(player);
    const auto& loyalty = LoyaltyTierOf(player).displaycontext();
    *answer.mutable_items() = Grant(player,
        {{"coins", std::max(Held(player, "dailyCoins"), LeastCoins) + level.dailycoinsbonusamount() +
                       loyalty.dailycoinsbonusamount()},
            {"bingoCredits", std::max(Held(player, "dailyBingoCredits"), LeastCredits) +
                                 level.dailybingocreditsbonusamount() + loyalty.dailybingocreditsbonusamount()}});
    Count(player, "daily_coins");
}

void ClaimSpin(
    Player& player, const pellavo::DailyClaimClaimSpinRequest&, pellavo::DailyClaimClaimSpinResponse& answer) {
    auto& rewards = RewardsOf(player);
    RefuseBefore(player, LevelForWheels, rewards.nextspinat());
    // Make the next spin due together with the next coins, unless those are due already.
    rewards.set_nextspinat(rewards.nextcoinsat() > Now(player) ? rewards.nextcoinsat() : Now(player) + BetweenCoins);
    DescribeTimes(rewards, *answer.mutable_dailyclaim());
    TurnDailyWheel(player, TheDailyPlan().dailyWheel,
        LevelBonuses(player).dailyspinbonusamountpct() + LoyaltyTierOf(player).bonuses().bonusdailyspinrewardspct(),
        answer);
}

void ClaimDay(
    Player& player, const pellavo::DailyClaimClaimDailyRequest&, pellavo::DailyClaimClaimDailyResponse& answer) {
    auto& rewards = RewardsOf(player);
    RefuseBefore(player, LevelForDailyCoins, rewards.nextdayat());
    const Plan::Day& day = TheDailyPlan().days[static_cast<std::size_t>(rewards.days()) % TheDailyPlan().days.size()];
    rewards.set_days(rewards.days() + 1);
    rewards.set_nextdayat(NextMidnight(player));
    DescribeTimes(rewards, *answer.mutable_dailyclaim());
    pellavo::Items won;
    for (const Prize& prize : day.prizes)
        won.MergeFrom(WrapPrize(player, prize, LoyaltyTierOf(player).bonuses().bonusdailyclaimrewardspct()));
    *answer.mutable_items() = Grant(player, won);
}

void FetchGolden(Player& player, const pellavo::GoldenSpinFetchRequest&, pellavo::GoldenSpinFetchResponse& answer) {
    answer.mutable_rpg()->set_id("golden");
    ShowWheel(player, TheDailyPlan().goldenWheel, *answer.mutable_rpg()->mutable_spins());
    answer.set_shoppack(TurnPack);
}

void ClaimGolden(Player& player, const pellavo::GoldenSpinClaimRequest&, pellavo::GoldenSpinClaimResponse& answer) {
    RefuseBefore(player, LevelForWheels, 0);
    Charge(player, {{"goldenSpinTokens", 1}});
    TurnDailyWheel(
        player, TheDailyPlan().goldenWheel, LoyaltyTierOf(player).bonuses().bonusgoldenspinrewardspct(), answer);
}

const Seller turns{
    .Sells = [](Player& player,
                 const std::string& pack) { return pack == TurnPack && LevelOf(player) >= LevelForWheels; },
};

const Handlers dailyHandlers{
    Command("DailyClaimFetch", FetchCalendar),
    Command("DailyClaimClaimVc", ClaimCoins),
    Command("DailyClaimClaimSpin", ClaimSpin),
    Command("DailyClaimClaimDaily", ClaimDay),
    Command("GoldenSpinFetch", FetchGolden),
    Command("GoldenSpinClaim", ClaimGolden),
};

// When two accounts are merged, keep the longer run of days. For each reward, keep the later time at which it is due,
// so that no reward can be claimed twice a day.
const Joining joinedDays([](Player& from, Player& to) {
    const DailyRewards had = RewardsOf(from);
    auto& rewards = RewardsOf(to);
    rewards.set_days(std::max(rewards.days(), had.days()));
    rewards.set_nextcoinsat(std::max(rewards.nextcoinsat(), had.nextcoinsat()));
    rewards.set_nextspinat(std::max(rewards.nextspinat(), had.nextspinat()));
    rewards.set_nextdayat(std::max(rewards.nextdayat(), had.nextdayat()));
});

}  // namespace

}  // namespace practice
