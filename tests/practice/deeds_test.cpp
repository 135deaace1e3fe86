/*
 * Counts deeds for two accounts and merges them, while a listener writes down what it is told.
 */
#include "practice/deeds.h"

#include <gtest/gtest.h>

#include "practice/player.h"
#include "practice/server.h"

namespace practice {
namespace {

std::string heard;

// Registered for the whole program, so it ignores deeds without the prefix of these tests. An
// exclamation mark means that the player was in a room.
const DeedListener listener([](Player& player, const std::string& deed, std::int64_t times) {
    if (deed.starts_with("test.")) heard += deed.substr(5) + std::to_string(times) + (player.IsInRoom() ? "! " : " ");
});

TEST(DeedsTest, MergedAccountsCountUniqueDeedsOnce) {
    Server server({.seed = 1});
    Player &guest = server.SignIn("", 0), &regular = server.SignIn("", 0);
    heard.clear();
    guest.JoinRoom();
    Count(guest, "test.daubs", 12);
    Count(guest, "test.daubs", 0);
    guest.LeaveRoom();
    for (const char* const room : {"7", "8", "7"}) CountOnce(guest, "test.rooms", room);
    // Neither the count of 0 nor the second visit to room 7 was reported.
    EXPECT_EQ(heard, "daubs12! rooms1 rooms1 ");

    Count(regular, "test.daubs", 3);
    for (const char* const room : {"8", "9"}) CountOnce(regular, "test.rooms", room);
    TakeOverDeeds(guest, regular);
    EXPECT_EQ(TimesDone(regular, "test.daubs"), 15);
    // Rooms 7 and 8 merged with 8 and 9 make three.
    EXPECT_EQ(TimesDone(regular, "test.rooms"), 3);
    // The guest's visit to room 7 still counts as done after the merger.
    CountOnce(regular, "test.rooms", "7");
    EXPECT_EQ(TimesDone(regular, "test.rooms"), 3);
    EXPECT_EQ(TimesDone(regular, "test.anything"), 0);
}

TEST(DeedsTest, GoalsFormatNumbersLikeTheGame) {
    // Separators begin at five digits.
    EXPECT_EQ(WithTimes("Use {n} power-ups.", 7000), "Use 7000 power-ups.");
    EXPECT_EQ(WithTimes("Call {n} bingos.", 10000), "Call 10,000 bingos.");
}

}  // namespace
}  // namespace practice
