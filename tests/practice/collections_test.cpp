/*
 * Checks which museum piece a room has as the player completes one set of collectibles after
 * another.
 */
#include "practice/features/collections.h"

#include <gtest/gtest.h>

#include "practice/player.h"
#include "practice/server.h"
#include "practice/wallet.h"

namespace practice {
namespace {

TEST(CollectionsTest, MuseumPieceBelongsToTheCurrentSet) {
    constexpr int Room = 8;
    Server server({.seed = 1});
    Player& player = server.SignIn("", 0);
    EXPECT_EQ(MuseumPieceOf(player, Room), "");
    for (int id = 108101; id <= 108106; ++id) Grant(player, {{"collectibles/" + std::to_string(id), 1}});
    // With all six pieces of the first set granted, the room moves on to a piece of the second.
    // Completing that one leaves nothing.
    EXPECT_EQ(MuseumPieceOf(player, Room), "collectibles/108203");
    for (int id = 108201; id <= 108206; ++id) Grant(player, {{"collectibles/" + std::to_string(id), 1}});
    EXPECT_EQ(MuseumPieceOf(player, Room), "");
}

}  // namespace
}  // namespace practice
