/*
 * Plays a minigame many times and checks that its random results cover each amount that the
 * catalogue's prize tiers ask for. Every answer already holds the whole game, so the test only
 * counts tokens in the middle step and compares the counts with the catalogue row afterwards.
 */
#include <set>

#include <gtest/gtest.h>

#include "content/gcMain.pb.h"
#include "practice/catalogue.h"
#include "practice/player.h"
#include "practice/rows.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "protocol/cmdDataSquareMinigameRewardClaim.pb.h"
#include "tests/practice/ask.h"

namespace practice {
namespace {

TEST(MinigamesTest, MushroomRingsHoldOneToThreeDewdrops) {
    // With a fixed seed, the 200 games are the same in every run.
    constexpr int Games = 200, MiddleRing = 1;
    Server server({.seed = 1});
    Player& player = server.SignIn("", 0);
    pellavo::SquareMinigameRewardClaimRequest start;
    start.set_squareminigame("mushroom_rings");
    start.set_reward("mushroom_rings_start");
    std::set<int> found;
    for (int game = 0; game < Games; ++game) {
        // Each game gets its own 60 tokens, so that it doesn't depend on what the earlier ones
        // have left.
        Grant(player, {{"minigameTokens/acorn", 60}});
        const auto answer = Ask<pellavo::SquareMinigameRewardClaimResponse>(player, "SquareMinigameRewardClaim", start);
        int drops = 0;
        bool hasLantern = false;
        const auto look = [&](const auto& mushrooms) {
            for (const auto& mushroom : mushrooms)
                for (const auto& token : mushroom.package().items().container().artifacts().minigametokens().data()) {
                    // The comparison adds 1 for a match and 0 otherwise.
                    drops += token.id() == "ring_dew";
                    hasLantern = hasLantern || token.id() == "ring_lantern";
                }
        };
        // The rolls must come first, because they decide whether the reveals count, too.
        look(answer.steps(MiddleRing).rolls());
        // With the lantern, the player also gets what is below the other mushrooms.
        if (hasLantern) look(answer.steps(MiddleRing).reveals());
        found.insert(drops);
    }
    // A tier whose amount never came up in any game would be a prize that players can't win.
    const auto& rings = RowOf(Catalogue().rpgsequences(), std::string("mushroom_rings"));
    for (const auto& prize : rings.steps(MiddleRing).bonusrewards(0).tiers())
        EXPECT_TRUE(found.contains(prize.amountrequired())) << prize.amountrequired();
}

}  // namespace
}  // namespace practice
