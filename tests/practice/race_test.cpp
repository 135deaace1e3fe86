/*
 * Lights lanterns for one level 7 player after 4, 25, 50 and 75 balls, with the same time in all
 * calls, and expects each amount to be lower than the one before. The last must still be above
 * zero.
 */
#include "practice/features/race.h"

#include <gtest/gtest.h>

#include "practice/levels.h"
#include "practice/player.h"
#include "practice/server.h"

namespace practice {
namespace {

TEST(RaceTest, LaterBingosBringFewerLanterns) {
    constexpr int Balls = 75;
    Server server({.start = UtcTime(std::chrono::sys_days{std::chrono::January / 1 / 2024}), .seed = 1});
    Player& player = server.SignIn("", 0);
    LiftToLevel(player, 7);
    const std::int64_t now = server.UtcNow().time_since_epoch().count();
    int before = LightLanterns(player, now, 4).amount;
    for (const int balls : {25, 50, Balls}) {
        const int amount = LightLanterns(player, now, balls).amount;
        EXPECT_LT(amount, before) << balls;
        before = amount;
    }
    EXPECT_GT(before, 0);
}

}  // namespace
}  // namespace practice
