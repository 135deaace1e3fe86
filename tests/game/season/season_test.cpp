// The season pass, from the announcement of a season to the letter that ends it.
#include "framework/ui/popups/popup_service.h"
#include "game/guide/tooltip_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/trade_feature.h"
#include "game/island/treasure_island_feature.h"
#include "game/lobby/lobby_tile.h"
#include "game/player/user_level_feature.h"
#include "game/season/highway_pass_feature.h"
#include "practice/features/mail.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/season.pb.h"
#include "practice/wallet.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "protocol/cmdHighwayPassClaimRewards.pb.h"
#include "protocol/cmdHighwayPassIntro.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/screen/text.h"
#include "stage/system/preferences.h"
#include "tests/game/driving.h"
#include "tests/game/game.h"
#include "tests/game/reading.h"
#include "tests/game/sound_recorder.h"

namespace Engine {
namespace {

using Lane = HWPDLRewardLayer;

// Ten minutes before a season ends.
constexpr practice::UtcTime LateThatDay =
    std::chrono::sys_days{std::chrono::January / 10 / 2027} + std::chrono::hours{23} + std::chrono::minutes{50};

// The fixed seed and player level make runs repeatable. The season level travels as a text option:
// At(3) adds "--season-level 3". Tests can append more options to the result before they start the
// game.
practice::Options At(int seasonLevel, practice::UtcTime start = practice::Options().start) {
    return {.start = start, .seed = 5, .level = 13, .more = {"--season-level " + std::to_string(seasonLevel)}};
}

practice::Player& OnServer(Game& game) { return game.OnServer(); }

// Compares what the game shows as held with what the practice server has stored, for these three
// currencies only. Power-ups and chests need checks of their own. Call it when rewards have
// arrived on both sides, or the amounts still differ.
void ExpectItemsMatchServer(Game& game) {
    constexpr std::pair<ItemType, const char*> Kinds[] = {
        {ItemType::Coins, "coins"}, {ItemType::BingoCredits, "bingoCredits"}, {ItemType::Gems, "gems"}};
    for (const auto& [type, name] : Kinds) EXPECT_EQ(Game::Held(type), practice::Held(OnServer(game), name)) << name;
}

// Lets a second pass first, so that a popup that has just opened isn't checked in the middle of
// its appearance. The name "road" is checked as "season-road".
void CheckScreen(Game& game, const std::string& name) {
    game.Pass(1);
    game.CheckScreen("season-" + name);
}

// Needs the open road of a season. It stops at the confirmation, before the pass is claimed there,
// so the golden lane isn't open yet. Both offers have a button named BuyPass, and a press by name
// alone takes the golden one while neither pass is owned.
void BuyGoldenPass(Game& game) {
    game.Press("OpenLane");
    game.Press("BuyPass");
    game.WaitFor("HwpPurchaseConfirmationPopup");
}

// Removes the popup with the gifts of this pass. A season can have a different one for each pass.
void RemoveGiftPopupOf(Lane lane) {
    const auto season = Game::GetFeature<HighwayPassFeature>()->CurrentSeason();
    // The season holds its configuration as a pointer to const, so the change is made in a copy,
    // which then replaces the original. The season must already have a configuration. Only the
    // season that is current now is changed, not one that is installed later.
    HighwayPassSeasonConfig configuration = *season->Configuration;
    (lane == Lane::Golden ? configuration.PurchaseGiftPopup : configuration.PurchaseDiamondGiftPopup) = "none";
    season->Configuration = std::make_shared<const HighwayPassSeasonConfig>(configuration);
}

TEST(SeasonTest, MissingAnswersDontBlockPurchases) {
    practice::Options options = At(3);
    options.more.push_back("--island");
    Game game({}, "assets", options);
    // Each delay of an hour holds back one answer only. A second request for the same data is
    // answered normally, which is what the end of this test relies on.
    for (const char* const command : {"HighwayPassIntro", "TreasureIslandGet"}) game.server.DelayNext(command, 3600);
    game.EnterLobby(1);
    bool isMyTurn = false;
    // The callback runs when it is this trade's turn. No time passes before the check, so the
    // trade must start at once, although two answers are still on their way.
    Game::GetFeature<TradeFeature>()->RunLongTrade(stage::InAnyCase([&](const auto&) { isMyTurn = true; }));
    EXPECT_TRUE(isMyTurn) << "a missing answer must not block claims and purchases";
    // Two minutes are far less than the hour of delay. If the season and the island are there
    // afterwards, they came from new requests and not from the delayed answers.
    game.Pass(120);
    EXPECT_TRUE(game.Shows("HwpIntroPopup")) << "the season must be requested again without a restart";
    EXPECT_TRUE(Game::GetFeature<TreasureIslandFeature>()->TryGetTreasureIslandData());
    EXPECT_TRUE(isMyTurn);
}

TEST(SeasonTest, PointsFetchAMissingSeason) {
    Game game({}, "assets", At(3));
    // An empty answer leaves the game without a season, though the server has one. The points
    // deposited below must then make the game ask again.
    game.server.AnswerNext("HighwayPassIntro", pellavo::HighwayPassIntroResponse());
    game.EnterLobby(2);
    const auto feature = Game::GetFeature<HighwayPassFeature>();
    ASSERT_FALSE(feature->CurrentSeason());
    // Grant books the points on the server and Deposit hands them to the game. The season fetched
    // because of them already includes these 10 points, so adding them once more would show 20.
    Game::GetService<InventoryBingoService>()->Deposit(
        practice::Grant(OnServer(game), practice::MakeItems({{"highwayPassPoints", 10}})));
    game.WaitFor("HwpIntroPopup");
    EXPECT_EQ(feature->CurrentSeason()->PointsOnLevel(), 10) << "the points are counted only once";
    // The recorder must exist before the road opens, because the engine is heard while the car
    // drives to its place.
    SoundRecorder sounds(game);
    game.Press("HaveALook");
    game.WaitFor("HighwayPassPopup");
    game.WaitUntil([&] { return IsDriving(game, "Levels"); }, "the car to drive off");
    game.Pass(2);
    // The bar shows the share of the level that is done: 10 of 50 points fill 0.2 of it. Ten more
    // points fill 0.4.
    EXPECT_EQ(CompareWithScreen({{"Track/Points", "10/50"}, {"Track/Fill", "bar-gold filled to 0.2"}}), "");
    EXPECT_TRUE(sounds.Heard("sfx_season_engine"));
    EXPECT_FALSE(IsDriving(game, "Levels")) << "the car has arrived";
    // The points of a letter can arrive while the road is open.
    Game::GetService<InventoryBingoService>()->Deposit(
        practice::Grant(OnServer(game), practice::MakeItems({{"highwayPassPoints", 10}})));
    game.WaitUntil([&] { return IsDriving(game, "Levels"); }, "the car to drive on");
    game.Pass(2);
    EXPECT_EQ(CompareWithScreen({{"Track/Points", "20/50"}, {"Track/Fill", "bar-gold filled to 0.4"}}), "");
    game.Press("Close");
    game.Pass(1);
    // Some buttons outside the season lead directly to the passes.
    feature->ShowMainPopup(true);
    game.WaitFor("BuyPass");
}

TEST(SeasonTest, SeasonBeginsWhenThePlayerReachesItsLevel) {
    Game game({}, "assets", {.seed = 5, .level = 5});
    game.EnterLobby(2);
    ASSERT_FALSE(game.Shows("SeasonPass"));
    // The xp is gained on the server first, and the summary then tells the game about it, as after
    // a round. The new level is read from the server instead of being written down here, so the
    // two can't disagree.
    pellavo::GameSummaryResponse summary;
    practice::GainXp(OnServer(game), 100'000, summary);
    summary.mutable_finaluserstate()->mutable_level()->set_current(practice::LevelOf(OnServer(game)));
    summary.mutable_deltas()->set_xp(100'000);
    Game::GetFeature<UserLevelFeature>()->OnRideFinished(summary);
    game.WaitFor("SeasonPass");
    // The prizes depend on the player's tier.
    for (const char* const prize : {"6000 coins", "10.5K coins"}) {
        game.Pass(1);
        // Closes whatever is open, so that the tile can be pressed again and the road is built
        // anew with the prizes of the current tier.
        Game::GetService<IPopupService>()->CloseAllPopups(PopupCloseCommand::Close);
        game.Press("SeasonPass");
        game.Pass(1);
        EXPECT_EQ(CompareWithScreen({{"ItemsToClaim", prize}}), "");
        // The game isn't told about this xp. The next turn must find the higher prizes just by
        // opening the road again. After the second turn, the gain has no effect on the test.
        practice::GainXp(OnServer(game), 1'000'000, summary);
    }
}

TEST(SeasonTest, PrizesAndPassCanBeClaimedAndBought) {
    practice::Options options = At(3);
    // With this option, a letter waits in the lobby. When the player closes the announcement of the season, the
    // season's road must open before the letter.
    options.more.push_back("--old-parts 7");
    Game game({}, "assets", options);
    game.EnterLobby();
    game.WaitFor("HwpIntroPopup");
    CheckScreen(game, "curtain");
    EXPECT_EQ(
        CompareWithScreen({{"Stage/SeasonName", "Lantern Season"}, {"TimeLeft/Days", "The season ends in 11 days"},
            {"Stage/Over", ""}, {"Face/Badge/Number", "3"}, {"SeasonPass/Body/Call", "plate-green"}}),
        "");
    EXPECT_TRUE(TextAt("SeasonPass/Plate").starts_with("11d"));
    game.Press("HaveALook");
    game.WaitFor("HighwayPassPopup");
    CheckScreen(game, "road");
    EXPECT_EQ(CompareWithScreen({{"Level/LevelNumber", "3"}, {"NextLevel/NextNumber", "4"}, {"Track/Points", "0/50"},
                  {"Object/SeasonName", "Lantern Season"}, {"TimeLeft/Time", "ends in 11d"},
                  {"ItemsToClaim", "4500 coins|6 credits|12 power-ups"}, {"Golden/Bought/Name", ""},
                  {"Prize(Clone)/Locked/Padlock", "padlock"}, {"Sign/Next", "season/milestone-next"}}),
        "");
    game.Press("Rules");
    game.WaitFor("HighwayPassInfoPopup");
    CheckScreen(game, "rules");
    game.Press("Close");
    // Looks the season up at each call instead of keeping a pointer, so that checks after a fetch
    // see the season that is current then.
    const auto season = [] { return Game::GetFeature<HighwayPassFeature>()->CurrentSeason(); };
    // Claiming works even while the season is being fetched again.
    game.server.DelayNext("HighwayPassIntro", 1);
    Game::GetFeature<HighwayPassFeature>()->FetchActiveSeason();
    game.Press("ClaimPrize");
    game.WaitUntil([&] { return season()->IsClaimed(1, Lane::Free); }, "the first prize to be claimed");
    game.Pass(4);
    ExpectItemsMatchServer(game);

    // Without a gift popup for the diamond pass, the one that appears later must come from the
    // setting of the golden pass. ADiamondPassBringsAGoldenChest checks the opposite case.
    RemoveGiftPopupOf(Lane::Diamond);
    game.Press("OpenLane");
    game.WaitFor("BuyPass");
    CheckScreen(game, "passes");
    EXPECT_EQ(CompareWithScreen({{"GoldenOffer/Name", "Golden pass"}, {"DiamondOffer/Name", "Diamond pass"},
                  {"BuyPass/Row/Price", "$4.99|$9.99"}, {"Presents", "+ epic-closed|+ legendary-closed"},
                  {"Stamps/Object/StampCount", "2|5"}}),
        "");
    game.Press("BuyPass");
    game.WaitFor("HwpPurchaseConfirmationPopup");
    CheckScreen(game, "pass");
    EXPECT_EQ(CompareWithScreen({{"Paper/Ribbon/Title", "Golden pass"}, {"Paper/Ticket", "season/pass-golden"}}), "");
    EXPECT_FALSE(season()->IsOpen(Lane::Golden)) << "the lane must wait until the pass has been claimed";
    // A second press must not grant the gifts twice.
    game.Press("GoOn");
    // The first press may already have removed the button. TryPress then returns false, where
    // Press would expect the button to be there.
    game.TryPress("GoOn");
    game.WaitFor("HwpPurchaseGiftPopup");
    CheckScreen(game, "present");
    EXPECT_EQ(CompareWithScreen({{"Chests", "epic-closed"}}), "");
    EXPECT_FALSE(game.Shows("HallStampCardPopup")) << "the stamp card must not open behind the gifts";
    SoundRecorder sounds(game);
    game.Press("ClaimPresents");
    game.WaitUntil([&] { return season()->IsOpen(Lane::Golden); }, "the lane to open");
    EXPECT_TRUE(sounds.Heard("sfx_claimGoods"));
    // The purchase has also earned stamps, so the stamp card opens.
    game.WaitFor("HallStampCardPopup");
    game.Press("GoOn");
    CheckScreen(game, "unlocked");
    // A golden prize is three times the free one of its level: 13.5K coins against 4500, 18
    // credits against 6, and 36 power-ups against 12. The free coins are missing because they were
    // claimed above. The badge counts 5 prizes, 3 golden and 2 free.
    EXPECT_EQ(
        CompareWithScreen({{"Golden/Bought/Name", "Golden pass"}, {"Diamond/Bought/Name", ""},
            {"ItemsToClaim", "13.5K coins|6 credits|18 credits|12 power-ups|36 power-ups"}, {"Face/Badge/Number", "5"},
            {"Golden/OpenLane/Caption", ""}, {"Diamond/OpenLane/Caption", "Diamond pass"}}),
        "");
    const std::vector<std::string> road = ReadWidgets(*stage::Get<stage::Scene>().Find("Levels"));
    // The road has 20 levels with one diamond prize each. Golden prizes lose their padlock with
    // the purchase, even on levels that the player hasn't reached yet.
    EXPECT_EQ(std::ranges::count(road, "Prize(Clone)/Locked/Padlock padlock"), 20)
        << "only the prizes of the diamond pass are still locked";
    // Each press claims one prize, so five presses take the 2 free and 3 golden ones that are
    // left. Together with the prize claimed before the purchase, this makes the six claimed marks
    // below.
    for (int prizes = 0; prizes < 5; ++prizes) {
        game.Press("ClaimPrize");
        game.Pass(4);
    }
    EXPECT_FALSE(season()->HasAvailableRewards());
    EXPECT_FALSE(stage::Get<stage::Scene>().Find("SeasonPass")->Find<LobbyTile>()->Reason())
        << "the tile must not call for attention any more";
    ExpectItemsMatchServer(game);
    CheckScreen(game, "all-claimed");
    EXPECT_EQ(CompareWithScreen({{"ItemsToClaim", ""}, {"Face/Badge/Number", ""},
                  {"Claimed/Object",
                      "season/claimed|season/claimed|season/claimed|season/claimed|season/claimed|season/claimed"}}),
        "");
    EXPECT_EQ(game.TakeErrors(), std::vector<std::string>());
}

TEST(SeasonTest, PaidPassSurvivesARestart) {
    Game game({}, "assets", At(1));
    game.EnterLobby();
    game.Press("HaveALook");
    BuyGoldenPass(game);
    // Restarts while the confirmation is still open, so the pass is paid for but not claimed. The
    // lane must be open after the restart without any further press in that popup.
    game.StartAgain();
    game.WaitFor("WorldTour");
    stage::Object& tile = *stage::Get<stage::Scene>().Find("SeasonPass");
    EXPECT_EQ(tile.Descendant("Badge/Number")->Find<stage::Text>()->VisibleText(), "2") << "one prize on each lane";
    game.Press("SeasonPass");
    game.WaitFor("HighwayPassPopup");
    EXPECT_TRUE(Game::GetFeature<HighwayPassFeature>()->CurrentSeason()->IsOpen(Lane::Golden));
    EXPECT_EQ(practice::Held(OnServer(game), "chests/silver"), 1);

    // The player gets the pass even if another season has begun, whose configuration isn't loaded yet.
    const auto seasons = Game::GetFeature<HighwayPassFeature>();
    // The golden pass is owned now, so the only pass left to buy is the diamond one. The delay of
    // 3 seconds leaves time to replace the season before the purchase is answered.
    game.Press("OpenLane");
    game.server.DelayNext("PurchaseIntent", 3);
    game.Press("BuyPass");
    // Builds another season object from the same server data. The purchase began with the old
    // object, but its lane must open on the one that is current when the answer arrives.
    seasons->Install(std::make_shared<HighwayPassSeason>(seasons->CurrentSeason()->Intro()));
    game.WaitUntil([&] { return seasons->CurrentSeason()->IsOpen(Lane::Diamond); }, "the second pass");

    // The player now has all passes, so the game must not offer any.
    OnServer(game).Change<pellavo::UserStateGetBeforeResponse>().add_guides("highway_unlock_premium_lane_button");
    game.StartAgain();
    game.WaitFor("WorldTour");
    CheckScreen(game, "tile");
    Game::GetFeature<HighwayPassFeature>()->ShowMainPopup(true);
    game.WaitFor("HighwayPassPopup");
    game.Pass(2);
    EXPECT_FALSE(game.Shows("More prizes"));
    EXPECT_FALSE(Game::GetFeature<TooltipFeature>()->IsTooltipPlaying());
    game.Press("Close");
    // More than enough points for the 50 that a level takes here. LastLevelOffersTheOtherLanes
    // sees HwpBuyLanesPopup at the end of the road, but a player with all passes must not see it.
    Game::GetService<InventoryBingoService>()->Deposit(practice::MakeItems({{"highwayPassPoints", 5000}}));
    game.Pass(2);
    EXPECT_FALSE(game.Shows("HwpBuyLanesPopup"));
}

TEST(SeasonTest, ADiamondPassBringsAGoldenChest) {
    Game game({}, "assets", At(3));
    game.EnterLobby();
    game.Press("HaveALook");
    // Removes the popup of the golden pass, so that the gifts shown below can only come from the
    // diamond pass's own setting.
    RemoveGiftPopupOf(Lane::Golden);
    game.Press("OpenLane");
    game.WaitFor("BuyPass");
    game.Pass(1);
    // Presses the button inside the diamond offer, because the name BuyPass alone would find the
    // golden one.
    game.Press(*stage::Get<stage::Scene>().Find("DiamondOffer")->Descendant("BuyPass"));
    game.WaitFor("HwpDiamondConfirmationPopup");
    CheckScreen(game, "diamond");
    EXPECT_EQ(CompareWithScreen({{"Paper/Ribbon/Title", "Diamond pass"}, {"Paper/Ticket", "season/pass-diamond"}}), "");
    game.Press("GoOn");
    game.WaitFor("HwpPurchaseGiftPopup");
    CheckScreen(game, "diamond-present");
    EXPECT_EQ(CompareWithScreen({{"Chests", "legendary-closed"}}), "");
    game.Press("ClaimPresents");
    game.WaitUntil([] { return Game::GetFeature<HighwayPassFeature>()->CurrentSeason()->IsOpen(Lane::Diamond); },
        "the lane to open");
    // The chests are named differently from the passes: the diamond pass brings a golden chest,
    // while the golden pass brings a silver one, as PaidPassSurvivesARestart checks.
    EXPECT_EQ(practice::Held(OnServer(game), "chests/golden"), 1);
}

// Opens the day's gift first: its calendar appears before the letter, because a new day has begun.
void WaitForLetterAboutTheEnd(Game& game) {
    game.Press("OpenDay");
    // Taps once a second, at most 20 times, until the letter is open. TryPress is needed because
    // there may be nothing to tap at that moment. If the letter never comes, the loop just ends,
    // and the caller's next checks fail.
    for (int taps = 0; taps < 20 && !game.Shows("HighwayPassSeasonEndPopup"); ++taps) {
        game.TryPress("Tap");
        game.Pass(1);
    }
    // The callers skip idle frames to get through the last ten minutes quickly. From here on,
    // every frame counts again.
    game.skipsIdleFrames = false;
}

TEST(SeasonTest, ASeasonEndsWithALetterAndTheNextOneBegins) {
    Game game({}, "assets", At(4, LateThatDay));
    game.EnterLobby();
    game.Press("HaveALook");
    game.WaitFor("HighwayPassPopup");
    game.skipsIdleFrames = true;
    // The game started 600 seconds before midnight, so at most 5 remain after this. The answer to
    // the claim below takes 8 seconds and therefore arrives when the season is over.
    game.Pass(595);
    // The player claims a prize at the last moment, and the answer arrives in the next season.
    game.server.DelayNext("HighwayPassClaimRewards", 8);
    game.Press("ClaimPrize");
    WaitForLetterAboutTheEnd(game);
    CheckScreen(game, "end");
    EXPECT_FALSE(game.Shows("HighwayPassPopup")) << "the road of the old season must close";
    // The 4500 coins of the first prize are missing from what is left, because the player claimed
    // them just before the end, even though that answer came late.
    EXPECT_EQ(CompareWithScreen({{"Paper/SeasonName", "Lantern Season"}, {"Reached/Level", "4"},
                  {"Left", "12 credits, 12 power-ups"}}),
        "");
    // Only one claim is refused. The player confirms the alert, and the same button must then work
    // at the second try.
    game.server.RefuseNext("HighwayPassClaimRewards", 1);
    game.Press("ClaimLeft");
    game.Press("Ok");
    CheckScreen(game, "end-refused");
    EXPECT_TRUE(game.Shows("Close")) << "the player must be able to close the popup";
    game.Press("ClaimLeft");
    game.Pass(0.5);
    EXPECT_FALSE(practice::HasMail(OnServer(game), "highwayPassSeasonEndWithRewards"))
        << "the letter must be deleted once its prizes are claimed";
    game.WaitFor("FrostIntroPopup");
    EXPECT_TRUE(game.Shows("Frost Season"));
    ExpectItemsMatchServer(game);
    // Progress is stored per season. One entry means that only the new season has any.
    EXPECT_EQ(OnServer(game).Recall<practice::Seasons>().progress_size(), 1)
        << "the old season's progress must be deleted";
    game.Press("HaveALook");
    game.WaitFor("Everybody");
    CheckScreen(game, "two-lanes");
    // This season has only two lanes, so the strip of the diamond lane must be absent.
    EXPECT_EQ(CompareWithScreen({{"Object/SeasonName", "Frost Season"}, {"Object/Flag", "season/frost-flag"},
                  {"TimeLeft/Time", "ends in 13d"}, {"Level/LevelNumber", "4"}, {"Road/DiamondStrip", ""}}),
        "");
}

TEST(SeasonTest, LetterWithoutPrizesIsReadOnce) {
    Game game({}, "assets", At(2, LateThatDay));
    game.EnterLobby();
    game.Press("HaveALook");
    // A player at level 2 without a pass has two free prizes. Both must be claimed, or the letter
    // would be the one with prizes.
    for (int prize = 0; prize < 2; ++prize) {
        game.Press("ClaimPrize");
        game.Pass(4);
    }
    // The popup with the passes closes when the season ends.
    game.Press("OpenLane");
    game.skipsIdleFrames = true;
    // The two claims took 4 seconds each, so these 592 complete the 600 seconds until midnight.
    game.Pass(592);
    WaitForLetterAboutTheEnd(game);
    game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Reached/Level", "2"}, {"WithPrizes/Words", ""},
                  {"WithoutPrizes/Words", "You claimed every last prize. The next season has started."}}),
        "");
    game.Press("PutAway");
    game.Pass(1);
    EXPECT_FALSE(practice::HasMail(OnServer(game), "highwayPassSeasonEndNoRewards"));
}

// The rules close together with the road behind them, and nothing covers the lobby afterwards.
TEST(SeasonTest, OpenRulesDontBlockTheNextSeason) {
    Game game({}, "assets", At(4, LateThatDay));
    game.EnterLobby();
    game.Press("HaveALook");
    game.Press("Rules");
    game.skipsIdleFrames = true;
    // Goes at least 20 seconds past midnight, so that the old season has ended and what follows it
    // has had time to open.
    game.Pass(620);
    const auto popups = Game::GetService<IPopupService>();
    game.WaitUntil(
        [&] {
            // Closes one popup at each check, because closing one can bring up the next in the
            // queue. The wait ends when none is active.
            popups->CloseCurrent();
            return !popups->IsActiveAnyPopup();
        },
        "all popups to close");
    // The press reaches the button only if nothing invisible still lies over the lobby.
    game.Press("Shop");
    game.WaitFor("ShopPopup");
}

TEST(SeasonTest, PassPaidAtSeasonEndCountsForTheNext) {
    Game game({}, "assets", At(1, LateThatDay));
    game.EnterLobby();
    game.Press("HaveALook");
    game.Press("OpenLane");
    game.skipsIdleFrames = true;
    game.Pass(590);
    // At least 590 of the 600 seconds have passed, and the answer takes 15 more. The player thus
    // pays in the old season and gets the pass in the new one.
    game.server.DelayNext("PurchaseIntent", 15);
    game.Press("BuyPass");
    game.WaitFor("HwpPurchaseConfirmationPopup");
    game.Press("GoOn");
    game.Press("ClaimPresents");
    game.WaitUntil(
        [] {
            // Both conditions are needed: the golden lane must be open in the new season, not in
            // the old one.
            const auto season = Game::GetFeature<HighwayPassFeature>()->CurrentSeason();
            return season->Name() == "Frost Season" && season->IsOpen(Lane::Golden);
        },
        "the pass of the next season");
}

TEST(SeasonTest, LastLevelOffersTheOtherLanes) {
    Game game({}, "assets", At(19));
    game.EnterLobby();
    game.Press("HaveALook");
    game.WaitFor("HighwayPassPopup");
    game.Press("Close");
    // Level 19 takes 50 points, so this deposit leads exactly to level 20, the last one. The
    // points are given to the game only, not to the server.
    Game::GetService<InventoryBingoService>()->Deposit(practice::MakeItems({{"highwayPassPoints", 50}}));
    game.WaitFor("HwpBuyLanesPopup");
    CheckScreen(game, "last-level");
    game.Press("ShowRoad");
    game.WaitFor("HighwayPassPopup");
    game.Pass(2);
    EXPECT_EQ(CompareWithScreen({{"Level/LevelNumber", "20"}, {"Track/Points", "The end of the road"},
                  {"Track/Fill", "bar-gold"}, {"NextLevel/NextNumber", ""},
                  {"Sign/Reached/Object", "season/milestone-reached"}, {"Face/Badge/Number", "20"}}),
        "");
    game.Press("Close");
    game.Pass(1);

    // A new season is fetched twice at the same time, as when the player enters the lobby and reaches another level.
    const auto seasons = Game::GetFeature<HighwayPassFeature>();
    // With the stored id deleted and no season installed, the season is announced as if it were
    // new, so the test can wait for its popup again.
    stage::Get<stage::Preferences>().Delete("HighwayPassId");
    seasons->Install(nullptr);
    seasons->FetchActiveSeason();
    seasons->FetchActiveSeason();
    game.WaitFor("HwpIntroPopup");
    EXPECT_EQ(game.TakeErrors(), std::vector<std::string>());
}

TEST(SeasonTest, GuidesExplainTheSeason) {
    constexpr const char* Guides[] = {"highway_lobby_button", "highway_bottom_screen",
        "highway_unlock_premium_lane_button", "highway_claim_on_first_level"};
    Game game({}, "assets", At(2));
    game.EnterLobby();
    // The guides are added on the server, and the game learns of them only when it signs in again.
    // Therefore the restart must come after this loop.
    for (const char* const guide : Guides)
        OnServer(game).Change<pellavo::UserStateGetBeforeResponse>().add_guides(guide);
    game.StartAgain();
    game.WaitFor("guide.highway_lobby_button");
    CheckScreen(game, "guide-tile");
    game.Press("GoOn");
    game.Press("SeasonPass");
    for (const char* const words : {"guide.highway_bottom_screen", "guide.highway_unlock_premium_lane_button"}) {
        game.WaitFor(words);
        CheckScreen(game, words);
        game.Press("GoOn");
    }
    // The last guide ends when the player does what it says.
    game.WaitFor("guide.highway_claim_on_first_level");
    CheckScreen(game, "guide.highway_claim_on_first_level");
    // This guide has no button to go on. Only claiming the prize ends it.
    EXPECT_FALSE(game.TryPress("GoOn"));
    game.Press("ClaimPrize");
    const auto season = Game::GetFeature<HighwayPassFeature>()->CurrentSeason();
    game.WaitUntil([&] { return season->IsClaimed(1, Lane::Free); }, "the first prize to be claimed");
}

// The road at several levels, with different passes.
TEST(SeasonTest, LooksRightAtEveryLevel) {
    // The prizes of the last two levels aren't claimed yet.
    constexpr std::tuple<int, int, const char*> LevelsAndLanes[] = {{1, 1, "4500 coins"},
        {8, 3, "6 credits|18 credits|12 power-ups|36 power-ups"},
        {8, 5, "6 credits|36 credits|12 power-ups|72 power-ups"},
        {20, 7, "5 gems|15 gems|30 gems|6 credits|18 credits|36 credits"}};
    // The lanes are a sum of bits: 1 for free, 2 for golden and 4 for diamond. So 3 means free and
    // golden, 5 means free and diamond without golden, and 7 means all three.
    for (const auto& [level, lanes, prizes] : LevelsAndLanes) {
        Game game({}, "assets", At(level));
        game.EnterLobby();
        auto& progress = *OnServer(game).Change<practice::Seasons>().mutable_progress();
        progress[0].set_ownlanes(lanes);
        // Marks all levels but the last two as claimed on each owned lane. At level 8 these are 1
        // to 6, which leaves 7 and 8. At level 1 the loop does nothing.
        for (int claimed = 1; claimed < level - 1; ++claimed) (*progress[0].mutable_claimed())[claimed] = lanes;
        // The progress was changed directly on the server, so the game still has the old state and
        // must fetch the season again before the road opens.
        Game::GetFeature<HighwayPassFeature>()->FetchActiveSeason();
        game.Press("HaveALook");
        game.WaitFor("HighwayPassPopup");
        game.Pass(2);
        stage::Object& road = *stage::Get<stage::Scene>().Find("Levels");
        const auto freeLane =
            stage::Rect::Around(stage::Get<stage::Scene>().Find("EverybodysStrip")->GetRect()->WorldCorners());
        road.ForEach([&, level = level](stage::Object& sign) {
            if (sign.Name() == "Padlock" && IsSeen(sign)) {
                const float height = sign.GetTransform().Position().y;
                EXPECT_FALSE(freeLane.y < height && height < freeLane.Max().y) << "a free prize must not be locked";
            }
            if (sign.Name() != "Sign") return;
            const std::string number = sign.Descendant("Number")->Find<stage::Text>()->GetText();
            // The first level with something to claim is one below the player's, but never below
            // 1: sign 7 at level 8, and sign 1 at level 1. Its sign must lie left of the street's
            // right edge to be in view.
            if (number == std::to_string(std::max(level - 1, 1))) {
                const auto street = stage::Rect::Around(road.Parent()->GetRect()->WorldCorners());
                EXPECT_LT(sign.GetTransform().Position().x, street.x + street.width)
                    << "the road opens at the first prize to claim";
            }
            if (number != std::to_string(level)) return;
            // Positions come from layout calculations in floats, so they are compared with a small
            // tolerance.
            EXPECT_NEAR(road.Descendant("Car")->GetTransform().Position().x, sign.GetTransform().Position().x, 0.01f)
                << "the car stands at its level";
            EXPECT_TRUE(IsSeen(*sign.Descendant("Reached"))) << "the car has reached this level";
            const auto line = stage::Rect::Around(road.Descendant("Driven")->GetRect()->WorldCorners());
            EXPECT_NEAR(line.x + line.width, sign.GetTransform().Position().x, 0.01f) << "the line ends at the car";
        });
        CheckScreen(game, "level-" + std::to_string(level) + "-passes-" + std::to_string(lanes));
        EXPECT_EQ(CompareWithScreen({{"Level/LevelNumber", std::to_string(level)},
                      {"Golden/Bought/Name", (lanes & 2) ? "Golden pass" : ""},
                      {"Diamond/Bought/Name", (lanes & 4) ? "Diamond pass" : ""}, {"ItemsToClaim", prizes}}),
            "");
    }
}

TEST(SeasonTest, FinishedSeasonStaysVisibleUntilTheNext) {
    Game game({}, "assets", At(8));
    game.EnterLobby();
    game.WaitFor("HwpIntroPopup");
    OnServer(game).Change<pellavo::UserStateGetBeforeResponse>().add_guides("highway_claim_on_first_level");
    bool isOver = true;
    // This hook sees each message of the server and changes only the season's. It reads isOver by
    // reference, so switching the variable below changes all later answers without another
    // restart.
    game.server.quirks.change = [&](google::protobuf::Message& message) {
        auto* const intro = dynamic_cast<pellavo::HighwayPassIntroResponse*>(&message);
        if (!intro) return;
        // An end date at the very beginning of the time scale lies in the past for any clock used
        // here.
        if (isOver) intro->mutable_highwaypass()->mutable_daterange()->set_to(1);
        else intro->mutable_highwaypass()->set_id("next");
    };
    game.StartAgain();
    game.WaitFor("WorldTour");
    game.Pass(1);
    // Asks for the passes directly, as some buttons do. The road must open without them, because
    // the season is over.
    Game::GetFeature<HighwayPassFeature>()->ShowMainPopup(true);
    game.WaitFor("is over");
    game.Pass(0.5);
    EXPECT_FALSE(game.Shows("BuyPass")) << "no pass may be sold for a season that is over";
    CheckScreen(game, "over");
    EXPECT_EQ(
        CompareWithScreen({{"Golden/OpenLane", "button-gold-disabled disabled"}, {"LeftColumn/SeasonPass", ""}}), "");
    EXPECT_FALSE(game.Shows("ClaimPrize"));
    EXPECT_FALSE(game.Shows("guide.highway_claim_on_first_level")) << "a guide that can't be followed must not appear";
    // From now on the server sends a season with another id. The game must ask for it by itself,
    // close the old road and announce the new season.
    isOver = false;
    game.WaitFor("HwpIntroPopup");
    EXPECT_FALSE(game.Shows("HighwayPassPopup"));
}

// Returns a season as the game reads it from the server's answer. The first level takes 10 points, the second 20, and
// so on. `prepare` can change the answer.
HighwayPassSeason MakeSeason(int levels, const std::function<void(pellavo::HighwayPassIntroResponse&)>& prepare) {
    pellavo::HighwayPassIntroResponse intro;
    // A player at level 1 without points or passes is the starting point. The tests change just
    // what they need in `prepare`.
    intro.mutable_userhighwaypass()->set_currentlevel(1);
    for (int number = 1; number <= levels; ++number) {
        auto& level = (*intro.mutable_highwaypass()->mutable_levels())[std::to_string(number)];
        level.set_level(number);
        level.set_requiredpoints(10 * number);
        // Each level gets 100 coins on the free lane and 300 on the paid one. The diamond lane
        // stays empty unless `prepare` fills it.
        for (const auto& [prize, coins] :
            {std::pair(level.mutable_freerewarditems(), 100), {level.mutable_paidrewarditems(), 300}})
            prize->mutable_container()->mutable_currencies()->mutable_coins()->add_data()->set_amount(coins);
    }
    // Comes last, so that it finds the finished levels and can override everything set above.
    prepare(intro);
    return {intro};
}

TEST(SeasonTest, ClaimAllRequestsUnclaimedLanes) {
    HighwayPassSeason season = MakeSeason(5, [](pellavo::HighwayPassIntroResponse& intro) {
        auto& user = *intro.mutable_userhighwaypass();
        user.set_currentlevel(3);
        user.set_ispurchased(true);
        (*user.mutable_claimedlevels())["1"].set_isfreerewardpackageclaimed(true);
        user.set_ispremiumpurchased(true);
        auto& level = (*intro.mutable_highwaypass()->mutable_levels())["2"];
        // Moves the paid prize of level 2 to the diamond lane. The level then has 100 free coins,
        // nothing on the golden lane and 300 coins on the diamond one.
        level.mutable_premiumrewarditems()->Swap(level.mutable_paidrewarditems());
    });
    // MakeSeason sets no configuration, so the diamond prize can't be claimed, although the player
    // owns the pass and has reached the level.
    EXPECT_FALSE(season.CanClaim(2, Lane::Diamond)) << "this season's road has no diamond lane";
    const auto request = season.MakeClaimAllRequest();
    std::string asked;
    // Writes each level as its number and the requested lanes: f for free, g for golden, d for
    // diamond. Level 1 lacks the f because its free prize is already claimed.
    for (const auto& level : request.claimlevels())
        asked += std::to_string(level.level()) + (level.isfreeclaim() ? "f" : "") + (level.ispaidclaim() ? "g" : "") +
                 (level.ispremiumclaim() ? "d" : "") + " ";
    EXPECT_EQ(asked, "1gd 2fgd 3fgd ") << "all unclaimed lanes, even without a prize";
    const pellavo::Items prizes = season.GetAvailableRewards();
    // The golden prizes of levels 1 and 3 give 600 coins, and the free ones of levels 2 and 3 give
    // 200. The 300 diamond coins of level 2 aren't counted.
    EXPECT_EQ(prizes.container().currencies().coins().data(0).amount(), 2 * 300 + 2 * 100)
        << "the prizes of both lanes";
}

TEST(SeasonTest, PointsBecomeLevels) {
    // Levels 1 to 4 take 10, 20, 30 and 40 points. So 65 points use up 60 and leave 5 on level 4,
    // and 100 points reach level 5, the last. Points beyond that stay on the last level: 130 leave
    // 30.
    const struct {
        std::int64_t before, gained;
        int level;
        std::int64_t onLevel;
        bool isEnd;
    } cases[] = {
        {0, 9, 1, 9, false},
        {0, 10, 2, 0, false},
        {0, 65, 4, 5, false},
        {5, 25, 3, 0, false},
        {0, 100, 5, 0, true},
        {0, 130, 5, 30, true},
    };
    for (const auto& [before, gained, level, onLevel, isEnd] : cases) {
        HighwayPassSeason season = MakeSeason(5, [](auto&) {});
        season.AddPoints(before);
        // The result is true only for the call that reaches the last level. That call may pass
        // several levels at once.
        EXPECT_EQ(season.AddPoints(gained), isEnd) << gained;
        EXPECT_EQ(season.CurrentLevel(), level) << gained;
        EXPECT_EQ(season.PointsOnLevel(), onLevel) << gained;
        EXPECT_FALSE(season.AddPoints(0)) << "the end is reached only once";
    }
    // The player has won 20 points, which are still flying to their counter. The server's answer already includes them.
    pellavo::HighwayPassIntroResponse counted = MakeSeason(5, [](auto& intro) {
        intro.mutable_userhighwaypass()->set_currentlevel(3);
        intro.mutable_userhighwaypass()->set_currentlevelpoints(5);
    }).Intro();
    // Level 3 with 5 points means 10 + 20 + 5 = 35 in all. Without the 20 points in flight, 15
    // remain, which is level 2 with 5 points. Adding the 20 later must lead back to the server's
    // state.
    HighwayPassSeason season(counted, 1, 20);
    EXPECT_EQ(season.CurrentLevel(), 2);
    EXPECT_EQ(season.PointsOnLevel(), 5);
    season.AddPoints(20);
    EXPECT_EQ(season.CurrentLevel(), 3);
    EXPECT_EQ(season.PointsOnLevel(), 5);
}

TEST(SeasonTest, ScrollsToUnclaimedPrizes) {
    // The claimed prizes of each level: "f" for the free one, "g" for the one that needs a pass, "-" for none.
    const struct {
        const char* claimed;
        bool hasPass, isDiamondLaneView;
        float position;
    } cases[] = {
        {"f f f f - - - - - -", false, false, 0},
        {"f f f f f - - - - -", false, false, 0.5f},
        {"fg fg fg fg fg f - - - -", true, false, 0.5f},
        {"fg fg g fg fg fg fg - - -", true, false, 0.6f},
        {"fg fg fg fg fg fg - - - -", true, true, 0.62f},
        {"fg fg f fg fg fg - - - -", true, true, 0},
        {"f f f f f f - - - -", false, true, 0.62f},
    };
    // Four claimed free prizes leave the road at its start, five move it to 0.5. A missing free
    // prize on level 3 doesn't pull the road back for a pass owner in the normal view, but a
    // missing pass prize there does in the diamond view.
    for (const auto& [claimed, hasPass, isDiamondLaneView, position] : cases) {
        HighwayPassSeason season = MakeSeason(10, [&](pellavo::HighwayPassIntroResponse& intro) {
            auto& user = *intro.mutable_userhighwaypass();
            // Level 9 is above the highest claimed level in the table, which is 7. So every case
            // still has prizes to claim, as the last check expects.
            user.set_currentlevel(9);
            user.set_ispurchased(hasPass);
            std::istringstream levels(claimed);
            std::string lanes;
            // The position of each word in the text is its level. A "-" leaves the level out of
            // the map altogether, as if nothing had ever been claimed there.
            for (int number = 1; levels >> lanes; ++number) {
                if (lanes == "-") continue;
                auto& level = (*user.mutable_claimedlevels())[std::to_string(number)];
                level.set_isfreerewardpackageclaimed(lanes.find('f') != std::string::npos);
                level.set_ispaidrewardpackageclaimed(lanes.find('g') != std::string::npos);
            }
        });
        HighwayPassSeasonConfig configuration;
        configuration.IsDiamondLaneView = isDiamondLaneView;
        season.Configuration = std::make_shared<const HighwayPassSeasonConfig>(configuration);
        EXPECT_FLOAT_EQ(season.ScrollPosition(4), position) << claimed;
        EXPECT_TRUE(season.HasAvailableRewards()) << claimed;
    }
}

}  // namespace
}  // namespace Engine
