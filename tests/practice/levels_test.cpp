#include <gtest/gtest.h>

#include "practice/levels.h"
#include "practice/player.h"
#include "practice/server.h"
#include "protocol/cmdDataGameSummary.pb.h"

namespace practice {
namespace {

TEST(LevelsTest, EachNewLevelIsRewardedOnce) {
    Server server({.seed = 1});
    Player& player = server.SignIn("", 0);
    LiftToLevel(player, 4);
    LiftToLevel(player, 2);
    pellavo::GameSummaryResponse nothing, summary;
    GainXp(player, 10, nothing);
    EXPECT_EQ(nothing.finaluserstate().level().current(), 4) << "nobody is sent back";
    EXPECT_EQ(nothing.levels_size(), 0);

    GainXp(player, 1'300, summary);
    EXPECT_EQ(summary.deltas().xp(), 1'300);
    EXPECT_EQ(summary.finaluserstate().level().previous(), 4);
    EXPECT_EQ(summary.finaluserstate().level().current(), 6);
    ASSERT_EQ(summary.levels_size(), 2);
    std::int64_t coins = 0;
    for (const auto& entry : summary.finalitems().container().currencies().coins().data()) coins += entry.amount();
    EXPECT_EQ(coins, 5'000 + 6'000);
}

}  // namespace
}  // namespace practice
