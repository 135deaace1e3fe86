/*
 * Plays the treasure island through the named requests that a client would send, from the first
 * chest to the payout after the island has ended. The fixture starts the server's clock at the
 * moment an island appears and signs in one player at level 7, the level that unlocks it. Tests
 * grant keys, open chests, move the clock with Pass and then settle, comparing the answers with
 * what the player holds. An ended island stays until it is settled, so a test that waits for the
 * next one has to call Settle between its two calls of Pass.
 */
#include <filesystem>

#include <gtest/gtest.h>

#include "practice/island.pb.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "protocol/cmdDataTreasureIslandClaimBonusChest.pb.h"
#include "protocol/cmdDataTreasureIslandGet.pb.h"
#include "protocol/cmdDataTreasureIslandUnlockChest.pb.h"
#include "tests/own_folder.h"
#include "tests/practice/ask.h"

namespace practice {
namespace {

using std::chrono::minutes;

constexpr const char *Keys = "treasureIslandKeys", *Fragments = "treasureIslandKeyFragments";
constexpr double Minute = 60;

class IslandTest : public testing::Test {
protected:
    // The body runs after the members are initialized, so _player already refers to a signed-in
    // player here.
    IslandTest() { LiftToLevel(_player, 7); }

    pellavo::TreasureIslandGetResponse Get() {
        return Ask<pellavo::TreasureIslandGetResponse>(_player, "TreasureIslandGet");
    }
    pellavo::TreasureIslandUnlockChestResponse Open(int chest) {
        pellavo::TreasureIslandUnlockChestRequest request;
        request.set_chestid(chest);
        return Ask<pellavo::TreasureIslandUnlockChestResponse>(_player, "TreasureIslandUnlockChest", request);
    }
    pellavo::TreasureIslandClaimBonusChestResponse Settle() {
        return Ask<pellavo::TreasureIslandClaimBonusChestResponse>(_player, "TreasureIslandClaimBonusChest");
    }
    // Poll takes the time since the server's start, not a step, so the steps add up in _now:
    // passing 50 and then 99 minutes polls at 3000 and then at 8940 seconds.
    void Pass(double seconds) { _server.Poll(_now += seconds); }

    double _now = 0;
    // The island has just appeared.
    Server _server{{.start = UtcTime(std::chrono::sys_days{std::chrono::January / 1 / 2024}) + minutes(50), .seed = 1}};
    // This has to stay below _server: members are initialized in the order of their declaration,
    // and the reference comes from the server.
    Player& _player = _server.SignIn("", 0);
};

TEST_F(IslandTest, AppearsForFiftyMinutesEvery150) {
    EXPECT_TRUE(Get().has_treasureisland());
    Pass(50 * Minute);
    EXPECT_TRUE(Get().treasureisland().isended()) << "the player has not settled the island";
    Settle();
    EXPECT_FALSE(Get().has_treasureisland());
    // This is minute 149 after the first appearance, one short of the next. The step after it
    // reaches minute 150.
    Pass(99 * Minute);
    EXPECT_FALSE(Get().has_treasureisland());
    Pass(Minute);
    EXPECT_FALSE(Get().treasureisland().isended());
    EXPECT_TRUE(Get().has_treasureisland());
}

// A stored end that lies a year ahead would keep the island open for all that time. The next
// request must replace it with the end of the current appearance, 50 minutes from now, and the
// usual cycle must follow.
TEST_F(IslandTest, ReturnsAfterAWrongClock) {
    _player.Change<Island>().set_level(1);
    _player.Change<Island>().set_endsat((_server.UtcNow() + std::chrono::days(365)).time_since_epoch().count());
    EXPECT_EQ(Get().treasureisland().endsat(), (_server.UtcNow() + minutes(50)).time_since_epoch().count());
    Pass(50 * Minute);
    Settle();
    Pass(100 * Minute);
    EXPECT_FALSE(Get().treasureisland().isended());
    EXPECT_TRUE(Get().has_treasureisland());
}

TEST_F(IslandTest, RestartsAfterItsLastLevel) {
    // The three levels have 3, 4 and 5 chests, so 12 keys open the whole island and none is left.
    Grant(_player, {{Keys, 12}});
    const std::int64_t gems = Held(_player, "gems");
    int used = 0;
    for (int level = 1; level <= 3; ++level)
        for (int chest = level + 2; chest > 0; --chest) {
            const auto before = Get().treasureisland();
            EXPECT_EQ(before.currentlevel().level(), level);
            EXPECT_EQ(before.currentlevel().chestcount(), level + 2);
            const auto answer = Open(chest);
            ASSERT_TRUE(answer.ischestunlocked());
            // Chests are opened from the highest number down, so chest 1 is the last of its level
            // and completes it.
            EXPECT_EQ(answer.islevelcompleted(), chest == 1);
            EXPECT_EQ(answer.istreasureislandcompleted(), chest == 1 && level == 3);
            ++used;
            // Four used keys make a tier, and the second tier is the highest: 3 keys give 0, 4
            // give 1, 8 give 2, and 12 still give 2.
            EXPECT_EQ(answer.treasureisland().bonuschest().currenttier().tier(), std::min(used / 4, 2));
        }
    EXPECT_EQ(Held(_player, Keys), 0);
    EXPECT_EQ(Held(_player, "gems"), gems + 1);
    EXPECT_EQ(Held(_player, "chests/silver"), 1);
    // The island starts over at level 1 during the same appearance, but the used keys keep
    // counting.
    EXPECT_EQ(Get().treasureisland().currentlevel().level(), 1);
    EXPECT_EQ(Get().treasureisland().consumedkeycount(), 12);
}

TEST_F(IslandTest, RefusesChestsThatCantBeOpened) {
    Grant(_player, {{Keys, 2}});
    // The first level has chests 1 to 3 only.
    EXPECT_EQ(Open(4).error(), pellavo::TREASURE_ISLAND_ERROR_NOT_CONFIGURED);
    EXPECT_TRUE(Open(2).ischestunlocked());
    EXPECT_EQ(Open(2).error(), pellavo::TREASURE_ISLAND_ERROR_ALREADY_UNLOCKED);
    Open(1);
    // Both keys went into chests 2 and 1. Chest 3 exists and is still closed, so the missing key
    // is the reason for this refusal.
    EXPECT_EQ(Open(3).error(), pellavo::TREASURE_ISLAND_ERROR_NOT_ENOUGH_KEYS);
    // With a new key, chest 3 could be opened if the island were still there. The refusal below
    // must come from its end, and it must not cost the key.
    Grant(_player, {{Keys, 1}});
    Pass(50 * Minute);
    EXPECT_EQ(Open(3).error(), pellavo::TREASURE_ISLAND_ERROR_FEATURE_ENDED);
    EXPECT_EQ(Held(_player, Keys), 1);
}

TEST_F(IslandTest, PaysBonusAndSpareKeysOnce) {
    Grant(_player, {{Keys, 6}, {Fragments, 5}});
    // Chests 1 to 3 finish the first level, so the second 1 is a chest of level 2. Four of the six
    // keys are used, which reaches the first bonus tier and leaves two spare keys.
    for (const int chest : {1, 2, 3, 1}) Open(chest);
    EXPECT_EQ(Settle().error(), pellavo::TREASURE_ISLAND_ERROR_FEATURE_NOT_ENDED);
    Pass(50 * Minute);
    const std::int64_t credits = Held(_player, "bingoCredits");
    // The unspecified value means that the answer carries no error.
    EXPECT_EQ(Settle().error(), pellavo::TREASURE_ISLAND_ERROR_UNSPECIFIED);
    EXPECT_EQ(Held(_player, "bingoCredits"), credits + 3 + 2);
    EXPECT_EQ(Settle().error(), pellavo::TREASURE_ISLAND_ERROR_ALREADY_CLAIMED);
    EXPECT_EQ(Held(_player, Keys), 0);
    // The keys are gone, but the player keeps the fragments for the next island.
    EXPECT_EQ(Held(_player, Fragments), 5);
    // 5 + 8 = 13 fragments turn into two keys of six fragments each, and one fragment is left.
    Grant(_player, {{Fragments, 8}});
    EXPECT_EQ(Held(_player, Keys), 2);
    EXPECT_EQ(Held(_player, Fragments), 1);
}

TEST_F(IslandTest, LeavesOutRoomsWithoutFiles) {
    // Makes sure that the list has rooms at first, so that the empty list below is due to the
    // missing files.
    EXPECT_GT(Get().treasureisland().activeinroomids_size(), 0);
    const OwnFolder empty;
    const std::filesystem::path home = std::filesystem::current_path();
    std::filesystem::current_path(empty / "");
    const auto island = Get().treasureisland();
    // The working directory belongs to the whole process, so it is restored before the check, and
    // later tests find their files again.
    std::filesystem::current_path(home);
    EXPECT_EQ(island.activeinroomids_size(), 0);
}

TEST_F(IslandTest, IsVisibleOneLevelBeforeItUnlocks) {
    for (const int level : {5, 6}) {
        Player& other = _server.SignIn("", 0);
        LiftToLevel(other, level);
        const auto answer = Ask<pellavo::TreasureIslandGetResponse>(other, "TreasureIslandGet");
        EXPECT_EQ(answer.has_treasureisland(), level == 6);
        // At level 5 the answer has no island, so the unlock level reads as the default value, 0.
        EXPECT_EQ(answer.treasureisland().unlocklevel(), level == 6 ? 7 : 0);
    }
}

}  // namespace
}  // namespace practice
