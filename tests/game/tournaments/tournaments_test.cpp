// Tournaments: their ranks, prizes and times, and what the lobby shows of them.
#include "practice/features/tournaments.h"
#include "content/gcTournament.pb.h"
#include "framework/core/action_service.h"
#include "game/catalogue/game_content_model.h"
#include "game/catalogue/package.h"
#include "game/player/profile_picture.h"
#include "game/profile/edit_profile_feature.h"
#include "game/session/bingo_actions.h"
#include "game/tournaments/tournament_feature.h"
#include "game/tournaments/tournament_lobby_icon.h"
#include "game/tournaments/tournament_player_view.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataTournament.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/widgets/button.h"
#include "stage/widgets/scroll_view.h"
#include "tests/game/game.h"
#include "tests/game/guest.h"
#include "tests/game/reading.h"

namespace Engine {
namespace {

// Checks the client's tournament code at two levels. The first tests feed hand-made protobuf rows
// and leaderboards straight into TournamentData, so they need neither server nor screen. The later
// ones run a whole game against the practice server: rounds are scored on the server, the client
// fetches the new ranks, and the test reads the result from the feature or from the scene. The
// fixture brings the player to the lobby at level 11, and its helpers move the simulated time
// forward, so the order of rounds, fetches and waits decides what a check sees.
constexpr int Me = 7;

// Builds an answer with one group, whose players have the ids 1, 2, 3 and so on in the order of
// their places. The player Me is therefore listed at place 7, and only if at least seven players
// are asked for.
std::shared_ptr<pellavo::TournamentLeaderboardResponse> Leaderboard(int groupScore, int players) {
    auto answer = std::make_shared<pellavo::TournamentLeaderboardResponse>();
    auto& group = *answer->mutable_leaderboard()->add_groups();
    group.set_score(groupScore);
    for (int i = 1; i <= players; ++i) group.add_players()->set_userid(i);
    return answer;
}

// The current tier is the highest one whose minimum the group has reached, and the next tier is
// the one above it. At the top, the next tier is the current one again. Below the first minimum,
// both are the first tier: with tiers from 50 and 100, a score of 10 gives 50 and 50.
TEST(TournamentDataTest, TheGroupsScoreDecidesTheTier) {
    const struct {
        std::vector<int> tiers;
        int score, current, next;
    } Cases[] = {
        {{0, 100, 500}, 0, 0, 100},
        {{0, 100, 500}, 100, 100, 500},
        {{0, 100, 500}, 499, 100, 500},
        {{0, 100, 500}, 500, 500, 500},
        {{50, 100}, 10, 50, 50},
        {{50}, 60, 50, 50},
    };
    const GameContentModel content;
    for (const auto& c : Cases) {
        pellavo::Tournament row;
        // The tiers are added in rising order of their minimum.
        for (const int score : c.tiers) row.mutable_rewards()->add_tiers()->set_mingroupscore(score);
        TournamentData tournament(row, content, Me);
        tournament.ParseLeaderboard(Leaderboard(c.score, 1));
        EXPECT_EQ(tournament.GetCurrentTier()->mingroupscore(), c.current) << c.score;
        EXPECT_EQ(tournament.GetNextTier()->mingroupscore(), c.next) << c.score;
    }
    // Without tiers there is nothing to point to, so callers must expect a null pointer.
    const pellavo::Tournament without;
    EXPECT_EQ(TournamentData(without, content, Me).GetNextTier(), nullptr);
}

// Follows a prize from the place through its range and package to the multiplied amounts. Places
// without a prize must give an empty reward: 4 and 5, whose package is unknown, and 8, which lies
// behind the last range.
TEST(TournamentDataTest, PrizesFollowTheCatalogue) {
    pellavo::Package rows[3];
    GameContentModel content;
    std::vector<std::unique_ptr<GameContentPackage>> packages;
    pellavo::Tournament row;
    auto& group = *row.mutable_rewards()->add_groups();
    // The catalogue doesn't contain the package of places 4 and 5.
    const std::pair<const char*, int> ranges[] = {{"A", 1}, {"B", 3}, {"?", 5}, {"C", 7}};
    int from = 1;
    for (const auto& [id, to] : ranges) {
        auto& range = *group.add_players();
        range.set_package(id);
        // The exchange returns the old start and stores the next one, so the ranges join without
        // gaps: 1 to 1, 2 to 3, 4 to 5 and 6 to 7.
        range.mutable_ranks()->set_from(std::exchange(from, to + 1));
        range.mutable_ranks()->set_to(to);
    }
    for (int i = 0; i < 3; ++i) {
        rows[i].set_id(std::string(1, static_cast<char>('A' + i)));
        auto& currencies = *rows[i].mutable_items()->mutable_container()->mutable_currencies();
        currencies.mutable_coins()->add_data()->set_amount(300);
        // The three packages get sums of 333, 334 and 335 coins, so that the multiplier of 1.5
        // leads to halves in the first and the last.
        currencies.mutable_coins()->add_data()->set_amount(33 + i);  // added to the 300 coins
        currencies.mutable_bingocredits()->add_data()->set_amount(20);
        currencies.mutable_trophies()->add_data()->set_amount(4);
        currencies.mutable_gems()->add_data()->set_amount(10);
        // Each package has its own allocation, so it keeps its address when the vector grows.
        packages.push_back(std::make_unique<GameContentPackage>(rows[i]));
        content.Packages.Add(packages.back()->Id, *packages.back());
    }
    // This tier has no minimum, so a group score of 0 is enough for its multiplier.
    row.mutable_rewards()->add_tiers()->set_multiplier(1.5f);

    TournamentData tournament(row, content, Me);
    // Until a leaderboard has been parsed, the rank is -1 and added points are not accepted.
    EXPECT_EQ(tournament.GetMyRank(), -1);
    EXPECT_FALSE(tournament.AddToMyScore(5));
    tournament.ParseLeaderboard(Leaderboard(0, 8));
    // Products are rounded down: 333 × 1.5 = 499.5 becomes 499, 334 × 1.5 is exactly 501, and 335
    // × 1.5 = 502.5 becomes 502. The two entries must have been summed before that, since the
    // reward's first entry holds the whole amount.
    const std::int64_t coins[] = {499, 501, 501, 0, 0, 502, 502, 0};
    for (std::size_t i = 0; i < std::size(coins); ++i) {
        const pellavo::Items reward = RewardOf(*tournament.GetTopPlayers()[i]);
        const auto& currencies = reward.container().currencies();
        EXPECT_EQ(currencies.coins().data().empty() ? 0 : currencies.coins().data(0).amount(), coins[i]) << i + 1;
        EXPECT_EQ(currencies.bingocredits().data().empty() ? 0 : currencies.bingocredits().data(0).amount(),
            coins[i] ? 30 : 0);
        EXPECT_EQ(currencies.trophies().data().empty() ? 0 : currencies.trophies().data(0).amount(), coins[i] ? 6 : 0);
        // Only coins, credits and trophies are multiplied.
        EXPECT_EQ(currencies.gems().data().empty() ? 0 : currencies.gems().data(0).amount(), coins[i] ? 10 : 0);
    }
    EXPECT_EQ(tournament.GetMyRank(), Me);
    // False doesn't mean that the points are lost: the next line finds them in the player's row.
    // The row also stays at its index, although 40 points are more than the others have, so the
    // order changes with a new leaderboard and not here.
    EXPECT_FALSE(tournament.AddToMyScore(40));
    EXPECT_EQ(tournament.GetTopPlayers()[Me - 1]->Score, 40);
    // Parsing again replaces the former list. With three players, number 7 is no longer in it, and
    // now the result is true.
    tournament.ParseLeaderboard(Leaderboard(0, 3));
    EXPECT_TRUE(tournament.AddToMyScore(5)) << "points count even if the player isn't listed yet";
}

// The last digit decides, except for numbers that end in 11, 12 or 13: 21 gets "ST", but 11 and
// 111 get "TH".
TEST(TournamentFeatureTest, RanksHaveEnglishOrdinals) {
    const std::pair<int, const char*> ranks[] = {{1, "ST"}, {2, "ND"}, {3, "RD"}, {4, "TH"}, {10, "TH"}, {11, "TH"},
        {12, "TH"}, {13, "TH"}, {21, "ST"}, {22, "ND"}, {33, "RD"}, {101, "ST"}, {102, "ND"}, {111, "TH"}, {112, "TH"},
        {0, "TH"}};
    for (const auto& [rank, title] : ranks) EXPECT_EQ(TournamentFeature::GetRankTitle(rank), title) << rank;
}

// Starts a game whose player has just reached the level of the tournaments. The level is raised on
// the server's side, so the game starts again afterwards to load it. A subclass can pass a lead
// for the device's clock, which is set while the game is being set up.
class TournamentsTest : public testing::Test {
protected:
    explicit TournamentsTest(std::chrono::minutes deviceIsAhead = {})
        : _game([deviceIsAhead](Game&) {
              auto& clock = stage::Get<stage::Clock>();
              clock.SetUtc(clock.UtcNow() + deviceIsAhead);
          }) {
        _game.EnterLobby();
        _game.Pass(2);
        practice::LiftToLevel(_game.OnServer(), 11);
        _game.StartAgain();
        _game.WaitFor("WorldTour");
        _game.Pass(2);
    }
    static TournamentFeature& Tournaments() { return *Game::GetFeature<TournamentFeature>(); }
    static RecurrenceStatus Status(int type) { return Tournaments().StatusOf(*Tournaments().GetTournament(type)); }
    // Asks for fresh ranks, gives the answer a second to arrive and then reads the daily one.
    // Since this sends a request, it also changes what the lobby can know, so tests call it only
    // where that is wanted.
    int MyRank() {
        Tournaments().UpdateRanks();
        _game.Pass(1);
        return Tournaments().GetTournament(TournamentDisplay::Daily)->GetMyRank();
    }
    // Scores a round directly on the server, without playing it in the client. The summary stays
    // in this method, so a test that needs the new rank must ask for it with MyRank.
    void PlayRound() {
        pellavo::GameSummaryResponse summary;
        practice::ScoreRound(_game.OnServer(), 4, 2, summary);
        EXPECT_EQ(summary.tournaments_size(), 2);
        _game.Pass(1);
    }
    // Waits in long steps. Presses something now and then, because players who do nothing are disconnected.
    void Wait(double seconds, const char* touched) {
        // A fraction of a second counts as a whole step: 2.5 seconds take three steps. The first
        // press comes after 150 steps, so a wait of 165 seconds has one press. What is touched
        // must be on the screen at that time.
        for (int second = 0; second < seconds; ++second) {
            stage::Get<stage::Loop>().Step(1);
            if (second % 150 == 149) _game.Press(touched);
        }
    }
    // Opens the popup through the action service, so it works wherever the lobby is scrolled to.
    // The additional 1.5 seconds let the answers arrive and the popup settle, and later checks of
    // times depend on them.
    void Open() {
        Game::GetService<IActionService>()->RunAction(BingoActions::ShowTournamentsPopup);
        _game.WaitFor("Tournaments");
        _game.Pass(1.5);
    }

    // Checks that the rows on the screen are in the order of their ranks and points.
    static void ExpectRanksInOrder() {
        // The height is negated so that sorting puts the topmost row first. Rows without data and
        // hidden rows are left out, because the list keeps them for later use.
        std::vector<std::pair<float, const stage::Object*>> rows;
        for (const auto* const row : stage::Get<stage::Scene>().Root().FindAllInChildren<TournamentPlayerView>())
            if (row->Data() && row->GetObject().IsActiveInHierarchy())
                rows.emplace_back(-row->GetTransform().Position().y, &row->GetObject());
        std::ranges::sort(rows);
        const auto number = [](const stage::Object& row, const char* part) {
            std::string digits = const_cast<stage::Object&>(row).Descendant(part)->Find<stage::Text>()->VisibleText();
            // Without this, std::stoi would stop at the comma and read "38,000" as 38.
            std::erase(digits, ',');
            return std::stoi(digits);
        };
        // The medals below need the first three rows, so this must end the method if there are
        // fewer.
        ASSERT_GT(rows.size(), 3u);
        const char* const Medals[] = {"Gold", "Silver", "Bronze"};
        for (std::size_t i = 0; i < std::size(Medals); ++i)
            EXPECT_TRUE(const_cast<stage::Object*>(rows[i].second)->Descendant(Medals[i])->IsActive()) << i;
        // Ranks must rise by exactly one from row to row, while neighbours may have equal points.
        for (std::size_t i = 1; i < rows.size(); ++i) {
            EXPECT_EQ(number(*rows[i].second, "Rank"), number(*rows[i - 1].second, "Rank") + 1);
            EXPECT_LE(number(*rows[i].second, "Points"), number(*rows[i - 1].second, "Points"));
        }
    }

    Game _game;
};

// Playing at a steady pace must move the player up by two to five places a round. The start below
// place 40 leaves room for this: even five gains of five places from 41 end at 16, so the top of
// the list can't cut a gain short.
TEST_F(TournamentsTest, RoundGainsAFewPlaces) {
    Wait(165, "RightArrow");
    PlayRound();
    int rank = MyRank();
    EXPECT_GT(rank, 40);
    for (int round = 0; round < 5; ++round) {
        Wait(165, "RightArrow");
        PlayRound();
        const int next = MyRank();
        EXPECT_GE(rank - next, 2) << round;
        EXPECT_LE(rank - next, 5) << round;
        rank = next;
    }
}

// The icon shows the rank before the last change beside the current one. The test checks this
// first in the lobby and then after a stay in a room, where the rank changes while the icon can't
// be seen.
TEST_F(TournamentsTest, LobbyShowsThePlayersRank) {
    // Finds the icon again on each call, so it also works after the lobby has been left and
    // entered again.
    const auto reads = [](const char* label) {
        return stage::Get<stage::Scene>()
            .Root()
            .FindInChildren<TournamentLobbyIcon>()
            ->GetObject()
            .Descendant(label)
            ->Find<stage::Text>()
            ->VisibleText();
    };
    Wait(165, "RightArrow");
    PlayRound();
    const std::string first = std::to_string(MyRank());
    EXPECT_EQ(reads("Rank"), first);
    EXPECT_TRUE(
        stage::Get<stage::Scene>().Find("TournamentLobbyIcon")->FindInChildren<stage::Button>()->IsInteractable())
        << "tournaments open at exactly this level";
    for (int round = 0; round < 3; ++round) PlayRound();
    const std::string second = std::to_string(MyRank());
    // The ranks must differ, or the checks of the old and the new one below would prove nothing.
    EXPECT_NE(second, first);
    EXPECT_GT(stage::Get<stage::Scene>().Find("TournamentLobbyIcon")->Descendant("Place")->GetRect()->LocalScale().x, 1)
        << "a better place must grow, not shrink";
    EXPECT_EQ(reads("OldRank"), first);
    EXPECT_EQ(reads("Rank"), second);

    _game.Press("LeftArrow");
    _game.Pass(1);
    _game.Press("Play");
    _game.WaitFor("Buy 1");
    for (int round = 0; round < 3; ++round) PlayRound();
    const std::string third = std::to_string(MyRank());
    // Set only after MyRank, which requests the leaderboard itself. From here to the end of the
    // test, MyRank must not be called.
    _game.server.onTraffic = [](const practice::Traffic& traffic) {
        EXPECT_FALSE(traffic.name.ends_with("/leaderboard")) << "the lobby must not request the leaderboard";
    };
    // This round may change the rank on the server, but nobody asks for it. The lobby must
    // therefore still show the third rank, which the client already knows.
    PlayRound();
    _game.Press("Leave");
    _game.WaitFor("WorldTour");
    _game.Pass(1);
    EXPECT_EQ(reads("OldRank"), second) << "the player must see the rank from before the round";
    EXPECT_EQ(reads("Rank"), third);

    // Raises the event by hand instead of waiting for the tournament's end.
    Tournaments().OnTournamentUpdated.Raise(*Tournaments().GetTournament(TournamentDisplay::Daily));
    EXPECT_EQ(reads("Rank"), "") << "a new tournament begins without a rank";
}

// Goes through the popup's pages by tab and by card, then through the end of the daily tournament,
// the letter with the prize, the pause and the start of the next one. The steps share one running
// clock, so a longer wait early on shifts the times that later steps expect.
TEST_F(TournamentsTest, EachPageMatchesTheServer) {
    // The name has a size tag, a line break, a link and a sprite tag. It must appear as plain
    // text, with the line break turned into a space.
    Guest troll(_game.server, "<size=900>X\nhttp://x.y/<sprite=theme:coin>");
    practice::Player& trollOnServer = *_game.server.FindPlayer(troll.Id());
    practice::LiftToLevel(trollOnServer, 11);
    pellavo::GameSummaryResponse summary;
    // The rounds earn the guest a place high enough to be visible on the daily page, where his
    // name is looked for.
    for (int round = 0; round < 20; ++round) practice::ScoreRound(trollOnServer, 4, 3, summary);
    PlayRound();
    Open();
    const char* const Tabs[] = {"MainTab", "DailyTab", "WeeklyTab", "FameTab"};
    // Used twice, for the pages opened by their tabs and again for those opened by the cards, so a
    // page must look the same both ways.
    const std::map<std::string, Sights> Expected{
        {"MainTab", {{"Place/Object/Rank", "2|500"}, {"Object/RankTitle", "ND|TH"}, {"Left/Time", "4d"},
                        {"EndsIn", "Ends in|Ends in"}, {"BeginsIn", ""}}},
        {"DailyTab", {{"Progress/Words", "4508/32300"}, {"Tier/Factor", "×1.5"}, {"Player(Clone)/Points", "125"},
                         {"Looks/Own", "row-own"}, {"SundayCoupe/Driver/Ball", "balls/ball_curlers"},
                         {"None/Words", ""}, {"Prizes", "2 credits, 2 gems"}, {"Prizes", "4 credits"}}},
        {"WeeklyTab", {{"Left/Time", "4d"}, {"Player(Clone)/Rank", "1"}, {"None/Words", ""},
                          {"Prizes", "20 credits, 20 gems, FlagWinner_Icon"}, {"Prizes", "10 credits, 10 gems"}}},
        {"FameTab", {{"Player(Clone)/Name", "Otto"}, {"Player(Clone)/Points", "38,000"}, {"None/Words", ""}}}};
    for (const char* const tab : Tabs) {
        _game.Press(tab);
        _game.Pass(1);
        _game.CheckScreen(std::string("tournaments-") + tab);
        EXPECT_EQ(CompareWithScreen(Expected.at(tab)), "") << tab;
        // The conversion to a string makes this compare the texts and not the pointers.
        if (tab == std::string("DailyTab")) {
            ExpectRanksInOrder();
            const auto rows = stage::Get<stage::Scene>().Root().FindAllInChildren<TournamentPlayerView>();
            const auto own =
                std::ranges::find_if(rows, [](const auto* row) { return row->Data() && row->Data()->IsMe; });
            ASSERT_NE(own, rows.end());
            EXPECT_EQ((*own)->GetObject().Descendant("Rank")->Find<stage::Text>()->VisibleText(),
                std::to_string(Tournaments().GetTournament(TournamentDisplay::Daily)->GetMyRank()));
            EXPECT_TRUE(_game.Shows("<size=900>X http")) << "a name's tags must be shown as text";
            for (const auto& player : Tournaments().GetTournament(TournamentDisplay::Daily)->GetTopPlayers())
                EXPECT_TRUE(player->Player->has_cosmetics()) << player->Player->name() << " has come without a car";
            // When the list is scrolled, its rows are used again for other players.
            auto& list = *(*own)->GetObject().FindInParents<stage::ScrollView>();
            list.SetNormalizedPosition({0, 0});
            _game.Pass(1);
            // These are the views collected before scrolling. Those in use again now have other
            // players, and the hidden ones have nothing to check.
            for (const auto* const row : rows) {
                stage::Object& object = row->GetObject();
                if (!object.IsActiveInHierarchy()) continue;
                const auto faceIn = [&](const char* place) {
                    return object.Descendant(place)
                        ->FindInChildren<ProfilePictureView>()
                        ->GetObject()
                        .FindInChildren<stage::Image>()
                        ->GetSprite();
                };
                // A row that is used again must have got rid of the car of its former player.
                EXPECT_EQ(object.Descendant("Car")->ChildCount(), 1u);
                EXPECT_EQ(faceIn("Car"), faceIn("Picture")) << "the car and the picture must show the same player";
            }
            // Back to the start, because the daily page is compared with the same table once more
            // below.
            list.SetNormalizedPosition({0, 1});
        }
    }
    // The cards of the first page lead to the others.
    for (const auto& [card, tab] : {std::pair("Daily", "DailyTab"), {"Weekly", "WeeklyTab"}, {"Fame", "FameTab"}}) {
        // The cards are on the main page, so each turn must go back there first.
        _game.Press("MainTab");
        _game.Pass(1);
        _game.Press(card);
        _game.Pass(1);
        EXPECT_EQ(CompareWithScreen(Expected.at(tab)), "") << card;
    }
    // Wait until the tournament ends, which closes the popup.
    Wait(std::chrono::duration<double>(Status(TournamentDisplay::Daily).Time).count() + 3, "FameTab");
    // The wait went three seconds beyond the end of the daily tournament. Its presses needed the
    // tab of the page that was opened last.
    EXPECT_FALSE(_game.Shows("FameTab"));
    EXPECT_EQ(Status(TournamentDisplay::Daily).State, RecurrenceState::Pending);
    // First, a letter tells the player about the prize for the 50th place.
    _game.WaitFor("You came 50th");
    EXPECT_EQ(
        CompareWithScreen({{"Medal/Place", "50th"}, {"Medal/Other", "badge"}, {"Contents/Items", "2 credits"}}), "");
    // The letter must be gone before the popup is opened again.
    _game.Press("Claim");
    _game.Pass(1);
    const auto showsPlace = [] {
        return stage::Get<stage::Scene>().Root().Descendant("Daily")->Descendant("Place")->IsActive();
    };
    Open();
    EXPECT_FALSE(showsPlace()) << "the next tournament begins without a rank";
    EXPECT_EQ(CompareWithScreen({{"BeginsIn", "Starts in"}, {"EndsIn", "Ends in"}}), "");
    _game.Press("DailyTab");
    _game.Pass(1);
    // The pause lasts five minutes, so 04m 52s means that eight seconds have passed since the end:
    // the three of the wait above and the steps after it. Another wait in between would change
    // this text.
    EXPECT_EQ(CompareWithScreen({{"Pause/NextTime/Time", "04m 52s"}, {"Tier/Factor", ""}}), "");
    _game.CheckScreen("tournaments-pause");
    Wait(std::chrono::duration<double>(Status(TournamentDisplay::Daily).Time).count() + 2, "DailyTab");
    // Answers now take three seconds, longer than the 1.5 seconds that Open passes after the popup
    // has appeared. The check therefore sees the new tournament before its leaderboard is there.
    _game.network->SetFaults({.shortestDelay = 3, .longestDelay = 3});
    Open();
    EXPECT_FALSE(showsPlace()) << "nor may there be a rank before the answer arrives";
}

// Looks at the leaderboard before and after the change of the picture. The first look makes the
// client load the ranks with the old picture, so the second would find it if the client kept
// showing it.
TEST_F(TournamentsTest, NewPictureAppearsInTheRanksImmediately) {
    PlayRound();
    const auto faceIn = [](stage::Object& place) {
        return place.FindInChildren<ProfilePictureView>()->GetObject().FindInChildren<stage::Image>()->GetSprite();
    };
    // Compares the player's picture on the leaderboard with the one in the lobby.
    const auto lookAtHimself = [&] {
        Open();
        _game.Press("DailyTab");
        _game.Pass(1);
        stage::Object& all = stage::Get<stage::Scene>().Root();
        const auto rows = all.FindAllInChildren<TournamentPlayerView>();
        const auto own = std::ranges::find_if(rows, [](const auto* row) { return row->Data() && row->Data()->IsMe; });
        ASSERT_NE(own, rows.end());
        EXPECT_EQ(faceIn((*own)->GetObject()), faceIn(*all.Descendant("Player")));
        // The popup must be closed so that the next look opens it anew.
        _game.Press("Close");
        _game.Pass(1);
    };
    lookAtHimself();
    const auto profile = Game::GetFeature<EditProfileFeature>();
    profile->UpdatePictureRequest("ball_gold", {});
    _game.Pass(1);
    lookAtHimself();
}

TEST_F(TournamentsTest, SmallTournamentSaysHowManyPlayersItNeeds) {
    // Leave only four of the 50 players in the daily tournament.
    _game.server.quirks.change = [](google::protobuf::Message& message) {
        // The hook gets messages of other types too, and the cast leaves those as they are.
        // Removing the first 46 of 50 players leaves four, one fewer than prizes need.
        if (auto* const answer = dynamic_cast<pellavo::TournamentLeaderboardResponse*>(&message))
            answer->mutable_leaderboard()->mutable_groups(0)->mutable_players()->DeleteSubrange(0, 46);
    };
    PlayRound();
    Open();
    _game.Press("DailyTab");
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Few", "Prizes need at least 5 players."}, {"Tier/Factor", ""}}), "");
}

TEST_F(TournamentsTest, FailedFetchKeepsTheOldRank) {
    Wait(165, "RightArrow");
    PlayRound();
    const int rank = MyRank();
    // This round makes the client's rank out of date. Otherwise, the last check couldn't tell a
    // new answer from the old rank.
    PlayRound();
    _game.network->SetReachable(false);
    Tournaments().UpdateRanks();
    _game.Pass(1);
    EXPECT_EQ(Tournaments().GetTournament(TournamentDisplay::Daily)->GetMyRank(), rank);
    _game.network->SetReachable(true);
    // Gives the client a minute to recover before the rank is requested again.
    _game.Pass(60);
    EXPECT_LT(MyRank(), rank) << "the rank was not requested again";
}

// On a slow connection, the client's clock is ahead of the server's. The client must not request the new hall of fame
// before the server's Monday begins.
TEST(HallOfFameTest, IsFetchedAgainOnMonday) {
    // A date without a time is midnight in UTC, where the server's Monday begins.
    const practice::UtcTime monday = std::chrono::sys_days{std::chrono::January / 4 / 2027};
    Game game([](Game& game) { game.network->SetFaults({.shortestDelay = 1.5, .longestDelay = 1.5}); }, "assets",
        practice::Options{.start = monday - std::chrono::minutes(2), .seed = 1, .level = 11});
    game.EnterLobby(10);
    std::optional<practice::UtcTime> asked;
    // Set after the lobby has been entered, so the requests of the start don't count. The time is
    // taken from the server's clock, because the client's own may be ahead.
    game.server.onTraffic = [&](const practice::Traffic& traffic) {
        if (traffic.name.ends_with("/hall-of-fame")) asked = game.server.UtcNow();
    };
    game.WaitUntil([&] { return asked.has_value(); }, "the request for the hall of fame");
    EXPECT_GE(*asked, monday);
}

// Starts at 23:55 on Sunday, when the daily tournament is in its pause. The weekly one must have
// no such pause before its end.
TEST(WeekTest, StaysActiveUntilMonday) {
    const practice::UtcTime monday = std::chrono::sys_days{std::chrono::January / 4 / 2027};
    Game game({}, "assets", practice::Options{.start = monday - std::chrono::minutes(5), .seed = 1, .level = 11});
    game.EnterLobby();
    const auto tournaments = Game::GetFeature<TournamentFeature>();
    const TournamentData* const week = tournaments->GetTournament(TournamentDisplay::Weekly);
    EXPECT_EQ(tournaments->StatusOf(*week).State, RecurrenceState::Active);
}

// Sets the device 57 minutes ahead. That isn't a multiple of the 30 minutes after which daily
// tournaments repeat, so a client that followed its own clock would begin them three minutes past
// the server's half hour, far outside the tolerance below.
class WrongClockTest : public TournamentsTest {
protected:
    WrongClockTest() : TournamentsTest(std::chrono::minutes(57)) {}
};

TEST_F(WrongClockTest, PeriodsFollowTheServersClock) {
    int updates = 0;
    const auto updated = Tournaments().OnTournamentUpdated.Subscribe([&](const TournamentData& tournament) {
        if (tournament.DisplayType() != TournamentDisplay::Daily) return;
        ++updates;
        using namespace std::chrono;
        // The epoch begins at a full half hour, so the remainder is the time since the server's
        // last one. A tournament runs from minute 0 to 25, and the pause takes the rest.
        const auto sinceHalfHour = _game.server.UtcNow().time_since_epoch() % minutes(30);
        const bool begins = Tournaments().StatusOf(tournament).State == RecurrenceState::Active;
        // A start may be late by less than three seconds, but not early: one second too soon gives
        // a remainder of 29:59, which is far from 0. An end may differ to both sides of minute 25.
        EXPECT_LT(abs(sinceHalfHour - (begins ? minutes(0) : minutes(25))), seconds(3));
    });
    // Ninety minutes hold three periods of 30, each with one start and one end, which makes six
    // updates.
    Wait(90 * 60, "RightArrow");
    EXPECT_EQ(updates, 6) << "three tournaments begin and end";
}

}  // namespace
}  // namespace Engine
