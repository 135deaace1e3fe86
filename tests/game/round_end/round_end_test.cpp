// The end of a round: the ride past the prizes, and where the player goes next.
#include <cstdlib>
#include <set>

#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_service.h"
#include "game/boosters/timed_booster_feature.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/game_content_model.h"
#include "game/catalogue/room.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/mail/inbox_feature.h"
#include "game/minigames/square_minigame_feature.h"
#include "game/minigames/tokens/token_items.h"
#include "game/player/user_level_feature.h"
#include "game/player/user_state_feature.h"
#include "game/round/auto_daub_feature.h"
#include "game/round/end_game_summary_feature.h"
#include "game/round/room_feature.h"
#include "game/round/room_leader_board_feature.h"
#include "game/round_end/ride/end_game_reward.h"
#include "game/round_end/ride/end_game_top_panel_view.h"
#include "game/round_end/ride/level_span.h"
#include "game/round_end/ride/ride_cars_view.h"
#include "game/round_end/ride/round_rewards.h"
#include "game/round_end/room_unlocked_popup.h"
#include "practice/features/mail.h"
#include "practice/player.h"
#include "practice/rooms/rooms.h"
#include "practice/wallet.h"
#include "protocol/cmdDataInstanceBingoChange.pb.h"
#include "protocol/sharedMailboxMessage.pb.h"
#include "stage/scene/scene.h"
#include "stage/sound/audio_source.h"
#include "tests/game/driving.h"
#include "tests/game/reading.h"
#include "tests/game/room_player.h"
#include "tests/game/sample_summary.h"
#include "tests/game/sound_recorder.h"

namespace Engine {
namespace {

// Starts each test in the lobby of a new game and offers two ways to the ride at the end of a
// round. Receive raises the summary event directly, so a test can choose the contents, while
// EndRound plays a real round and lets the server sum it up. After that, a test usually claims the
// prizes, closes the popups with PressWhile until the wanted state is reached, and compares
// balances. Tests that loop keep using the same game, so each pass must leave it in a state from
// which the next one can begin.
class RoundEndTest : public testing::Test {
protected:
    RoundEndTest() {
        _game.EnterLobby();
        _game.Pass(1);
    }
    // Gives the game a summary as if it had arrived through the inbox. This needs no round.
    void Receive(const pellavo::GameSummaryResponse& summary, int roomId = 1) {
        Game::GetFeature<InboxFeature>()->OnGameSummaryReceive.Raise(summary, roomId);
    }
    // Closes popups until `isOnTheWay` returns false.
    void PressWhile(const std::function<bool()>& isOnTheWay) {
        // The condition itself does the work: each time it is evaluated, it tries the buttons
        // first and checks the state afterwards. A popup that is open when the wanted state has
        // already been reached therefore still gets a press.
        _game.WaitUntil(
            [&] {
                for (const char* const way : {"Close", "Ok", "Guest", "Tap"})
                    if (_game.TryPress(way)) _game.Pass(0.5);
                return !isOnTheWay();
            },
            "the popups to close");
    }
    // Ends a round after a few balls.
    void EndRound(const std::function<void()>& inLastMoment = [] {}) {
        const auto room = Game::GetFeature<RoomFeature>();
        // The player may still be in a room from an earlier round, and then there is no need to
        // press Play. This lets tests call the method repeatedly, from the lobby or from a room.
        if (!room->IsActiveRoom()) _game.Press("Play");
        RoomPlayer(_game, 1).Buy(1);
        // Without this wait, the twelve seconds below could pass before the round has begun.
        _game.WaitUntil([&] { return room->CurrentRoomSubState() == RoomSubState::Game; }, "the round to begin");
        _game.Pass(12);
        // The callback runs while the round is still going on, so it can push bingos, show popups
        // or buy things that the summary then has to cope with.
        inLastMoment();
        room->SkipRound();
    }
    void ExpectTheServersCoins(const std::string& when) {
        _game.Pass(5);
        // Close all popups. The player must get even those prizes that they haven't seen.
        Game::GetService<IPopupService>()->CloseAllPopups(PopupCloseCommand::Close);
        _game.Pass(1);
        practice::Player& player = _game.OnServer();
        // Compares what the client believes it holds with the server's wallet. A prize that is
        // lost or counted twice makes the two differ.
        EXPECT_EQ(Game::Held(ItemType::Coins), practice::Held(player, "coins")) << when;
    }

    Game _game;
};

// The most important test of all: in each of the first three rounds, a new player reaches a new level, gets the
// rewards, and can buy cards again.
TEST_F(RoundEndTest, RoundsLeadBackToTheRoom) {
    _game.server.Part<practice::Rooms>().bots = 8;
    _game.Press("Play");
    RoomPlayer player(_game, 1);
    const auto levels = Game::GetFeature<UserLevelFeature>();
    // The round number is also the lower limit for the level: after round 1 the player must be at
    // least at level 2, and after round 3 at least at level 4.
    for (int round = 1; round <= 3; ++round) {
        player.Buy(2);
        player.PlayRound();
        _game.WaitFor("ClaimButton");
        EXPECT_GT(levels->Userlevel(), round);
        // A place that nobody holds gives null, which counts as not the player's.
        const auto isMine = [](int place) {
            const auto* const holder = Game::GetFeature<RoomLeaderBoardFeature>()->HolderOf(place);
            return holder && holder->setting().user_id() == Game::GetFeature<UserStateFeature>()->GetUserId();
        };
        constexpr const char* Places[] = {"1st", "2nd", "3rd", "4th", "5th", "6th", "7th", "8th", "9th", "10th"};
        // Finds the player's best place. Someone who holds places 3 and 5 stops at 3 and expects
        // "3rd place!". Without any place the search stops at 10, and asking again about place 10
        // tells this case from a real tenth place.
        int best = 1;
        while (best < 10 && !isMine(best)) ++best;
        EXPECT_EQ(
            TextAt("Claim/Place/Title"), isMine(best) ? std::string(Places[best - 1]) + " place!" : "Well played!");
        // The balance is read before the claim, so that the check after it sees only what the
        // claim has added.
        const std::int64_t coins = Game::Held(ItemType::Coins);
        _game.Pass(1);
        EXPECT_FALSE(_game.TryPress("Albums")) << "the button is where the power-up has just been";
        // Pictures are compared only if the environment variable PICTURES is set. Other runs skip
        // this.
        if (std::getenv("PICTURES")) {
            _game.CheckScreen("podium-" + std::to_string(round));
        }
        _game.Press("ClaimButton");
        _game.Pass(1.5);
        EXPECT_GT(Game::Held(ItemType::Coins), coins);
        // Close the popups about a new level and a new room.
        PressWhile([] { return !IsIn(StateId::Room); });
        // The button for buying two cards must be back before the next pass of the loop buys them.
        _game.WaitFor("Buy 2");
    }
    EXPECT_EQ(player.Faults(), "");
}

TEST_F(RoundEndTest, AutomaticPopupsWaitForTheRideToEnd) {
    // The popup is built for room 2 from the game's content, so the test needs that room to exist
    // there.
    const auto news = Game::GetService<IControllerFactory>()->Create<RoomUnlockedPopupController>(
        *Game::GetFeature<GameContentFeature>()->GetGameContentModel().Rooms.Find(2));
    EndRound([&] {
        // The popup is requested during the round and is allowed to wait. It must stay hidden for
        // the last seconds of the round and for the whole ride, and then appear exactly once after
        // the claim.
        Game::GetService<IPopupService>()->Show(news, {.WaitsWhileBusy = true});
        _game.Pass(2);
    });
    _game.WaitFor("ClaimButton");
    EXPECT_EQ(news->ShownTimes(), 0);
    _game.Press("ClaimButton");
    _game.WaitUntil([&] { return news->ShownTimes() == 1; }, "the popup about the new room");
    _game.Pass(0.5);
    EXPECT_FALSE(_game.Shows("Share")) << "guests can't share anything";
    PressWhile([] { return !IsIn(StateId::Room); });
}

TEST_F(RoundEndTest, BulletinsAppearAfterTheRewards) {
    std::vector<std::string> shown;
    // Records the popups in the order in which they are shown. The summary counts as a popup too,
    // so it is the first entry.
    const auto listening = Game::GetService<IPopupService>()->OnPopupShown.Subscribe(
        [&](const PopupControllerBase& popup) { shown.push_back(popup.DefaultAssetName()); });
    Receive(UsualSummary());
    _game.WaitFor("ClaimButton");
    pellavo::MailboxMessage news;
    news.set_type("bulletin");
    news.mutable_asset()->set_name("BulletinPopup");
    // The letter is sent before the prizes are claimed, so it competes with the popup about the
    // new level. The expected order puts it last.
    practice::SendMail(_game.OnServer(), news);
    _game.Pass(1);
    _game.Press("ClaimButton");
    PressWhile([] { return IsIn(StateId::EndGame); });
    EXPECT_EQ(shown, (std::vector<std::string>{"EndGameSummary", "UserLevelUpPopup", "BulletinPopup"}));
}

TEST_F(RoundEndTest, LetterToTheLobbyLeavesTheRoom) {
    pellavo::MailboxMessage news;
    news.set_type("bulletin");
    news.mutable_asset()->set_name("BulletinPopup");
    // A bulletin gets its buttons from the context entries of its asset. The type decides what the
    // button does, and the text is what the test looks for and presses.
    auto& button = *news.mutable_asset()->add_context();
    button.set_key("go");
    button.set_type("GoToLobby");
    button.set_text("Go home");
    // Tries different delays for the answer about leaving the room. Because 0.1 isn't exact in
    // binary, the sum after nine additions is slightly below 1, so there are ten passes, the last
    // with a delay of almost 1. Each pass starts and ends in the lobby.
    for (double late = 0.1; late < 1; late += 0.1) {
        SCOPED_TRACE(late);
        _game.Press("Play");
        _game.WaitFor("Buy 1");
        _game.Pass(1);
        Receive(UsualSummary());
        _game.WaitFor("ClaimButton");
        practice::SendMail(_game.OnServer(), news);
        _game.Pass(1);
        _game.Press("ClaimButton");
        // The comma operator runs the press and ignores its result, so only the sight of the
        // letter's button ends the wait. The presses get rid of popups that come before the
        // letter.
        _game.WaitUntil([&] { return _game.TryPress("Ok"), _game.Shows("Go home"); }, "the letter to arrive");
        // The delay applies to the next such request, so it is set directly before the press that
        // causes it.
        _game.server.DelayNext("leave_room", late);
        _game.Press("Go home");
        _game.WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby to appear");
        _game.Pass(2);
    }
}

TEST_F(RoundEndTest, CountersAppearWithTheirRewards) {
    pellavo::GameSummaryResponse summary = FullSummary();
    // Add points in a half-hour tournament. Only points in weekly tournaments are shown as trophies, so the counter for
    // trophies must not appear.
    (*summary.mutable_tournaments())["half_hour"].add_scores()->set_delta(7);
    // Add two chests that the player hasn't found in the round. One is shown before the chests of the round, and one
    // after them.
    *summary.mutable_levels(0)->mutable_milestones(0)->mutable_items() = practice::MakeItems({{"chests/silver", 1}});
    // Merging adds the chest to the items that the payout already has, while the assignment above
    // replaces the milestone's items.
    summary.mutable_payouts(0)->mutable_items()->MergeFrom(practice::MakeItems({{"chests/silver", 1}}));
    // The recorder has to exist before the ride starts, because it is asked about sounds from the
    // whole ride.
    SoundRecorder sounds(_game);
    Receive(summary);
    _game.WaitFor("FastForward");
    // Counts the active counters whose opacity is exactly the given value. A counter in the middle
    // of fading belongs to neither group, so 5 visible and 2 hidden ones mean that nothing is
    // fading at this moment.
    const auto counters = [](float alpha) {
        const auto all = stage::Get<stage::Scene>().Root().FindAllInChildren<EndGameCurrencyView>();
        return std::ranges::count_if(all, [&](const EndGameCurrencyView* counter) {
            return counter->GetObject().IsActive() && counter->GetObject().Find<stage::CanvasGroup>()->Alpha() == alpha;
        });
    };
    // At first, there are counters for coins, credits, power-ups, gems and souvenirs. The two counters for chests
    // appear later.
    EXPECT_EQ(counters(1), 5);
    EXPECT_EQ(counters(0), 2);
    _game.Pass(3);
    // The icons and the numbers are in the same order, so the fourth number, 5, belongs to the
    // chests. The fifth to tenth rewards come from houses, which explains the six house pictures.
    // The 7 tournament points don't appear.
    EXPECT_EQ(CompareWithScreen(
                  {{"Reward(Clone)/Icon",
                       "icons/xp|icons/coins|icons/credits|chests/rare-closed|icons/coins|icons/coins|icons/credits|"
                       "icons/power-ups|icons/collectible|icons/gems|icons/gems|icons/collectible|"
                       "icons/collectible|icons/collectible"},
                      {"Object/Value", "54|200|4|5|400|600|3|2|3|1|3|1|1|1"},
                      {"Reward(Clone)/House",
                          "icons/houses|icons/houses|icons/houses|icons/houses|icons/houses|icons/houses"}}),
        "");
    _game.CheckScreen("ride-counters");
    // The two waits follow the order of the ride: the sign with the place comes first, and the
    // callout about the double payout takes its position later.
    _game.WaitFor("21st");
    _game.WaitFor("DoublePayoutCallout");
    EXPECT_FALSE(_game.Shows("21st")) << "the sign needs the place of the badges";
    _game.WaitFor("ClaimButton");
    // The five counters from the start and the two for chests are now fully visible.
    EXPECT_EQ(counters(1), 7);
    // A collected reward may stay active if it has shrunk to nothing, so both cases are accepted.
    for (const auto* const reward : stage::Get<stage::Scene>().Root().FindAllInChildren<EndGameRewardView>())
        EXPECT_TRUE(!reward->GetObject().IsActive() || reward->GetTransform().LocalScale().x == 0)
            << "the car has collected all rewards";
    // The object named "Bingo" serves as the model: each badge's prize must end within one unit of
    // the height it has there.
    for (const auto* const bingo : stage::Get<stage::Scene>().Root().FindAllInChildren<PlayerBingoRankView>())
        EXPECT_NEAR(bingo->GetObject().Descendant("Badge/Prize")->GetRect()->AnchoredPosition().y,
            stage::Get<stage::Scene>().Find("Bingo")->Descendant("Badge/Prize")->GetRect()->AnchoredPosition().y, 1)
            << "prizes rise to their place";
    EXPECT_EQ(TextAt("Claim/Place/Title"), "2nd place!");
    std::vector<std::string> won;
    for (const auto& prize : stage::Get<stage::Scene>().Find("Prizes/Claim/Items")->Find<PackageView>()->Pairs())
        won.push_back(prize->Text()->VisibleText());
    EXPECT_EQ(won, (std::vector<std::string>{"2835", "5", "4", "2", "x2", "x3"}));
    // The last three totals can be checked against the street: 2 power-ups, 1 + 3 = 4 gems and 3 +
    // 1 + 1 + 1 = 6 souvenirs. The chests are 2 and 3, so the two silver ones added above aren't
    // counted.
    std::vector<std::string> counted;
    for (const auto* const counter : stage::Get<stage::Scene>().Root().FindAllInChildren<EndGameCurrencyView>())
        if (counter->GetObject().IsActive())
            counted.push_back(counter->GetObject().FindInChildren<stage::Text>()->GetText());
    // The first two counters are for chests, the last one is for souvenirs.
    EXPECT_EQ(counted, (std::vector<std::string>{"2", "3", "2500", "9", "2", "4", "6"}));
    // Missing gives back the names that weren't heard, so an empty list means that all of them
    // were played.
    EXPECT_EQ(
        sounds.Missing({"sfx_Summary_collect", "sfx_coinCounter", "sfx_Summary_double_XP", "sfx_egsCrossFinishLine",
            "sfx_gameSummery_ChildrenCrowd", "sfx_Summary_collect_bingo", "sfx_Summary_double_payout"}),
        std::vector<std::string>());
    _game.Press("ClaimButton");
    _game.WaitFor("UserLevelUpPopup");
    _game.Pass(0.2);
    EXPECT_EQ(sounds.Missing({"sfx_Claim_click", "sfx_congratulations_popups"}), std::vector<std::string>());
}

// The first happy hour begins when the player signs in, and doubles chests.
TEST_F(RoundEndTest, ShowsActiveHappyHours) {
    // The rest of the test expects doubled chests, so it is pointless to go on without the happy
    // hour.
    ASSERT_TRUE(Game::GetFeature<TimedBoosterFeature>()->GameSummery().HasDoubleChestsHH());
    pellavo::GameSummaryResponse summary = UsualSummary();
    // The difference of these two values, 17 - 10, is the "+7" that the popup about the new level
    // shows at the end.
    summary.mutable_loyalty()->set_previouslsp(10);
    summary.mutable_loyalty()->set_newlsp(17);
    *summary.mutable_chests() = practice::MakeItems({{"chests/oak", 2}});
    // Two chests were found and four are granted. This matches a doubling and leads to the "×2" on
    // the counter and to its total of 4.
    summary.mutable_finalitems()->MergeFrom(practice::MakeItems({{"chests/oak", 4}}));
    Receive(summary);
    _game.WaitFor("On now: double chests");
    _game.WaitUntil([] { return TextAt("Badge/Place") == "2nd"; }, "the player's place");
    _game.WaitFor("ClaimButton");
    _game.Pass(1);
    // The counters are listed with the chests first: 4 chests, 935 coins, 2 credits and three
    // zeros. The full prize of 2835 coins appears separately in the list of items.
    EXPECT_EQ(
        CompareWithScreen({{"Object/Items", "2835 coins, 5 credits, x4 common-closed"},
            {"DoublePayoutCallout/Sign", ""}, {"Counter(Clone)/Number/Amount", "4|935|2|0|0|0"},
            {"Counter(Clone)/Double/Object", "×2"}, {"Currencies/Coins/Amount", "20K"}, {"LevelRow/Star/Level", "2"},
            {"LevelNumber", "2"}, {"LevelBar/Gained", "bar-white filled to 0.542857"},
            {"Level/Progress", "bar-gold filled to 0.542857"}, {"Badge/Object/Place", ""},
            {"Street/Houses 0", "ride/lantern-coast-houses"}, {"Street/Finish/Object", "ride/finish"},
            {"Milestone 1/Icon", "icons/coins"}, {"Milestone 2/Icon", "icons/coins"}}),
        "");
    // The finish moves with the street, so its center is converted to the coordinates of its
    // parent and must lie inside the parent's rectangle.
    stage::Object& finish = *stage::Get<stage::Scene>().Find("Street/Finish");
    EXPECT_TRUE(finish.Parent()->GetRect()->LocalRect().Contains(
        finish.GetRect()->BoundsIn(*finish.Parent()->GetRect()).Center()))
        << "the car stops at the finish";
    EXPECT_FALSE(_game.Shows("FastForward"));
    const auto street = [] { return stage::Get<stage::Scene>().Find("Houses 0")->GetRect()->AnchoredPosition().x; };
    // The position of the houses is remembered and compared exactly, so even a small movement of
    // the street after the arrival would fail the test.
    const float arrived = street();
    EXPECT_FALSE(IsDriving(_game, "TinRunabout"));
    EXPECT_EQ(street(), arrived) << "the ride is over";
    _game.Press("ClaimButton");
    _game.WaitFor("UserLevelUpPopup");
    _game.Pass(0.5);
    EXPECT_EQ(CompareWithScreen({{"Loyalty/Points", "+7"}, {"Loyalty/LoyaltyIcon", "progression/loyalty/cotton"}}), "");
    EXPECT_FALSE(_game.Shows("Share")) << "guests can't share anything";
}

TEST_F(RoundEndTest, OvertakenCarsAreDistinct) {
    // Three other players are needed: one ahead of the player and two behind.
    _game.server.Part<practice::Rooms>().bots = 3;
    EndRound([this] {
        const int me = Game::GetFeature<UserStateFeature>()->GetUserId();
        std::vector<int> others;
        for (const auto& [id, player] : Game::GetFeature<RoomLeaderBoardFeature>()->Data()->NoRankPlayers)
            if (player.setting().user_id() != me) others.push_back(player.setting().user_id());
        // The check leaves only this lambda, not the whole test. It protects the list below, which
        // reads three entries by index.
        ASSERT_GE(others.size(), 3u);
        int place = 0;
        // The places go up from 1 to 6: one player is ahead, the player holds 2 and 3, the next
        // one holds 4 and 5, and the last one holds 6. The two overtaken cars must belong to two
        // different players, although one of them has two of the places behind.
        for (const int id : {others[0], me, me, others[1], others[1], others[2]}) {
            pellavo::InstanceBingoChange bingo;
            bingo.set_user_id(id);
            bingo.set_rank(++place);
            _game.OnServer().Push(bingo);
        }
        _game.Pass(0.5);
    });
    SoundRecorder sounds(_game);
    _game.WaitFor("FastForward");
    const stage::RectTransform& podium = *stage::Get<stage::Scene>().Find("Podium")->GetRect();
    float lowest = 0;
    // The condition is evaluated again and again during the ride, so it also records the lowest
    // position of the podium. Looking only at the end would miss the rise.
    const auto isOver = [&] {
        lowest = std::min(lowest, podium.AnchoredPosition().y);
        return _game.Shows("ClaimButton");
    };
    _game.WaitUntil(isOver, "the ride to end");
    EXPECT_LT(lowest, -100) << "the podium rises from below";
    _game.Pass(0.2);
    EXPECT_TRUE(sounds.Heard("sfx_egsRatingFx"));
    for (const int place : {1, 2, 3}) {
        const std::string step = "Place " + std::to_string(place);
        const std::string& name = Game::GetFeature<RoomLeaderBoardFeature>()->HolderOf(place)->name();
        EXPECT_EQ(TextAt(step + "/Nickname"), name) << place;
        // The player holds the second and third place, so both of these steps are marked, and only
        // the first one isn't.
        EXPECT_EQ(TextAt(step + "/You"), place == 1 ? "" : "you") << place;
    }
    const auto& overtaken = *stage::Get<stage::Scene>().Root().FindInChildren<OvertakenCarView>();
    // One child in each holder means that exactly one car was put into it.
    EXPECT_EQ(overtaken.secondOvertakenCar->GetObject().ChildCount(), 1u);
    EXPECT_EQ(overtaken.firstOvertakenCar->GetObject().ChildCount(), 1u);
    EXPECT_LT(overtaken.GetRect()->AnchoredPosition().x, 0) << "the player has overtaken them";
    EXPECT_FALSE(stage::Get<stage::Scene>().Find("Street/Car")->IsActiveInHierarchy())
        << "the podium replaces the player's car";
    EXPECT_EQ(CompareWithScreen({{"TinRunabout/Driver/Ball", "balls/ball_red"},
                  {"PocketRoadster/Driver/Ball", "balls/ball_beret"}, {"SundayCoupeSkin1(Clone)", "cars/rare"}}),
        "")
        << "each player drives their own car";
    // The comparison gives an empty text if everything matches. Here it must not match: the driver
    // of this car must not have the same ball as the driver of the PocketRoadster.
    EXPECT_NE(CompareWithScreen({{"SundayCoupe/Driver/Ball", "balls/ball_beret"}}), "")
        << "each driver looks different";
}

TEST_F(RoundEndTest, TokensFillTheirBar) {
    pellavo::GameSummaryResponse summary = UsualSummary();
    // The tokens are merged into the base rewards, so they lie on the street together with the
    // usual experience and coins.
    summary.mutable_baserewards()->mutable_items()->MergeFrom(practice::MakeItems({{"minigameTokens/shell", 3}}));
    // Each reward on the street sounds a little higher than the one before.
    std::set<float> keys;
    _game.afterFrame = [&keys] {
        for (const auto* const source : stage::Get<stage::Scene>().Root().FindAllInChildren<stage::AudioSource>())
            if (source->IsPlaying() && source->Clip()->Name() == "sfx_Summary_collect") keys.insert(source->Pitch());
    };
    Receive(summary);
    _game.WaitFor("FastForward");
    EXPECT_FALSE(_game.Shows("MinigameTokens")) << "the bar must not appear before the car reaches the tokens";
    // The bar first shows the old amount of 20 and then 23, after the three tokens have been
    // collected. Waiting for both texts proves that it was visible before it began to count.
    _game.WaitFor("20/40");
    EXPECT_EQ(CompareWithScreen({{"Reward(Clone)/Icon", "minigames/shell"}}), "");
    _game.WaitFor("23/40");
    _game.WaitFor("ClaimButton");
    EXPECT_EQ(stage::Get<stage::Scene>().Find("MinigameTokens")->GetTransform().LocalScale().x, 0)
        << "the bar must disappear after the ride";
    // Experience, coins and tokens are three rewards, and each must have its own pitch.
    EXPECT_EQ(keys.size(), 3u);
    // The hook refers to the local set, while the game belongs to the fixture and lives longer
    // than this function. It has to be removed before the set is gone.
    _game.afterFrame = {};
    _game.Press("ClaimButton");
    PressWhile([] { return !IsIn(StateId::Lobby); });

    // A medal can't be more than full.
    Game::GetService<InventoryBingoService>()->Deposit(practice::MakeItems({{"minigameTokens/shell", 30}}));
    // The thirty tokens deposited above would take the bar beyond its end, but the text must stop
    // at 40/40.
    Receive(summary);
    _game.WaitFor("MinigameTokens");
    EXPECT_EQ(TextAt("MinigameTokens"), "40/40");
}

TEST_F(RoundEndTest, NextRideShowsOnlyItsOwnPrizes) {
    // The ride with many prizes comes first, so that anything it leaves behind would be visible in
    // the plain ride after it. The second ride also uses another room, which changes the scenery.
    for (const bool isFull : {true, false}) {
        Receive(isFull ? FullSummary() : UsualSummary(), isFull ? 1 : 4);
        _game.WaitFor("FastForward");
        EXPECT_EQ(
            CompareWithScreen({{"LevelBar/Before", isFull ? "bar-gold filled to 0" : "bar-gold filled to 0.542857"}}),
            "");
        _game.WaitFor("ClaimButton");
        _game.Pass(1);
        // The second ride isn't claimed, because its final screen is what the comparison below
        // needs.
        if (!isFull) break;
        _game.Press("ClaimButton");
        PressWhile([] { return !IsIn(StateId::Lobby); });
        _game.Pass(1);
    }
    // Just two rewards, 54 experience and 135 coins, may remain on the street, and the counters
    // for power-ups, gems and souvenirs must be back at 0.
    EXPECT_EQ(
        CompareWithScreen({{"Reward(Clone)/Object/Value", "54|135"}, {"Reward(Clone)/Icon", "icons/xp|icons/coins"},
            {"Counter(Clone)/Icon", "icons/coins|icons/credits|icons/power-ups|icons/gems|icons/collectible"},
            {"Counter(Clone)/Number/Amount", "735|2|0|0|0"}, {"Object/Items", "2835 coins, 5 credits"},
            {"Street/Houses 0", "ride/sugar-dunes-houses"}, {"Piece 0/Lamps", "ride/sugar-dunes-lamps"},
            {"Dusk/Sky", "ride/sugar-dunes-sky"}}),
        "");
}

TEST_F(RoundEndTest, RideEndsWithinItsTimeLimit) {
    // The limits are in seconds, counted from the moment the button for skipping appears. A ride
    // with more to collect may take longer. A skipped ride has the same limit of 2 seconds
    // whatever it contains.
    const struct {
        const char* name;
        pellavo::GameSummaryResponse summary;
        double longest;
    } rides[] = {{"empty", {}, 5}, {"usual", UsualSummary(), 9}, {"full", FullSummary(), 22}};
    for (const auto& ride : rides) {
        for (const bool isFast : {false, true}) {
            Receive(ride.summary);
            _game.WaitFor("FastForward");
            if (isFast) _game.Press("FastForward");
            double seconds = 0;
            // The time is measured in steps of half a second. The limit of 60 ends the loop if the
            // button doesn't come, and the check of the duration then fails.
            for (; !_game.Shows("ClaimButton") && seconds < 60; seconds += 0.5) {
                if (std::getenv("PICTURES") && !isFast)
                    _game.TakePicture("ride-" + std::string(ride.name) + "-" + std::to_string(int(seconds * 10)));
                _game.Pass(0.5);
            }
            EXPECT_LE(seconds, isFast ? 2 : ride.longest) << ride.name;
            _game.Pass(1);
            // The name is a plain character pointer, so a string view is needed to compare the
            // text instead of the address. The message must appear for the empty summary and be
            // absent for the other two.
            EXPECT_EQ(_game.Shows("No prize this time."), ride.name == std::string_view("empty"));
            if (!isFast) {
                _game.CheckScreen("ride-" + std::string(ride.name) + "-end");
            }
            _game.Press("ClaimButton");
            PressWhile([] { return !IsIn(StateId::Lobby); });
            _game.Pass(1);
        }
    }
    // The lobby was created while the ride was still going on. The buttons on its postcards must work anyway.
    _game.Press("Collection");
    _game.WaitFor("The Keeper's Shelf");
    // Errors that were collected during the six rides would show up here as well.
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
}

// The player gains several levels in one round. Half of the experience comes from a double XP bonus, which is added
// near the end of the ride. The bar must never move back, and must stop at the player's level.
TEST_F(RoundEndTest, ExperienceBarFillsLevelByLevel) {
    // The third field lists the levels that the bar must show, one digit for each. "1234" means
    // that it starts at level 1 and passes 2 and 3 before it stops at 4. The second ride goes on
    // from there.
    constexpr struct {
        bool isFast;
        int level;
        const char *levels, *prizes, *words;
    } rides[] = {
        {false, 4, "1234", "1450 coins, 6 credits, 2 brass_button", "The front row is waving at you. You got:"},
        {true, 8, "45678", "8700 coins, 12 credits, 3 power-ups", "The Messenger is proud of you. You got:"}};
    pellavo::GameSummaryResponse summary = UsualSummary();
    // Just asking for the mutable message makes it present in the summary. It needs no contents to
    // announce the bonus.
    summary.mutable_doublexp();
    // The same summary is used for both rides, so the second one finds the experience that the
    // first one has stored in the final state.
    for (const auto& [isFast, end, expected, prizes, words] : rides) {
        // With this experience, the player has just reached the level.
        const int xp = static_cast<int>(LevelSpan::Of(*Game::GetFeature<UserLevelFeature>(), end).Begin);
        auto& state = *summary.mutable_finaluserstate();
        // The first ride starts from nothing, so it gains the whole amount. The second one gains
        // the difference to the first, and must read the old value before the next line overwrites
        // it.
        summary.mutable_deltas()->set_xp(isFast ? xp - state.xp() : xp);
        state.set_xp(xp);
        state.mutable_level()->set_current(end);
        Receive(summary);
        _game.WaitFor("FastForward");
        if (isFast) _game.Press("FastForward");
        int level = 0;
        float progress = 0;
        std::string levels;
        const auto look = [&] {
            const auto& bar = *stage::Get<stage::Scene>().Root().FindInChildren<EndGameTopPanelView>();
            const auto texts = bar.GetObject().FindAllInChildren<stage::Text>();
            // The panel has several texts, so the number is found by the name of its object. The
            // result is used directly, which requires that such a text exists.
            const std::string number = (*std::ranges::find(texts, "Level", [](const auto* text) {
                return text->GetObject().Name();
            }))->GetText();
            // The exchange stores the new level and returns the old one, so the branch runs when
            // the number changes, and also at the first look because the level starts at 0. The
            // progress is reset there, since the bar begins again at every level.
            if (const int now = std::stoi(number); now != std::exchange(level, now)) {
                levels += number;
                progress = 0;
            }
            // Within a level, the bar may stand still or grow. A smaller value than at the
            // previous look means that it has moved back.
            EXPECT_GE(bar.Progress(), progress) << "at level " << level;
            progress = bar.Progress();
        };
        // Short steps are needed to see every level, because a skipped ride runs through several
        // of them within a moment.
        for (; !_game.Shows("ClaimButton"); _game.Pass(0.05)) look();
        _game.Pass(1);
        look();
        EXPECT_EQ(levels, expected);
        // The experience is exactly the amount at which the last level begins, so the bar must be
        // empty at that level and not full at the one before.
        EXPECT_EQ(progress, 0);
        _game.Press("ClaimButton");
        _game.WaitFor("UserLevelUpPopup");
        _game.Pass(0.5);
        EXPECT_EQ(
            CompareWithScreen({{"UserLevelUpPopup/Paper/Ball", "ball-b"}, {"Reward", prizes}, {"Paper/Words", words}}),
            "");
        PressWhile([] { return !IsIn(StateId::Lobby); });
    }
}

// Even if the summary is refused, late or lost, the player can go on, and has as many coins as on the server.
TEST_F(RoundEndTest, FailedSummaryDoesntBlockTheGame) {
    const auto tillClaim = [this] { _game.WaitFor("ClaimButton"), _game.Pass(0.5); };
    const auto inTheRide = [this] { _game.WaitFor("FastForward"), _game.Pass(1); };
    // For each case, the first function prepares the server before the round is played, and the
    // second one acts after the round has ended. Both are followed by the same check of the coins.
    const struct {
        const char* when;
        std::function<void()> before, after;
    } cases[] = {
        {"refused", [this] { _game.server.RefuseNext("GameSummary", 1); }, [this] { _game.Press("Close"); }},
        {"late", [this] { _game.server.DelayNext("GameSummary", 4); },
            [&] { tillClaim(), _game.Press("ClaimButton"); }},
        {"lost", [this] { _game.server.DelayNext("GameSummary", 3600); },
            [this] { _game.WaitUntil([] { return IsIn(StateId::Lobby); }, "the client to restart"); }},
        {"claimed at once", [] {},
            [&] {
                // This case presses the button as soon as it appears, without the half second that
                // the other cases wait.
                _game.WaitFor("ClaimButton");
                _game.Press("ClaimButton");
                // The pause is short because the effect has to be seen while it is still running.
                _game.Pass(0.2);
                EXPECT_TRUE(_game.Shows("CollectibleAnimationEffect(Clone)"))
                    << "the prizes must fly to their counters";
                _game.WaitUntil([&] { return _game.TryPress("Tap") || _game.Shows("Ok"); }, "the next popup");
                EXPECT_TRUE(_game.Shows("Shortcuts")) << "the top bar must be visible behind the next popup";
            }},
        {"claimed twice", [] {},
            [&] {
                tillClaim();
                // Wait until the lobby's counters are visible.
                _game.Pass(1);
                _game.Press("ClaimButton");
                _game.Pass(0.2);
                EXPECT_TRUE(_game.Shows("CollectibleAnimationEffect(Clone)"))
                    << "the prizes must fly to their counters";
                // The second press comes while the prizes are still flying. The comparison with
                // the server at the end would show if they were granted twice.
                _game.Press("ClaimButton");
            }},
        {"closed in mid-ride", [] {}, [&] { inTheRide(), _game.StartAgain(); }},
        {"connection lost in mid-ride", [] {},
            [&] {
                inTheRide();
                // The connection is lost when the ride is already running, so the claim comes two
                // seconds after it is back.
                _game.network->SetReachable(false);
                _game.Pass(2);
                _game.network->SetReachable(true);
                _game.Press("ClaimButton");
            }},
        {"led away in mid-ride", [] {},
            [&] {
                inTheRide();
                // The room is left without a press on any button, so the prizes have to reach the
                // player although the ride was cut short.
                Game::GetFeature<RoomFeature>()->LeaveRoom();
            }},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.when);
        c.before();
        EndRound();
        c.after();
        // Some cases end in the lobby and others in a room, so either is accepted. The next case
        // can start from both, because EndRound presses Play only when it has to.
        PressWhile([] { return !IsIn(StateId::Lobby) && !IsIn(StateId::Room); });
        ExpectTheServersCoins(c.when);
    }
}

TEST_F(RoundEndTest, LeavingAsTheRoundEndsKeepsTheRewards) {
    // The steps of 0.4 give nine moments from 0.1 to 3.3 seconds, so the player leaves at
    // different stages between the end of the round and the ride.
    for (double moment = 0.1; moment < 3.5; moment += 0.4) {
        SCOPED_TRACE(moment);
        EndRound();
        _game.Pass(moment);
        // Throws away the errors collected so far, so that the check below covers only what
        // happens from the moment of leaving.
        _game.TakeErrors();
        Game::GetFeature<RoomFeature>()->LeaveRoom();
        _game.Pass(6);
        EXPECT_TRUE(IsIn(StateId::Lobby));
        EXPECT_FALSE(_game.Shows("Finish")) << "the ride must not start in the lobby";
        EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
        ExpectTheServersCoins("after leaving");
    }

    // Players who join another room instead of the lobby must arrive there.
    const auto room = Game::GetFeature<RoomFeature>();
    // The rooms 8, 9 and 10 also set the waiting time: 1.2, 1.6 and 2 seconds after the round. The
    // loop ends at the first failure, since the next pass continues from the room that was
    // reached.
    for (int next = 8; !HasFailure() && next < 11; ++next) {
        EndRound();
        _game.Pass(0.4 * (next - 5));
        room->ForceJoinRoom(next);
        _game.Pass(6);
        EXPECT_TRUE(room->IsActiveRoom() && room->Data()->RoomId == next) << next;
    }
    // The server sums up the round only after the player has left.
    _game.server.DelayNext("GameSummary", 3);
    EndRound();
    // The wait is as long as the delay of the summary, so the answer and the change of rooms come
    // close together.
    _game.Pass(3);
    room->ForceJoinRoom(1);
    _game.Pass(8);
    EXPECT_TRUE(room->IsActiveRoom() && room->Data()->RoomId == 1);
    EXPECT_FALSE(_game.Shows("DefaultSystemAlert"));
}

TEST_F(RoundEndTest, LeavingAsTheRoundEndsKeepsTheTokens) {
    const auto tokens = Game::GetFeature<MinigameTokenFeature>();
    pellavo::GameSummaryResponse summary = UsualSummary();
    // The tokens are entered twice: as collected in the minigame and, further down, among the
    // final items. The player must still get three of them and not six.
    auto& collected = *summary.add_squareminigames()->add_tokenscollected();
    collected.set_token("shell");
    collected.set_type("progress");
    collected.set_amount(3);
    summary.mutable_finalitems()->MergeFrom(practice::MakeItems({{"minigameTokens/shell", 3}}));
    int summed = 0;
    // Counts the summaries that the server has really sent. Adding the condition to the number
    // adds 1 for a matching response and 0 for other traffic.
    _game.server.onTraffic = [&](const practice::Traffic& traffic) {
        summed += traffic.kind == practice::Traffic::Response && traffic.name == "GameSummary";
    };
    // Leave at different moments. At one of them, the summary arrives while the player is leaving.
    for (double moment = 2; moment < 3.5; moment += 0.1) {
        const std::int64_t before = tokens->GetAmount("shell");
        // The prepared answer serves one request, so it has to be set again for each round.
        _game.server.AnswerNext("GameSummary", summary);
        EndRound();
        // The counter is reset when the round has ended, so that it covers just the answer to this
        // round.
        summed = 0;
        _game.Pass(moment);
        Game::GetFeature<RoomFeature>()->LeaveRoom();
        _game.Pass(10);
        Game::GetService<IPopupService>()->CloseAllPopups(PopupCloseCommand::Close);
        _game.Pass(1);
        // The expected amount follows the number of answers: no summary leaves the tokens as they
        // were, and one summary adds three. The player must not lose tokens that were sent, nor
        // get any that weren't.
        EXPECT_EQ(tokens->GetAmount("shell"), before + 3 * summed) << moment;
    }
}

// The answer to the purchase contains the player's balance before the round's prizes, but arrives after them.
TEST_F(RoundEndTest, LatePurchaseDoesntUndoRewards) {
    EndRound([this] {
        RoomPlayer player(_game, 1);
        // A hundred looks with 0.3 seconds between them are about half a minute of play, so that
        // there is something to win before the purchase.
        for (int look = 0; look < 100; ++look, _game.Pass(0.3)) player.PlayOn();
        // The answer has to be marked as lost before the purchase asks for it.
        _game.server.DropNextAnswer("purchase_auto_daub");
        Game::GetFeature<AutoDaubFeature>()->BuyAutoDaub();
    });
    _game.Press("ClaimButton");
    PressWhile([] { return !IsIn(StateId::Lobby) && !IsIn(StateId::Room); });
    // Gives the purchase enough time to be answered after all, before the balances are compared.
    _game.Pass(12);
    ExpectTheServersCoins("after a late purchase");
}

TEST_F(RoundEndTest, MailedSummaryGrantsRewardsAnywhere) {
    const std::int64_t coins = Game::Held(ItemType::Coins);
    // Claims the prizes and closes popups until the game has left the ride. Where it goes then is
    // up to the caller to check.
    const auto claim = [this] {
        _game.Press("ClaimButton");
        PressWhile([] { return IsIn(StateId::EndGame); });
        _game.Pass(2);
    };
    // The summary of an unknown room must be ignored without leaving the popups blocked. It must
    // not grant anything either: the sum below has room for the coins of one summary only.
    Receive(UsualSummary(), 999);
    _game.Pass(1);
    EXPECT_TRUE(IsIn(StateId::Lobby)) << "there is no such room";
    EXPECT_FALSE(Game::GetService<IPopupService>()->IsLogicallyBlocked());
    pellavo::GameSummaryResponse summary = UsualSummary();
    summary.mutable_finalitems()->MergeFrom(practice::MakeItems({{"treasureIslandKeys", 2}}));
    Receive(summary);
    EXPECT_TRUE(Game::GetFeature<SquareMinigameFeature>()->ActiveMinigame())
        << "the room's minigame must count its tokens";
    claim();
    EXPECT_TRUE(IsIn(StateId::Lobby));
    // The starting balance was read before both summaries, so exactly one of them may have been
    // counted.
    EXPECT_EQ(Game::Held(ItemType::Coins), coins + 2835);
    EXPECT_EQ(Game::Held(ItemType::TreasureIslandKeys), 0) << "the treasure island adds its keys itself";
    _game.Press("Play");
    _game.WaitFor("Buy 1");
    _game.Pass(1);
    // This time the summary arrives while the player is in a room, and the claim must lead back
    // there instead of to the lobby.
    Receive(UsualSummary(2));
    claim();
    EXPECT_TRUE(IsIn(StateId::Room));
    // Two accepted summaries with 2835 coins each make 5670 in total.
    EXPECT_EQ(Game::Held(ItemType::Coins), coins + 2 * 2835);
}

// While waiting for a round, the player can open the inbox and claim the summary of an earlier one. The game must show
// it only after the new round.
TEST_F(RoundEndTest, MailedSummaryWaitsForTheRound) {
    const auto room = Game::GetFeature<RoomFeature>();
    const auto summary = Game::GetFeature<EndGameSummaryFeature>();
    _game.Press("Play");
    RoomPlayer(_game, 1).Buy(1);
    // Asks to go to the lobby although a card has been bought. The request must not take effect
    // while the player is waiting for the round.
    summary->GoToLobbyAfterRide();
    _game.Pass(1);
    EXPECT_TRUE(IsIn(StateId::Room)) << "the player has cards for the next round";
    Receive(UsualSummary());
    _game.WaitUntil([&] { return room->CurrentRoomSubState() == RoomSubState::Game; }, "the player's round to begin");
    // The coins are held back as pending until their summary is shown. Otherwise the balance would
    // reveal a prize that the player hasn't seen yet.
    EXPECT_EQ(Game::GetService<InventoryBingoService>()->PendingAmount(ItemType::Coins), 2835)
        << "the server's balance already includes these coins";
    _game.Pass(5);
    room->SkipRound();
    // Two rides follow each other: first the one for the round that has just ended, then the one
    // for the summary claimed earlier. The flag tells them apart.
    for (const bool isOwnRound : {true, false}) {
        _game.WaitFor("ClaimButton");
        EXPECT_EQ(summary->Data().IsOfThisRound, isOwnRound);
        _game.Press("ClaimButton");
        PressWhile([] { return IsIn(StateId::EndGame); });
    }
}

TEST(RoundRewards, AmountsAreSummedByKind) {
    pellavo::GameSummaryResponse summary = FullSummary();
    // Both weekly scores go into the same tournament and must become one reward of 7 + 5 = 12
    // trophies. The 100 points of the other tournament must be left out.
    for (const auto& [id, delta] : {std::pair{"weekly", 7}, {"weekly", 5}, {"other", 100}}) {
        auto& score = *(*summary.mutable_tournaments())[id].add_scores();
        score.set_delta(delta);
    }
    std::string seen;
    // The function passed here decides which tournaments count as weekly, so the sums can be
    // tested without any tournaments in the game.
    for (const RoundReward& reward : RewardsOnTheStreet(summary, [](const std::string& id) { return id == "weekly"; }))
        seen += stage::EnumName(reward.Type) + (reward.IsFromHouse ? " house " : " ") + std::to_string(reward.Amount) +
                ", ";
    // Coins from the street and from houses stay separate, and so do the 400 and 600 of two
    // houses. The chests are one reward of 5 on the street, while the next check splits them into
    // 2 and 3 by kind.
    EXPECT_EQ(seen,
        "Xp 54, Coins 200, BingoCredits 4, Chest 5, Trophies 12, Coins house 400, Coins house 600, BingoCredits "
        "house 3, PowerUp house 2, Collectible house 3, Gems house 1, Gems 3, Collectible 1, Collectible 1, "
        "Collectible 1, ");
    std::string chests;
    for (const auto& chest : ChestsByKind(summary)) chests += chest.id() + " " + std::to_string(chest.amount()) + ", ";
    EXPECT_EQ(chests, "oak 2, copper 3, ");
    // Without any contents in the summary there is nothing to list, so not even entries with an
    // amount of 0 may appear.
    EXPECT_TRUE(RewardsOnTheStreet({}, {}).empty());

    // The player has found five chests and gets ten. This means that they were doubled, unless the other five are for
    // a new level.
    *summary.mutable_finalitems() = practice::MakeItems({{"chests/oak", 10}});
    EXPECT_TRUE(HasDoubledChests(summary, {}));
    // Ten is still twice five, but one oak chest is now passed in separately, and this must be
    // enough to make the answer false.
    EXPECT_FALSE(HasDoubledChests(summary, practice::MakeItems({{"chests/oak", 1}})));
    *summary.add_levels()->add_milestones()->mutable_items() = practice::MakeItems({{"chests/oak", 5}});
    // The five chests found and the five for the new level add up to the ten granted, so no
    // doubling is left to explain.
    EXPECT_FALSE(HasDoubledChests(summary, {}));
}

}  // namespace
}  // namespace Engine
