// Copies of souvenirs are traded for missing souvenirs, and a complete set wins a prize.
#include <set>

#include "content/gcMain.pb.h"
#include "framework/assets/asset_folder_service.h"
#include "framework/core/ab_testing_service.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_service.h"
#include "game/boosters/timed_booster_feature.h"
#include "game/catalogue/collection.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/game_content_model.h"
#include "game/collections/achievement_feature.h"
#include "game/collections/collectible_item_feature.h"
#include "game/collections/collection_data.h"
#include "game/collections/collection_feature.h"
#include "game/collections/collection_progress_popup.h"
#include "game/collections/collection_type_view.h"
#include "game/collections/generic_collectible.h"
#include "game/friends/buddy_user.h"
#include "game/friends/share_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/player/user_state_feature.h"
#include "practice/features/friends.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/cmdDataCollectibleInfo.pb.h"
#include "protocol/cmdDataCollectibleTradeAll.pb.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataUserStateGetAfter.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/scene/transform.h"
#include "stage/screen/canvas.h"
#include "stage/screen/surface.h"
#include "stage/screen/text.h"
#include "stage/screen/theme.h"
#include "stage/widgets/input.h"
#include "stage/widgets/toggle.h"
#include "tests/game/guest.h"
#include "tests/game/reading.h"
#include "tests/game/room_player.h"
#include "tests/game/sound_recorder.h"

namespace Engine {
namespace {

class CollectionsTest : public testing::Test {
protected:
    CollectionsTest() {
        game.EnterLobby();
        game.Pass(1);
        // New players have two copies of this souvenir. With two more, they can trade.
        Give(101101, 2);
    }
    // Adds the same items to the server's account and to the game's own inventory. Many tests
    // compare the two counts, and the server must know of the copies before it can trade them.
    void Give(int id, int amount) {
        const auto items = practice::MakeItems({{"collectibles/" + std::to_string(id), amount}});
        practice::Grant(game.OnServer(), items);
        inventory->Deposit(items);
    }

    // Members are built in the order of their declaration. The game must come first, because the
    // two members below are looked up in it, and so it is also destroyed last.
    Game game;
    std::shared_ptr<CollectibleItemFeature> collectibles = Game::GetFeature<CollectibleItemFeature>();
    std::shared_ptr<InventoryBingoService> inventory = Game::GetService<InventoryBingoService>();
};

// The button that opens the collection is in the same place as an arrow that trades souvenirs. A player who keeps
// tapping there must not trade anything.
TEST_F(CollectionsTest, RepeatedTapsTradeNothing) {
    stage::Get<stage::Surface>().Resize(2400, 1080);
    Give(101101, 12);
    // The player has 4 + 12 = 16 copies here, enough for several trades, so a stray tap on the
    // arrow would lower this number.
    const std::int64_t buttons = practice::Held(game.OnServer(), "collectibles/101101");
    game.Press("Play");
    game.WaitFor("Buy 1");
    game.Pass(1);
    game.TapRepeatedly("Collection");
    EXPECT_EQ(practice::Held(game.OnServer(), "collectibles/101101"), buttons);
    // A deliberate press on the same arrow must still trade. This proves that the taps above could
    // have done so, and that the count above didn't stay the same just because the arrow was dead.
    game.Press("Trade Brass Button");
    game.Pass(1);
    EXPECT_LT(practice::Held(game.OnServer(), "collectibles/101101"), buttons);
}

TEST_F(CollectionsTest, TradingDuplicatesCompletesTheSet) {
    practice::Player& player = game.OnServer();
    const auto coins = [&] { return inventory->GetAmount(ItemType::Coins)->GetAmount(); };
    // Compares all six souvenirs of the first set, so that a trade which changes the wrong
    // souvenir is noticed as well.
    const auto expectTheServersCounts = [&] {
        for (int id = 101101; id <= 101106; ++id)
            EXPECT_EQ(
                collectibles->UserCollectibles()[id], practice::Held(player, "collectibles/" + std::to_string(id)))
                << id;
    };

    Game::GetFeature<CollectionFeature>()->ShowCollectionPopup(101, {});
    game.WaitFor("TradeAll");
    game.Pass(0.5);
    game.CheckScreen("collection");
    // Each pair has a place on the screen and what must be seen there. An empty text means that
    // nothing may be shown, and a bar separates several values, such as the two amounts of the
    // prize, 500 and 2. CompareWithScreen returns an empty string if everything matches.
    EXPECT_EQ(
        CompareWithScreen({{"Paper/Ribbon/Title", "The Keeper's Shelf"}, {"Disc/Chosen/Number", "1"}, {"Disc/Done", ""},
            {"Prize/Pays", "Prize for the first set"}, {"Prize/Paid", ""},
            {"Reward/InventoryItemPair/InventoryItemPair text", "500|2"}, {"Count/Amount", "×4"},
            {"Room/Host", "hosts/b7"}, {"TradeAll/Ratio", "keep one, trade three for the next on the shelf"},
            {"Buttons/Closed", ""}, {"Trade Brass Button/Disc", "collections/trade"}, {"Trade Spare Wick/Disc", ""}}),
        "");
    EXPECT_EQ(stage::Get<stage::Scene>().Root().FindInChildren<ShelfRowView>()->_wall->GetColor(),
        stage::Theme::Current().ColorOf("blue"))
        << "the wall must have the colour of the host";
    // Looks up the number of the set anew at each call, because the popup is closed and opened
    // again during the test. A number that isn't fully opaque belongs to a set of which the player
    // has nothing.
    const auto isPale = [](const char* set) {
        return stage::Get<stage::Scene>().Find(set)->Descendant("Idle")->Find<stage::Text>()->GetColor().a < 1;
    };
    EXPECT_TRUE(isPale("Set 2")) << "the player has nothing of this set yet";
    game.Press("Trade Brass Button");
    // The picture of the traded souvenir exists only while it moves to its new place. The count
    // must be gone already at this moment, not when the picture arrives.
    game.WaitFor("Picture(Clone)");
    EXPECT_EQ(CompareWithScreen({{"Brass Button/Count/Amount", ""}}), "")
        << "the traded souvenirs have left their place";
    game.Pass(1);
    // The trade takes three of the four copies and gives one of the next souvenir, so both counts
    // are 1.
    EXPECT_EQ(collectibles->UserCollectibles()[101101], 1);
    EXPECT_EQ(collectibles->UserCollectibles()[101102], 1);
    // No souvenir can be traded now, so the terms of the trade give way to the explanation of what
    // is needed. Two different souvenirs make 2/6, and the moving picture has been removed.
    EXPECT_EQ(
        CompareWithScreen({{"Count/Amount", ""}, {"TradeAll/Ratio", ""}, {"Closed/Needed", "needs four of the same"},
            {"Collection/Collected", "2/6"}, {"Picture(Clone)/Collectible", ""}}),
        "");
    expectTheServersCounts();

    // The player trades 12 of the 13 copies for four of the next collectible, and three of those for one of the third.
    Give(101101, 12);
    game.Press("TradeAll");
    game.Pass(2);
    expectTheServersCounts();
    // After this trade the counts are 1, 2 and 1: the second souvenir had one copy, got four and
    // gave three. Three different souvenirs are therefore achieved.
    EXPECT_EQ(collectibles->GetCurrentTier(101).Achieved, 3);

    const std::int64_t before = coins();
    // The third souvenir now has four copies, the fifth and the sixth have one each, and only the
    // fourth is missing. "TradeAll" turns three copies of the third into the fourth, which
    // completes the set.
    for (const int id : {101103, 101103, 101103, 101105, 101106}) Give(id, 1);
    // The recorder is created only now, so that it hears the sound of this celebration and nothing
    // from before.
    SoundRecorder sounds(game);
    game.Press("TradeAll");
    game.Pass(2);
    // A late answer with the player's state from before the trade must not undo the completed set.
    pellavo::UserStateGetAfterResponse old;
    // The answer names the achievement of the first set, but sets no progress for it. Raising the
    // event by hand stands for the answer's arrival.
    old.add_achievements_progress()->set_achievement_id(10101);
    Game::GetFeature<UserStateFeature>()->OnUserStateAfterFetched.Raise(old);
    const auto achievements = Game::GetFeature<AchievementFeature>();
    EXPECT_TRUE(achievements->IsAchievementCompleted(10101));
    EXPECT_FALSE(
        achievements->IsAllRoomAchievementsCompleted(*Game::GetFeature<CollectionFeature>()->TryGetCollection(101)))
        << "the room has more sets";
    game.WaitFor("PrizePaper");
    game.Pass(0.5);
    EXPECT_TRUE(sounds.Heard("sfx_congratulations_popups"));
    game.CheckScreen("collection-complete");
    EXPECT_EQ(
        CompareWithScreen({{"PrizePaper/SetName", "The Keeper's Shelf, set 1"}, {"Stage/Ring/Host", "hosts/b7"}}), "");
    game.Press("Claim");
    // This gives the coins time to arrive. The game's amount must then be the same as the
    // server's, so the prize was paid once on both sides.
    game.Pass(4);
    EXPECT_GT(coins(), before);
    EXPECT_EQ(coins(), practice::Held(player, "coins"));
    EXPECT_EQ(collectibles->GetCurrentTier(101).Tier, 2);

    game.Press("Close");
    game.Pass(1);
    Game::GetFeature<CollectionFeature>()->ShowCollectionPopup(101, {});
    // The popup opens at the set that the player is collecting. This is now the second, so a
    // souvenir of that set appears without any press.
    game.WaitFor("Fog Bell");
    game.Pass(0.5);
    // When the player selects another set, the whole popup must show that set.
    game.Press("Set 1");
    game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Set 1/Disc/Chosen", "collections/chosen"}, {"Set 2/Disc/Chosen", ""},
                  {"Set 1/Disc/Done", "collections/done"}, {"Set 2/Disc/Done", ""},
                  {"Prize/Pays", "Prize for the first set"}, {"Prize/Paid", "collections/done"}}),
        "");
    game.Press("Brass Button");
    game.Pass(1);
    // Brass Button belongs to the first set, which is already paid, so an ace is of no use and its
    // button is disabled. For Fog Bell, from the set being collected, the button is enabled below.
    EXPECT_EQ(CompareWithScreen({{"Buttons/WastedAce", "disabled"}}), "");
    game.Press("Close");
    Give(101206, 1);
    // One souvenir of the second set is enough to make its number opaque. The third set is still
    // empty, so its number must stay pale.
    EXPECT_TRUE(!isPale("Set 2") && isPale("Set 3"));
    game.Press("Set 2");
    game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Prize/Pays", "Prize for the second set"}, {"Prize/Paid", ""}}), "");
    game.Press("Fog Bell");
    game.WaitFor("Museum");
    game.Pass(0.5);
    game.CheckScreen("collection-piece");
    EXPECT_EQ(CompareWithScreen({{"Ribbon/Title", "The Keeper's Shelf|Fog Bell"},
                  {"Thing/Picture/Collectible", "collectibles/fog_bell"}, {"Words/Tier", "Set 2"},
                  {"Words/Untold", "You'll find it as you play."},
                  {"Words/Museum", "You may also get it from the museum on the ride home."},
                  {"Words/Have", "You have none yet."}, {"Buttons/Ace", "button"}, {"Buttons/WastedAce", ""},
                  {"Buttons/Send", ""}, {"Paper/Left", "knob"}, {"Paper/Right", "knob"}}),
        "");
    EXPECT_EQ(game.TakeErrors(), std::vector<std::string>());
}

// After a trade, the game uses the counts in the server's answer. If the answer lists a collectible several times, the
// last count is the right one.
TEST_F(CollectionsTest, CountAfterTradeComesFromServer) {
    constexpr int Piece = 101101;
    // Each case lists the final counts in the server's answer, and the count that the game must
    // show afterwards. The case with 1 and then 2 checks that the last one wins, and the case with
    // 0 that the game accepts a count the usual terms, which keep one copy, wouldn't give.
    for (const auto& [counts, left] :
        {std::pair(std::vector{1}, 1), {std::vector{4}, 4}, {std::vector{1, 2}, 2}, {std::vector{0}, 0}}) {
        // Brings the count back to four whatever the previous case left: after 1 it adds three,
        // after 4 nothing, after 2 two.
        Give(Piece, 4 - static_cast<int>(collectibles->UserCollectibles()[Piece]));
        pellavo::CollectibleTradeAllResponse answer;
        int before = 4;
        for (const int count : counts) {
            auto& trade = *answer.add_trades();
            trade.set_collectible_id(Piece);
            trade.set_orig_count(before);
            // The assignment inside the call keeps the count for the next trade in the list, so
            // the trades form a chain. Counts 1 and 2 become a trade from 4 to 1 and one from 1 to
            // 2.
            trade.set_final_count(before = count);
        }
        game.server.AnswerNext("CollectibleTradeAll", answer);
        collectibles->TradeAllCollectibles(101, 1, {});
        game.Pass(1);
        EXPECT_EQ(collectibles->UserCollectibles()[Piece], left);
    }
}

// The player opens the set again while the server is still working on the first trade.
TEST_F(CollectionsTest, RepeatedTradeRequestTradesOnce) {
    // The answer takes two seconds, so the second request below is made while the first is still
    // open.
    game.server.DelayNext("CollectibleTradeAll", 2);
    int traded = 0;
    const auto count = [&](const Result<TradeAllResponseData>& answer) {
        // Adds one for an answer with at least one successful trade, however many trades it has.
        // The sum therefore counts callbacks, not trades.
        traded += std::ranges::any_of(answer.Data().Trades, [](const auto& trade) { return trade.was_traded(); });
    };
    for (int i = 0; i < 2; ++i) collectibles->TradeAllCollectibles(101, 1, count);
    game.Pass(5);
    EXPECT_EQ(traded, 2) << "both callbacks must report the trade";
    EXPECT_EQ(collectibles->UserCollectibles()[101102], 1);
    // One copy was left, so this makes four again. A request made after the first has been
    // answered must trade anew and not repeat the old answer.
    Give(101101, 3);
    collectibles->TradeAllCollectibles(101, 1, count);
    game.Pass(1);
    EXPECT_EQ(traded, 3);
}

TEST_F(CollectionsTest, SetCompletedDuringDisconnectPaysAfterReconnect) {
    // Together with the four copies of 101101 from the constructor, only 101106 is missing. The
    // trade gets it for three of the four copies of 101105.
    for (const int id : {101102, 101103, 101104}) Give(id, 1);
    Give(101105, 4);
    const std::int64_t before = Game::Held(ItemType::Coins);
    game.server.DelayNext("CollectibleTradeAll", 1);
    collectibles->TradeAllCollectibles(101, 1, {});
    // The answer is due after one second. The connection is lost at half a second and comes back
    // two seconds later, so the answer falls into the gap.
    game.Pass(0.5);
    game.network->SetReachable(false);
    game.Pass(2);
    game.network->SetReachable(true);
    game.Press("Claim");
    game.Pass(4);
    EXPECT_GT(Game::Held(ItemType::Coins), before);
    EXPECT_EQ(Game::Held(ItemType::Coins), practice::Held(game.OnServer(), "coins"));
}

// The popup that "TradeUp" opens would offer collectibles that the unanswered "TradeAll" is about to take.
TEST_F(CollectionsTest, TradeUpIsBlockedDuringAnotherTrade) {
    Give(201101, 4);
    game.Press("Continent");
    // The test looks at the screen two seconds after the trade begins, and the answer takes three,
    // so the trade is still open at the check.
    game.server.DelayNext("CollectibleTradeAll", 3);
    game.Press("TradeAll");
    game.Pass(1);
    // TryPress is used because the button may refuse the press here, which is the behaviour that
    // the test wants.
    game.TryPress("TradeUp");
    game.Pass(1);
    EXPECT_FALSE(game.Shows("TradeUpPopupView"));
}

// Pointing at a piece shows its count, and pointing at "TradeAll" shows all counts. When this button disappears after
// the last possible trade, the counts must disappear, too.
TEST_F(CollectionsTest, JigsawShowsCountsOnHover) {
    constexpr int Jigsaw = 114;
    const auto& pieces = *Game::GetFeature<CollectionFeature>()->TryGetCollection(Jigsaw)->Collectibles.Find(1);
    // Four copies of the first piece allow exactly one trade. The fifth piece has a single copy,
    // so that "TradeAll" has two counts to show.
    Give(pieces[0]->Id, 4);
    Give(pieces[4]->Id, 1);
    Game::GetFeature<CollectionFeature>()->ShowCollectionPopup(Jigsaw, {});
    game.WaitFor("TradeAll");
    game.Pass(1);
    stage::Object& root = stage::Get<stage::Scene>().Root();
    // Moves the mouse to the middle of the named object. The second afterwards lets the counts
    // fade in or out before they are counted.
    const auto pointAt = [&](const std::string& name) {
        const stage::RectTransform& rect = *root.Descendant(name)->GetRect();
        stage::Get<stage::Input>().FeedMouseMove(
            stage::Camera::WorldToScreen(rect.PointToWorld(rect.LocalRect().Center())));
        game.Pass(1);
    };
    // A sign counts as shown only if it is active, its number is active and it isn't fully
    // transparent. Each of these alone could hide it.
    const auto shown = [&] {
        return std::ranges::count_if(root.FindAllInChildren<PieceSignsView>(), [](const PieceSignsView* piece) {
            return piece->GetObject().IsActiveInHierarchy() && piece->_count->IsActive() && piece->_amount->Alpha() > 0;
        });
    };
    EXPECT_EQ(shown(), 0);
    pointAt(pieces[0]->Name);
    EXPECT_EQ(shown(), 1);
    const stage::Object& picture = *root.Descendant(pieces[0]->Name)->Descendant("Picture");
    EXPECT_LT(stage::GroupStateOf(picture).alpha, 1) << "the count must be readable on the piece";
    pointAt("TradeAll");
    // Now both pieces that the player has show their counts, while the picture of the first is
    // opaque again because the pointer has left it.
    EXPECT_EQ(shown(), 2);
    EXPECT_EQ(stage::GroupStateOf(picture).alpha, 1);
    // Presses and releases the mouse where it already is. The pointer then rests at the place of
    // the button when the button disappears, so no further movement can hide the counts.
    for (const bool isDown : {true, false}) {
        stage::Get<stage::Input>().FeedMouseButton(stage::MouseButton::Left, isDown);
        game.Pass(0.1);
    }
    game.Pass(3);
    // The first piece went from four copies to one, and the next piece from none to one. Nothing
    // else can be traded.
    EXPECT_EQ(collectibles->UserCollectibles()[pieces[1]->Id], 1);
    EXPECT_EQ(shown(), 0);
}

// While a booster doubles the prize of a set, the set shows both the usual prize and the doubled one.
TEST_F(CollectionsTest, SetShowsItsDoubledPrize) {
    pellavo::Items doubled;
    // The variant is the id of the achievement whose prize is doubled, here the first set of
    // collection 101. The booster has one charge, so it can double one prize.
    auto& booster = *doubled.mutable_container()->mutable_timedboosters()->add_data();
    booster.set_id("double_achievement");
    booster.set_variant("10101");
    booster.set_charges(1);
    // The end is counted from the server's clock, an hour ahead of its present time.
    booster.set_expiresat(practice::UtcTime(game.server.UtcNow() + std::chrono::hours(1)).time_since_epoch().count());
    // Only the game gets the booster here, which is enough to show the doubled prize. Later, when
    // the prize is really paid, the server gets one as well.
    inventory->Deposit(doubled);
    game.Press("Close");
    game.Pass(1);
    Game::GetFeature<CollectionFeature>()->ShowCollectionPopup(101, {});
    game.WaitFor("Twice");
    game.Pass(0.5);
    game.CheckScreen("collection-doubled");
    // Both amounts are doubled, 500 to 1000 and 2 to 4, and a line crosses out the usual ones.
    EXPECT_EQ(
        CompareWithScreen({{"Prize/Twice", "plate-red"}, {"Reward/InventoryItemPair/InventoryItemPair text", "1000|4"},
            {"InventoryItemPair text before/InventoryItemPair text before line", "collections/struck"}}),
        "");
    EXPECT_TRUE(game.Shows("500") && game.Shows("1000"));
    // Using up the only charge while the popup is open must bring back the usual prize, without
    // opening the popup again.
    Game::GetFeature<TimedBoosterFeature>()->DoubleAchievements().TryGetBooster("10101")->Consume();
    game.Pass(1);
    EXPECT_TRUE(game.Shows("500") && !game.Shows("1000"));

    practice::Grant(game.OnServer(), doubled);
    inventory->Deposit(doubled);
    // One copy of each of the six souvenirs completes the set without a trade, and this starts the
    // celebration.
    for (int id = 101101; id <= 101106; ++id) Give(id, 1);
    game.WaitFor("PrizePaper");
    EXPECT_FALSE(Game::GetFeature<TimedBoosterFeature>()->DoubleAchievements().TryGetBooster("10101"))
        << "only one set pays twice";
    // The lobby shows the booster of the set that the player is collecting now.
    booster.set_variant("10102");
    inventory->Deposit(doubled);
    game.Pass(1);
    // The sign × takes two bytes in UTF-8, so these twelve bytes end after the first digit of the
    // time. A little less than an hour is left, so this digit is 5, while the rest changes from
    // second to second.
    EXPECT_EQ(TextAt("DoubleTime/Left").substr(0, 12), "Prize ×2: 5");
}

TEST_F(CollectionsTest, ProgressPopupShowsOneSet) {
    const auto* const collection = Game::GetFeature<CollectionFeature>()->TryGetCollection(101);
    // The popup is created directly with its data instead of being reached by a button, so the
    // test depends on no other screen.
    Game::GetService<IPopupService>()->Show(
        Game::GetService<IControllerFactory>()->Create<CollectionProgressPopupController>(
            CollectionData{.Collection = collection, .UserCollectibles = collectibles->UserCollectibles()}));
    game.WaitFor("Brass Button");
    game.Pass(1);
    game.CheckScreen("one-set");
    EXPECT_EQ(CompareWithScreen({{"Ribbon/Title", "The Keeper's Shelf"}, {"Count/Amount", "×4"}}), "");
    // Equal heights fall together in the set. If the souvenirs were simply lined up by the edges
    // of their pictures, there would be one height. Hidden views are left out, as their positions
    // mean nothing here.
    std::set<float> heights;
    for (const auto* const souvenir : stage::Get<stage::Scene>().Root().FindAllInChildren<CollectibleView>())
        if (souvenir->GetObject().IsActiveInHierarchy()) heights.insert(souvenir->GetRect()->AnchoredPosition().y);
    EXPECT_GT(heights.size(), 1u) << "souvenirs stand on the shelf, however much of their pictures is empty below them";
    game.Press("GoOn");
    game.WaitUntil([&] { return !game.Shows("CollectionProgressPopupView"); }, "the popup to close");
}

TEST_F(CollectionsTest, CompleteSetIsCelebratedAfterTheRound) {
    // All but 101106 are there, and the four copies of 101105 pay for it. The set is completed by
    // the trade after the cards are bought, not before the round.
    for (int id = 101101; id <= 101105; ++id) Give(id, id == 101105 ? 4 : 1);
    game.Press("Play");
    RoomPlayer player{game, 1};
    player.Buy(1);
    // The trade is requested without a popup, as the player is in the room with cards bought.
    collectibles->TradeAllCollectibles(101, 1, {});
    // No celebration appears while bingo cards are in play.
    game.Pass(1);
    EXPECT_FALSE(game.Shows("PrizePaper"));
    player.PlayRound();
    // The end of the round isn't enough. The celebration also waits until the player has claimed
    // the rewards of the round, so that the two don't cover each other.
    EXPECT_FALSE(game.Shows("PrizePaper"));
    player.ClaimRewards();
    game.WaitFor("PrizePaper");
    game.Press("Claim");
    game.Pass(4);
    EXPECT_FALSE(game.Shows("PrizePaper"));

    // The first room's collection has only one set.
    game.Press("Close");
    // These three are the whole collection, so the title says that the collection is complete. For
    // a collection with more sets, it says this of the set only.
    for (const int id : {116101, 116102, 116103}) Give(id, 1);
    game.WaitFor("PrizePaper");
    game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"PrizePaper/Ribbon/Title", "Collection complete"},
                  {"PrizePaper/SetName", "First Night Souvenirs"}, {"Stage/Ring/Host", "hosts/m76"}}),
        "");
}

// The lobby's button "Continent" opens the jigsaw of the continent. From there, the player can open the collection of
// each room.
TEST_F(CollectionsTest, ContinentJigsawLeadsToRoomCollections) {
    // Three different pieces of six give 3/6 and "Three to go." below. The seven copies of the
    // first are for the trades later in this test.
    Give(201101, 7);
    for (const int id : {201102, 201104}) Give(id, 1);
    game.Press("Continent");
    game.WaitFor("Lantern Coast by Heart");
    game.Pass(1);
    game.CheckScreen("jigsaw");
    // The first stop is the jigsaw itself, and the others are rooms. A missing piece shows its
    // number in the order of the jigsaw, as The Beam at Work does, and a piece that the player has
    // shows its picture instead.
    EXPECT_EQ(
        CompareWithScreen({{"Ribbon/Title", "Lantern Coast by Heart"}, {"Stop 1/Chosen", "postcard-gold"},
            {"Stop 2/Chosen", ""}, {"Stop 3/Picture", "lobby/places/lemon-steps"},
            {"Reward/InventoryItemPair/InventoryItemPair text", "1500|4|"}, {"Prize/Pays", "Prize for the first set"},
            {"TradeAll/Ratio", "keep one, trade three"}, {"The Beam at Work/Number", "3"}, {"Harbour Bell/Number", ""},
            {"Harbour Bell/Picture/Collectible", "puzzle_201/harbour_bell"}, {"Count/Amount", ""},
            {"Continent/Pieces", "3/6"}}),
        "");
    EXPECT_TRUE(game.Shows("Three to go."));
    EXPECT_TRUE(game.Shows("Seams")) << "missing pieces must have outlines";
    game.Press("Stop 2");
    game.WaitFor("The Keeper's Shelf");
    game.Pass(1);
    EXPECT_TRUE(game.Shows("Brass Button"));
    game.CheckScreen("shelf-in-tour");
    // The mark moves to the chosen stop, the prize is that of the room's set, and "TradeUp" is
    // offered only for the jigsaw.
    EXPECT_EQ(CompareWithScreen({{"Stop 1/Chosen", ""}, {"Stop 2/Chosen", "postcard-gold"},
                  {"Reward/InventoryItemPair/InventoryItemPair text", "500|2"}, {"Buttons/TradeUp", ""}}),
        "");
    game.Press("Stop 1");
    game.WaitFor("Three to go.");

    game.Press("TradeUp");
    game.Pass(1);
    game.CheckScreen("trade-up");
    // The popup opens with a pair that can be traded: the piece with seven copies and the missing
    // piece after it.
    EXPECT_EQ(CompareWithScreen({{"From/Plate/Name", "Dusk Over the Pier"}, {"From/Count/Amount", "×7"},
                  {"To/Plate/Name", "The Beam at Work"}, {"Paper/Trade", "button"},
                  {"Paper/Object/Green", "collections/trade"}}),
        "");
    game.Press("Trade");
    game.Pass(1);
    // One trade takes three copies, 7 - 3 = 4. Four are enough for another trade, so the button
    // stays enabled.
    EXPECT_EQ(CompareWithScreen({{"From/Count/Amount", "×4"}, {"Paper/Trade", "button"}}), "")
        << "the player can trade once more";
    game.Press("Left");
    // This is the first pair, so there is no way further left. The player has no copy of its first
    // piece, so the trade is disabled, while the piece with four copies is now the one to be
    // gained.
    EXPECT_EQ(
        CompareWithScreen({{"From/Plate/Name", "Cloud With a Pink Hem"},
            {"From/Picture/Collectible", "puzzle_201/cloud_with_a_pink_hem"}, {"To/Plate/Name", "Dusk Over the Pier"},
            {"To/Count/Amount", "×4"}, {"Paper/Trade", "button-disabled disabled"}, {"Paper/Object/Green", ""},
            {"Paper/Left", ""}, {"Paper/Right", "knob"}}),
        "");
    // Six pieces make five pairs of neighbours, so four steps lead from the first pair to the
    // last, where the right arrow disappears.
    for (int steps = 0; steps < 4; ++steps) game.Press("Right");
    EXPECT_EQ(CompareWithScreen({{"From/Plate/Name", "The Long Wave"}, {"To/Plate/Name", "Harbour Bell"},
                  {"Paper/Left", "knob"}, {"Paper/Right", ""}}),
        "");
    // Close both popups.
    for (int popup = 0; popup < 2; ++popup) {
        game.Press("Close");
        game.Pass(1);
    }

    // Open the jigsaw of another player, and from there the collection of a room. It must show the other player's
    // souvenirs.
    CollectibleDictionary his;
    his.Set(101101, 7);
    his.Set(101102, 120);
    const auto feature = Game::GetFeature<CollectionFeature>();
    feature->ShowCollectionPopup(*feature->TryGetCollection(201), his, false);
    game.Pass(1);
    game.Press("Stop 2");
    game.WaitFor("×7");
    // Counts above 99 are cut, so 120 becomes ×99+. The collection of another player shows no
    // prize.
    EXPECT_EQ(CompareWithScreen({{"Count/Amount", "×7|×99+"}, {"Panel/Prize", ""},
                  {"Object/Object", "These belong to another player."}}),
        "");
    game.Pass(1);
    game.CheckScreen("his-shelf-in-tour");
    game.Press("Brass Button");
    game.Pass(1);
    // The guest's souvenir can be looked at, but the player can neither send it nor use an ace for
    // it.
    EXPECT_EQ(CompareWithScreen({{"Words/Have", "This player has 7."}, {"Thing/Count/Amount", "×7"},
                  {"Buttons/Send", ""}, {"Buttons/WastedAce", "disabled"}}),
        "");
    EXPECT_EQ(game.TakeErrors(), std::vector<std::string>());
}

TEST_F(CollectionsTest, ContinentCelebrationLeadsToRoomCollections) {
    // One copy of each piece completes the set. The three further copies of 201104 are for the
    // check of the last piece below.
    for (int id = 201101; id <= 201106; ++id) Give(id, id == 201104 ? 4 : 1);
    game.WaitFor("PrizePaper");
    game.Pass(1);
    // The celebration is still open, but the lobby's button has already moved on to the second
    // set, which has twelve pieces.
    EXPECT_EQ(CompareWithScreen({{"PrizePaper/Ribbon/Title", "Set complete"},
                  {"PrizePaper/SetName", "Lantern Coast by Heart, set 1"}, {"Continent/Pieces", "0/12"}}),
        "");
    game.Press("Claim");
    // Going to the second set and back makes the popup draw the first one anew as a complete set,
    // instead of keeping the picture from the celebration.
    game.Press("Set 2");
    game.WaitFor("Seams");
    game.Press("Set 1");
    game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Board/Whole", "collections/puzzles/dynamic_puzzle_201"}, {"Board/Seams", ""},
                  {"Visit/Object/Words", "Complete! What a view."}, {"Stop 1/Done", "collections/done"},
                  {"Stop 2/Done", ""}, {"Closed/Needed", "needs four of another"}}),
        "")
        << "the set's last piece can't be traded";
    game.CheckScreen("jigsaw-complete");
    game.Press("Set 2");
    game.Pass(1);
    // The whole picture belongs to the complete set and must go away when the player selects one
    // that isn't complete.
    EXPECT_EQ(CompareWithScreen({{"Board/Whole", ""}}), "");
    game.Press("Stop 2");
    game.WaitFor("The Keeper's Shelf");
}

TEST_F(CollectionsTest, TradeArrowsPointToTheNextSouvenir) {
    // With four copies, each souvenir that has a next one gets an arrow.
    for (int id = 101101; id <= 101105; ++id) Give(id, 4);
    game.Press("Collection");
    game.WaitFor("Trade Coil of Rope");
    game.Pass(1);
    const auto& set = *Game::GetFeature<CollectionFeature>()->TryGetCollection(101)->Collectibles.Find(1);
    // The last souvenir has no next one and so no arrow. Adding to i, rather than subtracting from
    // the unsigned size, also keeps an empty set from wrapping around.
    for (std::size_t i = 0; i + 1 < set.size(); ++i) {
        auto& scene = stage::Get<stage::Scene>();
        const auto placeOf = [&](std::size_t piece) {
            const stage::RectTransform& rect = *scene.Find(set[piece]->Name)->GetRect();
            return rect.PointToWorld(rect.LocalRect().Center());
        };
        const stage::Transform& sign = scene.Find("Trade " + set[i]->Name)->Descendant("Sign")->GetTransform();
        // The way to the next souvenir is measured in the arrow's own space, so it doesn't matter
        // how the arrow is turned on the screen or whether the next souvenir is on another shelf.
        const stage::Vector3 way = sign.PointToLocal(placeOf(i + 1)) - sign.PointToLocal(placeOf(i));
        // The way must be within 45 degrees of the arrow's own right side. A way of (10, -4)
        // passes, and (3, -5) doesn't.
        EXPECT_GT(way.x, std::abs(way.y)) << "the arrow beside " << set[i]->Name << " must point to the next souvenir";
    }
}

TEST_F(CollectionsTest, CelebrationOpensCurtainsAndShowsTheWholeSet) {
    // The curtains must open to their own sides.
    std::set<int> left, right;
    // Checks the curtains after each frame, because they are at other places once the celebration
    // has settled. Frames before the celebration exists are skipped.
    game.afterFrame = [&] {
        const stage::Object* const celebration = stage::Get<stage::Scene>().Find("CollectionAchievementView(Clone)");
        if (!celebration) return;
        const auto sideOf = [&](const char* curtain) {
            const float x = celebration->Child(curtain)->GetRect()->AnchoredPosition().x;
            // Gives -1, 0 or 1 for left, middle or right of the anchor, so the sets below hold
            // sides and not exact positions.
            return (x > 0) - (x < 0);
        };
        left.insert(sideOf("Left"));
        right.insert(sideOf("Right"));
    };
    for (int id = 101101; id <= 101106; ++id) Give(id, 1);
    game.WaitFor("PrizePaper");
    game.Pass(1);
    // The function refers to local variables of this test, while the game lives longer than they
    // do. It must be removed before they are gone.
    game.afterFrame = {};
    // Each curtain starts in the middle and goes to one side only. A curtain that crossed to the
    // other side in even one frame would add a third value.
    EXPECT_EQ(left, (std::set{-1, 0}));
    EXPECT_EQ(right, (std::set{0, 1}));
    std::vector<stage::Vector2> places;
    stage::Vector2 balance;
    float size = 0;
    stage::Get<stage::Scene>().Find("FeastStage")->Descendant("Ring")->ForEach([&](const stage::Object& part) {
        if (part.Name() != "Picture(Clone)") return;
        places.push_back(part.GetRect()->AnchoredPosition());
        // Places spread evenly around the middle cancel each other out in the sum. If all were on
        // one side, the sum would be far from zero.
        balance += places.back();
        size = part.GetRect()->Width();
    });
    EXPECT_EQ(places.size(), 6u);
    EXPECT_NEAR(balance.Length(), 0, 20) << "the souvenirs must be all around the ring";
    // Compares each picture with the one before it. The distance between their middles must be at
    // least the width of a picture.
    for (std::size_t i = 1; i < places.size(); ++i)
        EXPECT_GE((places[i] - places[i - 1]).Length(), size) << "the souvenirs must not cover each other";
}

TEST_F(CollectionsTest, BackKeyAlsoClaimsTheSetPrize) {
    // Only 101106 is missing. The arrow beside Coil of Rope, which is 101105, trades three of its
    // four copies for it.
    for (int id = 101101; id <= 101105; ++id) Give(id, id == 101105 ? 4 : 1);
    game.Press("Collection");
    game.Press("Trade Coil of Rope");
    game.WaitFor("PrizePaper");
    game.Pass(1);
    // One press of the key claims the prize and also closes the collection behind the celebration.
    // The amounts below show that the prize isn't lost in this way.
    game.PressKey(stage::Key::Escape);
    game.Pass(1);
    EXPECT_FALSE(game.Shows("The Keeper's Shelf"));
    EXPECT_EQ(inventory->GetAmount(ItemType::Coins)->GetAmount(), practice::Held(game.OnServer(), "coins"));
    // The room's postcard now shows the progress of the next set.
    EXPECT_EQ(CompareWithScreen({{"Collection/Tier", "2"}, {"Collection/Collected", "0/6"},
                  {"Object/CollectedBar", "bar-gold filled to 0"}}),
        "");
}

// The player wins the last collectible of a set in a round. The popup that shows this collectible also celebrates the
// set.
TEST_F(CollectionsTest, RoundRewardsCanCompleteASet) {
    // The constructor gave 101101, so 101106 is the only one missing.
    for (int id = 101102; id <= 101105; ++id) Give(id, 1);
    game.Press("Play");
    RoomPlayer player(game, 1);
    bool isCelebrated = false;
    // A round need not bring the missing souvenir, so the test plays up to twelve with four cards
    // each, and stops at the first celebration.
    for (int round = 0; round < 12 && !isCelebrated; ++round) {
        player.Buy(4);
        player.PlayRound();
        while (IsIn(StateId::EndGame)) {
            game.Pass(0.5);
            // std::exchange sets the flag and returns its old value, so the checks run once,
            // although the popup stays for several steps. The flag is set only if the popup is
            // shown, as the left side is evaluated first.
            if (game.Shows("PrizePaper") && !std::exchange(isCelebrated, true)) {
                game.Pass(1);
                game.CheckScreen("round-completes");
                EXPECT_EQ(CompareWithScreen({{"PrizePaper/SetName", "The Keeper's Shelf, set 1"},
                              {"Ribbon/Title", "The Keeper's Shelf|Set complete"}, {"Prize/Paid", ""}}),
                    "");
            }
            // The popups after a round come in no order that the test relies on. It tries each
            // button at each step and goes on until the state ends.
            for (const char* const button : {"ClaimButton", "Tap", "Ok"}) game.TryPress(button);
        }
    }
    EXPECT_TRUE(isCelebrated);
    EXPECT_EQ(game.TakeErrors(), std::vector<std::string>());
    EXPECT_EQ(collectibles->GetCurrentTier(101).Tier, 2);
    EXPECT_EQ(inventory->GetAmount(ItemType::Coins)->GetAmount(), practice::Held(game.OnServer(), "coins"));
}

// One popup shows the set with all new souvenirs. Before it, a separate popup announces each souvenir, unless a server
// flag turns this off.
TEST_F(CollectionsTest, NewSouvenirsAreShownAfterRound) {
    game.Press("Play");
    RoomPlayer player(game, 1);
    SoundRecorder sounds(game);
    // New souvenirs drop onto the shelf.
    const auto heightOf = [](const char* souvenir) {
        // Returns the height of the picture within its cell, or 0 as long as the souvenir or its
        // cell isn't on the screen.
        const stage::Object* const place = stage::Get<stage::Scene>().Find(souvenir);
        const auto* const cell = place ? place->FindInChildren<CollectibleCellView>() : nullptr;
        return cell ? cell->Picture()->GetRect()->AnchoredPosition().y : 0;
    };
    float highest = 0;
    std::set<std::string> counts;
    // The function that was there before is copied and called first, so that whoever set it still
    // gets each frame.
    game.afterFrame = [&, listen = game.afterFrame] {
        listen();
        if (!IsIn(StateId::EndGame)) return;
        // Keeps the highest point of the fall, which lasts only a few frames. Looking every half a
        // second, as the loop below does, could miss it.
        highest = std::max(highest, heightOf("Coil of Rope"));
        counts.insert(TextAt("Brass Button/Count/Amount"));
    };
    // The first round uses the flags that the server has sent, with the separate popups turned
    // off. The second clears all flags, which turns them on.
    for (const bool isOneByOne : {false, true}) {
        if (isOneByOne) {
            Game::GetService<ABTestingService>()->InitFlags({});
            // In this round, the player also wins another copy of the souvenir that was new in the first, and a third
            // new one.
            game.server.quirks.change = [&](google::protobuf::Message& message) {
                // Changes only the summary of the round. Grant adds the souvenirs to the server's
                // account and returns them for the message, so the counts of both sides stay
                // equal.
                if (auto* const summary = dynamic_cast<pellavo::GameSummaryResponse*>(&message))
                    summary->mutable_finalitems()->MergeFrom(
                        practice::Grant(game.OnServer(), {{"collectibles/101105", 1}, {"collectibles/101106", 1}}));
            };
        }
        player.Buy(4);
        player.PlayRound();
        bool isSetShown = false, isPieceShown = false;
        std::set<std::string> announced;
        while (IsIn(StateId::EndGame)) {
            game.Pass(0.5);
            if (game.Shows("Continue") && !std::exchange(isSetShown, true)) {
                std::string gains;
                for (const auto& [name, time] : sounds.Take())
                    if (name.starts_with("sfx_Collectible_gain_")) gains += name.substr(21) + ' ';
                EXPECT_EQ(gains, isOneByOne ? "extra new extra new " : "new ");
                if (isOneByOne) {
                    EXPECT_EQ(CompareWithScreen({{"Brass Button/More/Gain", "+2"}, {"Brass Button/New/Object", ""},
                                  {"Paper/NewOnes", "2 new souvenirs"}}),
                        "");
                }
                if (!isOneByOne) {
                    // The souvenir has been at least 100 above its final place, and now rests at
                    // the same height as one that was there before.
                    EXPECT_GT(highest, heightOf("Coil of Rope") + 100);
                    EXPECT_EQ(heightOf("Coil of Rope"), heightOf("Brass Button"));
                    EXPECT_EQ(CompareWithScreen(
                                  {{"Paper/NewOnes", "1 new souvenir"}, {"Paper/Ribbon/Title", "The Keeper's Shelf"},
                                      {"Coil of Rope/New/Object", "New"}, {"Brass Button/New/Object", ""},
                                      {"Disc/Chosen/Number", "1"}, {"Prize/Pays", "Prize for the first set"}}),
                        "");
                }
                // The souvenirs in this popup can be pressed, and closing the details must lead
                // back to the end of the round.
                game.Press("Brass Button");
                game.WaitFor("Send");
                game.Press("Close");
                game.Pass(1);
            }
            // The names are collected in each step, since several of these popups follow each
            // other, while the detailed checks below are made for the first only.
            if (game.Shows("AchievedCollectiblePopupView")) announced.insert(TextAt("Paper/Name"));
            if (game.Shows("AchievedCollectiblePopupView") && !std::exchange(isPieceShown, true)) {
                EXPECT_TRUE(sounds.Heard("sfx_congratulations_popups"));
                EXPECT_EQ(CompareWithScreen({{"AchievedCollectiblePopupView/Paper/Name", "Tide Table"},
                              {"Object/Collectible", "collectibles/tide_table"},
                              {"Paper/Collection", "A new souvenir from The Keeper's Shelf, set 1"}}),
                    "")
                    << "the player also wins a Brass Button, but had one before";
            }
            for (const char* const button : {"ClaimButton", "Tap", "Ok"}) game.TryPress(button);
        }
        EXPECT_TRUE(isSetShown);
        // Coil of Rope was new in the first round, where no separate popup appeared. In the second
        // it is just another copy, so it isn't announced any more.
        const std::set<std::string> newOnes{"Seagull Feather", "Tide Table"};
        EXPECT_EQ(announced, isOneByOne ? newOnes : std::set<std::string>());
    }
    // The label goes from ×4 to ×6. If the two copies were counted one after the other, ×5 would
    // be among the texts.
    EXPECT_EQ(counts, std::set<std::string>({"", "×4", "×6"})) << "both copies count as soon as they land";
}

// After a round, only players who have signed in with Facebook see the checkbox for sharing. The game remembers whether
// they have ticked it. A new souvenir has a checkbox of its own, which they always clear.
TEST(CollectionsShareTest, SharingFollowsTheCheckbox) {
    Game game;
    game.Press("Facebook");
    game.Press("Newcomer");
    game.WaitFor("WorldTour");
    game.Pass(2);
    game.Press("Play");
    RoomPlayer player(game, 1);
    // Without flags, each new souvenir has a separate popup, and this popup has the checkbox
    // "ShareNew".
    Game::GetService<ABTestingService>()->InitFlags({});
    for (const bool wants : {false, true}) {
        player.Buy(4);
        player.PlayRound();
        bool isOffered = false, isShared = false;
        while (IsIn(StateId::EndGame)) {
            game.Pass(0.5);
            if (game.Shows("ShareNew") && !std::exchange(isOffered, true)) {
                game.CheckScreen("round-news-to-share");
                game.Press("ShareNew");
            }
            for (const auto* const box : stage::Get<stage::Scene>().Root().FindAllInChildren<stage::Toggle>())
                if (box->GetObject().Name() == "Share" && box->IsOn()) game.TryPress(box->GetObject());
            if (game.Shows("ShareSheetView")) isShared = true, game.TryPress("Close");
            if (game.Shows("UserLevelUpPopup")) game.CheckScreen("level-to-share");
            if (game.Shows("RoomUnlockedPopup")) game.CheckScreen("room-to-share");
            for (const char* const button : {"ClaimButton", "Tap", "Ok"}) game.TryPress(button);
        }
        EXPECT_TRUE(isOffered);
        EXPECT_EQ(isShared, wants);
        EXPECT_EQ(Game::GetFeature<ShareFeature>()->IsFacebookShareToggleOn, wants);
    }
}

TEST(CollectionsShareTest, DisabledSharingHidesTheOption) {
    Game game;
    game.Press("Facebook");
    game.Press("Newcomer");
    for (const char* const button : {"Settings", "Sharing", "Close"}) game.Press(button);
    for (int id = 101101; id <= 101106; ++id)
        practice::Grant(game.OnServer(), practice::MakeItems({{"collectibles/" + std::to_string(id), 1}}));
    game.WaitFor("PrizePaper");
    EXPECT_FALSE(game.Shows("Share on Facebook"));
}

TEST_F(CollectionsTest, EverySouvenirHasItsOwnImage) {
    const auto& pieces = Game::GetFeature<GameContentFeature>()->GetGameContentModel().Collectibles;
    // Collects the names whose image was found. As a set, it counts a name once, so two souvenirs
    // with the same name would make the number at the end too small.
    std::set<std::string> drawn;
    std::set<std::size_t> cuts;
    for (const auto& [id, piece] : pieces) {
        const bool isBall = BallOf(*collectibles->TryGetCollectibleCollection(id), *piece).has_value();
        collectibles->LoadCollectibleSprite(
            *piece, [&, isBall, name = piece->TextureName, id](const Result<stage::Sprite>& picture) {
                if (picture.Success() && IsPuzzle(*collectibles->TryGetCollectibleCollection(id))) {
                    // Pieces of jigsaws are compared by their pixels, not by their names. Two
                    // pieces with equal pixels have the same hash, and the second insert then
                    // fails.
                    const auto bytes = std::as_bytes(picture.SharedData()->Texture()->Pixels());
                    const std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
                    EXPECT_TRUE(cuts.insert(std::hash<std::string_view>()(text)).second)
                        << name << " looks like another piece of a jigsaw";
                }
                // Balls have numbers instead of images.
                if (picture.Success() && (isBall || picture.SharedData()->AssetName().ends_with("/" + name)))
                    drawn.insert(name);
                else ADD_FAILURE() << name << " has no image of its own";
            });
    }
    game.Pass(1);
    EXPECT_EQ(drawn.size(), pieces.Size());
}

TEST_F(CollectionsTest, EachSouvenirHasItsOwnDescription) {
    // Gives each description its own id as text, so the popup can't show the text of another
    // souvenir unnoticed. The screen shows it in capital letters.
    game.server.quirks.change = [](google::protobuf::Message& message) {
        if (auto* const answer = dynamic_cast<pellavo::CollectibleInfoResponse*>(&message))
            for (auto& info : *answer->mutable_info()) info.set_description("Number " + std::to_string(info.id()));
    };
    for (const int id : {101102, 101103}) Give(id, 1);
    Game::GetFeature<CollectionFeature>()->ShowCollectionPopup(101, {});
    game.Press("Brass Button");
    const auto& souvenirs = Game::GetFeature<GameContentFeature>()->GetGameContentModel().Collectibles;
    // Only doubles can be sent.
    const std::tuple<int, const char*, const char*> owned[] = {
        {101101, "You have 4.", "button-white"}, {101102, "You have one.", ""}, {101103, "You have one.", ""}};
    for (const auto& [id, have, send] : owned) {
        game.Pass(1);
        const std::string name = souvenirs.Find(id)->Name;
        // The left arrow is missing for the first souvenir only. Those with a single copy have no
        // "Send", because the last copy stays with the player.
        EXPECT_EQ(CompareWithScreen({{"Ribbon/Title", name}, {"Words/Description", "NUMBER " + std::to_string(id)},
                      {"Words/Have", have}, {"Buttons/Send", send}, {"Buttons/WastedAce", "button-white"},
                      {"Buttons/Ace", ""}, {"Paper/Left", id > 101101 ? "knob" : ""}}),
            "");
        game.Press("Right");
    }
    game.Pass(1);
    // The fourth souvenir is missing, so its description is replaced by a hint, and the ace is
    // offered as the main button.
    EXPECT_EQ(
        CompareWithScreen({{"Words/Have", "You have none yet."}, {"Words/Description", ""},
            {"Words/Untold", "You'll find it as you play."}, {"Buttons/Ace", "button"}, {"Buttons/WastedAce", ""}}),
        "");
    // Two more steps lead from the fourth souvenir to the sixth, the last of the set, where the
    // right arrow disappears.
    for (int press = 0; press < 2; ++press) {
        game.Press("Right");
        game.Pass(0.5);
    }
    EXPECT_EQ(CompareWithScreen({{"Ribbon/Title", souvenirs.Find(101106)->Name}, {"Paper/Right", ""}}), "");
}

TEST_F(CollectionsTest, AceBuysMissingSouvenir) {
    const int missing = 101105;
    Game::GetFeature<CollectionFeature>()->ShowCollectionPopup(101, {});
    game.WaitFor("Coil of Rope");
    game.Pass(0.5);
    const auto press = [this](const char* name, const char* screen) {
        game.Press(name);
        game.Pass(1);
        game.CheckScreen(screen);
    };
    game.Press("Set 2");
    game.Press("Fog Bell");
    game.Pass(1);
    // The first set isn't complete, so an ace can't be used for a souvenir of the second, although
    // the player has one.
    EXPECT_EQ(CompareWithScreen({{"Buttons/Ace", "disabled"}}), "");
    game.Press("Close");
    game.Press("Set 1");
    game.Press("Coil of Rope");
    game.Pass(1);
    // Deposits what the server has granted, so both sides have the same number. The player already
    // had one ace, which makes the two that the question mentions. The popup is open meanwhile and
    // must bear the change.
    inventory->Deposit(practice::Grant(game.OnServer(), {{"aces", 1}}));
    game.CheckScreen("collectible-info");
    EXPECT_EQ(CompareWithScreen({{"Ribbon/Title", "The Keeper's Shelf|Coil of Rope"},
                  {"Thing/Picture/Collectible", "collectibles/coil_of_rope"}, {"Words/Tier", "Set 1"},
                  {"Words/Untold", "You'll find it as you play."}, {"Words/Have", "You have none yet."},
                  {"Buttons/Ace", "button"}, {"Thing/Count/Amount", ""}, {"Buttons/Send", ""}, {"Words/Museum", ""}}),
        "");
    EXPECT_TRUE(game.Shows("Untold"));
    EXPECT_FALSE(game.Shows("YOU CAN FIND IT AT")) << "a missing souvenir's description must stay hidden";
    press("Ace", "collectible-ace");
    EXPECT_EQ(CompareWithScreen({{"Paper/Question", "An ace can be any souvenir. Use it for Coil of Rope?"},
                  {"Paper/Aces", "You have 2 aces."}, {"Paper/Object/Collectible", "collectibles/coil_of_rope"}}),
        "");
    SoundRecorder sounds(game);
    game.Press("Use");
    game.Pass(1);
    EXPECT_TRUE(sounds.Heard("sfx_Collectible_gain_new"));
    // The game and the server must both have the souvenir, and both must have taken the ace for
    // it.
    EXPECT_EQ(collectibles->UserCollectibles()[missing], 1);
    EXPECT_EQ(practice::Held(game.OnServer(), "collectibles/" + std::to_string(missing)), 1);
    EXPECT_EQ(inventory->GetAmount(ItemType::Ace)->GetAmount(), practice::Held(game.OnServer(), "aces"));
    // The popup that was open all the time now shows the count and the description instead of the
    // hint.
    EXPECT_TRUE(game.Shows("You have one."));
    EXPECT_TRUE(game.Shows("FROM THE HARBOUR LIGHT"));
    EXPECT_FALSE(game.Shows("Untold"));
    EXPECT_EQ(game.TakeErrors(), std::vector<std::string>());
}

TEST_F(CollectionsTest, OpenPassportShowsSouvenirFromAce) {
    game.Press("Player");
    game.Press("CollectionsTab");
    // Opens the shelf and counts the missing souvenirs, whose pictures are partly transparent.
    // Hidden views are left out, as they may belong to popups below.
    const auto openShelfAndCountShadows = [this] {
        game.Press("The Keeper's Shelf");
        game.Pass(1);
        const auto pieces = stage::Get<stage::Scene>().Root().FindAllInChildren<CollectibleView>();
        return std::ranges::count_if(pieces, [](const CollectibleView* piece) {
            const stage::Object& picture = piece->GetObject();
            return picture.IsActiveInHierarchy() && picture.Find<stage::Image>()->GetColor().a < 1;
        });
    };
    const auto shadows = openShelfAndCountShadows();
    game.Press("Coil of Rope");
    game.Press("Ace");
    game.WaitFor("You have one ace.");
    game.Press("Use");
    game.WaitFor("You have one.");
    // Closes the souvenir's popup and then the shelf, which leads back to the passport. The
    // passport itself stays open, so its counts must be brought up to date without loading it
    // again.
    for (int popups = 0; popups < 2; ++popups) {
        game.Press("Close");
        game.Pass(1);
    }
    // The ace has turned exactly one shadow into a souvenir.
    EXPECT_EQ(openShelfAndCountShadows(), shadows - 1);
    game.CheckScreen("shelf-after-an-ace");
}

// The player completes the set with an ace, in a popup that covers the collection. The celebration begins when this
// popup is closed.
TEST_F(CollectionsTest, CelebrationWaitsUntilAcePopupCloses) {
    const int missing = 101105;
    const auto* const harbour = Game::GetFeature<CollectionFeature>()->TryGetCollection(101);
    // The constructor has given four copies of the first souvenir already, and one more does no
    // harm. Only Coil of Rope stays missing.
    for (const GameContentCollectible* const piece : *harbour->Collectibles.Find(1))
        if (piece->Id != missing) Give(piece->Id, 1);
    Game::GetFeature<CollectionFeature>()->ShowCollectionPopup(101, {});
    game.Press("Coil of Rope");
    game.Press("Ace");
    game.Press("Use");
    game.Pass(3);
    // Three seconds are enough for a celebration to appear if it didn't wait for the popup.
    EXPECT_FALSE(game.Shows("Claim"));
    game.Press("Close");
    game.Press("Claim");
    game.WaitUntil(
        [&] { return inventory->GetAmount(ItemType::Coins)->GetAmount() == practice::Held(game.OnServer(), "coins"); },
        "the prize to be paid");
}

// The shelf is still loading when the player gets the last piece.
TEST_F(CollectionsTest, SetCompletedWhileLoadingIsCelebrated) {
    const int last = 101105;
    for (const auto* const piece : *Game::GetFeature<CollectionFeature>()->TryGetCollection(101)->Collectibles.Find(1))
        if (piece->Id != last) Give(piece->Id, 1);
    game.Press("Continent");
    game.WaitFor("Lantern Coast by Heart");
    game.Pass(1);
    // Files of the collection's view arrive after five seconds and all others at once. The last
    // piece below is given in this time, when there is no shelf yet that could notice it.
    std::dynamic_pointer_cast<AssetFolderService>(Game::GetService<IAssetBundlesService>())->DebugDelivery =
        [](const std::string& file) { return file.find("/CollectionView") == file.npos ? 0 : 5; };
    game.Press("Stop 2");
    Give(last, 1);
    game.Press("Claim");
    game.WaitUntil(
        [&] { return inventory->GetAmount(ItemType::Coins)->GetAmount() == practice::Held(game.OnServer(), "coins"); },
        "the prize to be paid");
}

TEST_F(CollectionsTest, ContinentTourIncludesEmptyCollection) {
    const auto catalogue = Game::GetFeature<GameContentFeature>();
    pellavo::GameContent content = catalogue->GameContent();
    // Takes all souvenirs from collection 103, whose room is the fourth stop, and installs the
    // changed content in the running game.
    for (auto& collection : *content.mutable_c_collection())
        if (collection.id() == 103) collection.clear_collectible_ids();
    catalogue->Install(content);
    game.Press("Continent");
    game.WaitFor("Lantern Coast by Heart");
    // The cabinet shows the souvenirs of a room. If there are none, it must be invisible.
    game.Press("Stop 4");
    game.WaitFor("The Captain's Drawer");
    game.Pass(1);
    EXPECT_FALSE(game.Shows("Cabinet"));
    // The cabinet must come back for a room with souvenirs, so hiding it for the empty collection
    // must not last.
    game.Press("Stop 2");
    game.WaitFor("Coil of Rope");
    EXPECT_TRUE(game.Shows("Cabinet"));
}

TEST_F(CollectionsTest, SentSouvenirReturnsIfRefused) {
    const int doubled = 101101;
    Game::GetFeature<CollectionFeature>()->ShowCollectionPopup(101, {});
    game.Press("Brass Button");
    const std::int64_t held = collectibles->UserCollectibles()[doubled];
    // Refuses the first gift only. The second, to two friends, is accepted.
    game.server.RefuseNext("MailboxSend", 1);
    const Guest ada(game.server, "Ada"), ben(game.server, "Ben");
    for (const Guest* const guest : {&ada, &ben}) practice::Befriend(game.OnServer(), guest->Id());
    const std::pair<std::vector<BuddyUser>, std::int64_t> presents[] = {
        {{{ada.Id(), "Ada"}}, held}, {{{ada.Id(), "Ada"}, {ben.Id(), "Ben"}}, held - 2}};
    for (const auto& [friends, left] : presents) {
        collectibles->SendCollectible(doubled, friends, {});
        // The copies leave the player at once, before the server answers. With four copies, the
        // first gift makes it 3 until the refusal brings it back to 4, and the second makes it 2
        // for good.
        EXPECT_EQ(collectibles->UserCollectibles()[doubled], held - static_cast<std::int64_t>(friends.size()));
        game.Pass(1);
        EXPECT_EQ(collectibles->UserCollectibles()[doubled], left);
        EXPECT_EQ(practice::Held(game.OnServer(), "collectibles/" + std::to_string(doubled)), left);
        if (left == held) {
            game.WaitFor("Brass Button is still yours.");
            game.Press("Got it");
        }
    }
    game.WaitFor("Brass Button has been sent to 2 friends!");
    EXPECT_EQ(CompareWithScreen({{"Words/Have", "You have 2."}}), "");
    game.Press("Send");
    game.Pass(1);
    // Of the two copies left, one can be sent, so the limit is 1 although the player has two
    // friends to choose from.
    EXPECT_EQ(CompareWithScreen({{"Count/Chosen", "0/1"}}), "") << "the player must keep the last copy";
}

}  // namespace
}  // namespace Engine
