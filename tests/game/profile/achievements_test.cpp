// Achievements, which pay a reward for each stage, and badges.
#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_service.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/pending_reward.h"
#include "game/profile/achievements/accomplishment_feature.h"
#include "game/profile/achievements/achievement_popup.h"
#include "game/profile/achievements/badge_feature.h"
#include "game/session/bingo_actions.h"
#include "game/session/button_counts.h"
#include "practice/achievements.pb.h"
#include "practice/deeds.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/screen/image.h"
#include "tests/game/game.h"
#include "tests/game/reading.h"
#include "tests/game/sound_recorder.h"

namespace Engine {
namespace {

// These tests play the game against a practice server that runs with it, and check that progress
// made on the server turns into stages to claim, prizes and badge animations. Deeds are counted on
// the server, news of them travels to the game, and a press on the screen then claims a prize or
// starts an animation. Balances are compared with those read earlier in the same test, so the
// starting amounts don't matter. Time moves on in the game when a test passes or waits for it,
// which is why waits stand between a change and its check.
class AchievementsTest : public testing::Test {
protected:
    AchievementsTest() { _game.EnterLobby(2); }

    // Starts from the lobby with the passport closed, because the first press is on the lobby's
    // button. The wait at the end lets the category finish opening before a test reads its rows.
    void OpenCategory() {
        _game.Press("Player");
        _game.Press("AchievementsTab");
        _game.Press("At the table");
        // Press the category again, as in a double tap. It must stay open.
        _game.TryPress("At the table");
        _game.Pass(1);
    }
    // Counts the achievements with a prize waiting, not the completed stages. With 250 bingos, the
    // stages for 20 and for 200 are both complete, but the result is 1, because the second can be
    // claimed only after the first.
    static std::int64_t Claimable() { return Game::GetFeature<AccomplishmentFeature>()->SumClaimableAccomplishments(); }

    // Level 12 is high enough for achievements to be shown. The last test leaves the level out,
    // and so starts below it.
    Game _game{{}, "assets", {.seed = 1, .level = 12}};
};

TEST_F(AchievementsTest, EachStageIsClaimedOnce) {
    const std::int64_t points = Game::Held(ItemType::AccomplishmentPoints),
                       credits = Game::Held(ItemType::BingoCredits);
    practice::Count(_game.OnServer(), "bingos", 250);
    // The news must reach the game in the lobby, before the passport is opened.
    _game.WaitFor("Bingo winner");
    _game.TakePicture("achievement-reached");
    _game.Press("Player");
    _game.Press("AchievementsTab");
    _game.Pass(2);
    // Where several objects match a path, their texts are joined with a bar. Both categories are
    // still closed here, so the mark on the head is what leads the player to the prize.
    EXPECT_EQ(CompareWithScreen({{"AchievementCategoryItem(Clone)/Head/Name", "At the table|On the tour"},
                  {"Head/News", "badge"}, {"AchievementsTab/News/Number", "1"}}),
        "");
    _game.Press("Close");
    EXPECT_EQ(Claimable(), 1);
    OpenCategory();
    _game.CheckScreen("achievements-open");
    EXPECT_EQ(CompareWithScreen({{"ClaimAll", ""}}), "") << "there is only one prize";

    // The category counts stages: five achievements of five stages make 25. The progress shown
    // stops at what the current stage needs, so 250 bingos appear as 20/20.
    EXPECT_EQ(
        CompareWithScreen({{"AchievementCategoryItem(Clone)/Head/Progress", "0/25"}, {"Top/Title", "Bingo winner"},
            {"Top/Stage", "0/5"}, {"PassportAchievementItem(Clone)/Words", "Call 20 bingos."},
            {"PassportAchievementItem(Clone)/Points", "+10 points"}, {"Progress/Words", "20/20"},
            {"PassportAchievementItem(Clone)/Claim", "button"}}),
        "");

    // The player has called 250 bingos, which complete two stages. Claim the first one.
    _game.Press("Claim");
    _game.WaitFor("Call 200 bingos.");
    EXPECT_TRUE(_game.Shows("+20 points"));
    _game.Pass(3);
    EXPECT_EQ(Game::Held(ItemType::AccomplishmentPoints), points + 10);
    EXPECT_EQ(Game::Held(ItemType::BingoCredits), credits + 2);
    _game.Press("Claim");
    // Close the passport while the prizes are still flying. None of them may be lost.
    _game.Press("Close");
    _game.Pass(3);
    // The first stage paid 10 points and 2 credits, and the second pays 20 points and 4 credits,
    // so the totals are 30 and 6.
    EXPECT_EQ(Game::Held(ItemType::AccomplishmentPoints), points + 30);
    EXPECT_EQ(Game::Held(ItemType::BingoCredits), credits + 6);
    // The game's balance and the server's must agree. A prize that was only drawn on the screen,
    // or only booked on the server, would show up here.
    EXPECT_EQ(practice::Held(_game.OnServer(), "bingoCredits"), credits + 6);
    EXPECT_EQ(Claimable(), 0);
    OpenCategory();
    EXPECT_EQ(CompareWithScreen({{"AchievementCategoryItem(Clone)/Head/Progress", "2/25"}, {"Top/Stage", "2/5"},
                  {"PassportAchievementItem(Clone)/Claim", ""}, {"Head/News", ""}, {"AchievementsTab/News/Number", ""},
                  {"Points/Number", "40"}, {"Stages/Number", "2"}}),
        "");
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
}

TEST_F(AchievementsTest, ProgressIsRestoredAfterReconnecting) {
    OpenCategory();
    practice::Player& player = _game.OnServer();
    // The bingos are also entered as already told, so the server has no news left to send about
    // them. The game can learn of them only by asking again after the lost connection.
    practice::Count(player, "bingos", 250);
    (*player.Change<practice::Achieved>().mutable_told())["bingos"] = practice::TimesDone(player, "bingos");
    player.Drop();
    _game.Pass(5);
    // The jump from no bingos to 250 passes two tiers of the badge, but waits as one animation.
    EXPECT_EQ(Game::GetFeature<BadgeFeature>()->PendingBadgeAnimations().size(), 1);
    EXPECT_EQ(CompareWithScreen({{"ProfileTab/News/Number", "1"}, {"Place/Number", "21st"}}), "");
    EXPECT_EQ(Claimable(), 1);
    // The category was opened before the connection was lost. Its row must have been refreshed in
    // place, or there would be no button to press.
    _game.Press("Claim");
    _game.WaitFor("Call 200 bingos.");
}

TEST_F(AchievementsTest, OnlyOneCategoryIsOpen) {
    OpenCategory();
    const stage::Transform& arrow =
        stage::Get<stage::Scene>().Find("AchievementCategoryItem(Clone)")->Descendant("Head/Arrow")->GetTransform();
    // The angle is read while the category is open, to be compared after it closes. The absolute
    // difference accepts a turn in either direction: from 90 to 270 or from 270 to 90 both give
    // 180.
    const float open = arrow.Rotation();
    EXPECT_TRUE(_game.Shows("Bingo winner"));
    EXPECT_FALSE(_game.Shows("On the tour"));
    _game.Press("At the table");
    // A double tap must count as one press when closing too. Otherwise the second press would open
    // the category again.
    _game.TryPress("At the table");
    _game.Pass(1);
    EXPECT_FALSE(_game.Shows("Bingo winner"));
    EXPECT_NEAR(std::abs(arrow.Rotation() - open), 180, 1) << "the arrow turns";
    _game.Press("On the tour");
    _game.Pass(1);
    EXPECT_TRUE(_game.Shows("Wheel spinner"));
    EXPECT_FALSE(_game.Shows("At the table"));
}

TEST_F(AchievementsTest, ClaimingTwiceBeforeTheAnswerPaysOnce) {
    practice::Count(_game.OnServer(), "bingos", 20);
    _game.Pass(5);
    const std::int64_t credits = Game::Held(ItemType::BingoCredits);
    // The answer to the first claim is held back for longer than the loop takes, so the second
    // press comes while the first claim is still open. Closing the passport in between makes the
    // list start afresh, so the pending claim must be remembered outside it. The later wait of 15
    // outlasts the delay of 8.
    _game.server.DelayNext("AccomplishmentClaim", 8);
    for (int i = 0; i < 2; ++i) {
        OpenCategory();
        _game.Press("Claim");
        if (i == 0) _game.Press("Close");
    }
    _game.Pass(15);
    EXPECT_FALSE(_game.Shows("DefaultSystemAlert"));
    EXPECT_EQ(Claimable(), 0);
    EXPECT_EQ(Game::Held(ItemType::BingoCredits), credits + 2);
}

TEST_F(AchievementsTest, ClaimAllClaimsTheWholeCategory) {
    const std::int64_t points = Game::Held(ItemType::AccomplishmentPoints),
                       credits = Game::Held(ItemType::BingoCredits);
    for (const char* const deed : {"bingos", "daubs", "powerups"}) practice::Count(_game.OnServer(), deed, 400);
    // The player has done each of these three things 400 times. Each has its own achievement: two of them complete two
    // stages, the third completes only one.
    _game.Pass(1);
    OpenCategory();
    EXPECT_EQ(Claimable(), 3);
    EXPECT_TRUE(_game.Shows("Claim these"));
    _game.CheckScreen("achievements-claim-all");
    // Claims one stage of each of the three achievements: 3 times 10 points and 3 times 2 credits.
    // Two achievements then have their second stage waiting, so the button stays.
    _game.Press("ClaimAll");
    _game.Pass(4);
    EXPECT_TRUE(_game.Shows("Claim these"));
    EXPECT_EQ(Game::Held(ItemType::AccomplishmentPoints), points + 30);
    EXPECT_EQ(Game::Held(ItemType::BingoCredits), credits + 6);
    EXPECT_EQ(practice::Held(_game.OnServer(), "accomplishmentPoints"), points + 30);
    EXPECT_EQ(Claimable(), 2);
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
}

TEST_F(AchievementsTest, LastStageCompletesTheAchievement) {
    practice::Count(_game.OnServer(), "bingos", 1'000'000);
    _game.Pass(1);
    OpenCategory();
    // All five stages are complete from the start, but they are offered one after another. The
    // count stays at 1 until the last claim, and the wait lets each prize arrive before the next
    // press.
    for (int stage = 1; stage <= 5; ++stage) {
        EXPECT_EQ(Claimable(), 1) << stage;
        _game.Press("Claim");
        _game.Pass(4);
    }
    EXPECT_EQ(Claimable(), 0);
    // The completed achievement moves to the end of the list, and promises nothing more.
    EXPECT_EQ(CompareWithScreen({{"Top/Stage", "0/5|0/5|0/5|0/5|5/5"}, {"Head/News", ""},
                  {"PassportAchievementItem(Clone)/Claim", ""},
                  {"PassportAchievementItem(Clone)/Points", "+10 points|+10 points|+10 points|+10 points"},
                  {"Rows/InventoryItemPair/InventoryItemPair text", "2|2|2|2"},
                  {"PassportAchievementItem(Clone)/Done", "inset"}}),
        "");
}

TEST_F(AchievementsTest, ACompleteTierIsClaimedAndSharedOnce) {
    // Read before the popup is created, because the reward is granted while the popup's data is
    // being put together.
    const std::int64_t gems = Game::Held(ItemType::Gems);
    // Keeps the answer of each call. Comparing the whole list with a single false checks both the
    // answer and that the callback ran once, although the button was pressed twice.
    std::vector<bool> shared;
    Game::GetService<IPopupService>()->Show(Game::GetService<IControllerFactory>()->Create<AchievementPopupController>(
        CompletedTier{.Room = "The Harbour Light",
            .Name = "Set 1",
            .Next = "Next: set 2",
            .Reward =
                Game::GetService<InventoryBingoService>()->Grant(practice::MakeItems({{"coins", 500}, {"gems", 2}})),
            .OnShare = [&](bool isShared) { shared.push_back(isShared); }}));
    _game.WaitFor("Set 1 completed!");
    _game.Pass(1);
    _game.CheckScreen("achievement-tier");
    EXPECT_EQ(CompareWithScreen({{"Paper/Next", "Next: set 2"}}), "");
    _game.Press("ClaimButton");
    _game.TryPress("ClaimButton");
    _game.WaitUntil([&] { return !_game.Shows("AchievementPopupView"); }, "the popup to close");
    EXPECT_EQ(Game::Held(ItemType::Gems), gems + 2);
    EXPECT_EQ(shared, std::vector{false}) << "the player hasn't ticked \"Share\"";
}

TEST_F(AchievementsTest, OutdatedAnswersDontLowerProgress) {
    const auto badges = Game::GetFeature<BadgeFeature>();
    // The answers are lost. When the game repeats its requests, the server sends the same answers again.
    for (const char* const command : {"BadgeFetch", "AccomplishmentFetch"}) _game.server.DropNextAnswer(command);
    // Both requests must go out before the bingos are counted, so that the stored answers still
    // say that there are none. The long wait then gives the game time to repeat the requests and
    // receive these old answers after the newer progress.
    badges->FetchBadges({});
    Game::GetFeature<AccomplishmentFeature>()->FetchAccomplishments({});
    _game.Pass(1);
    practice::Count(_game.OnServer(), "bingos", 20);
    _game.Pass(30);
    EXPECT_EQ(std::ranges::find(badges->GetBadges(), "caller", &pellavo::SharedBadge::id)->tier(), 1);
    EXPECT_EQ(Claimable(), 1);
}

TEST_F(AchievementsTest, BadgeLevelUpIsAnimatedOnce) {
    practice::Count(_game.OnServer(), "bingos", 250);
    _game.WaitFor("BadgeCaller(Clone)");
    EXPECT_EQ(
        CompareWithScreen({{"BadgeCaller(Clone)/Earned", "badges/caller"}, {"BadgeCaller(Clone)/Tier/Number", "2"},
            {"Note/Message", "A badge for your bingos! Nobody outshouts you now."}}),
        "");
    _game.Pass(6);
    _game.Press("Player");
    _game.WaitFor("PassportPopup");
    // The recorder has to exist before the loop below, in which the animation plays.
    SoundRecorder sounds(_game);
    // The 24 steps of 0.1 add up to 2.4 and run whether or not PICTURES is set. Setting it only
    // saves a picture at each step, to look at the animation.
    for (int moment = 0; moment < 24; ++moment) {
        if (std::getenv("PICTURES")) _game.TakePicture("badge-" + std::to_string(moment));
        _game.Pass(0.1);
    }
    EXPECT_EQ(CompareWithScreen({{"ProfileTab/News/Number", ""}, {"BadgeTraveller/Tier", ""}}), "");
    EXPECT_TRUE(sounds.Heard("sfx_Badge_rises"));
    _game.Press("Close");
    _game.Pass(1);
    _game.Press("Player");
    _game.Pass(0.5);
    EXPECT_FALSE(_game.Shows("BadgeLevelUpAnimation")) << "the animation plays only once";
    _game.Press("BadgeCaller");
    _game.Pass(0.5);
    EXPECT_EQ(CompareWithScreen({{"AboutCaller/Words", "Call bingo."}, {"OnTheWay/Next/Number", "3"},
                  {"OnTheWay/Progress/Words", "250/900"}}),
        "");
    _game.Press("BadgeHost");
    _game.Pass(0.5);
    EXPECT_EQ(CompareWithScreen({{"AboutCaller/Words", ""}, {"AboutHost/Words", "Send gifts to friends."},
                  {"OnTheWay/Next/Number", "1"}, {"OnTheWay/Progress/Words", "0/5"}}),
        "")
        << "a press elsewhere hides the words";
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
}

TEST_F(AchievementsTest, SeveralBadgesAreAnimatedInTurn) {
    practice::Count(_game.OnServer(), "bingos", 20);
    practice::Count(_game.OnServer(), "gifts", 5);
    _game.Pass(6);
    _game.Press("Player");
    // The pairs stand in the order in which the badges must fly. The first names its type, so that
    // the compiler can read the braces after it as the same type.
    for (const auto& [badge, place] : {std::pair("badges/caller", "BadgeCaller"), {"badges/host", "BadgeHost"}}) {
        const auto isBright = [] {
            stage::Object* const flying = stage::Get<stage::Scene>().Find("Flying");
            // The flying badge may not exist yet when the wait begins, so a null result means "not
            // yet" and isn't an error.
            return flying && flying->IsActive() &&
                   flying->Descendant("Light")->Find<stage::Image>()->GetColor().a > 0.3f;
        };
        _game.WaitUntil(isBright, badge);
        _game.Pass(0.3);
        EXPECT_EQ(CompareWithScreen({{"Flying/Badge", badge}}), "");
        stage::Object& all = stage::Get<stage::Scene>().Root();
        // Both badges fly as the object of the same name, so the first must land before the loop
        // looks for the second. Its position is read after it has become inactive, which is why
        // it's looked up from the root.
        _game.WaitUntil([&] { return !all.Descendant("Flying")->IsActive(); }, "the badge to land");
        const auto placeOf = [](const stage::Object* object) { return object->GetTransform().Position(); };
        const stage::Vector3 flown = placeOf(all.Descendant("Flying")), own = placeOf(all.Descendant(place));
        EXPECT_NEAR(flown.x, own.x, 0.01f) << "the badge must fly to its own place";
        EXPECT_NEAR(flown.y, own.y, 0.01f);
    }
}

// Players below the level for achievements must not be told about their progress, even after a restart or a lost
// connection.
TEST(FirstAchievementsTest, ProgressIsHiddenBelowTheirLevel) {
    Game game{{}, "assets", {.seed = 1}};
    game.EnterLobby(2);
    // Looks the feature up at each call, so it also reads the right one after the game has started
    // again.
    const auto claimable = [] { return Game::GetFeature<AccomplishmentFeature>()->SumClaimableAccomplishments(); };
    const auto risen = [] { return Game::GetFeature<BadgeFeature>()->PendingBadgeAnimations().size(); };
    practice::Count(game.OnServer(), "bingos", 20);
    game.OnServer().Drop();
    game.Pass(5);
    EXPECT_EQ(risen(), 0);
    game.StartAgain();
    game.WaitFor("WorldTour");
    game.Pass(2);
    EXPECT_EQ(claimable(), 0);
    pellavo::GameSummaryResponse summary;
    // The experience lifts the player to the level for achievements. No more bingos are counted,
    // so the claimable stage and the badge below come from the 20 that were called earlier: hidden
    // progress is kept, not lost. The summary has to be passed, but isn't read.
    practice::GainXp(game.OnServer(), 2000, summary);
    game.Pass(2);
    EXPECT_EQ(claimable(), 1);
    EXPECT_EQ(risen(), 1);
}

}  // namespace
}  // namespace Engine
