// Daily rewards and loyalty points.
#include <set>

#include <gtest/gtest.h>

#include "content/gcLoyaltyProgram.pb.h"
#include "practice/album.pb.h"
#include "practice/clock.h"
#include "practice/daily.pb.h"
#include "practice/deeds.h"
#include "practice/features/daily.h"
#include "practice/features/loyalty.h"
#include "practice/guests.pb.h"
#include "practice/handlers.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "practice/wallet.pb.h"
#include "protocol/cmdDataDailyClaimClaimDaily.pb.h"
#include "protocol/cmdDataDailyClaimClaimSpin.pb.h"
#include "protocol/cmdDataDailyClaimClaimVc.pb.h"
#include "protocol/cmdDataDailyClaimFetch.pb.h"
#include "protocol/cmdDataGlobalCollectionsFetch.pb.h"
#include "protocol/cmdDataGoldenSpinClaim.pb.h"
#include "protocol/cmdDataGoldenSpinFetch.pb.h"
#include "protocol/cmdDataInviterBoard.pb.h"
#include "protocol/cmdDataLoyaltyProgramFetch.pb.h"
#include "tests/practice/ask.h"

namespace practice {
namespace {

// In seconds, the unit that Pass and Poll take.
constexpr double Hour = 3600, Day = 24 * Hour;

class DailyTest : public testing::Test {
protected:
    // The options are passed to the server like command-line arguments, and the zone is the offset
    // from UTC. Derived fixtures use both to start in another state. The player is lifted in the
    // body, because _player exists only after the members are initialized.
    explicit DailyTest(std::vector<std::string> options = {}, std::chrono::minutes zone = {})
        : _server({.zone = zone, .seed = 1, .more = std::move(options)}) {
        LiftToLevel(_player, LevelForWheels);
    }

    // Asks as _player. It hides the free function of the same name, so requests for other players
    // must be written as practice::Ask.
    template <class TAnswer>
    TAnswer Ask(const std::string& command) {
        return practice::Ask<TAnswer>(_player, command);
    }
    // Returns 0 if the command succeeds. Exceptions other than Refusal pass through and fail the
    // test.
    int ErrorOf(const std::string& command) {
        try {
            practice::Ask(_player, command);
            return 0;
        } catch (const Refusal& refusal) {
            return refusal.errorCode;
        }
    }
    // Poll takes the total time since the start, not the step, so the steps are added up in _now.
    void Pass(double seconds) { _server.Poll(_now += seconds); }

    // Must outlast single calls of Pass: after Pass(20) and Pass(30), the server is polled with
    // 50.
    double _now = 0;
    Server _server;
    Player& _player = _server.SignIn("", 0);
};

TEST_F(DailyTest, RewardsNeedAMinimumLevel) {
    Player& newcomer = _server.SignIn("", 0);
    // An answer of zero bytes has no field set, so the newcomer is told of no reward at all.
    EXPECT_EQ(practice::Ask<pellavo::DailyClaimFetchResponse>(newcomer, "DailyClaimFetch").ByteSizeLong(), 0u);
    EXPECT_THROW(practice::Ask(newcomer, "DailyClaimClaimVc"), Refusal);
}

TEST_F(DailyTest, CoinsAndWheelAreAvailableDaily) {
    for (int evening = 0; evening < 3; ++evening) {
        const std::int64_t coins = Held(_player, "coins");
        Ask<pellavo::DailyClaimClaimVcResponse>("DailyClaimClaimVc");
        EXPECT_EQ(Held(_player, "coins"), coins + 1500);
        EXPECT_EQ(ErrorOf("DailyClaimClaimVc"), 1);
        Pass(20);
        Ask<pellavo::DailyClaimClaimSpinResponse>("DailyClaimClaimSpin");
        EXPECT_EQ(ErrorOf("DailyClaimClaimSpin"), 1);
        // With the 20 seconds above, a round of this loop lasts 40 seconds less than a day.
        // Players who come back slightly earlier than the evening before must still get both
        // rewards.
        Pass(Day - 60);
    }
    EXPECT_EQ(TimesDone(_player, "wheels"), 3);
}

TEST_F(DailyTest, CalendarRestartsAfterALongAbsence) {
    Pass(18 * Hour);
    const auto next = [&] { return Ask<pellavo::DailyClaimFetchResponse>("DailyClaimFetch").dailyclaim(); };
    EXPECT_EQ(next().nextdailyclaimday(), 1);
    Ask<pellavo::DailyClaimClaimDailyResponse>("DailyClaimClaimDaily");
    EXPECT_EQ(ErrorOf("DailyClaimClaimDaily"), 1);
    // Only 6 hours after the first claim the next day begins, because the calendar follows dates
    // and not a wait of 24 hours.
    Pass(6 * Hour);
    for (int day = 2; day <= 28; ++day) {
        ASSERT_EQ(next().nextdailyclaimday(), day);
        Ask<pellavo::DailyClaimClaimDailyResponse>("DailyClaimClaimDaily");
        Pass(Day);
    }
    // The calendar has 28 days and then begins again.
    EXPECT_EQ(next().nextdailyclaimday(), 1);
    Ask<pellavo::DailyClaimClaimDailyResponse>("DailyClaimClaimDaily");
    // The last claim was made at the start of a day. After 71 hours the calendar still continues
    // with day 2, but at 72 hours it falls back to day 1.
    Pass(Day + 47 * Hour);
    EXPECT_EQ(next().nextdailyclaimday(), 2);
    Pass(Hour);
    EXPECT_EQ(next().nextdailyclaimday(), 1);
}

TEST_F(DailyTest, WrongClockDoesntDelayRewards) {
    // Stands for times that were saved while the clock was wrong. They lie years ahead of the
    // server's time.
    const std::int64_t farAhead = std::chrono::milliseconds(std::chrono::years(60)).count();
    auto& rewards = _player.Change<DailyRewards>();
    rewards.set_nextcoinsat(farAhead);
    rewards.set_nextspinat(farAhead);
    rewards.set_nextdayat(farAhead);
    _player.Change<OpenedChests>().set_nextfreechestat(farAhead);
    (*_player.Change<AlbumProgress>().mutable_resting())["copper"] = farAhead;
    // The copper chest can be claimed at once, although its saved rest ends far in the future.
    EXPECT_TRUE(
        Ask<pellavo::GlobalCollectionsFetchResponse>("GlobalCollectionsFetch").tradeshop().chests(0).canclaim());
    _player.Change<Guests>().set_rowrestsuntil(farAhead);
    EXPECT_EQ(Ask<pellavo::InviterBoardResponse>("InviterBoard").cooldownexpiresat(), 0);
    // The first pass expects refusals and the second, a day later, success. So a time that lies
    // too far ahead turns into a wait of at most one day.
    for (const int error : {1, 0}) {
        for (const char* const command : {"DailyClaimClaimVc", "DailyClaimClaimSpin", "DailyClaimClaimDaily"})
            EXPECT_EQ(ErrorOf(command), error) << command;
        EXPECT_EQ(ErrorOf("TimedClaimClaim"), error ? 3 : 0);
        Pass(Day);
    }
}

TEST_F(DailyTest, GoldenWheelTakesATokenAndPaysItsSlice) {
    const auto wheel = Ask<pellavo::GoldenSpinFetchResponse>("GoldenSpinFetch").rpg();
    // Stops here if the number of slices is wrong, because the rolled index is used to look up a
    // slice below.
    ASSERT_EQ(wheel.spins_size(), 12);
    EXPECT_EQ(ErrorOf("GoldenSpinClaim"), 0) << "new players have one token";
    std::set<int> rolled;
    for (int turn = 0; turn < 100; ++turn) {
        // Takes whatever number of tokens is left, so that the next claim is refused for lack of
        // one.
        Charge(_player, {{"goldenSpinTokens", Held(_player, "goldenSpinTokens")}});
        EXPECT_EQ(ErrorOf("GoldenSpinClaim"), 3);
        Grant(_player, {{"goldenSpinTokens", 1}});
        const auto answer = Ask<pellavo::GoldenSpinClaimResponse>("GoldenSpinClaim");
        // Compares the serialized items, so the prize must match the announced slice in every kind
        // and amount.
        EXPECT_EQ(answer.items().SerializeAsString(),
            wheel.spins(answer.rolledindex()).package().items().SerializeAsString());
        rolled.insert(answer.rolledindex());
    }
    // In 100 turns, each of the 12 slices must come up at least once.
    EXPECT_EQ(rolled.size(), 12u);
}

class NewYorkTest : public DailyTest {
protected:
    NewYorkTest() : DailyTest({}, -std::chrono::hours(5)) {}
};
TEST_F(NewYorkTest, DayEndsAtLocalMidnight) {
    // It is 18:30 in this zone. The second attempt comes at 23:30, still on the same local day
    // although the date in UTC has changed, and the third at midnight.
    Pass(23.5 * Hour);
    EXPECT_EQ(ErrorOf("DailyClaimClaimDaily"), 0);
    Pass(5 * Hour);
    EXPECT_EQ(ErrorOf("DailyClaimClaimDaily"), 1);
    Pass(0.5 * Hour);
    EXPECT_EQ(ErrorOf("DailyClaimClaimDaily"), 0);
}

class DayOptionTest : public DailyTest {
protected:
    DayOptionTest() : DailyTest({"--day 7"}) {}
};
TEST_F(DayOptionTest, CalendarStartsAtTheGivenDay) {
    const auto told = Ask<pellavo::DailyClaimFetchResponse>("DailyClaimFetch").dailyclaim();
    EXPECT_EQ(told.nextdailyclaimday(), 7);
    // Zero means that the coins can be claimed now. The option moves only the calendar.
    EXPECT_EQ(told.nextvcclaimat(), 0);
    Ask<pellavo::DailyClaimClaimDailyResponse>("DailyClaimClaimDaily");
    EXPECT_EQ(Ask<pellavo::DailyClaimFetchResponse>("DailyClaimFetch").dailyclaim().nextdailyclaimday(), 8);
}

class BrocadeTest : public DailyTest {
protected:
    // Needs the higher level as well, because loyalty points don't count at the level that the
    // base fixture gives.
    BrocadeTest() : DailyTest({"--points 250000", "--day 2"}) { LiftToLevel(_player, 16); }
};
TEST_F(BrocadeTest, IncreasesPrizesByFortyPercent) {
    std::int64_t powerUps = 0;
    const auto day = Ask<pellavo::DailyClaimClaimDailyResponse>("DailyClaimClaimDaily").items();
    for (const auto& kind : day.container().artifacts().powerups().data()) powerUps += kind.amount();
    // The day's 5 power-ups become 5 * 1.4 = 7.
    EXPECT_EQ(powerUps, 7);
    std::set<std::int64_t> gems;
    for (int turn = 0; turn < 100; ++turn) {
        Grant(_player, {{"goldenSpinTokens", 1}});
        const auto answer = Ask<pellavo::GoldenSpinClaimResponse>("GoldenSpinClaim");
        for (const auto& won : answer.items().container().currencies().gems().data()) gems.insert(won.amount());
        // A single chest stays single, since 1.4 chests can't be given.
        for (const auto& chest : answer.items().container().artifacts().chests().data()) EXPECT_EQ(chest.amount(), 1);
    }
    // Prizes of 3, 5 and 10 gems become 4.2, 7 and 14, and the fraction is dropped.
    EXPECT_EQ(gems, (std::set<std::int64_t>{4, 7, 14}));
}

class StatusPointsTest : public DailyTest {
protected:
    StatusPointsTest() : DailyTest({"--points 1100"}) {}
    pellavo::LoyaltyProgramFetchResponse Status() {
        return Ask<pellavo::LoyaltyProgramFetchResponse>("LoyaltyProgramFetch");
    }
};
TEST_F(StatusPointsTest, FallBackToTheLastSafetyPoint) {
    // The points from the option are hidden until the player reaches the level for the loyalty
    // program.
    EXPECT_EQ(Status().lsp(), 0);
    EXPECT_EQ(LoyaltyTierOf(_player).displayname(), "Cotton");
    LiftToLevel(_player, 16);
    EXPECT_EQ(Status().lsp(), 1100);
    EXPECT_EQ(LoyaltyTierOf(_player).displayname(), "Linen");
    // The loyalty tier "Linen" doubles the points.
    EXPECT_EQ(GainPoints(_player, 5).after, 1110);
    // The amount of 499 brings 50 points, which the tier doubles to 100.
    EXPECT_EQ(GainPointsForMoney(_player, 499).after, 1210);

    Pass(29 * Day);
    // The points hold for 29 days without play. Two days later they have dropped to the safety
    // point of 1000, and further absence takes no more.
    EXPECT_EQ(Status().lsp(), 1210);
    Pass(2 * Day);
    EXPECT_EQ(Status().lsp(), 1000);
    EXPECT_TRUE(Status().safetypointexhausted());
    Pass(300 * Day);
    EXPECT_EQ(Status().lsp(), 1000);
    // The next round renews the shield.
    GainPoints(_player, 5);
    // Taken right after the points are gained, because the 60 days of the shield count from that
    // moment.
    const std::int64_t played = Now(_player);
    // Stays one day below the 60, so that the shield is still running when its end is read.
    Pass(59 * Day);
    EXPECT_EQ(Status().statusshieldexpiresat(), played + std::chrono::milliseconds(std::chrono::days(60)).count());
}

}  // namespace
}  // namespace practice
