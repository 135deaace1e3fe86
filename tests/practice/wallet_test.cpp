/*
 * Checks how items enter and leave a player's possession: charging, granting, reporting, merging
 * accounts, boosters with an end time, and handlers that step in while items are granted. Most
 * tests share a fixture that signs a fresh player in to a fresh server, so amounts are compared
 * with what this player held before. Grants are checked twice where it matters, in the answer for
 * the client and in the amounts held afterwards. The last test covers the parsing of server
 * options.
 */
#include "practice/wallet.h"

#include <set>

#include <gtest/gtest.h>

#include "content/gcMain.pb.h"
#include "practice/accounts.pb.h"
#include "practice/catalogue.h"
#include "practice/handlers.h"
#include "practice/levels.h"
#include "practice/option.h"
#include "practice/player.h"
#include "practice/server.h"
#include "practice/surprises.h"
#include "protocol/cmdDataAceClaim.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "tests/practice/ask.h"

namespace practice {

namespace {

// Scratch cards are granted only by this test. They are opened as soon as they are granted, and counted.
int timesScratched = 0;
const Granting scratchCards{
    "scratchCards", {.Before =
                            [](Player& player, pellavo::Items& items) {
                                // Only the first entry counts, so the handler relies on being
                                // called with at least one card.
                                const auto& cards = items.container().artifacts().scratchcards().data();
                                // The new items are appended to the same bundle that holds the
                                // cards, which is how they get into the answer. Two cards ask for
                                // 200 coins and 1 gem before the tier is applied.
                                items.MergeFrom(AtTier(player, {{"coins", 100 * cards[0].amount()}, {"gems", 1}}));
                            },
                        .After = [](Player&) { ++timesScratched; }}};

const Option luck{"--luck NAME", "for this test"};
const Option rain{"--rain", "for this test"};

}  // namespace

class WalletTest : public testing::Test {
protected:
    // The error with which a command is refused, or 0.
    static int ErrorOf(const std::function<void()>& action) {
        // Only a refusal becomes a number. Other exceptions pass through and fail the test that
        // called this.
        try {
            action();
            return 0;
        } catch (const Refusal& refusal) {
            return refusal.errorCode;
        }
    }

    // Must be declared before the player: members are initialised in this order, and the player is
    // a reference obtained from the server.
    Server _server{{.seed = 1}};
    Player& _player = _server.SignIn("", 0);
};

TEST_F(WalletTest, PriceIsPaidInFullOrNotAtAll) {
    const std::int64_t coins = Held(_player, "coins"), gems = Held(_player, "gems");
    // The coins alone could be paid. If Charge took them before it looked at the gems, the check
    // of the coins below would fail.
    EXPECT_EQ(ErrorOf([&] { Charge(_player, MakeItems({{"coins", 10}, {"gems", gems + 1}})); }), 3);
    EXPECT_EQ(ErrorOf([&] {
        Charge(_player, MakeItems({{"coins", coins}, {"coins", 1}}));
    }),
        3)
        << "both prices together are too high";
    EXPECT_EQ(Held(_player, "coins"), coins);

    // The sign of a price does not matter: -10 takes ten coins, just as 10 would. The gems are
    // spent to the last one, so a price equal to the amount held is accepted.
    const auto taken = Charge(_player, MakeItems({{"coins", -10}, {"gems", gems}}));
    EXPECT_EQ(taken.container().currencies().coins().data(0).amount(), -10) << "negative, as the client deposits it";
    EXPECT_EQ(Held(_player, "coins"), coins - 10);
    EXPECT_EQ(Held(_player, "gems"), 0);
}

// The player has something of every kind: new players already own most kinds of items, and the test grants the others.
TEST_F(WalletTest, AllOwnedItemsAreReported) {
    Grant(_player, {{"carAddons/wheels_whitewall", 1}, {"wildcards/any_common", 1},
                       {"squareMinigameRewardProgress/pearl", 1}, {"treasureIslandKeys", 1},
                       {"treasureIslandKeyFragments", 1}, {"treasureIslandBonusChestPaidRewardEntitlements", 1}});
    pellavo::UserStateGetBeforeResponse state;
    DescribeOwnedItems(_player, state);
    const auto& info = state.base_info();
    // The list needs a single element type, hence the widening of each field that is not already
    // 64 bits wide.
    for (const std::int64_t amount : {info.coins(), std::int64_t{info.bingo_credits()},
             std::int64_t{info.daily_coins()}, std::int64_t{info.daily_bingo_credits()},
             std::int64_t{info.wheel_low_stakes_credits()}, std::int64_t{info.wheel_high_stakes_credits()}})
        EXPECT_GT(amount, 0);
    // The test grants no power-ups itself, so these are the two of each kind that a new player
    // starts with.
    ASSERT_EQ(state.powerups_size(), 11);
    for (const auto& powerUp : state.powerups()) EXPECT_EQ(powerUp.count(), 2);
    EXPECT_GT(state.collectibles_size(), 0);
    for (const auto& kind : state.inventory()) EXPECT_GT(kind.varieties_size(), 0) << kind.type();
}

// The five minutes begin when the player is told of the happy hour. The first three happy hours are of different kinds.
TEST_F(WalletTest, AHappyHourLastsFiveMinutes) {
    std::set<std::string> kinds;
    // The moments are at least nine minutes apart, so each five-minute happy hour has run out
    // before the next is requested.
    for (const int minute : {0, 9, 19}) {
        _server.Poll(60 * minute);
        const auto told = Grant(_player, HappyHourFor(_player)).container().timedboosters();
        ASSERT_EQ(told.data_size(), 1);
        // Times are in milliseconds: 5 * 60 * 1000 = 300'000.
        EXPECT_EQ(told.data(0).expiresat() - _server.UtcNow().time_since_epoch().count(), 300'000);
        kinds.insert(told.data(0).id());
        // A bundle without a container is the answer for "nothing to grant", so it must be told
        // apart from one with a container.
        EXPECT_FALSE(HappyHourFor(_player).has_container()) << "a happy hour is granted only once";
    }
    EXPECT_EQ(kinds.size(), 3);

    Player& newcomer = _server.SignIn("", 0);
    // Calling the mutable accessor is enough: it makes the field present even though nothing is
    // written into it. Presence is what marks this player as having a tutorial.
    newcomer.Change<pellavo::UserStateGetBeforeResponse>().mutable_tutorialv2();
    EXPECT_FALSE(HappyHourFor(newcomer).has_container()) << "new players must not get a happy hour";
    LiftToLevel(newcomer, 10);
    EXPECT_TRUE(HappyHourFor(newcomer).has_container());
}

TEST_F(WalletTest, AceWorksOnlyInTheCurrentSet) {
    pellavo::AceClaimRequest request;
    const std::int64_t before = Held(_player, "collectibles/101101");
    // The request is captured by reference, so each call sends the id that was set last.
    const auto claim = [&] { Ask(_player, "AceClaim", request); };
    for (const int id : {101201, 7}) {
        request.set_collectibleid(id);
        EXPECT_EQ(ErrorOf(claim), 3) << id;
    }
    // The refused claims must not have used up the ace.
    EXPECT_EQ(Held(_player, "aces"), 1);
    request.set_collectibleid(101101);
    EXPECT_EQ(ErrorOf(claim), 0);
    EXPECT_EQ(Held(_player, "collectibles/101101"), before + 1);
    // The same request succeeded a moment ago, but the single ace is now spent. The collectible
    // must not be added a second time.
    EXPECT_EQ(ErrorOf(claim), 3);
    EXPECT_EQ(Held(_player, "collectibles/101101"), before + 1);
}

// The reward for the tutorial's souvenirs: players with a tutorial get it at the end of the tutorial, all others as
// soon as they have the souvenirs.
TEST_F(WalletTest, TutorialSouvenirsPayOnlyWithoutATutorial) {
    Player& newcomer = _server.SignIn("", 0);
    newcomer.Change<pellavo::UserStateGetBeforeResponse>().mutable_tutorialv2();
    for (Player* const player : {&_player, &newcomer}) {
        const std::int64_t before = Held(*player, "coins");
        Grant(*player, {{"collectibles/116101", 1}, {"collectibles/116102", 1}, {"collectibles/116103", 1}});
        // Compares two truth values: the coins must grow for the player without a tutorial, and
        // must not grow for the newcomer.
        EXPECT_EQ(Held(*player, "coins") > before, player == &_player);
    }
}

TEST_F(WalletTest, BoosterExtendsTheRunningOne) {
    // All results are minutes since this fixed moment, not since the latest grant. That is why the
    // numbers keep growing from one check to the next.
    const auto begin = _server.UtcNow().time_since_epoch().count();
    const auto minutesWith = [&](const pellavo::Items& items) {
        // Copies the list, because a reference into the result of Grant could outlive that result.
        // The last entry is used since, with two boosters in one bundle, it carries the final end
        // time.
        const auto granted = Grant(_player, items).container().timedboosters().data();
        return (granted.rbegin()->expiresat() - begin) / 60'000;
    };
    pellavo::Items hour;
    auto& booster = *hour.mutable_container()->mutable_timedboosters()->add_data();
    booster.set_id("double_chests");
    booster.set_amount(60);
    EXPECT_EQ(minutesWith(hour), 60);
    EXPECT_EQ(minutesWith(hour), 120);
    // The clock has not moved yet, so the five minutes are added to the 120 that are still
    // running.
    const pellavo::Items happyHour = HappyHourFor(_player);
    ASSERT_EQ(happyHour.container().timedboosters().data(0).id(), "double_chests");
    EXPECT_EQ(happyHour.container().timedboosters().data(0).amount(), 5) << "the time that is shown to the player";
    EXPECT_EQ(minutesWith(happyHour), 125);
    pellavo::Items twoHours = hour;
    // MergeFrom appends repeated entries, so the bundle now has two boosters of 60 minutes: 125 +
    // 60 + 60 = 245.
    twoHours.MergeFrom(hour);
    EXPECT_EQ(minutesWith(twoHours), 245) << "two boosters from one chest add up";
    // Five hours are 300 minutes, later than the end at 245. The next hour therefore counts from
    // 300 and ends at 360.
    _server.Poll(5 * 3600);
    EXPECT_EQ(minutesWith(hour), 360) << "a new booster starts now if none is running";

    // The reference still points into the bundle "hour", so the next grant uses the new id. This
    // booster has its own end time: it gives 360 again, not 420.
    booster.set_id("room_discount");
    booster.set_variant("tour_at_half_price");
    EXPECT_EQ(minutesWith(hour), 360);
    EXPECT_EQ(minutesWith(HappyHourFor(_player)), 365) << "half price on the coast lengthens half price everywhere";
}

TEST_F(WalletTest, MergedAccountsKeepTheLongerBooster) {
    Player& other = _server.SignIn("", 0);
    const auto grant = [](Player& player, std::int64_t end) {
        pellavo::Items items;
        auto& booster = *items.mutable_container()->mutable_timedboosters()->add_data();
        booster.set_id("double_achievement");
        booster.set_charges(1);
        booster.set_expiresat(end);
        Grant(player, items);
    };
    // In milliseconds this lies in the year 2096, so neither booster can run out during the test.
    constexpr std::int64_t Long = 4'000'000'000'000;
    grant(_player, Long);
    // One millisecond less is enough to show which end time survives. The charges, in contrast,
    // are added up: 1 + 1 = 2.
    grant(other, Long - 1);
    // The first player is merged into the second, which is the one examined afterwards.
    TakeOver(other, _player);
    pellavo::UserStateGetBeforeResponse state;
    DescribeOwnedItems(_player, state);
    int count = 0;
    for (const auto& booster : state.timedboosters()) {
        // The player may have other boosters, which do not matter here. The count makes sure that
        // the two were combined into one entry.
        if (booster.id() != "double_achievement") continue;
        ++count;
        EXPECT_EQ(booster.expiresat(), Long);
        EXPECT_EQ(booster.charges(), 2);
    }
    EXPECT_EQ(count, 1);
}

// When scratch cards are granted, the handler at the top of this file adds coins and a gem. The answer must list these,
// even if the cards were in a chest.
TEST_F(WalletTest, FeaturesCanChangeGrantedItems) {
    const std::int64_t coins = Held(_player, "coins");
    // Tiers are counted from 0, so index 2 is the third tier. The lowest level of the tier is
    // enough to be in it.
    LiftToLevel(_player, Catalogue().leveltiers(2).minlevel());
    pellavo::Items gift = MakeItems({{"gems", 2}});
    auto& chest = *gift.mutable_container()->mutable_unlockedchests()->add_data();
    *chest.mutable_items() = MakeItems({{"scratchCards/7", 2}});
    const pellavo::Items told = Grant(_player, gift);
    // The extra items are looked for inside the chest, next to the cards that caused them, not
    // beside the two gems of the gift.
    const auto& opened = told.container().unlockedchests().data(0).items();
    ASSERT_EQ(opened.container().currencies().coins().data_size(), 1);
    EXPECT_EQ(opened.container().currencies().coins().data(0).amount(), 600) << "three times as many in the third tier";
    // The tier raises the coins from 200 to 600, but leaves the gem as it is.
    EXPECT_EQ(opened.container().currencies().gems().data(0).amount(), 1);
    EXPECT_EQ(Held(_player, "coins"), coins + 600);
    EXPECT_EQ(Held(_player, "scratchCards/7"), 2);
    // The handler runs once for the grant, not once for each of the two cards.
    EXPECT_EQ(timesScratched, 1);
    Charge(_player, {{"scratchCards/7", 1}});
    EXPECT_EQ(timesScratched, 1) << "scratch cards that are taken away must not be opened";
}

TEST_F(WalletTest, RandomPowerUpsTakeTurns) {
    // Five grants of two make ten power-ups. Taking turns among five kinds gives two of each, on
    // top of the two owned at the start. A random choice would rarely come out even.
    for (int quest = 0; quest < 5; ++quest) Grant(_player, {{"powerupRanks/1", 2}});
    for (int kind = 1; kind <= 5; ++kind) EXPECT_EQ(Held(_player, "powerups/" + std::to_string(kind)), 2 + 2);
}

TEST(OptionTest, ParsesCommandLineText) {
    // Everything after the first space belongs to the value, including further spaces. The second
    // server has no options and shows that values are kept per server.
    const Server server({.more = {"--luck cup of tea", "--rain"}}), other;
    EXPECT_EQ(luck.Of(server), "cup of tea");
    EXPECT_EQ(luck.Of(other), std::nullopt);
    EXPECT_TRUE(rain.Of(server));
    // In order: an unknown option that merely begins like a known one, a missing value, and a
    // value for an option that takes none.
    for (const char* const wrong : {"--lucky cup", "--luck", "--rain 3"})
        EXPECT_THROW(Server({.more = {wrong}}), std::invalid_argument) << wrong;
}

}  // namespace practice
