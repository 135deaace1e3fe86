/*
 * Checks that levels only go up, and that the summary of a round lists the rewards of the levels
 * it has passed. LiftToLevel prepares the player's level directly, then GainXp adds points and
 * writes the result into a GameSummaryResponse, which the assertions read.
 */
#include <gtest/gtest.h>

#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/server.h"
#include "protocol/cmdDataGameSummary.pb.h"

namespace practice {
namespace {

TEST(LevelsTest, NewLevelsAndTheirMilestonesAreRewardedOnce) {
    Server server({.seed = 1});
    Player& player = server.SignIn("", 0);
    LiftToLevel(player, 4);
    // Asking for a level below the current one must change nothing.
    LiftToLevel(player, 2);
    pellavo::GameSummaryResponse nothing, summary;
    // Five points are too few for level 5, so the summary must contain no items at all.
    GainXp(player, 5, nothing);
    EXPECT_EQ(nothing.finaluserstate().level().current(), 4) << "levels must never be taken away";
    EXPECT_EQ(nothing.finalitems().ByteSizeLong(), 0u);

    GainXp(player, 280, summary);
    EXPECT_EQ(summary.deltas().xp(), 280);
    EXPECT_EQ(summary.finaluserstate().level().previous(), 4);
    EXPECT_EQ(summary.finaluserstate().level().current(), 6);
    ASSERT_EQ(summary.levels_size(), 3);
    // Going from 4 to 6 gains two levels, but three entries are expected, and the first has no
    // items.
    EXPECT_FALSE(summary.levels(0).has_items());
    std::int64_t coins = 0;
    for (const auto& entry : summary.finalitems().container().currencies().coins().data()) coins += entry.amount();
    EXPECT_EQ(coins, 1'250 + 1'800 + 200 + 250 + 300);

    pellavo::GameSummaryResponse top;
    LiftToLevel(player, 999);
    // Gaining 0 points still fills in the level, which must stop at the last one in the catalogue.
    GainXp(player, 0, top);
    EXPECT_EQ(top.finaluserstate().level().current(), Catalogue().c_level().rbegin()->id());
}

}  // namespace
}  // namespace practice
