// The stories of the sagas: the book that tells them, the jigsaw behind each stop, and the way into its room.
#include "framework/core/ab_testing_service.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_service.h"
#include "game/catalogue/room.h"
#include "game/collections/collectible_item_feature.h"
#include "game/friends/share_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/minigames/tokens/token_targets.h"
#include "game/round/room_feature.h"
#include "game/sagas/episode_popup.h"
#include "game/sagas/labels/label_popups.h"
#include "game/sagas/saga_feature.h"
#include "game/sagas/saga_square_mini_game_feature.h"
#include "game/sagas/story/story_pages.h"
#include "game/sagas/story/story_popup.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/cmdDataSquareMinigameRewardClaim.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "tests/game/game.h"
#include "tests/game/reading.h"
#include "tests/game/sound_recorder.h"

#include <gtest/gtest.h>

namespace Engine {
namespace {

// Checks how a story is split into pages, and then plays through the popups that tell it, show its
// jigsaws and pay its prizes. The tests of StoriesTest usually call BoardWith, which grants items
// on the server and restarts the game so that it loads them, and then open a popup directly or by
// pressing buttons. The results are read from the screen and from the amounts that the game and
// the server hold. Several tests make the server refuse or alter an answer, to see that a prize is
// neither lost nor claimed twice.
TEST(StoryPagesTest, EachHoldsAsManyWordsAsFit) {
    const struct {
        const char* story;
        std::vector<std::string> pages;
    } cases[]{
        {"", {""}},
        {"one two three", {"one two", "three"}},
        // Line breaks stay, except at the end of a page.
        {"one\n\ntwo\nthree ", {"one\n\ntwo", "three"}},
        {"a considerable word", {"a", "considerable", "word"}},
        {"  one\n  two four", {"  one", "  two", "four"}},
    };
    // A page holds at most eight characters here. "one two" has seven and fits, but adding "three"
    // would make thirteen. "considerable" has twelve and still gets a page of its own, since a
    // word is never split. An empty story has one empty page.
    for (const auto& [story, pages] : cases)
        EXPECT_EQ(BreakIntoPages(story, [](const std::string& page) { return page.size() <= 8; }), pages) << story;
}

// Unlike SagaPlayer, the constructor doesn't enter the lobby, so a test can choose its own way in,
// such as logging in with Facebook.
class StoriesTest : public testing::Test {
protected:
    // Gives the player these things, and goes to the road of the night train.
    void BoardWith(const std::vector<std::pair<std::string, std::int64_t>>& things) {
        _game.EnterLobby();
        // This changes only the server's side. The game learns about the things when it starts
        // again, so the restart must come after the last grant.
        for (const auto& [thing, amount] : things) practice::Grant(_game.OnServer(), {{thing, amount}});
        _game.StartAgain();
        _game.WaitFor("WorldTour");
        _game.Press("Events");
        _game.Press("NightTrain");
        _game.WaitUntil([] { return IsIn(StateId::Saga); }, "the saga's road to open");
        // Wait until the road has scrolled to the player's stop.
        _game.Pass(2);
    }
    // Returns all pieces of the night train's first two stops.
    static std::vector<std::pair<std::string, std::int64_t>> PiecesOfTwoStops() {
        std::vector<std::pair<std::string, std::int64_t>> pieces;
        // A piece's number is that of its stop plus its place in the jigsaw, so the second stop
        // has the pieces 160201 to 160204.
        for (const int stop : {160100, 160200})
            for (int piece = 1; piece <= 4; ++piece)
                pieces.emplace_back("collectibles/" + std::to_string(stop + piece), 1);
        return pieces;
    }
    static std::shared_ptr<SagaFeature> Sagas() { return Game::GetFeature<SagaFeature>(); }
    template <class TPopup, class TData>
    static void Open(TData data) {
        Game::GetService<IPopupService>()->Show(
            Game::GetService<IControllerFactory>()->Create<TPopup>(std::move(data)));
    }
    // Opens the popup of a stop in the track's first story. The stop is counted from zero, unlike
    // in the numbers of the pieces. A saga must be current, and the track must have a current
    // episode, as both are dereferenced.
    static void OpenStop(int stop) {
        const GameContentSagaTrack& track = *Sagas()->CurrentTrack();
        const SagaTrackStory& story = track.Stories.front();
        Open<EpisodePopupController>(EpisodeData(track, story.Levels[static_cast<std::size_t>(stop)],
            Sagas()->TryGetCurrentEpisode(track)->RollingGroup, story, stop, false));
    }
    static void OfferLabelPrize(const SagaSquareMiniGameData& labels) {
        const auto popup = Game::GetService<IControllerFactory>()->Create<SagaMinigameClaimPopupController>(labels);
        // The popup gets the name of its asset here, before it is shown.
        popup->SetDefaultAssetName("LabelsClaimPopup");
        Game::GetService<IPopupService>()->Show(popup);
    }

    Game _game{{}, "assets", {.seed = 1, .level = 16}};
};

TEST_F(StoriesTest, NewPieceUnlocksItsPartOfTheStory) {
    // The player owns one of the four pieces of the first stop, and an ace that can stand in for a
    // missing one.
    BoardWith({{"aces", 1}, {"collectibles/160102", 1}});
    const GameContentSagaTrack& track = *Sagas()->CurrentTrack();
    Open<StoryPopupController>(StoryPopupData(track, track.Stories.front(), 0));
    // This piece isn't owned yet, so its part of the story is untold. The ace is then used on it,
    // and the open popup must change without being opened again.
    _game.Press("Luggage Label");
    _game.WaitFor("Untold");
    EXPECT_EQ(CompareWithScreen({{"Paper/Missing", "3 parts still missing."}, {"Head/Title", "THE NIGHT TRAIN"},
                  {"Paper/Stop", "DEPARTURE"}, {"PageBack/Arrow", ""}, {"PageOn/Arrow", ""}}),
        "");
    _game.Press("Ace");
    _game.Press("Use");
    _game.WaitFor("You have one.");
    _game.Pass(1);
    _game.CheckScreen("saga-piece");
    EXPECT_FALSE(_game.Shows("Untold") || _game.Shows("This page of the story is still on its way."));
}

TEST_F(StoriesTest, BookShowsTheOwnedParts) {
    auto pieces = PiecesOfTwoStops();
    // Five of the third stop's six pieces: 160302 is left out, so the book must mark exactly part
    // 2 as missing.
    for (const int piece : {160301, 160303, 160304, 160305, 160306})
        pieces.emplace_back("collectibles/" + std::to_string(piece), 1);
    BoardWith(pieces);
    const GameContentSagaTrack& track = *Sagas()->CurrentTrack();
    Open<StoryPopupController>(StoryPopupData(track, track.Stories.front(), 2));
    _game.WaitFor("COMPARTMENT SEVEN");
    _game.WaitFor("The seven on the door is brass");
    // The words are joined by non-breaking spaces, so the marker stays on one line when the page
    // is laid out. Ordinary spaces would not match here.
    _game.WaitFor("MISSING\u00a0PART\u00a02");
    _game.WaitFor("One part");
    EXPECT_FALSE(_game.Shows("After")) << "the player has not reached the next stop";
    EXPECT_EQ(CompareWithScreen({{"Before/Caption", "Dining car"}}), "");
    _game.Pass(1);
    _game.CheckScreen("saga-story");
    // A short phone with a notch.
    EXPECT_EQ(_game.CheckSize("saga-story", "notched", 1080, 2110), std::vector<std::string>());
    _game.Press("PageOn");
    _game.WaitFor("4/4");
    _game.CheckScreen("saga-story-end");
    // On this screen, nearly the whole story fits on the first two pages.
    EXPECT_EQ(_game.CheckSize("saga-story-end", "wide", 2200, 1080), std::vector<std::string>());
    // Another screen size breaks the story into other pages. The book must therefore follow the
    // words that the player was reading, not the number of the page.
    EXPECT_TRUE(_game.Shows("take it back")) << "the player was reading this page";
    EXPECT_EQ(_game.CheckSize("saga-story-end", "notched", 1080, 2110), std::vector<std::string>());
    EXPECT_TRUE(_game.Shows("4/4")) << "rotating the screen must keep the page";
    // Leads back to the second stop, whose four pieces are all owned, so the whole story is told
    // and both neighbours can be reached.
    _game.Press("Before");
    _game.WaitFor("Everybody orders the toast.");
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Before/Caption", "Departure"}, {"After/Caption", "Compartment seven"},
                  {"Board/Whole", "collections/puzzles/dynamic_puzzle_1601"}, {"Paper/Missing", "The whole story."}}),
        "");
    _game.CheckScreen("saga-story-whole");
    _game.Press("After");
    _game.WaitFor("The seven on the door is brass");
    _game.Pass(1);
    // Back over two stops to the first one, to check that its last lines also fit on the screen
    // with a notch.
    _game.Press("Before");
    _game.Pass(1);
    _game.Press("Before");
    _game.WaitFor("My sack holds one letter without a name.");
    EXPECT_EQ(_game.CheckSize("saga-story-first", "notched", 1080, 2110), std::vector<std::string>());
    EXPECT_TRUE(_game.Shows("2/2")) << "the notch must not hide any lines";
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
}

TEST_F(StoriesTest, DoubleTapAdvancesOnlyOneStop) {
    BoardWith(PiecesOfTwoStops());
    // No time passes between the two taps, so the second arrives while the first is still turning
    // the page. It uses TryPress because the button may already be gone, which is fine too.
    const auto tapTwice = [this] {
        _game.Pass(1);
        _game.Press("After");
        _game.TryPress("After");
        _game.Pass(1);
    };
    OpenStop(0);
    _game.WaitFor("EpisodeCollectionPopup");
    _game.Pass(1);
    EXPECT_EQ(
        CompareWithScreen({{"Ribbon/Title", "Departure"}, {"Board/Whole", "collections/puzzles/dynamic_puzzle_160"}}),
        "");
    // Two stops are complete, so the third can be reached. If both taps counted, the popup would
    // end there and not at the dining car.
    tapTwice();
    EXPECT_TRUE(_game.Shows("Complete!"));
    EXPECT_EQ(
        CompareWithScreen({{"Ribbon/Title", "Dining car"}, {"Board/Whole", "collections/puzzles/dynamic_puzzle_1601"}}),
        "");
    // A single tap now leads to the third stop, which shows that the button works again after the
    // double tap.
    _game.Press("After");
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Reward", "4500 coins, 4 credits"}}), "");
    _game.Press("Close");
    _game.Pass(1);
    const GameContentSagaTrack& track = *Sagas()->CurrentTrack();
    // The book has its own buttons for the neighbouring stops, so it gets the same test.
    Open<StoryPopupController>(StoryPopupData(track, track.Stories.front(), 0));
    _game.WaitFor("DEPARTURE");
    tapTwice();
    EXPECT_TRUE(_game.Shows("DINING CAR"));
    _game.CheckScreen("saga-story-between");
}

TEST_F(StoriesTest, TradingForTheLastPiecePaysOnce) {
    // Only the fourth piece is missing, and there are spare copies of the third to trade for it.
    BoardWith({{"collectibles/160101", 1}, {"collectibles/160102", 1}, {"collectibles/160103", 4}});
    // This is the amount that the game itself holds, which can lag behind the server's while a
    // prize is still flying.
    const auto coins = [] {
        return Game::GetService<InventoryBingoService>()->GetItemFeature(ItemType::Coins)->GetAmount();
    };
    const std::int64_t before = coins();
    OpenStop(0);
    _game.WaitFor("EpisodeCollectionPopup");
    _game.Pass(1);
    _game.CheckScreen("saga-stop");
    EXPECT_EQ(CompareWithScreen({{"Reward", "1500 coins, 2 credits"}, {"Conductor's Whistle/Number", "4"},
                  {"Luggage Label/Number", ""}, {"Before/Arrow", ""}, {"After/Arrow", ""}, {"Play/Caption", "Play"},
                  {"Panel/Done", ""}, {"Prize/Pays", "Prize for the jigsaw"},
                  {"Ribbon/TrackIcon", "collections/icons/dynamic_collection_160"}}),
        "");
    // Must exist before the trade, as it only hears sounds that are played from now on.
    SoundRecorder sounds(_game);
    Game::GetFeature<CollectibleItemFeature>()->TradeUpCollectible(160103, {});
    _game.WaitFor("Claim");
    _game.Pass(1);
    EXPECT_TRUE(sounds.Heard("sfx_congratulations_popups"));
    _game.CheckScreen("saga-feast");
    // The whistle's number is gone because the spare copies went into the trade.
    EXPECT_EQ(CompareWithScreen(
                  {{"Reward", "1500 coins, 2 credits"}, {"Conductor's Whistle/Number", ""}, {"Panel/Done", ""}}),
        "");
    _game.Press("Claim");
    // No time has passed since the press, so the prize can't have been added yet.
    EXPECT_EQ(coins(), before) << "the prize must fly to the counters first";
    _game.WaitUntil([&] { return coins() >= before + 1500; }, "the prize to arrive");
    // The wait above also ends if too many coins arrive. Comparing with the server shows that the
    // prize was paid only once.
    EXPECT_EQ(coins(), practice::Held(_game.OnServer(), "coins"));
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
}

TEST_F(StoriesTest, StopCompletedInTheCollectionIsCelebratedThere) {
    BoardWith({{"collectibles/160101", 1}, {"collectibles/160102", 1}, {"collectibles/160103", 4}});
    OpenStop(0);
    _game.WaitFor("EpisodeCollectionPopup");
    const auto open = [this] {
        // Opens the collection above the stop's popup, and waits until its button for trading is
        // there.
        Game::GetFeature<CollectionFeature>()->ShowCollectionPopup(160, {}, 1, true);
        _game.WaitFor("TradeAll");
        _game.Pass(1);
    };
    open();
    // The back key must close only the popup on top. The test stops if the stop's popup is gone
    // too, since the rest needs it below the collection.
    _game.PressKey(stage::Key::Escape);
    _game.Pass(1);
    ASSERT_TRUE(_game.Shows("EpisodeCollectionPopup")) << "closing the collection must lead back to the stop";
    open();
    // Completes the stop while two popups are open. The celebration must appear above both, and
    // afterwards the popup of the finished stop must not come back or offer the prize again.
    Game::GetFeature<CollectibleItemFeature>()->TradeUpCollectible(160103, {});
    _game.WaitFor("Claim");
    _game.Pass(2);
    _game.TakePicture("saga-feast-above");
    _game.Press("Claim");
    _game.WaitUntil([&] { return !_game.Shows("PrizePaper"); }, "the saga's road to open");
    _game.Pass(1);
    _game.TakePicture("saga-stop-after-feast");
    EXPECT_FALSE(_game.Shows("Claim")) << "the prize has already been paid";
    EXPECT_FALSE(_game.Shows("EpisodeCollectionPopup"));
    // The ride may only begin once the popups are gone. It ends with the next stop selected.
    _game.WaitUntil([] { return Sagas()->SelectedEpisode()->Name == "Dining car"; }, "the ride to the next stop");
    _game.Pass(1);
    // Opening the collection again shows whether it knows that the prize has been paid.
    Game::GetFeature<CollectionFeature>()->ShowCollectionPopup(160, {}, 1, true);
    _game.Pass(2);
    EXPECT_EQ(CompareWithScreen({{"Prize/Paid", "collections/done"}}), "") << "this stop is complete";
}

TEST_F(StoriesTest, FinishedStopIsSharedOnlyIfThePlayerWants) {
    // Sharing needs a player who is logged in with Facebook, so this test starts with the login
    // and not with BoardWith.
    _game.Press("Facebook");
    _game.Press("Newcomer");
    _game.WaitFor("WorldTour");
    _game.Pass(2);
    Game::GetService<ABTestingService>()->InitFlags({});
    Sagas()->ShowSaga("fairytalesaga");
    _game.WaitUntil([] { return IsIn(StateId::Saga); }, "the saga's road to open");
    _game.Pass(2);
    const auto share = Game::GetFeature<ShareFeature>();
    // The switch is on at first, and keeps its state for the next stop. So the first press turns it off, and the second
    // one on again.
    for (const bool wants : {false, true}) {
        // Counted from one here, as in the numbers of the pieces. OpenStop counts from zero.
        const int stop = wants ? 2 : 1;
        // The ride opens the second stop by itself.
        if (!wants) OpenStop(0);
        _game.WaitFor("EpisodeCollectionPopup");
        // Completes the stop while its popup is open. For the third piece of the second stop, the
        // number is 160000 + 200 + 3 = 160203.
        for (int piece = 1; piece <= 4; ++piece)
            Game::GetService<InventoryBingoService>()->Deposit(practice::Grant(
                _game.OnServer(), {{"collectibles/" + std::to_string(160000 + 100 * stop + piece), 1}}));
        _game.WaitFor("Claim");
        _game.Pass(1);
        // The switch is read before it is pressed, so it still shows the state left by the last
        // stop: on at first, then off.
        EXPECT_EQ(CompareWithScreen({{"Panel/Share", wants ? "off" : "on"}}), "");
        _game.Press("Share");
        _game.Press("Claim");
        _game.Pass(1);
        EXPECT_EQ(_game.Shows("ShareSheetView"), wants);
        EXPECT_EQ(share->IsFacebookShareToggleOn, wants);
        // Without sharing, the ride starts right after the claim and opens the next stop. With
        // sharing, the sheet holds it back until the back key closes it after the loop.
        if (!wants) _game.WaitUntil([] { return Sagas()->SelectedEpisode()->RollingGroup == 2; }, "the ride");
        _game.Pass(2);
    }
    _game.PressKey(stage::Key::Escape);
    _game.WaitUntil([] { return Sagas()->SelectedEpisode()->RollingGroup == 3; }, "the ride after sharing");
}

TEST_F(StoriesTest, TappingAStopOpensIt) {
    BoardWith({});
    // The stop on the road and the Play button must lead to the same popup. It is closed in
    // between, so that the second press has to open it again.
    for (const char* const place : {"Departure", "Play"}) {
        _game.Press(place);
        _game.WaitFor("EpisodeCollectionPopup");
        _game.Pass(1);
        _game.Press("Close");
        _game.Pass(1);
    }
}

TEST_F(StoriesTest, LastViewedStopIsRemembered) {
    // All four pieces of the first stop, which makes the second stop the current one.
    BoardWith({{"collectibles/160101", 1}, {"collectibles/160102", 1}, {"collectibles/160103", 1},
        {"collectibles/160104", 1}});
    OpenStop(0);
    _game.WaitFor("Complete!");
    _game.Pass(1);
    // There is no stop before the first, and a finished stop offers neither a game nor a prize.
    // Only the way to the next stop is left.
    EXPECT_EQ(CompareWithScreen({{"Before/Arrow", ""}, {"After/Arrow", "chevron"}, {"Panel/Play", ""}, {"Reward", ""},
                  {"Prize/Pays", ""}}),
        "")
        << "the prize of this stop is already paid";
    _game.Press("Ok");
    _game.Pass(1);
    EXPECT_FALSE(_game.Shows("EpisodeCollectionPopup"));
    EXPECT_TRUE(IsIn(StateId::Saga));
    OpenStop(0);
    _game.Press("After");
    _game.WaitFor("Dining car");
    _game.Pass(1);
    // The second stop isn't finished, so the player can't look further ahead, but can play it.
    EXPECT_EQ(CompareWithScreen({{"Before/Arrow", "chevron"}, {"After/Arrow", ""}, {"Play/Caption", "Play"}}), "");
    // If the server refuses, the player can try again.
    _game.server.RefuseNext("join_room", 1);
    _game.Press("Play");
    _game.WaitFor("DefaultSystemAlert");
    _game.Press("Close");
    // The stop's popup must still be there after the alert, with a button that works.
    _game.Press("Play");
    _game.WaitUntil([] { return IsIn(StateId::Room); }, "the room to open");
    EXPECT_EQ(Game::GetFeature<RoomFeature>()->Data()->RoomId, Sagas()->CurrentTrack()->Room->Id);
    // Checked with an assertion because the next line dereferences it. The remembered stop is the
    // one that was on view when the player pressed Play, although the popup was opened for
    // another.
    ASSERT_TRUE(Sagas()->LastPlayedEpisodeData());
    EXPECT_EQ(Sagas()->LastPlayedEpisodeData()->Episode->Name, "Dining car");
}

TEST_F(StoriesTest, DoubledPrizeLeadsToItsSaga) {
    _game.EnterLobby();
    pellavo::Items doubled;
    auto& booster = *doubled.mutable_container()->mutable_timedboosters()->add_data();
    booster.set_id("double_achievement");
    // Ties the booster to a single stop, the dining car, as the words of the popup show. The other
    // stops keep their normal prize.
    booster.set_variant("16002");
    booster.set_charges(1);
    booster.set_expiresat(practice::UtcTime(_game.server.UtcNow() + std::chrono::hours(1)).time_since_epoch().count());
    Game::GetService<InventoryBingoService>()->Deposit(doubled);
    _game.WaitFor("DoubleAchievementPopup");
    _game.Pass(1);
    _game.CheckScreen("double-achievement-saga");
    EXPECT_EQ(CompareWithScreen({{"Card(Clone)/Room", "The Long Way Round"},
                  {"Card(Clone)/Words", "Complete Dining car in The Night Train for double coins and credits."}}),
        "");
    _game.Press("Play");
    _game.WaitUntil([] { return IsIn(StateId::Saga); }, "the saga's road to open");
    // Departure comes first and must show 1500 coins and 2 credits without a plate. The dining car
    // is at index 1 and must show 3000 and 4.
    for (const bool isDoubled : {false, true}) {
        OpenStop(isDoubled ? 1 : 0);
        _game.WaitFor("EpisodeCollectionPopup");
        _game.Pass(1);
        // Only the beginning is compared. The booster lasts an hour and some seconds have passed,
        // so 59 full minutes are left.
        EXPECT_EQ(TextAt("Prize/Twice/TwiceFor").starts_with("Prize ×2: 59m"), isDoubled);
        EXPECT_EQ(CompareWithScreen({{"Prize/Twice", isDoubled ? "plate-red" : ""},
                      {"Reward/InventoryItemPair/InventoryItemPair text", isDoubled ? "3000|4" : "1500|2"}}),
            "");
        _game.Press("Close");
        _game.Pass(1);
    }
}

TEST_F(StoriesTest, LabelPrizeIsClaimedAfterTheRound) {
    // Ten labels more than the first tier needs, so its prize is due and the second tier has
    // already begun.
    BoardWith({{"minigameTokens/luggage_label", 60}});
    Game::GetFeature<RoomFeature>()->JoinRoom(Sagas()->CurrentTrack()->Room->Id);
    _game.WaitFor("RoomRotationGameplayPopup");
    _game.Press("Play");
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"MedalCount/Amount", "60/50"}, {"LabelMedal/Prize", "10 credits"}}), "");
    _game.Press("LabelMedal");
    _game.WaitFor("LabelsPopup");
    _game.Pass(1);
    // The popup shows the tier that is filling, 60 - 50 = 10 of 130 - 50 = 80, while the medal
    // still shows the full one as 60/50.
    EXPECT_EQ(CompareWithScreen({{"Bar/Words", "10/80"}, {"Paper/Prize", "10 credits"}}), "");
    _game.Press("Got it");
    _game.Press("Buy 2");
    _game.WaitUntil(
        [] {
            return IsIn(StateId::Room) && Game::GetFeature<RoomFeature>()->CurrentRoomSubState() == RoomSubState::Game;
        },
        "the first balls");
    // A round is running now, so the same press that opened the popup before must do nothing.
    _game.Press("LabelMedal");
    _game.Pass(1);
    EXPECT_FALSE(_game.Shows("LabelsPopup")) << "no popup may cover the cards";
    // The medal is full. When the next label lands there, it changes to the next prize.
    std::string firstCount;
    // The amount runs up quickly, so it is read after each frame, and the first text that belongs
    // to the second tier is kept. A check after the wait would only see the final 10/80.
    _game.afterFrame = [&] {
        const std::string count = TextAt("MedalCount/Amount");
        if (firstCount.empty() && count.ends_with("/80")) firstCount = count;
    };
    Game::GetFeature<TokenTargets>()->Find("luggage_label")->OnLanded(1);
    _game.Pass(3);
    // The callback refers to a local variable, so it is removed as soon as it has done its work.
    _game.afterFrame = {};
    EXPECT_EQ(firstCount, "0/80") << "the medal must be empty when the next prize appears";
    EXPECT_EQ(CompareWithScreen({{"MedalCount/Amount", "10/80"}, {"LabelMedal/Prize", "3 gems"}}), "");
    Game::GetFeature<TokenTargets>()->Find("luggage_label")->OnLanded(1);
    // A tenth of a second is short enough to catch the count on its way if the medal were to empty
    // and fill again.
    _game.Pass(0.1);
    EXPECT_EQ(CompareWithScreen({{"MedalCount/Amount", "10/80"}}), "") << "the medal must not start again";
    while (!IsIn(StateId::EndGame)) _game.Pass(1);
    SoundRecorder sounds(_game);
    _game.Press("ClaimButton");
    _game.WaitFor("LabelsClaimPopup");
    _game.Pass(1);
    EXPECT_TRUE(sounds.Heard("sfx_congratulations_popups"));
    EXPECT_EQ(CompareWithScreen({{"Paper/Won", "10 credits"}}), "");
    // The only thing to do in this popup is to claim, so the back key does that.
    _game.PressKey(stage::Key::Escape);
    const std::string tiers = "squareMinigameRewardProgress/luggage_labels_mega";
    // The progress counts claimed tiers. One means that the back key claimed the first tier and
    // nothing more.
    _game.WaitUntil([&] { return practice::Held(_game.OnServer(), tiers) == 1; }, "the first tier to be claimed");
    _game.Pass(5);
    // The credits must have arrived in the game too, with the same total as on the server.
    EXPECT_EQ(Game::Held(ItemType::BingoCredits), practice::Held(_game.OnServer(), "bingoCredits"));
    // Joining again builds the medal from the claimed tiers, and no longer from the animation
    // during the round.
    Game::GetFeature<RoomFeature>()->ForceJoinRoom(Sagas()->CurrentTrack()->Room->Id);
    _game.WaitFor("Buy 2");
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"MedalCount/Amount", "10/80"}, {"LabelMedal/Prize", "3 gems"}}), "")
        << "the medal must show the next prize";
}

// Claiming the prize of the last tier uses up its labels. The prize must not be offered again until there are new ones.
TEST_F(StoriesTest, ALabelPrizeIsOfferedOnce) {
    const std::string labels = "minigameTokens/luggage_label";
    // Two tiers are claimed, and 225 labels are enough for the last one at 220, so exactly one
    // prize is due.
    BoardWith({{labels, 225}, {"squareMinigameRewardProgress/luggage_labels_mega", 2}});
    const auto feature = Game::GetFeature<SagaSquareMiniGameFeature>();
    const SagaSquareMiniGameData& data = *feature->TryGetSquareMiniGame(Sagas()->CurrentTrack()->Room->Id);
    ASSERT_TRUE(feature->IsRewardAchieved(data));
    feature->Claim(data, [](const auto& reward) { EXPECT_TRUE(reward); });
    _game.Pass(1);
    EXPECT_FALSE(feature->IsRewardAchieved(data));
    // The game must take over the server's number of labels after the claim. If it kept the old
    // 225, the prize would seem to be due again.
    EXPECT_EQ(feature->GetTokenTotalAmount(data), practice::Held(_game.OnServer(), labels));
}

TEST_F(StoriesTest, RefusedLabelPrizeStaysClaimable) {
    // Exactly as many labels as the first two tiers need.
    BoardWith({{"minigameTokens/luggage_label", 130}});
    const auto labels = Game::GetFeature<SagaSquareMiniGameFeature>();
    const SagaSquareMiniGameData& data = *labels->TryGetSquareMiniGame(Sagas()->CurrentTrack()->Room->Id);
    OfferLabelPrize(data);
    // Set before the claim, and only for one request, so that the second try further down
    // succeeds.
    _game.server.RefuseNext("SquareMinigameRewardClaim", 1);
    _game.WaitFor("LabelsClaimPopup");
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Paper/Won", "10 credits, 3 gems"}}), "") << "the prizes of two tiers";
    _game.Press("Claim");
    // Confirms the message about the refusal. The popup must close with it, but the prizes must
    // remain due.
    _game.Press("Ok");
    _game.Pass(1);
    EXPECT_FALSE(_game.Shows("LabelsClaimPopup"));
    EXPECT_TRUE(labels->IsRewardAchieved(data));

    OfferLabelPrize(data);
    _game.Press("Claim");
    // The tiers are claimed one after the other, so the wait ends only when none is due any more.
    _game.WaitUntil([&] { return !labels->IsRewardAchieved(data); }, "both tiers to be claimed");
    EXPECT_EQ(CompareWithScreen({{"Paper/Won", "10 credits, 3 gems"}}), "") << "the prizes of both tiers must be paid";
}

// Some servers don't take the labels away when the player claims the last tier.
TEST_F(StoriesTest, EmptyLabelPrizeIsClaimedOnce) {
    // All three tiers are claimed, but the last one can be reached again, and 225 labels are
    // enough for it.
    BoardWith({{"minigameTokens/luggage_label", 225}, {"squareMinigameRewardProgress/luggage_labels_mega", 3}});
    // Only the server gets these labels. It could therefore accept many claims in a row, so it
    // isn't a lack of labels that stops a second one.
    practice::Grant(_game.OnServer(), {{"minigameTokens/luggage_label", 10000}});
    int claims = 0;
    _game.server.quirks.change = [&claims](google::protobuf::Message& message) {
        // The cast gives null for any other kind of message, and those are left as they are.
        auto* const answer = dynamic_cast<pellavo::SquareMinigameRewardClaimResponse*>(&message);
        if (!answer) return;
        ++claims;
        // The answer brings no prize and still reports 225 labels, so by its numbers the tier
        // remains due. A popup that claims until nothing is due would go on forever.
        answer->clear_items();
        answer->set_newtokencount(225);
    };
    OfferLabelPrize(
        *Game::GetFeature<SagaSquareMiniGameFeature>()->TryGetSquareMiniGame(Sagas()->CurrentTrack()->Room->Id));
    _game.Press("Claim");
    // Leaves enough time for further claims, which the next line would count.
    _game.Pass(3);
    EXPECT_EQ(claims, 1);
    EXPECT_FALSE(_game.Shows("That didn't work"));
    EXPECT_FALSE(_game.Shows("LabelsClaimPopup")) << "a popup without a prize must close";
}

}  // namespace
}  // namespace Engine
