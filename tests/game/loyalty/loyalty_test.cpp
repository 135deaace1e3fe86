// The loyalty programme: how players gain and lose tiers, and what the game tells them about it.
#include "practice/features/loyalty.h"
#include "content/gcMain.pb.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/shop_pack.h"
#include "game/loyalty/loyalty_feature.h"
#include "game/payments/shop_model.h"
#include "game/shop/shop_feature.h"
#include "practice/clock.h"
#include "practice/daily.pb.h"
#include "practice/features/lost_rounds.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/screen/text.h"
#include "tests/game/game.h"
#include "tests/game/reading.h"
#include "tests/game/room_player.h"

namespace Engine {
namespace {

using Milestone = LoyaltyMilestoneState;

// Starts each test at 490 status points, ten short of the 500 where Linen begins. Two rounds of 5
// points, or one small purchase, are therefore enough to cross into the next tier.
class LoyaltyTest : public testing::Test {
protected:
    // `_game` is declared further down, but members are initialised before this body runs, so the
    // game already exists here.
    LoyaltyTest() { _game.EnterLobby(1); }
    static LoyaltyFeature& Loyalty() { return *Game::GetFeature<LoyaltyFeature>(); }

    Game _game{{}, "assets", {.seed = 1, .level = 16, .more = {"--points 490"}}};
};

// Passes point totals straight to the programme's data. The player's own 490 points play no part,
// and no popup has to be opened.
TEST_F(LoyaltyTest, TiersAndMilestonesFollowPoints) {
    const LoyaltyData& programme = *Loyalty().LoyaltyData();
    // `way` is the filled part of the progress bar. Within Cotton, 499 of 500 points give 0.998,
    // and at 500 the bar starts again at 0 for Linen. The figures for Brocade fit milestones
    // 125,000 apart, counted from 250,000: (300,000 - 250,000) / 125,000 = 0.4, and (400,000 -
    // 375,000) / 125,000 = 0.2.
    const struct {
        int points;
        const char *name, *next;
        float way;
    } players[] = {
        {0, "Cotton", "Linen", 0},
        {499, "Cotton", "Linen", 0.998f},
        {500, "Linen", "Corduroy", 0},
        // Brocade is the highest tier. Its progress bar leads from one milestone to the next.
        {300'000, "Brocade", "Brocade", 0.4f},
        {400'000, "Brocade", "Brocade", 0.2f},
        {900'000, "Brocade", "Brocade", 1},
    };
    for (const auto& [points, name, next, way] : players) {
        const LoyaltyTierData& tier = programme.TierOf(points);
        EXPECT_EQ(tier.Name, name) << points;
        // For the highest tier, the expected answer is that tier itself, so a caller needs no
        // special case for a next tier that doesn't exist.
        EXPECT_EQ(programme.TierAfter(tier).Name, next) << points;
        EXPECT_FLOAT_EQ(RangeOf(programme, tier, points).PartOf(points), way) << points;
    }
    const LoyaltyTierData& cotton = programme.TierOf(0);
    // Cotton's milestone lies at 250 points, and reaching it exactly is enough. With the same 250
    // points, the last argument turns Achieved into Exhausted.
    EXPECT_EQ(cotton.StateOf(0, 249, false), Milestone::NotAchieved);
    EXPECT_EQ(cotton.StateOf(0, 250, false), Milestone::Achieved);
    EXPECT_EQ(cotton.StateOf(0, 250, true), Milestone::Exhausted);
    // Both ends are excluded: the safety point at 250 lies between 249 and 251, but doesn't count
    // when 250 is itself the start or the end of the span.
    EXPECT_TRUE(cotton.HasSafetyPointBetween(249, 251));
    EXPECT_FALSE(cotton.HasSafetyPointBetween(250, 300));
    EXPECT_FALSE(cotton.HasSafetyPointBetween(200, 250));
    // The levels of tiers count from 0, so level 1 is Linen, whose popup shows the same $30.00 in
    // a later test. A bonus that a tier doesn't give is an empty text rather than a zero.
    EXPECT_EQ(programme.FindLine("Voucher Cap")->GetFormattedValueByLevel(1), "$30.00");
    EXPECT_EQ(programme.FindLine("Credit Bonus")->GetFormattedValueByLevel(0), "");
}

TEST_F(LoyaltyTest, PurchasesEarnPointsPerDollar) {
    const struct {
        const char* pack;
        int points, lsp;
    } packs[] = {{"golden_spin", 0, 10}, {"purse_of_coins", 0, 50}, {"pouch_of_coins", 1500, 300}, {"oak_chest", 0, 0}};
    for (const auto& [pack, points, lsp] : packs) {
        // Set the points before each lookup, so that the pack is valued for a player in that tier.
        // Linen begins at 500 and is 1000 points long, so 1500 puts the player at the start of
        // Corduroy.
        Loyalty().StatusPoints = points;
        EXPECT_EQ(Loyalty().LspByShopPack(*Game::GetFeature<GameContentFeature>()->TryGetShopPackByHri(pack)), lsp)
            << pack;
    }
    // The points count as soon as the player has paid, even if the parcel is still closed.
    Loyalty().StatusPoints = 490;
    for (const char* const button : {"Shop", "CoinsTab", "Buy purse_of_coins"}) _game.Press(button);
    _game.WaitFor("ShopPurchaseConfirmPopup");
    // The pack earns 50 points, as in the table above: 490 + 50 = 540. That is 40 of the 1000
    // points of Linen, hence the new curtain and a ring filled to 0.04.
    EXPECT_EQ(
        CompareWithScreen({{"Disc/Curtain", "progression/loyalty/linen"}, {"Disc/Way", "ring-gold filled to 0.04"}}),
        "");
}

TEST_F(LoyaltyTest, ReachingNextTierIncreasesBoughtCredits) {
    // Looks the shop's model up again at each call. A model kept from the first call could still
    // hold the amounts of the old tier.
    const auto creditsForMoney = [] {
        const auto shop = Game::GetFeature<ShopFeature>()->TryGetShopModel(ShopType::BingoCredits);
        return shop->Packs.front()->Items->container().currencies().bingocredits().data(0).amount();
    };
    const auto before = creditsForMoney();
    RoomPlayer player(_game, 1);
    _game.Press("Play");
    player.Buy(1);
    player.PlayRound();
    player.ClaimRewards();
    // This round has earned 5 points, which leaves the player in Cotton. The next round adds
    // another 5 and reaches exactly 500.
    EXPECT_EQ(Loyalty().StatusPoints, 495);
    player.Buy(1);
    player.PlayRound();
    // The player has reached a new loyalty tier in this round. The popup about it appears after the prizes.
    for (int i = 0; i < 100 && !_game.Shows("LoyaltyReachTierPopup"); ++i) {
        // The claim button comes and goes between the prizes, so a failed press is no error here.
        // The loop gives up after 100 steps of half a second, and the checks after it then report
        // what went wrong.
        _game.TryPress("ClaimButton");
        _game.Pass(0.5);
    }
    EXPECT_EQ(Loyalty().StatusPoints, 500);
    _game.Press("Close");
    EXPECT_GT(creditsForMoney(), before);
}

TEST_F(LoyaltyTest, MailedRoundEarnsLoyaltyPoints) {
    pellavo::GameSummaryResponse summary;
    *summary.mutable_finalitems() = practice::MakeItems({{"coins", 500}});
    // The same summary is mailed twice. Each one earns 5 points, so the first leads from 490 to
    // 495, and the second to the 500 of the next tier.
    for (const int points : {495, 500}) {
        practice::MailSummary(_game.OnServer(), 1, summary);
        _game.Press("GotIt");
        // The points have to arrive before the prize is claimed: they come with the opened
        // summary, not with the claim button.
        _game.WaitUntil([&] { return Loyalty().StatusPoints == points; }, "the loyalty points");
        _game.Press("ClaimButton");
    }
    _game.WaitFor("LoyaltyReachTierPopup");
}

// Doesn't use the fixture, because that starts at level 16, where loyalty is already unlocked.
// This player starts one level below and is lifted on the server while the lobby is open. The
// awaited text belongs to the popup that explains the programme.
TEST(NewcomersLoyaltyTest, LoyaltyIsExplainedWhenUnlocked) {
    Game game({}, "assets", {.seed = 1, .level = 15});
    game.EnterLobby();
    practice::LiftToLevel(game.OnServer(), 16);
    game.WaitFor("Golden Spin Bonus");
}

// One long walk through the screens, in which each part builds on the points and the open popups
// that the part before has left. A new step therefore has to restore both, or the numbers further
// down no longer fit.
TEST_F(LoyaltyTest, LoyaltyPopupsFitAllScreens) {
    // Waits for a name or text that proves that the popup is there, then gives its animations two
    // seconds to finish, so that the picture doesn't depend on the moment.
    const auto look = [&](const char* popup, const std::string& words) {
        _game.WaitFor(words);
        _game.Pass(2);
        _game.CheckScreen(popup);
    };
    EXPECT_EQ(Loyalty().StatusPoints, 490);
    EXPECT_EQ(
        CompareWithScreen({{"Disc/Curtain", "progression/loyalty/cotton"}, {"Disc/Way", "ring-gold filled to 0.98"}}),
        "");
    _game.Press("Shop");
    look("loyalty-in-the-shop", "ShopPopup");
    _game.Press("Loyalty");
    _game.WaitFor("Golden Spin Bonus");
    _game.Press("Close");
    _game.Pass(1);
    _game.Press("Close");
    _game.Press("Inbox");
    look("loyalty-in-the-inbox", "MailTab");
    _game.Press("Close");
    _game.Press("Player");
    look("loyalty-in-the-passport", "PassportPopup");
    _game.Press("Close");
    _game.Pass(1);
    Loyalty().ShowInfoPopup(PopupDisplayMode::Regular);
    look("loyalty-info", "Golden Spin Bonus");
    // Each pair names a place and what is visible there. Several texts at one place are joined
    // with a bar, and an empty text means that nothing is to be seen. The bar's 0.98 is 490 / 500.
    EXPECT_EQ(
        CompareWithScreen({{"OwnStage/OwnName", "Cotton"}, {"OwnStage/Own", "progression/loyalty/cotton"},
            {"NextStage/NextName", "Linen"}, {"NextStage/Next", "progression/loyalty/linen"}, {"Rod/Count", "490/500"},
            {"Rod/Points", "bar-gold filled to 0.98"}, {"Rings/Object(Clone)/Golden", "ring-gold"},
            {"Object(Clone)/SafetyPoint", "Checkpoint"}, {"Side/Days", "Your points are safe for 29 days"},
            {"TierColumn(Clone)/Name", "Cotton|Linen|Corduroy|Tweed|Satin|Silk|Taffeta|Velvet|Brocade"},
            {"TierColumn(Clone)/Own", "row-own"}, {"TierColumn(Clone)/Next", "row-ice"}}),
        "");
    // Find returns the first column, which belongs to Cotton, so this fails if the mark is on
    // another tier.
    EXPECT_TRUE(IsSeen(*stage::Get<stage::Scene>().Find("TierColumn(Clone)")->Descendant("Own")))
        << "the player's own tier is the first one";
    // The popup has a column for each loyalty status, with the bonuses of that status.
    for (const char* const bonus : {"+20%", "+40%", "$60.00", "$100.00", "72 Hours", "120 Hours", "x9", "+4000", "Yes"})
        EXPECT_EQ(CompareWithScreen({{"Values/Object(Clone)", bonus}}), "");
    _game.Press("Questions");
    _game.Press("Ask");
    look("loyalty-questions", "Answer");
    EXPECT_EQ(TextAt("Question"), "How do I earn status points?");
    EXPECT_TRUE(TextAt("Answer").starts_with("With every round")) << TextAt("Answer");
    _game.Press("Ask");
    _game.Pass(1);
    EXPECT_FALSE(_game.Shows("Answer")) << "another press must hide it, and leave no gap";
    _game.Press("Close");
    _game.Pass(1);
    _game.Press("Close");
    // Raise the points on the server first, to 490 + 15 = 505. The client is then told of the same
    // step and passes 500, which opens the popup about a new tier. 5 of Linen's 1000 points fill
    // the ring to 0.005.
    practice::GainPoints(_game.OnServer(), 15);
    Loyalty().ShowAchievements(490, 505);
    look("loyalty-tier", "LoyaltyReachTierPopup");
    EXPECT_EQ(
        CompareWithScreen({{"Disc/Curtain", "progression/loyalty/linen"}, {"Disc/Way", "ring-gold filled to 0.005"}}),
        "");
    EXPECT_EQ(CompareWithScreen({{"OwnStage/OwnName", "Linen"}, {"OwnStage/Own", "progression/loyalty/linen"},
                  {"NextStage/NextName", "Corduroy"}, {"Rod/Count", "5/1000"}, {"Rings/Object(Clone)/Golden", ""},
                  {"BonusRow(Clone)/Value", "x2|+5%|+1|+500|$30.00|+5%|+5%|+5%|+1|36 Hours|-"}}),
        "");
    _game.Press("Close");
    // The expected count fits Linen's bonus of x2: 505 + 2 * 300 = 1105, which is 605 points into
    // the tier. The reported step stays within Linen but passes a safety point, so the popup is
    // the one about a milestone.
    practice::GainPoints(_game.OnServer(), 300);
    Loyalty().ShowAchievements(900, 1105);
    look("loyalty-safe", "LoyaltyReachMilestonePopup");
    EXPECT_EQ(CompareWithScreen({{"Rod/Count", "605/1000"}, {"Rings/Object(Clone)/Golden", "ring-gold"}}), "");
    _game.Press("Close");
    // Report more points than the player has on the server. When the server corrects the number, the popup about lost
    // points opens.
    Loyalty().ShowAchievements(1300, 1400);
    look("loyalty-lost", "LoyaltyRunoutPopup");
    // The client has just been told 1400 points, but the popup shows the 1105 from the server:
    // 1105 - 500 = 605.
    EXPECT_EQ(CompareWithScreen({{"OwnStage/OwnName", "Linen"}, {"Rod/Count", "605/1000"}}), "");
    _game.Press("Close");
    _game.Pass(1);
    _game.Press("Inbox");
    look("loyalty-adds-to-spins", "Spin +5%");
    _game.Press("Close");
    _game.Pass(1);
    // Beyond the last milestone, the bar stays full.
    Loyalty().StatusPoints = 1'000'000;
    Loyalty().ShowInfoPopup(PopupDisplayMode::Regular);
    _game.Pass(3);
    EXPECT_EQ(CompareWithScreen({{"Rod/Count", "125,000/125,000"}, {"OwnStage/OwnName", "Brocade"},
                  {"Frame/NextStage/NextName", ""}, {"Rings/Object", "ring-dark"}, {"TierColumn(Clone)/Own", "row-own"},
                  {"TierColumn(Clone)/Next", ""}}),
        "");
    // Collects the names of all columns that show the mark of the player's own tier. Comparing the
    // whole text also proves that no second column is marked.
    std::string own;
    stage::Get<stage::Scene>().Root().ForEach([&](stage::Object& column) {
        if (column.Name() == "TierColumn(Clone)" && IsSeen(*column.Descendant("Own")))
            own += column.Descendant("Name")->Find<stage::Text>()->GetText();
    });
    EXPECT_EQ(own, "Brocade");
    stage::Object& columns = *stage::Get<stage::Scene>().Find("Columns");
    const stage::Object& tiers = *columns.Descendant("Tiers");
    // Takes the last column, which is Brocade's, and converts its position into the space of the
    // visible area. If it lies inside, the table has scrolled to its end.
    const stage::Transform& last = tiers.Child(tiers.ChildCount() - 1)->GetTransform();
    EXPECT_TRUE(columns.GetRect()->LocalRect().Contains(columns.GetTransform().PointToLocal(last.Position()).XY()))
        << "the table opens at the player's own tier";
    _game.CheckScreen("loyalty-highest");
}

TEST_F(LoyaltyTest, PopupsTellHowLongPointsAreSafe) {
    // Changes the end of the protection on the server alone, in milliseconds. The client learns of
    // it through the fetch, and that opens the reminder.
    const auto protectPointsFor = [&](std::chrono::hours time) {
        _game.OnServer().Change<practice::StatusPoints>().set_shieldendsat(
            practice::Now(_game.OnServer()) + std::chrono::milliseconds(time).count());
        Loyalty().FetchLoyalty({});
        _game.WaitFor("LoyaltyRemindPopup");
    };
    protectPointsFor(std::chrono::hours(10));
    _game.Pass(2);
    _game.CheckScreen("loyalty-last-day");
    // A little time has passed since the protection was set to 10 hours, so the display has
    // already dropped to 9h 59m.
    EXPECT_EQ(
        CompareWithScreen({{"OwnStage/OwnName", "Cotton"}, {"Rod/Count", "490/500"}, {"TimeLeft/Time", "9h 59m"}}), "");
    _game.Press("Close");
    _game.Pass(1);
    Loyalty().ShowInfoPopup(PopupDisplayMode::Regular);
    _game.Pass(1);
    // With less than a day left, the popup shows the hours and minutes in place of the days. With
    // 40 hours it is the other way round, and the day that has begun isn't counted: 40 / 24 gives
    // 1 day.
    EXPECT_EQ(CompareWithScreen({{"Side/Days", ""}, {"TimeLeft/Time", "9h 59m"}}), "");
    _game.Press("Close");
    _game.Pass(1);
    protectPointsFor(std::chrono::hours(40));
    _game.Press("Close");
    _game.Pass(1);
    Loyalty().ShowInfoPopup(PopupDisplayMode::Regular);
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Side/Days", "Your points are safe for 1 day"}, {"TimeLeft/Time", ""}}), "");
}

}  // namespace
}  // namespace Engine
