/*
 * Follows one player through season passes: points raise a level, reached levels open prizes in up
 * to three lanes, and the paid lanes must be bought first. The fixture sends commands through the
 * server and turns a refusal into false, so a test reads as a list of what must work and what must
 * not. The clock and the player's belongings carry over from step to step, so the order within a
 * test matters.
 */
#include <gtest/gtest.h>

#include "practice/deeds.h"
#include "practice/features/mail.h"
#include "practice/handlers.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "protocol/cmdDataShopPurchase.pb.h"
#include "protocol/cmdHighwayPassClaimRewards.pb.h"
#include "protocol/cmdHighwayPassIntro.pb.h"
#include "tests/practice/ask.h"

namespace practice {
namespace {

constexpr double Day = 24 * 3600;

class SeasonTest : public testing::Test {
protected:
    SeasonTest() { LiftToLevel(_player, 13); }

    pellavo::HighwayPassIntroResponse Look(const std::string& season = {}) {
        pellavo::HighwayPassIntroRequest request;
        request.set_highwaypassid(season);
        return Ask<pellavo::HighwayPassIntroResponse>(_player, "HighwayPassIntro", request);
    }
    // Each letter of `lanes` is a lane: f for free, g for golden, d for diamond.
    bool Claim(int level, const std::string& lanes, const std::string& season = "season26") {
        // The three lane flags travel in one claim, so the server accepts or refuses them
        // together. Exceptions other than a Refusal pass through and fail the test.
        pellavo::HighwayPassClaimRewardsRequest request;
        request.set_highwaypassid(season);
        auto& claim = *request.add_claimlevels();
        claim.set_level(level);
        claim.set_isfreeclaim(lanes.find('f') != std::string::npos);
        claim.set_ispaidclaim(lanes.find('g') != std::string::npos);
        claim.set_ispremiumclaim(lanes.find('d') != std::string::npos);
        try {
            Ask(_player, "HighwayPassClaimRewards", request);
            return true;
        } catch (const Refusal&) {
            return false;
        }
    }
    bool Buy(const std::string& pack) {
        // The voucher cents are added before the attempt, so they stay with the player even if the
        // purchase is refused.
        Grant(_player, {{"voucherCents", 1000}});
        pellavo::ShopPurchaseRequest request;
        request.set_shoppackid(pack);
        request.set_usevoucher(true);
        try {
            Ask(_player, "ShopPurchase", request);
            return true;
        } catch (const Refusal&) {
            return false;
        }
    }
    void Pass(double seconds) { _server.Poll(_now += seconds); }

    double _now = 0;
    // It is the third day of a season with three lanes.
    Server _server{{.seed = 1}};
    // This must stay below _server, because members are initialized in the order of their
    // declaration.
    Player& _player = _server.SignIn("", 0);
};

TEST_F(SeasonTest, PointsRaiseTheLevel) {
    Player& newcomer = _server.SignIn("", 0);
    // The newcomer has not been lifted to level 13, so the grant must yield no points.
    EXPECT_EQ(Grant(newcomer, {{"highwayPassPoints", 20}}).container().currencies().highwaypasspoints().data_size(), 0);
    // The gains add up, and a level takes 50 points. A total of 170 is three full levels and 20
    // points on level 4. At 2170, the level stops at 20, which begins at 950, and the other 1220
    // points stay on it.
    const struct {
        int gained, level, onLevel;
    } steps[] = {{0, 1, 0}, {49, 1, 49}, {1, 2, 0}, {120, 4, 20}, {2000, 20, 1220}};
    for (const auto& [gained, level, onLevel] : steps) {
        Grant(_player, {{"highwayPassPoints", gained}});
        const auto user = Look().userhighwaypass();
        EXPECT_EQ(user.currentlevel(), level) << gained;
        EXPECT_EQ(user.currentlevelpoints(), onLevel) << gained;
    }
}

TEST_F(SeasonTest, PrizesAreClaimedOnceInOpenLanes) {
    Grant(_player, {{"highwayPassPoints", 50}});
    Look();
    const std::int64_t credits = Held(_player, "bingoCredits");
    EXPECT_TRUE(Claim(2, "f"));
    EXPECT_EQ(Held(_player, "bingoCredits"), credits + 6);
    EXPECT_FALSE(Claim(2, "f")) << "a prize can be claimed only once";
    EXPECT_FALSE(Claim(3, "f")) << "level 3 has not been reached";
    EXPECT_FALSE(Claim(0, "f"));
    EXPECT_FALSE(Claim(2, "g")) << "the golden lane is locked";

    EXPECT_TRUE(Buy("season_golden"));
    EXPECT_FALSE(Buy("season_golden")) << "the golden pass can be bought only once";
    EXPECT_EQ(Held(_player, "chests/silver"), 1);
    // One claimed lane spoils the whole claim. The golden prize must remain available, as the next
    // line shows.
    EXPECT_FALSE(Claim(2, "fg")) << "the free prize has already been claimed";
    EXPECT_TRUE(Claim(2, "g"));
    EXPECT_TRUE(Buy("season_diamond"));
    EXPECT_TRUE(Claim(1, "fgd"));
    EXPECT_EQ(Held(_player, "bingoCredits"), credits + 6 + 18);
}

TEST_F(SeasonTest, LastSeasonsPrizesCanStillBeClaimed) {
    Grant(_player, {{"highwayPassPoints", 1}});
    Pass(14 * Day);
    EXPECT_EQ(Look().highwaypass().id(), "season27");
    EXPECT_TRUE(Look().highwaypass().premiumshoppack().empty());
    EXPECT_FALSE(Buy("season_diamond")) << "this season has two lanes";
    EXPECT_EQ(Look("season26").userhighwaypass().totalpoints(), 1);
    constexpr const char* Letter = "highwayPassSeasonEndWithRewards";
    EXPECT_FALSE(HasMail(_player, Letter)) << "the letter must wait for a round";
    Count(_player, "rounds");
    // A finished round triggers the letter, not the change of season itself.
    EXPECT_TRUE(HasMail(_player, Letter));
    EXPECT_TRUE(Claim(1, "f", "season26"));
}

}  // namespace
}  // namespace practice
