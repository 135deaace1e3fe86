// The three races: the lantern race, the cup and the pier.
#include <cmath>
#include <set>

#include "framework/assets/asset_folder_service.h"
#include "game/catalogue/package.h"
#include "game/inventory/flights/currency_effect_view.h"
#include "game/inventory/flights/currency_targets.h"
#include "game/inventory/rows/package_view.h"
#include "game/minigames/tokens/token_items.h"
#include "game/race/card_minigame_feature.h"
#include "game/race/card_minigame_leaderboard_feature.h"
#include "game/race/card_minigame_model.h"
#include "game/round/bingo_feature.h"
#include "game/round/room_feature.h"
#include "practice/clock.h"
#include "practice/features/mail.h"
#include "practice/features/race.h"
#include "practice/features/tournaments.h"
#include "practice/handlers.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/cmdDataBingo.pb.h"
#include "protocol/cmdDataCardMinigameFetch.pb.h"
#include "protocol/cmdDataCardMinigameProgress.pb.h"
#include "protocol/cmdDataRoomInfo.pb.h"
#include "protocol/cmdDataUserStateGetAfter.pb.h"
#include "protocol/gcCardMinigame.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/scene/scene.h"
#include "stage/screen/image.h"
#include "stage/screen/surface.h"
#include "stage/screen/text.h"
#include "tests/game/driving.h"
#include "tests/game/flight.h"
#include "tests/game/foreign_server.h"
#include "tests/game/game.h"
#include "tests/game/reading.h"
#include "tests/game/room_player.h"
#include "tests/game/sample_round.h"
#include "tests/game/sound_recorder.h"

namespace Engine {
namespace {

// Builds a small race by hand and asks the model where a given progress falls: which course and
// tier it is in, which milestones lie around it, how many stops are behind it and how much of the
// tier is done.
TEST(RaceCourseTest, FindsNextAndPreviousMilestones) {
    pellavo::Package reward;
    reward.set_id("prize");
    const GameContentPackage package(reward);
    CardMinigameModel::Packages packages;
    // The stops below name their prize by the id "prize", so the package is registered under the
    // same id that the row uses.
    packages.Add(package.Id, package);
    auto row = std::make_shared<pellavo::CardMinigame>();
    // Calling the mutable accessor is enough to make the recurrence message present in the row,
    // with default values.
    row->mutable_recurrence();
    const std::pair<const char*, int> stops[] = {{"milestone", 10}, {"milestone", 20}, {"tierEnd", 30},
        {"courseEnd", 50}, {"milestone", 60}, {"courseEnd", 80}, {"milestone", 90}};
    // Two courses come out of this list: the first ends at 50 and is split into tiers at 30, the
    // second ends at 80. The milestone at 90 lies behind the last course end and so belongs to
    // neither.
    for (const auto& [type, progress] : stops) {
        auto& stop = *row->add_stops();
        stop.set_type(type);
        stop.set_progressrequired(progress);
        stop.set_package("prize");
    }
    struct Place {
        float progress;
        int course, tier, next, previous, stop;
        float part;
    };
    // The normalized progress is measured within the tier. At 15 it is 15 / 30 = 0.5, and at 79.5
    // it is (79.5 - 50) / (80 - 50) = 59/60. At 80 the race is back in the tier from 30 to 50, so
    // (80 - 30) / (50 - 30) = 2.5, which means that the value isn't limited to 1. The stop counts
    // the stops reached, so 15 gives 1 and 30 gives 3.
    for (const Place& at : {Place{0, 0, 0, 10, 0, 0, 0}, Place{15, 0, 0, 20, 10, 1, 0.5f}, Place{30, 0, 1, 50, 0, 3, 0},
             Place{50, 1, 0, 60, 50, 4, 0}, Place{79.5f, 1, 0, 80, 60, 5, 59 / 60.0f},
             // After the last course the first one begins again.
             Place{80, 0, 1, 50, 0, 6, 2.5f}}) {
        SCOPED_TRACE(at.progress);
        auto race = CardMinigameModel::Make(row, 0, packages);
        ASSERT_TRUE(race);
        race->Progress = at.progress;
        EXPECT_EQ(race->GetCurrentCourse().Index, at.course);
        EXPECT_EQ(race->GetCurrentTier().Index, at.tier);
        EXPECT_EQ(race->GetNextMilestoneInfo().Milestone.ProgressRequired, at.next);
        EXPECT_EQ(race->GetNextMilestoneInfo().PreviousProgress, at.previous);
        EXPECT_EQ(race->GetCurrentStop(), at.stop);
        EXPECT_NEAR(race->GetCurrentTierNormalizedProgress(), at.part, 1e-5f);
    }
    // Removes the first six stops, both course ends among them, and leaves just the milestone at
    // 90.
    row->mutable_stops()->DeleteSubrange(0, 6);
    EXPECT_FALSE(CardMinigameModel::Make(row, 0, packages)) << "a race without a course is invalid";
}

// The number of lanterns is rounded to a whole one and doesn't fall below zero. Exact halves go to
// the even neighbour: ball 10 leaves 10 - 2.5 = 7.5, which becomes 8, while ball 38 leaves 0.5,
// which becomes 0. Ball 70 would give -7.5 and must give 0. Another way of rounding would break
// one of these two halves.
TEST(RaceCourseTest, CardsLoseLanternsAsBallsAreCalled) {
    const CardMinigameGameConfigModel card{.TokensPerCard = 10, .TokenAttritionPerBall = 0.25f};
    for (const auto& [ball, left] : {std::pair(0, 10), {9, 8}, {10, 8}, {11, 7}, {37, 1}, {38, 0}, {70, 0}})
        EXPECT_EQ(card.TokensLeft(ball), left) << ball;
}

// Both ends of a range belong to it, so 4 and 10 lie in the same one. Place 3 falls into the gap
// between 2 and 4, and 0 and 51 lie outside the list. In these cases the search returns null,
// which the loop turns into 0.
TEST(RaceCupTest, PrizeDependsOnTheRange) {
    const std::vector<CardMinigameLbRewardInterval> gaps{{1, 1}, {2, 2}, {4, 10}, {11, 50}}, shared{{1, 3}, {3, 5}};
    for (const auto& [place, from] : {std::pair(0, 0), {1, 1}, {3, 0}, {4, 4}, {7, 4}, {11, 11}, {50, 11}, {51, 0}}) {
        const auto* const range = FindRangeContainingPoint(gaps, place);
        EXPECT_EQ(range ? range->From : 0, from) << place;
    }
    EXPECT_EQ(FindRangeContainingPoint(shared, 3)->From, 3) << "a place in two ranges belongs to the later one";
    EXPECT_FALSE(FindRangeContainingPoint({}, 1));
}

// Runs the whole game against a practice server and compares the two. The helpers change the
// server's side, the client's side or both, and a test must pick the right one: Give and Win leave
// both sides with the same number of lanterns, ScoreInCup touches the standings but not the
// lanterns held.
class RaceTest : public testing::Test {
protected:
    // Enters the lobby with this many lanterns.
    void Begin(const std::string& race, int level, int lanterns) {
        // Replaces any game from an earlier call, together with its server, quirks and balances.
        // That is why tests can call Begin in a loop, but must not keep references into the scene
        // or the features from one call to the next. The fixed seed makes the rounds repeatable.
        _game.emplace(std::function<void(Game&)>(), "assets",
            practice::Options{.seed = 1, .level = level, .more = {"--race " + race}});
        _game->EnterLobby(1);
        Give(lanterns);
    }
    void Give(int lanterns) {
        // Adds to what the player already holds, and does so on the server alone. The restart
        // below lets the client learn the new amount.
        if (lanterns > 0) practice::Grant(_game->OnServer(), {{"minigameTokens/lantern", lanterns}});
        _game->StartAgain();
        _game->WaitFor("WorldTour");
        _game->Pass(2);
        // Drops the errors of the start, so that ExpectSameAsServer reports just those that come
        // later.
        _game->TakeErrors();
    }
    // Wins lanterns without a restart, as bingos do.
    void Win(int lanterns) {
        // The grant changes the server and the event tells the client. With one of them missing,
        // the two would hold different amounts and ExpectSameAsServer would fail.
        practice::Grant(_game->OnServer(), {{"minigameTokens/lantern", lanterns}});
        Game::GetFeature<BingoFeature>()->OnCardMinigameTokensWon.Raise(0, lanterns);
    }
    // Adds lanterns to the player's score in the cup, as bingos do.
    void ScoreInCup(int lanterns) {
        // The tournament is taken from the race that is running now, so a cup must be active when
        // this is called.
        const auto cup = Game::GetFeature<CardMinigameFeature>()->TryGetActiveCardMinigame();
        practice::ScoreInTournament(_game->OnServer(), cup->Config->Tournament, lanterns);
    }
    // Returns the places in a list of the cup, and the prize of each.
    static std::string ReadPrizes(const char* list) {
        // The icon is kept from line to line, because a prize's icon and its amount are separate
        // widgets. The icon must come before the amount. For example, a place "#4-10", the icon of
        // credits and the text "5" together give "#4-10: 5 credits, ".
        std::string prizes, icon;
        for (const std::string& line : ReadWidgets(*stage::Get<stage::Scene>().Find(list))) {
            const auto after = [&](const std::string& start) {
                // Returns what stands between the start text and the next quotation mark, or an
                // empty string if the line doesn't contain the start. Without a closing mark, the
                // rest of the line is returned.
                const std::size_t at = line.find(start);
                return at == line.npos
                           ? ""
                           : line.substr(at + start.size(), line.find('"', at + start.size()) - at - start.size());
            };
            // The search text includes the "#", so it is missing from the result and has to be
            // added again.
            if (const std::string place = after(" \"#"); !place.empty()) prizes += "#" + place + ": ";
            if (const std::string picture = after("icon icons/"); !picture.empty()) icon = picture;
            if (const std::string amount = after("Pair text \""); !amount.empty()) prizes += amount + " " + icon + ", ";
        }
        return prizes;
    }
    // Returns how far this part of the scenery has moved past the car.
    static float Way(const char* layer) {
        // The car stays in place while the scenery slides to the left. Its x position falls as the
        // car drives on, so the sign is turned to get a distance that grows.
        return -stage::Get<stage::Scene>().Find("CoastRoad(Clone)")->Descendant(layer)->GetRect()->AnchoredPosition().x;
    }
    // Whether the visible stops in this object are all in different places, and the arch is behind them.
    static bool AreInARow(const char* stops) {
        // Collects the rounded x position of each visible stop in a set. Two stops at the same
        // place take one entry, so the set becomes smaller than the count.
        std::set<long> places;
        std::optional<long> arch;
        std::size_t count = 0;
        const stage::Object& all = *stage::Get<stage::Scene>().Find(stops);
        for (std::size_t i = 0; i < all.ChildCount(); ++i) {
            if (!all.Child(i)->IsActive()) continue;
            // Rounding makes stops count as one place even if they are a fraction of a unit apart,
            // such as 10.2 and 10.4.
            const long place = std::lrint(all.Child(i)->GetRect()->BoundsIn(*all.GetRect()).Center().x);
            if (all.Child(i)->Name() == "Finish") arch = place;
            places.insert(place);
            ++count;
        }
        // Fewer than two visible stops count as a failure, since an empty or half-built list would
        // prove nothing. This check also has to come first, because the last element of an empty
        // set can't be read. The arch, if there is one, must have the largest position.
        return count > 1 && places.size() == count && (!arch || arch == *places.rbegin());
    }
    // What the client believes. The server's own number comes from practice::Held, and several
    // tests compare the two.
    static std::int64_t Lanterns() { return Game::GetFeature<MinigameTokenFeature>()->GetAmount("lantern"); }

    // Closes most tests: whatever was driven, burnt or claimed, the client and the server must
    // agree on the balances and on the progress, and no error may have been logged since the
    // errors were last taken. A test that provokes an error must therefore take it before calling
    // this.
    void ExpectSameAsServer() {
        // Gives requests that are still under way time to be answered. Without it, a correct
        // client could be compared too early.
        _game->Pass(3);
        EXPECT_EQ(Lanterns(), practice::Held(_game->OnServer(), "minigameTokens/lantern"));
        EXPECT_EQ(Game::Held(ItemType::BingoCredits), practice::Held(_game->OnServer(), "bingoCredits"));
        EXPECT_EQ(Game::Held(ItemType::Gems), practice::Held(_game->OnServer(), "gems"));
        const auto& told = _game->OnServer().Recall<pellavo::UserStateGetAfterResponse>().cardminigames();
        const auto race = Game::GetFeature<CardMinigameFeature>()->TryGetActiveCardMinigame();
        ASSERT_TRUE(race);
        // The server has no entry for a race in which the player hasn't moved yet, which counts as
        // a progress of 0.
        const auto found = told.find(race->Config->Id);
        EXPECT_EQ(race->Progress, found == told.end() ? 0 : found->second);
        EXPECT_EQ(_game->TakeErrors(), std::vector<std::string>());
    }

    // Empty until Begin, or until a test that needs its own start time or level fills it. The
    // helpers above use it without a check.
    std::optional<Game> _game;
};

// Follows one lap from the first look at the popup to the start of the next lap. The lap takes 100
// of the 130 lanterns and pays 10 credits, 10 power-ups and 20 credits on the way.
TEST_F(RaceTest, LanternsMoveTheCarToTheNextLap) {
    // The race opens at level 7.
    Begin("race", 7, 130);
    SoundRecorder sounds(*_game);
    // The balances before the drive. The prizes are checked as differences, so the test doesn't
    // depend on what a new player owns.
    const std::int64_t credits = Game::Held(ItemType::BingoCredits), powerUps = Game::Held(ItemType::PowerUp);
    // Let the image of the road arrive five seconds late. Until then, the popup must already show the number of
    // lanterns.
    std::dynamic_pointer_cast<AssetFolderService>(Game::GetService<IAssetBundlesService>())->DebugDelivery =
        [](const std::string& file) { return file.ends_with("_Tier1") ? 5 : 0; };
    // The badge stops counting at 99, although the player has 130. Of the time that is left, just
    // the first three characters are compared.
    EXPECT_EQ(TextAt("Race/Badge") + " " + TextAt("Race/Plate").substr(0, 3), "99+ 59m");
    _game->Press("Race");
    _game->WaitFor("1/3");
    EXPECT_EQ(TextAt("Held/Lanterns"), "130");
    // This hint is for players without lanterns. LooksRightOnEveryScreen checks that they do see
    // it.
    EXPECT_FALSE(_game->Shows("HowToWin"));
    _game->WaitFor("CoastRoad");
    // CompareWithScreen returns the differences, so an empty string means that everything matches.
    // Where several objects have the same path, their contents are joined with "|", and an empty
    // expectation means that nothing is shown there.
    EXPECT_EQ(CompareWithScreen({{"SmallBar/Way", "bar-gold filled to 0"}, {"StopPrize", "credits|power-ups|credits"},
                  {"Stop(Clone)/Reached", ""}, {"Milestone(Clone)/Prize", "10 credits|10 power-ups"},
                  {"Finish/LastPrize", "20 credits"}, {"RoundPrize/Reward", "20 credits"}}),
        "");
    _game->Press("Info");
    _game->WaitFor("Lanterns drive your car.");
    _game->Press("Close");
    // The same stops appear twice, on the small bar and along the road, and each layout can go
    // wrong by itself.
    for (const char* const prizes : {"SmallBar/Stops", "CoastRoad(Clone)/Prizes"})
        EXPECT_TRUE(AreInARow(prizes)) << prizes;
    EXPECT_FALSE(IsDriving(*_game, "CoastRoad(Clone)"));
    _game->Press("DriveOn");
    _game->Pass(1);
    EXPECT_TRUE(IsDriving(*_game, "CoastRoad(Clone)"));
    _game->WaitFor("+10");
    const auto placeOf = [](const char* name) {
        return stage::Get<stage::Scene>().Find(name)->GetRect()->AnchoredPosition().x;
    };
    // The amount moves upwards, so just the horizontal positions must agree. This has to be
    // checked while the counter of the first prize is still in the scene.
    EXPECT_EQ(placeOf("Counter(Clone)"), placeOf("Milestone(Clone)")) << "the amount rises from its prize";
    EXPECT_LT(Way("Boats"), Way("Lamps") / 2) << "distant things move more slowly";
    _game->WaitFor("RoundDone");
    EXPECT_FALSE(IsDriving(*_game, "CoastRoad(Clone)"));
    EXPECT_EQ(sounds.Missing({"sfx_race_engine", "sfx_race_lantern"}), std::vector<std::string>());
    stage::Object& road = *stage::Get<stage::Scene>().Find("CoastRoad(Clone)");
    stage::Object& pieces = *road.Descendant("Lamps");
    // The right edge of the last piece must lie beyond the right edge of the road's own area.
    // Otherwise, the player would see the road end when the car reaches the arch.
    EXPECT_GT(pieces.Child(pieces.ChildCount() - 1)->GetRect()->BoundsIn(*road.GetRect()).Max().x,
        road.GetRect()->LocalRect().Max().x)
        << "the road goes on behind the arch";
    EXPECT_EQ(Lanterns(), 30) << "lanterns that the lap doesn't need are kept";
    // A full bar is described without "filled to". The prizes along the road are gone, because the
    // car has passed them all.
    EXPECT_EQ(CompareWithScreen({{"Ribbon/Title", "Lap 1 done"}, {"Paper/Prize", "20 credits"},
                  {"RoundDone/Paper/Words", "Lap 2 starts past the arch."}, {"SmallBar/Way", "bar-gold"},
                  {"Stop(Clone)/Reached", "check|check|check"}, {"Milestone(Clone)/Prize", ""}}),
        "");
    _game->Press("Claim");
    _game->WaitFor("2/3");
    EXPECT_EQ(CompareWithScreen({{"SmallBar/Way", "bar-gold filled to 0"}, {"StopPrize", "power-ups|rare-closed"},
                  {"Stop(Clone)/Reached", ""}, {"Held/Lanterns", "30"}}),
        "");
    // The first prize of 10 and the last one of 20 credits. The 10 power-ups came between them.
    EXPECT_EQ(Game::Held(ItemType::BingoCredits), credits + 30);
    EXPECT_EQ(Game::Held(ItemType::PowerUp), powerUps + 10);

    // The road of the next lap arrives late, too. Until then, the button does nothing.
    _game->Pass(5);
    // The player closes the popup halfway, and gets the prizes anyway.
    _game->Press("DriveOn");
    // Two seconds aren't enough for the drive to finish, so the popup closes while the prizes are
    // still being shown. They must be in the balance nevertheless.
    _game->Pass(2);
    _game->Press("Close");
    ExpectSameAsServer();
    EXPECT_EQ(TextAt("Race/Badge"), "") << "all lanterns are used up";
}

// 400 lanterns are exactly enough for all three laps. Each turn of the loop drives one lap and
// claims its prize, and the third ends with a popup of its own.
TEST_F(RaceTest, RaceRestartsAfterTheLastLap) {
    Begin("race", 8, 400);
    _game->Press("Race");
    for (const auto& [end, title] : {std::pair("RoundDone", "Lap 1 done"), {"RoundDone", "Lap 2 done"},
             {"LanternRace_CourseCompletePopup", "All the way!"}}) {
        _game->Press("DriveOn");
        if (std::string_view(title) == "Lap 2 done") _game->WaitFor("+20");
        _game->WaitFor(end);
        EXPECT_EQ(CompareWithScreen({{"Ribbon/Title", title}}), "");
        _game->Press("Claim");
    }
    // The counter goes back to the first lap instead of staying at the end, and no lantern is left
    // over.
    _game->WaitFor("1/3");
    EXPECT_EQ(Lanterns(), 0);
    ExpectSameAsServer();
}

// Burning lanterns between two rounds also moves the player forward.
TEST_F(RaceTest, RoundsEarnLanterns) {
    for (const std::string race : {"race", "cup", "pier"}) {
        SCOPED_TRACE(race);
        Begin(race, 8, 0);
        // Play against a server that sends nonsense in all fields that the game doesn't read.
        _game->server.quirks = ForeignServer();
        _game->Press("Play");
        RoomPlayer player(*_game, 3);
        _game->WaitFor("Buy 4");
        // Found again for each race, since Begin has built a new scene.
        const stage::Object& lanterns = *stage::Get<stage::Scene>().Find("Buy 4")->Descendant("Lanterns");
        EXPECT_TRUE(lanterns.IsActiveInHierarchy());
        // The plain race shows no number on the button. The other two show the most that the cards
        // can win, which is 4 * 10 = 40.
        EXPECT_EQ(lanterns.FindInChildren<stage::Text>()->GetText(), race == "race" ? "" : "40")
            << "10 lanterns for each card";
        const auto races = Game::GetFeature<CardMinigameFeature>();
        // Progress is a second sign of success besides the lanterns held. On the pier, the
        // lanterns may have been burnt already, so their number alone could be 0 after a
        // successful round.
        const auto hasCome = [&] { return races->TryGetActiveCardMinigame()->Progress > 0; };
        // A round may end without a bingo, so up to three are played. The loop ends as soon as one
        // has brought lanterns or progress.
        for (int round = 0; round < 3 && Lanterns() == 0 && !hasCome(); ++round) {
            player.Buy(4);
            player.PlayRound();
            SoundRecorder sounds(*_game);
            // Asks the server, because this number is what the list of rewards has to show.
            if (const auto won = practice::Held(_game->OnServer(), "minigameTokens/lantern");
                race == "race" && won > 0) {
                _game->Press("ClaimButton");
                _game->WaitFor("LanternsWon");
                EXPECT_EQ(TextAt("Lit"), std::to_string(won));
            }
            player.ClaimRewards();
            // The other races open by themselves instead.
            if (race == "race" && Lanterns() > 0) {
                EXPECT_TRUE(sounds.Heard("sfx_race_lantern"));
            }
        }
        EXPECT_EQ(player.Faults(), "");
        // The pier opens by itself after the round, and burns the lanterns without a press.
        if (race != "pier") {
            EXPECT_GT(Lanterns(), 0);
            _game->Press("OpenRace");
            _game->Press(race == "race" ? "DriveOn" : "BurnThem");
        }
        // Reading the progress right after the press would be too early, since it changes only
        // after the server has answered.
        _game->WaitUntil(hasCome, "the lanterns to bring progress");
        // The answer to a bingo may be repeated. It must not add the lanterns again.
        Game::GetFeature<BingoFeature>()->OnCardMinigameTokensWon.Raise(0, 6);
        EXPECT_EQ(Lanterns(), 0);
        _game->Pass(8);
        ExpectSameAsServer();
        if (race != "pier") continue;
        // On the pier, the medal counts all lanterns that have been burnt. The next prize needs 50.
        const int burnt = static_cast<int>(races->TryGetActiveCardMinigame()->Progress);
        // More than 20 lanterns means that the first lamp is lit, and the medal then counts
        // towards the second one at 50.
        EXPECT_GT(burnt, 20);
        EXPECT_EQ(CompareWithScreen({{"LanternMedal/Collecting/Amount", std::to_string(burnt) + "/50"}}), "");
    }
}

// Lanterns held before the round and lanterns won in it are counted apart by the client, but the
// medal and the popup show their sum. Burning during the round must use up both.
TEST_F(RaceTest, LanternsCanBeUsedDuringARound) {
    const struct {
        const char* Race;
        int Level;
        // A race without a button burns the lanterns by itself as soon as its popup opens. The cup
        // does so at level 12, where it has standings, but not at level 8.
        const char *Screen, *Button;
    } races[] = {{"race", 8, "LanternRace", "DriveOn"}, {"cup", 8, "LanternCup", "BurnThem"},
        {"cup", 12, "LanternCup", nullptr}, {"pier", 8, "LanternPier", nullptr}};
    for (const auto& race : races) {
        // The level is part of the name because the cup runs twice, and each run needs its own
        // picture.
        const std::string name = std::string(race.Race) + "-" + std::to_string(race.Level);
        SCOPED_TRACE(name);
        Begin(race.Race, race.Level, 5);
        Game::GetFeature<RoomFeature>()->JoinRoom(1);
        RoomPlayer player(*_game, 3);
        player.Buy(4);
        const auto feature = Game::GetFeature<CardMinigameFeature>();
        // The leading zero turns an empty text into 0, where std::stoi would throw. Reading stops
        // at the first character that isn't a digit, so "5/20" gives 5.
        const auto medal = [] { return std::stoi("0" + TextAt("LanternMedal/Collecting")); };
        EXPECT_EQ(medal(), 5);
        // PlayOn comes first in the condition, because it is what moves the round forward each
        // time the condition is asked.
        _game->WaitUntil([&] { return player.PlayOn() && feature->TokensWonInRound() > 0; }, "a bingo");
        EXPECT_EQ(medal(), 5 + feature->TokensWonInRound()) << "the medal counts the lanterns of this round, too";
        EXPECT_EQ(CompareWithScreen(
                      {{"LanternRace_BingoReward(Clone)/Value", "+" + std::to_string(feature->TokensWonInRound())}}),
            "");
        _game->Press("OpenRace");
        _game->WaitFor(race.Screen);
        if (race.Button) {
            EXPECT_EQ(TextAt("Lanterns"), std::to_string(5 + feature->TokensWonInRound()));
            _game->Press(race.Button);
        }
        const auto held = [&] { return practice::Held(_game->OnServer(), "minigameTokens/lantern"); };
        // Waits for both sides. The server may already have taken the lanterns while the client
        // still counts those of this round.
        _game->WaitUntil([&] { return held() == 0 && feature->TokensWonInRound() == 0; }, "the server's answer");
        _game->Pass(1);
        _game->CheckScreen("race-in-round-" + name);

        // The popup stays open when the round ends. The player's car drives past the prizes only after the popup is
        // closed.
        while (!IsIn(StateId::EndGame)) _game->Pass(1);
        _game->Pass(2);
        // The end of the round must not close the popup by itself. The rewards are claimed only
        // after the player has closed it.
        EXPECT_TRUE(_game->Shows(race.Screen));
        _game->Press("Close");
        player.ClaimRewards();
        _game->Pass(8);
        ExpectSameAsServer();
    }
}

// A bingo wins fewer lanterns with each ball. The bingo button has a golden edge until the last of them is gone.
TEST_F(RaceTest, LateBingosWinNoLanterns) {
    // Starts without lanterns, so that whatever the medal shows comes from the cards. The round is
    // a sample one whose balls and answers the test gives itself.
    Begin("cup", 8, 0);
    SampleRound round;
    _game->WaitFor("Buy 2");
    const auto room = Game::GetFeature<RoomFeature>()->Data();
    // The data is changed in a copy that then replaces the old one. This must happen before the
    // cards are bought, so that the round begins with the faster loss.
    const auto told = std::make_shared<pellavo::RoomInfoResponse_RoomData>(*room->ServerRoomData);
    for (auto& tier : *told->mutable_cardminigames())
        for (auto& cards : *tier.mutable_cardsnums())
            for (auto& race : *cards.mutable_value()) race.set_tokenattritionperball(5);
    room->ServerRoomData = told;
    round.Buy(2);
    round.Begin();
    _game->WaitFor("Bingo 2");
    _game->Pass(0.5);
    // Each card starts with 10 lanterns and now loses 5 at a time. After these two balls, the
    // medal is still half full, and the next ball takes the rest.
    for (int ball = 0; ball < 2; ++ball) round.CallNextBall();
    EXPECT_EQ(CompareWithScreen({{"Enamel/Face", "button-lantern|button-lantern"},
                  {"LanternMedal/Medal/Burning", "race/lantern filled to 0.5"}, {"Clock/Time/Left", "59m"}}),
        "");
    pellavo::BingoResponse answer;
    answer.set_is_bingo(true);
    (*answer.mutable_cardminigames())["lantern_cup"].set_tokensguaranteed(1);
    // The answer goes straight to the feature, as if the server had accepted a bingo on card 1.
    // Card 2 stays in play, and its button is the one that loses its golden edge below.
    Game::GetFeature<BingoFeature>()->OnBingoResponse(answer, 1);
    round.AnswerBingo(1);
    _game->Pass(1);
    EXPECT_EQ(CompareWithScreen({{"LanternRace_BingoReward(Clone)/Value", "+1"}}), "") << "the last lantern";
    round.CallNextBall();
    EXPECT_EQ(CompareWithScreen({{"Bingo 2/Enamel/Face", "button-purple"}}), "");
}

// The popup of the race must close at the first ball, even if it shows the prize of a lap.
TEST_F(RaceTest, PopupClosesForTheFirstBall) {
    // One lantern leaves the car on the road with the drive button in view. A hundred finish the
    // first lap exactly, so the popup shows the prize instead.
    for (const int lanterns : {1, 100}) {
        SCOPED_TRACE(lanterns);
        Begin("race", 8, lanterns);
        _game->Press("Play");
        _game->Press("Buy 2");
        const auto room = Game::GetFeature<RoomFeature>();
        _game->WaitUntil([&] { return room->CurrentRoomSubState() == RoomSubState::PreGame; }, "the bought cards");
        _game->Press("OpenRace");
        _game->Press("DriveOn");
        // The drive must be settled before the round begins, or the comparison at the end could
        // meet a request that is still open.
        _game->WaitUntil([] { return Lanterns() == 0; }, "the server's answer");
        if (lanterns == 100) _game->WaitFor("RoundDone");
        _game->WaitUntil([&] { return room->CurrentRoomSubState() == RoomSubState::Game; }, "the round to begin");
        _game->Pass(1);
        for (const char* const screen : {"DriveOn", "RoundDone"}) EXPECT_FALSE(_game->Shows(screen)) << screen;
        // With 100 lanterns, the popup was closed before anyone pressed the claim button. The
        // prizes must have been paid all the same.
        ExpectSameAsServer();
    }
}

TEST_F(RaceTest, PierOpensAfterTheRound) {
    Begin("pier", 8, 0);
    // A wide and very low screen, on which the pier has little height.
    stage::Get<stage::Surface>().Resize(960, 444);
    _game->Pass(1);
    _game->Press("Play");
    RoomPlayer player(*_game, 3);
    bool isSeen = false;
    // Plays up to three rounds, as it isn't certain that a round brings a bingo. After each one,
    // the test looks for the pier every half second for five seconds.
    for (int round = 0; round < 3 && !isSeen; ++round) {
        player.Buy(4);
        player.PlayRound();
        _game->Press("ClaimButton");
        for (int i = 0; i < 10 && !isSeen; ++i) {
            _game->Pass(0.5);
            isSeen = _game->Shows("Lantern pier");
        }
        // Without lanterns, the pier stays closed. The rewards must then be claimed in the usual
        // way before new cards can be bought.
        if (!isSeen) player.ClaimRewards();
    }
    ASSERT_TRUE(isSeen);
    _game->Pass(8);
    _game->Press("Close");
    _game->WaitUntil([&] { return !_game->Shows("Lantern pier"); }, "the room to open");
}

// The client repeats a bingo when the answer is lost.
TEST_F(RaceTest, RepeatedBingoIsPaidOnce) {
    Begin("race", 8, 0);
    std::string claim, answer;
    // Keeps the raw request and the raw answer of the latest bingo, so that exactly the same bytes
    // can be sent and compared later.
    _game->server.onTraffic = [&](const practice::Traffic& traffic) {
        if (traffic.name == "bingo" && traffic.kind == practice::Traffic::Request) claim = traffic.payload;
        if (traffic.name == "bingo" && traffic.kind == practice::Traffic::Response) answer = traffic.payload;
    };
    _game->Press("Play");
    RoomPlayer player(*_game, 3);
    player.Buy(4);
    const auto races = Game::GetFeature<CardMinigameFeature>();
    _game->WaitUntil([&] { return player.PlayOn() && races->TokensWonInRound() > 0; }, "a bingo");
    const auto lanterns = practice::Held(_game->OnServer(), "minigameTokens/lantern");
    // Hands the recorded request to the server's handler a second time, without the client. The
    // answer must be the same byte for byte, and the lanterns read just before must not grow.
    EXPECT_EQ((*practice::Handlers::FindCommand("bingo"))(_game->OnServer(), claim), answer);
    EXPECT_EQ(practice::Held(_game->OnServer(), "minigameTokens/lantern"), lanterns);
}

// Goes through the cup three times: at level 8 without standings, at level 12 before the player
// has a score, and at level 12 with one.
TEST_F(RaceTest, CupStandingsNeedAMinimumLevel) {
    Begin("cup", 8, 60);
    _game->Press("Race");
    _game->WaitFor("LanternCup");
    EXPECT_FALSE(_game->Shows("Standings")) << "new players have no standings";
    EXPECT_EQ(CompareWithScreen({{"Paper/Lanterns", "60"}, {"Prize", "10 credits"}, {"Track/Words", "0/20"},
                  {"Track/Way", "bar-gold filled to 0"}}),
        "");
    SoundRecorder sounds(*_game);
    _game->Press("BurnThem");
    _game->WaitUntil([] { return Lanterns() == 0; }, "the server's answer");
    // The 60 lanterns pay for two prizes, which take 50 of them together. The other 10 count
    // towards the third prize, which needs 50 more.
    _game->WaitFor("10/50");
    EXPECT_EQ(sounds.Missing({"sfx_race_engine", "sfx_race_lantern"}), std::vector<std::string>());
    _game->Pass(2);
    _game->Press("Close");
    ExpectSameAsServer();
    // Won without a restart, so the badge in the lobby has to follow the event by itself.
    Win(1);
    _game->Pass(1);
    EXPECT_EQ(TextAt("Race/Badge"), "1");
    _game->Press("Race");
    _game->WaitFor("LanternCup");
    EXPECT_EQ(TextAt("TimeLeft").substr(0, 3), "59m");
    EXPECT_EQ(CompareWithScreen({{"Paper/Lanterns", "1"}, {"Paper/BurnThem", "button"}}), "");
    _game->Press("Close");
    // The cup ends at 400 lanterns, and begins again.
    Win(339);
    // The player has burnt 60 lanterns so far and now holds 1 + 339 = 340, which makes 400 in
    // total. The track then starts again at 0 of 20.
    _game->Press("Race");
    _game->Press("BurnThem");
    _game->WaitFor("0/20");

    // Closing the cup claims its prizes, too.
    Begin("cup", 12, 60);
    // At this level, opening the popup burns the lanterns. The claim button therefore appears
    // without a press on BurnThem.
    _game->Press("Race");
    _game->WaitFor("ClaimWon");
    EXPECT_FALSE(_game->Shows("Standings")) << "a player without a score has no standings";
    _game->Press("Close");
    ExpectSameAsServer();

    Begin("cup", 12, 60);
    // Burning lanterns doesn't bring a score in this setup, so the score that puts the player into
    // the standings is set here.
    ScoreInCup(60);
    _game->Press("Race");
    _game->WaitFor("Standings");
    _game->WaitFor("10/50");
    _game->WaitFor("ClaimWon");
    EXPECT_EQ(CompareWithScreen(
                  {{"WonPrizes", "10 credits, 10 power-ups"}, {"Prize", "20 credits"}, {"Track/Words", "10/50"}}),
        "");
    _game->Press("ClaimWon");
    _game->WaitUntil([&] { return !_game->Shows("Won"); }, "the list to appear");
    EXPECT_EQ(CompareWithScreen({{"Place 1/Object/Nickname", "Marlene"}, {"Place 2/Object/Nickname", "Pim, Mosswick"},
                  {"Place 3/Object/Nickname", "Otto, Lampwick"}, {"Skin/VelvetCometSkin2(Clone)", "cars/epic-2"},
                  {"Driver/Ball", "balls/ball_red|balls/ball_straw_hat|balls/ball_feather|balls/ball_sailor"},
                  {"CupPlayer(Clone)/Name", "|Bruno, Mosswick|Odile, Lampwick|Guest|Pim|Rosalind, Lampwick"},
                  {"CupPlayer(Clone)/Lit", "185|65|61|60|57|53"}, {"CupPlayer(Clone)/NextPrize", "Next prize"},
                  {"CupPlayer(Clone)/Face/Ball",
                      "balls/ball_bobble|balls/ball_crown|balls/ball_red|"
                      "balls/ball_straw_hat|balls/ball_monocle"}}),
        "");
    // The list isn't complete. It shows the player at #41 with two neighbours on each side, and
    // above them #10, the last place that wins the next better prize.
    EXPECT_EQ(ReadPrizes("PlayersList"),
        "#10: 5 credits, #39: 2 power-ups, #40: 2 power-ups, #41: 2 power-ups, "
        "#42: 2 power-ups, #43: 2 power-ups, ");
    const std::vector<std::string> players = ReadWidgets(*stage::Get<stage::Scene>().Find("PlayersList"));
    // The marker of the player's own row comes directly before the rank of that row in the list of
    // widgets.
    const auto own = std::ranges::find(players, "Content/CupPlayer(Clone)/Own row-own");
    // Makes sure that a line follows the marker, since own[1] is read next. If the marker is
    // missing, the search returns the end and the test stops here.
    ASSERT_LT(own, players.end() - 1);
    EXPECT_EQ(own[1], "Content/CupPlayer(Clone)/Rank \"#41\"") << "the player's own row stands out";
    _game->Press("PrizesTab");
    _game->WaitFor("#4-10");
    EXPECT_EQ(ReadPrizes("PrizesList"), "#1: 3 gems, #2-3: 10 credits, #4-10: 5 credits, #11-50: 2 power-ups, ")
        << "the last places win nothing";
    _game->Press("Close");
    ExpectSameAsServer();
    // Far more than any other player has, so the player moves to the first step of the podium. The
    // popup must show this when it is opened again.
    ScoreInCup(100'000);
    _game->Press("Race");
    _game->WaitFor("Standings");
    _game->Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Place 1/You", "ride/podium-1-own"}, {"Place 2/You", ""}}), "");
}

// Replaces the prizes in the server's answer with seven kinds, some with long amounts, to fill the
// space as far as possible. The server doesn't grant them, so the test looks at the layout and not
// at the balances.
TEST_F(RaceTest, CupPrizesFitAboveTheButton) {
    Begin("cup", 12, 20);
    _game->server.quirks.change = [](google::protobuf::Message& message) {
        auto* const answer = dynamic_cast<pellavo::CardMinigameProgressResponse*>(&message);
        // The hook sees other messages as well, and these must pass through unchanged.
        if (!answer) return;
        answer->clear_items();
        *answer->add_items() = practice::MakeItems({{"coins", 1'234'567}, {"bingoCredits", 12'500}, {"gems", 3500},
            {"powerups/1", 1250}, {"aces", 1}, {"chests/copper", 12}, {"chests/silver", 1}});
    };
    _game->Press("Race");
    _game->WaitFor("ClaimWon");
    _game->Pass(1);
    auto& scene = stage::Get<stage::Scene>();
    const stage::Object& button = *scene.Find("ClaimWon");
    const auto& prizes = scene.Find("WonPrizes")->Find<PackageView>()->Pairs();
    // Each of the seven kinds needs its own place. If one were missing, the check below could pass
    // because there is less to fit in.
    EXPECT_EQ(prizes.size(), 7u);
    // Both heights are measured in the button's own coordinates, where y grows upwards. The lower
    // edge of a prize may touch the upper edge of the button, but not go below it.
    for (const auto& prize : prizes)
        EXPECT_GE(prize->GetRect()->BoundsIn(button.GetTransform()).y, button.GetRect()->LocalRect().Max().y)
            << stage::EnumName(prize->ItemType());
}

// The pier ends at 400 lanterns, so 50 of the 450 must survive for the next race. The balances at
// the end show that the lamps and the bonus were each paid once.
TEST_F(RaceTest, ThePierEndsAndPaysItsBonusOnce) {
    Begin("pier", 8, 450);
    // Other servers may list the same item twice.
    _game->server.quirks.change = [this](google::protobuf::Message& message) {
        auto* const answer = dynamic_cast<pellavo::CardMinigameProgressResponse*>(&message);
        // An answer without bundles has no last one that could be extended.
        if (!answer || answer->items().empty()) return;
        // Adds 100 coins twice to the last bundle, as two separate entries. The popup must show
        // them as one prize of 200 coins.
        for (int part = 0; part < 2; ++part)
            answer->mutable_items()->rbegin()->MergeFrom(practice::Grant(_game->OnServer(), {{"coins", 100}}));
    };
    const std::int64_t chests = Game::Held(ItemType::Chest), credits = Game::Held(ItemType::BingoCredits);
    EXPECT_EQ(CompareWithScreen({{"Stops/StopsText", "0/7"}}), "");
    // An upright screen shows only some of the lamps.
    stage::Get<stage::Surface>().Resize(1080, 2400);
    _game->Pass(0.5);
    _game->Press("Race");
    _game->WaitFor("LanternPier");
    EXPECT_FALSE(_game->Shows("Back"));
    SoundRecorder sounds(*_game);
    _game->WaitFor("x400");
    EXPECT_TRUE(sounds.Heard("sfx_race_lantern"));
    _game->Pass(1);
    EXPECT_TRUE(_game->Shows("Back")) << "the pier must move on to the next lamp";
    // The number at the last lamp is already there, but the closing screen must wait until the
    // lamp has been lit.
    EXPECT_FALSE(_game->Shows("PierDone")) << "the last lamp must light up first";
    _game->WaitFor("PierDone");
    EXPECT_EQ(
        CompareWithScreen({{"Lit/Burnt", "x20|x50|x100|x160|x250|x320|x400"}, {"Object/LampsWords", "7/7"},
            {"Object/LampsLit", "bar-gold"}, {"Paper/Prize", "200 coins, epic-closed"},
            {"Lamp(Clone)/Prize", "10 credits|10 power-ups|20 credits|20 power-ups|rare-closed|3 gems|10 credits"}}),
        "");
    _game->Press("Claim");
    // Short enough that the prize is still in the air. After the three seconds below, the flight
    // would be over and there would be nothing to find.
    _game->Pass(0.3);
    EXPECT_TRUE(stage::Get<stage::Scene>().Root().FindInChildren<CurrencyAnimationEffectView>())
        << "the bonus must fly to its counter";
    _game->Pass(3);
    EXPECT_EQ(Game::Held(ItemType::Chest), chests + 2) << "the copper chest on the way, and the silver one at the end";
    // The lamps pay 10, 20 and 10 credits. The bonus has none.
    EXPECT_EQ(Game::Held(ItemType::BingoCredits), credits + 40);
    // The player has finished the pier race. For the rest of the week, the button opens the lantern race instead.
    _game->Pass(61);
    EXPECT_EQ(CompareWithScreen({{"Stops/StopsText", ""}}), "") << "the lantern race has no lamps";
    _game->Press("Race");
    _game->WaitFor("LanternRace");
    _game->WaitFor("FromTonight");
    // What is left of 450 lanterns after the 400 that the pier took.
    EXPECT_EQ(TextAt("Held/Lanterns"), "50");
    _game->Press("Close");
    ExpectSameAsServer();
}

// The practice server sends one bundle for each lamp, and one for the bonus. Other servers may put everything into one.
TEST_F(RaceTest, PierEndsWithOneOrManyBundles) {
    const struct {
        bool IsOneBundle;
        std::string Way;
    } ends[] = {{true, "Claim"}, {true, "beside"}, {false, "beside"}, {false, "back"}, {false, "Leave"}};
    for (const auto& end : ends) {
        SCOPED_TRACE(testing::Message() << "one bundle " << end.IsOneBundle << ", " << end.Way);
        Begin("pier", 8, 450);
        // The hook stays in the server after this block has ended, so it holds its own copy of the
        // case instead of a reference.
        _game->server.quirks.change = [end](google::protobuf::Message& message) {
            auto* const answer = dynamic_cast<pellavo::CardMinigameProgressResponse*>(&message);
            if (!answer || !end.IsOneBundle) return;
            pellavo::Items all;
            // Merging appends the entries of each bundle to one list. The bonus is then no longer
            // apart from the prizes of the lamps.
            for (const auto& items : answer->items()) all.MergeFrom(items);
            answer->clear_items();
            *answer->add_items() = all;
        };
        const std::int64_t chests = Game::Held(ItemType::Chest), credits = Game::Held(ItemType::BingoCredits);
        _game->Press("Race");
        _game->WaitFor("PierDone");
        _game->Pass(1);
        EXPECT_TRUE(_game->Shows("x400")) << "the last lamp is lit";
        // A swipe without length in the corner of the screen acts as a tap next to the popup.
        if (end.Way == "beside") _game->Swipe({5, 5}, 0);
        else if (end.Way == "back") _game->PressKey(stage::Key::Escape);
        else _game->Press(end.Way);
        _game->Pass(3);
        EXPECT_FALSE(_game->Shows("LanternPier"));
        EXPECT_EQ(Game::Held(ItemType::Chest), chests + 2);
        EXPECT_EQ(Game::Held(ItemType::BingoCredits), credits + 40);
    }
}

// The last pier of the week closes twenty minutes after midnight. A finished pier must not restart before that.
TEST(PierTest, FinishedPierRestartsNextWeek) {
    using namespace std::chrono;
    // Ten minutes before midnight from Sunday to Monday, when the last pier of the week is still
    // open.
    practice::Server server({.start = practice::UtcTime(sys_days{February / 11 / 2024}) + 23h + 50min, .seed = 1});
    EXPECT_EQ(practice::NextRaceWindow(server, server.UtcNow().time_since_epoch().count()).race, "lantern_pier");
    // Lets the server forget an outdated pier first and then returns the stored number, so each
    // reading shows what the player would find at that moment. The reference can also be used to
    // set the progress, and a missing entry starts at 0.
    const auto progress = [](practice::Player& player) -> int& {
        practice::ForgetOldPier(player);
        return (*player.Change<pellavo::UserStateGetAfterResponse>().mutable_cardminigames())["lantern_pier"];
    };
    practice::Player &halfWay = server.SignIn("", 0), &done = server.SignIn("", 0);
    progress(halfWay) = 350;
    progress(done) = 400;
    // It is now five minutes past midnight. The new week has begun, but the pier is still open, so
    // a finished one must stay finished.
    server.Poll(15 * 60);
    EXPECT_EQ(progress(done), 400);
    // By now the window has closed at twenty past midnight, and the finished pier may start again.
    server.Poll(35 * 60);
    EXPECT_EQ(progress(done), 0);
    EXPECT_EQ(progress(halfWay), 350) << "an unfinished pier keeps its progress";
}

// The player stays in the room while the race changes.
TEST_F(RaceTest, RoomSwitchesToTheNextRace) {
    Begin("pier", 8, 450);
    _game->Press("Play");
    _game->WaitFor("Buy 4");
    // Looks the button up each time, because its lanterns come and go with the race.
    const auto lanterns = [] {
        return stage::Get<stage::Scene>().Find("Buy 4")->Descendant("Lanterns")->IsActiveInHierarchy();
    };
    EXPECT_TRUE(lanterns());
    EXPECT_EQ(CompareWithScreen({{"LanternMedal/Drive/Words", "Use"}, {"Medals/LanternMedal/Collecting", ""}}), "");
    _game->Press("OpenRace");
    _game->WaitFor("PierDone");
    _game->Press("Claim");
    _game->Pass(3);
    // The player still has 50 lanterns, so it is the finished pier that hides the button, not an
    // empty purse.
    EXPECT_FALSE(_game->Shows("OpenRace")) << "a finished pier needs no more lanterns";
    EXPECT_FALSE(lanterns());
    // Nothing is pressed here. The button has to come back by itself once the client knows about
    // the next race.
    _game->WaitFor("OpenRace");
    EXPECT_TRUE(lanterns());
    _game->Press("OpenRace");
    _game->WaitFor("LanternRace");
}

TEST_F(RaceTest, RefusedDriveCanBeRetried) {
    Begin("race", 8, 25);
    // Must be set before the drive, as it applies to the next request of this kind.
    _game->server.RefuseNext("CardMinigameProgress", 1);
    _game->Press("Race");
    _game->Press("DriveOn");
    _game->Press("Ok");
    // The refusal has logged an error. It is expected, and would make ExpectSameAsServer fail if
    // it were left there.
    _game->TakeErrors();
    // A refused drive must not cost anything, or the second try would have no lanterns to use.
    EXPECT_EQ(Lanterns(), 25);
    _game->Press("DriveOn");
    _game->WaitUntil([] { return Lanterns() == 0; }, "the server's answer");
    ExpectSameAsServer();
    // 25 of the 100 lanterns of this lap fill a quarter of the bar, which is past the first of the
    // three stops.
    EXPECT_EQ(CompareWithScreen({{"SmallBar/Way", "bar-gold filled to 0.25"}, {"Stop(Clone)/Reached", "check"},
                  {"StopPrize", "power-ups|credits"}, {"Milestone(Clone)/Prize", "10 power-ups"},
                  {"Held/Lanterns", "0"}, {"Held/FromTonight", ""}, {"DriveOn", "button-disabled disabled"}}),
        "")
        << "the car has passed one of three prizes";
    const stage::RectTransform& bar = *stage::Get<stage::Scene>().Find("SmallBar")->GetRect();
    const float marker = bar.GetObject().Descendant("Marker")->GetRect()->BoundsIn(bar).Center().x;
    // Turns the marker's position into a share of the bar's width, from 0 at the left edge to 1 at
    // the right one. It must agree with the filled part.
    EXPECT_NEAR((marker - bar.LocalRect().x) / bar.Width(), 0.25, 0.01);
    const float way = Way("Lamps");
    EXPECT_GT(way, 0);
    _game->Press("Close");
    // Fetching the races again brings fresh data from the server. The car must not jump back to
    // the start of the lap because of it.
    Game::GetFeature<CardMinigameFeature>()->FetchCardMinigames();
    Win(1);
    _game->Pass(1);
    _game->Press("Race");
    _game->WaitFor("FromTonight");
    _game->Pass(1);
    EXPECT_EQ(CompareWithScreen({{"DriveOn", "button"}, {"Milestone(Clone)/Prize", "10 power-ups"},
                  {"Held/FromTonight", "Lanterns from your bingos"}}),
        "");
    // Here a difference is wanted: the prize that the car has passed must not come back when the
    // popup is opened again.
    EXPECT_NE(CompareWithScreen({{"Milestone(Clone)/Prize", "10 credits"}}), "") << "the car has passed this prize";
    EXPECT_FLOAT_EQ(Way("Lamps"), way) << "the car must still be where it stopped";
}

// The pier, and the cup with standings, try to burn lanterns as soon as they open, even if the player has none. In that
// case, the player must not see that the server has refused.
TEST_F(RaceTest, RefusalIsNotShownWithoutLanterns) {
    for (const int lanterns : {0, 5})
        for (const auto& [race, level, screen] :
            {std::tuple("cup", 12, "LanternCup"), std::tuple("pier", 8, "LanternPier")}) {
            SCOPED_TRACE(race + std::to_string(lanterns));
            Begin(race, level, lanterns);
            // Set before the popup opens, because opening it already sends the request.
            _game->server.RefuseNext("CardMinigameProgress", 1);
            _game->Press("Race");
            _game->WaitFor(screen);
            _game->Pass(2);
            // With 5 lanterns, the player has lost a real attempt and must be told. With none,
            // there was nothing to burn.
            EXPECT_EQ(_game->Shows("DefaultSystemAlert"), lanterns > 0);
        }
}

// The server has burned the player's lanterns, but its answer is lost. Before the server repeats this answer, the
// player wins new lanterns with another bingo, and must keep them.
TEST_F(RaceTest, BingoDuringAClaimKeepsItsLanterns) {
    Begin("race", 8, 5);
    // Any other number of cards would keep all their lanterns.
    _game->server.quirks.change = [](google::protobuf::Message& message) {
        if (auto* const answer = dynamic_cast<pellavo::RoomInfoResponse*>(&message))
            for (auto& [id, room] : *answer->mutable_roomdata())
                for (auto& stake : *room.mutable_cardminigames())
                    for (auto& cards : *stake.mutable_cardsnums())
                        for (auto& race : *cards.mutable_value())
                            if (cards.cardsnum() != 2) race.set_tokenattritionperball(0);
    };
    Game::GetFeature<RoomFeature>()->JoinRoom(1);
    RoomPlayer player(*_game, 3);
    player.Buy(2);
    const auto races = Game::GetFeature<CardMinigameFeature>();
    const auto held = [&] { return practice::Held(_game->OnServer(), "minigameTokens/lantern"); };
    // The server carries out this request and just its answer gets lost, unlike RefuseNext, where
    // the lanterns stay with the player.
    _game->server.DropNextAnswer("CardMinigameProgress");
    races->ClaimMinigame(races->TryGetActiveCardMinigame(), {});
    _game->WaitUntil([&] { return held() == 0; }, "the server to take the lanterns");
    // The client learns of 3 + 4 = 7 new lanterns while its claim is still open, and the grant
    // below gives the server the same 7.
    for (const int lanterns : {3, 4}) Game::GetFeature<BingoFeature>()->OnCardMinigameTokensWon.Raise(0, lanterns);
    practice::Grant(_game->OnServer(), {{"minigameTokens/lantern", 7}});
    // Long enough for the client to ask again and get the repeated answer. That answer is about
    // the first 5 lanterns and must not take the 7 new ones.
    _game->Pass(15);
    // The client may keep the new lanterns in its balance or still count them for this round, so
    // the sum is what has to match.
    EXPECT_EQ(Lanterns() + races->TokensWonInRound(), held());
    auto& scene = stage::Get<stage::Scene>();
    const auto& burning = *scene.Find("LanternRace_GameTokenProgress(Clone)")->Descendant("Burning");
    // Just the entries for two cards still lose lanterns, so the medal can burn down only if the
    // client uses the entry that matches the cards bought.
    _game->WaitUntil(
        [&] { return burning.Find<stage::Image>()->FillAmount() < 1; }, "the cards' lanterns to burn down");
    // A bingo on card 1, so the lantern must fly from the button of that card to the medal.
    Game::GetFeature<BingoFeature>()->OnCardMinigameTokensWon.Raise(1, 3);
    EXPECT_EQ(CompareFlight(
                  *_game, "FlyFromToAnimationGraphic(Clone)/Icon", *scene.Find("Bingo 1"), *scene.Find("LanternMedal")),
        "");
}

// The gift is put into the mailbox on the server while the game is running. The client has to
// fetch it, open the popup by itself and find a picture for the lanterns.
TEST_F(RaceTest, LanternsCanArriveByMail) {
    Begin("race", 8, 0);
    pellavo::MailboxMessage gift;
    gift.set_type("deposit");
    *gift.mutable_package()->mutable_items() = practice::MakeItems({{"minigameTokens/lantern", 5}});
    practice::SendMail(_game->OnServer(), gift);
    _game->WaitFor("DepositPopup");
    _game->Pass(1);
    EXPECT_EQ(CompareWithScreen({{"InventoryItemPair/InventoryItemPair icon", "lantern"}}), "");
}

// Without an answer about the races, the client can't tell which race new lanterns belong to. It
// must hold them back and add all 7 once the next answer arrives.
TEST_F(RaceTest, LanternsWaitUntilTheRaceIsKnown) {
    Begin("race", 8, 0);
    _game->server.RefuseNext("CardMinigameFetch", 1);
    _game->StartAgain();
    _game->WaitFor("WorldTour");
    Game::GetFeature<BingoFeature>()->OnCardMinigameTokensWon.Raise(0, 7);
    EXPECT_EQ(Lanterns(), 0);
    _game->WaitUntil([] { return Lanterns() == 7; }, "the next answer about the race");
}

// Prizes fly to counters that appear on top of the popup. Each counter is compared with each
// visible text of the popup, on an upright, a nearly square and a wide screen.
TEST_F(RaceTest, PrizeCountersCoverNoText) {
    for (const auto& [race, screen] :
        {std::pair("race", "LanternRace"), {"cup", "LanternCup"}, {"pier", "LanternPier"}}) {
        Begin(race, 12, 0);
        _game->Press("Race");
        _game->WaitFor(screen);
        stage::Object& all = stage::Get<stage::Scene>().Root();
        for (const auto& [width, height] : {std::pair(1080, 2400), {1536, 2048}, {2400, 1080}}) {
            stage::Get<stage::Surface>().Resize(width, height);
            _game->Pass(0.5);
            for (const ItemType type : {ItemType::BingoCredits, ItemType::PowerUp, ItemType::Chest, ItemType::Gems}) {
                const auto counter = Game::GetFeature<CurrencyAnimationEffectFeature>()->TryGetCurrencyTarget(type);
                ASSERT_TRUE(counter);
                // The counter and the texts are both measured in the coordinates of the root,
                // since they have different parents and could not be compared otherwise.
                const stage::Rect place = counter->ViewTransform->GetObject().GetRect()->BoundsIn(all.GetTransform());
                all.ForEach([&](const stage::Object& object) {
                    if (!object.IsActiveInHierarchy() || !object.Find<stage::Text>() ||
                        object.Path().find(screen) == std::string::npos)
                        return;
                    const stage::Rect words = object.GetRect()->BoundsIn(all.GetTransform());
                    // Two rectangles are apart if one lies fully to the left, right, below or
                    // above the other. Edges that touch are allowed: a text that ends at x = 100
                    // may stand next to a counter that begins there.
                    const bool isApart = words.Max().x <= place.x || words.x >= place.Max().x ||
                                         words.Max().y <= place.y || words.y >= place.Max().y;
                    EXPECT_TRUE(isApart) << object.Path() << " at " << width << "x" << height;
                });
            }
        }
    }
}

TEST_F(RaceTest, NextRaceStartsAutomatically) {
    // Five minutes before the end of a race.
    const practice::UtcTime start{std::chrono::sys_days{std::chrono::January / 15 / 2025} + std::chrono::minutes(45)};
    _game.emplace(std::function<void(Game&)>(), "assets", practice::Options{.start = start, .seed = 1, .level = 8});
    _game->EnterLobby(1);
    const auto races = Game::GetFeature<CardMinigameFeature>();
    EXPECT_TRUE(races->TryGetActiveCardMinigame());
    // One minute after the end of the race. No other race follows at once, so the tile must be
    // gone.
    _game->Pass(6 * 60);
    EXPECT_FALSE(races->TryGetActiveCardMinigame());
    EXPECT_FALSE(_game->TryPress("Race"));
    _game->skipsIdleFrames = true;
    // By now another race has begun, and the client must have found it without a restart.
    _game->Pass(100 * 60);
    EXPECT_TRUE(races->TryGetActiveCardMinigame());
}

TEST_F(RaceTest, TileIsLockedBelowItsLevel) {
    // The race opens at level 7, so this player holds lanterns that can't be used yet.
    Begin("race", 1, 5);
    EXPECT_TRUE(_game->Shows("Level 7"));
    EXPECT_EQ(TextAt("Race/Badge"), "") << "players can't use these lanterns yet";
    _game->CheckScreen("race-locked");
    // The result doesn't matter. The tile may take the press or not, as long as the popup stays
    // closed.
    _game->TryPress("Race");
    _game->Pass(1);
    EXPECT_FALSE(_game->Shows("LanternRace"));
    _game->Press("Play");
    _game->WaitFor("Buy 1");
    EXPECT_FALSE(stage::Get<stage::Scene>().Find("Buy 1")->Descendant("Lanterns")->IsActiveInHierarchy())
        << "lanterns would be useless";
}

TEST_F(RaceTest, ExpiredRaceShowsThatItIsFinished) {
    // This server just answers questions about the timetable. It has to exist before the game,
    // because the game's start time depends on the answer.
    practice::Server calendar({.seed = 1});
    const struct {
        const char* Race;
        int Level;
        const char* Promise;
        // Whether the popup loads so slowly that the server has already named the next race.
        bool ComesLate = false;
    } screens[] = {{"lantern_race", 8, "Win lanterns"}, {"lantern_race", 8, "Win lanterns", true},
        {"lantern_cup", 8, "Rule"}, {"lantern_cup", 12, "NotPlayed"}, {"lantern_cup", 12, "NotPlayed", true},
        {"lantern_pier", 8, "Rule"}};
    for (const auto& [race, level, promise, comesLate] : screens) {
        SCOPED_TRACE(race);
        // Goes from window to window, each time starting at the end of the last one, until it
        // reaches the race that this case needs.
        practice::RaceWindow window = practice::NextRaceWindow(calendar, practice::Now(calendar));
        while (window.race != race) window = practice::NextRaceWindow(calendar, window.endsAt);
        const practice::UtcTime end{std::chrono::milliseconds(window.endsAt)};
        _game.emplace(std::function<void(Game&)>(), "assets",
            practice::Options{.start = end - std::chrono::seconds(90), .seed = 1, .level = level});
        _game->EnterLobby(1);
        if (comesLate) {
            std::dynamic_pointer_cast<AssetFolderService>(Game::GetService<IAssetBundlesService>())->DebugDelivery =
                [](const std::string& file) { return file.ends_with("Popup") ? 12 : 0; };
            _game->server.quirks.change = [](google::protobuf::Message& message) {
                auto* const answer = dynamic_cast<pellavo::CardMinigameFetchResponse*>(&message);
                if (!answer) return;
                answer->mutable_cardminigame()->set_id("another");
                answer->mutable_cardminigame()->mutable_recurrence()->set_startsat(1);
            };
            // Of the 90 seconds before the end, about 10 are left. The popup takes 12 seconds to
            // load, so it arrives when the race is already over and the server names another one.
            _game->Pass(80);
        }
        const auto races = Game::GetFeature<CardMinigameFeature>();
        // Kept before the race ends, because the client may later have another active race or
        // none.
        const auto played = races->TryGetActiveCardMinigame();
        _game->Press("Race");
        // A late popup appears after the end, so its promise would never be seen.
        if (!comesLate) _game->WaitFor(promise);
        _game->WaitFor("Finished");
        EXPECT_FALSE(_game->Shows(promise));
        _game->Pass(1);
        _game->CheckScreen("race-over-" + std::string(promise));
        _game->Press("Close");
        // The end of a round shows the race that was played, even if the next one is known already.
        _game->Pass(60);
        // Asks for the old race explicitly. The popup must show that one as finished instead of
        // turning to the next.
        races->ShowPopup(played);
        _game->WaitFor("Finished");
        EXPECT_FALSE(_game->Shows(promise));
    }
}

// PICTURES=1 takes pictures of all these screens.
TEST_F(RaceTest, LooksRightOnEveryScreen) {
    // Waits for a second before the picture, so that popups and counters have come to rest.
    const auto look = [this](const std::string& name) {
        _game->Pass(1);
        _game->CheckScreen(name);
    };
    Begin("race", 8, 0);
    look("race-lobby");
    _game->Press("Race");
    _game->WaitFor("HowToWin");
    look("race-nothing");
    Give(30);
    _game->Press("Race");
    _game->WaitFor("FromTonight");
    look("race-some");
    _game->Press("DriveOn");
    for (int i = 0; i < 20; ++i) {
        _game->Pass(0.1);
        if (std::getenv("PICTURES")) _game->TakePicture("race-drive-" + std::to_string(i));
    }
    // The 30 lanterns from before have already moved the car, so 100 more are enough to pass the
    // end of the first lap.
    Give(100);
    _game->Press("Race");
    _game->Press("DriveOn");
    _game->WaitFor("RoundDone");
    look("race-round-done");

    // Level 8 shows the cup without standings, level 12 with them.
    for (const int level : {8, 12}) {
        Begin("cup", level, 0);
        _game->Press("Race");
        _game->WaitFor("LanternCup");
        look("race-cup-nothing-" + std::to_string(level));
        Give(200);
        ScoreInCup(200);
        _game->Press("Race");
        _game->WaitFor("LanternCup");
        // At level 12, the cup burns the lanterns without a press.
        if (level < 11) _game->Press("BurnThem");
        _game->Pass(12);
        look("race-cup-some-" + std::to_string(level));
    }

    for (const char* const race : {"race", "cup"}) {
        Begin(race, 8, 14);
        _game->Press("Play");
        _game->WaitFor("Buy 4");
        look(std::string("race-room-") + race);
        RoomPlayer player(*_game, 3);
        player.Buy(4);
        const auto bingos = Game::GetFeature<CardMinigameFeature>();
        // Plays until the first bingo that wins lanterns, but at most 400 steps, so that an
        // unlucky round can't run forever. The cards are pictured at step 60, when some balls have
        // been called.
        for (int i = 0; i < 400 && bingos->TokensWonInRound() == 0; ++i) {
            player.PlayOn();
            _game->Pass(0.3);
            if (i == 60) look(std::string("race-cards-") + race);
        }
        look(std::string("race-bingo-") + race);
    }

    Begin("pier", 8, 0);
    look("race-pier-lobby");
    _game->Press("Race");
    look("race-pier-nothing");
    // The fourth lamp needs exactly 160 lanterns.
    Give(160);
    _game->Press("Race");
    _game->Pass(5);
    look("race-pier-some");
    // Reaching 160 exactly counts as lighting the lamp, so four of seven are lit. The other three
    // show the same 160 against what each of them needs.
    EXPECT_EQ(CompareWithScreen({{"Waiting/Needed", "160/250|160/320|160/400"}, {"Object/LampsWords", "4/7"},
                  {"Stops/StopsText", "4/7"}, {"Lit/Burnt", "x20|x50|x100|x160"}}),
        "");
    // Together with the 160 from before, this is more than the 400 that the last lamp needs, so
    // the pier can be finished.
    Give(300);
    _game->Press("Race");
    _game->WaitFor("LanternPier");
    // This is the state just after opening, before new lamps light up. The prizes of lamps 5 to 7
    // are listed first, followed by those of the four that are lit.
    EXPECT_EQ(
        CompareWithScreen({{"Lit/Burnt", "x20|x50|x100|x160"},
            {"Lamp(Clone)/Prize", "rare-closed|3 gems|10 credits|10 credits|10 power-ups|20 credits|20 power-ups"}}),
        "")
        << "lamps that aren't lit yet come first";
    _game->WaitFor("PierDone");
    look("race-pier-done");
}

}  // namespace
}  // namespace Engine
