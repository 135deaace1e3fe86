// The album: cards from chests, prizes for full sets, and what can be done with doubles.
#include "practice/features/album.h"
#include "content/gcLevel.pb.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_service.h"
#include "game/album/album_popup.h"
#include "game/album/card_fan.h"
#include "game/album/duplicate_choice.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/game_content_model.h"
#include "game/catalogue/room.h"
#include "game/chests/chest_feature.h"
#include "game/inventory/item_kinds.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/rows/package_view.h"
#include "game/mail/inbox_feature.h"
#include "game/player/user_level_feature.h"
#include "game/round/room_feature.h"
#include "game/round_end/room_unlocked_popup.h"
#include "game/session/server_time_service.h"
#include "practice/album.pb.h"
#include "practice/company.h"
#include "practice/deeds.h"
#include "practice/features/friends.h"
#include "practice/features/mail.h"
#include "practice/levels.h"
#include "protocol/cmdDataChestUnlock.pb.h"
#include "protocol/cmdDataGlobalCollectionsFetch.pb.h"
#include "protocol/cmdDataMailboxSend.pb.h"
#include "protocol/cmdDataPlayerStateChange.pb.h"
#include "protocol/cmdDataShopPurchaseConsume.pb.h"
#include "protocol/cmdDataTimedClaimClaim.pb.h"
#include "protocol/cmdDataTradeShopClaimChest.pb.h"
#include "protocol/cmdDataWildcardClaim.pb.h"
#include "stage/scene/scene.h"
#include "stage/scene/transform.h"
#include "stage/screen/image.h"
#include "tests/game/album/album_fixture.h"
#include "tests/game/guest.h"
#include "tests/game/reading.h"
#include "tests/game/sound_recorder.h"

namespace Engine {
namespace {

// Calls a few of the album's rules directly, and for the rest presses buttons in a game and
// compares what it shows with the practice server's records. Many tests first prepare the server
// by giving cards, sending letters, or scripting, delaying and refusing answers, and then let game
// time pass until the popups appear. Prizes travel as letters on the server, which is why an
// unclaimed one comes back after a restart. The fixtures differ in level and starting time, which
// decide the albums and events that are running.
TEST(AlbumRulesTest, CheapestDuplicatesAreTradedFirst) {
    // The price is in stars. A duplicate lists the stars of one card, the number of spare copies,
    // those selected so far and whether it may be used at all; selected holds the expected numbers
    // in the same order.
    const struct {
        std::int64_t price;
        std::vector<Duplicate> duplicates;
        std::vector<std::int64_t> selected;
    } cases[] = {
        {10, {{1, 2}, {2, 5}, {5, 2}}, {2, 4, 0}},
        {3, {{1, 1}, {5, 1}}, {0, 1}},
        {7, {{2, 3}, {3, 1}}, {2, 1}},
        {20, {{1, 2}, {2, 3}}, {2, 3}},
        {4, {{1, 9, 0, false}, {2, 3}}, {0, 2}},
        {0, {{1, 2, 2}}, {0}},
    };
    // The second case shows how surplus is given back: 1 + 5 covers 3, but 5 alone does too, so
    // the cheap card is dropped. In the third, 3 times 2 plus 3 is 9, which exceeds 7 by a whole
    // card of 2, so one of those goes.
    for (const auto& each : cases) {
        // SelectDuplicates writes its choice into the list, so it gets a copy. An earlier choice
        // must not remain, as in the last case, where 2 becomes 0 for a price of 0.
        auto duplicates = each.duplicates;
        SelectDuplicates(duplicates, each.price);
        std::vector<std::int64_t> selected;
        for (const Duplicate& duplicate : duplicates) selected.push_back(duplicate.Selected);
        EXPECT_EQ(selected, each.selected) << "for " << each.price;
    }
}

TEST(AlbumRulesTest, CardsFormAFan) {
    // Each step away from the middle changes the first value by 5, upwards on one side and
    // downwards on the other, and raises the second by 20 on both.
    const auto fan = [](int count) {
        std::vector<FanPlace> places;
        for (int i = 0; i < count; ++i) places.push_back(PlaceInFan(i, count, 5, 20));
        return places;
    };
    EXPECT_EQ(fan(1), (std::vector<FanPlace>{{0, 0}}));
    // An even number has two cards in the middle, and both stay at zero; the outer ones are one
    // step away.
    EXPECT_EQ(fan(4), (std::vector<FanPlace>{{5, 20}, {0, 0}, {0, 0}, {-5, 20}}));
    EXPECT_EQ(fan(5), (std::vector<FanPlace>{{10, 40}, {5, 20}, {0, 0}, {-5, 20}, {-10, 40}}));
}

TEST(AlbumRulesTest, TabsPutMyCollectionsFirstAndExpiredLast) {
    std::vector<AlbumPtr> albums;
    for (const char* name : {"over 1", "runs", "My Collections", "over 2"}) {
        pellavo::GlobalCollectionsFetchResponse::GlobalCollectionAlbum record;
        record.set_name(name);
        albums.push_back(std::make_shared<GlobalCollectionAlbumModel>(record));
    }
    std::string order;
    // The function decides which albums are over. Those keep their order among themselves, and My
    // Collections moves ahead of an album that came before it.
    for (const auto& album : OrderOfTabs(albums, [](const auto& one) { return one.Name.starts_with("over"); }))
        order += album->Name + ", ";
    EXPECT_EQ(order, "My Collections, runs, over 1, over 2, ");
}

// Returns everything that the player can see in this place, such as the same button on each card.
std::vector<const stage::Object*> FindSeen(std::string_view place) {
    std::vector<const stage::Object*> found;
    // Matches the end of the path, so one name finds the part in each copy of a template. The
    // results keep the order of the scene, which is what callers rely on when they pick one by
    // index.
    stage::Get<stage::Scene>().Root().ForEach([&](const stage::Object& part) {
        if (part.Path().ends_with(place) && IsSeen(part)) found.push_back(&part);
    });
    return found;
}

// Starts at 13:00, when no event adds cards of its own.
class AlbumWithoutEventTest : public AlbumTest {
protected:
    AlbumWithoutEventTest() : AlbumTest(20, 13) {}
};

// Follows one player through opening, trading, waiting, a refused claim and two restarts, and
// compares the game's own counts with the server's along the way.
TEST_F(AlbumWithoutEventTest, DuplicatesBuyChestsAndCompleteSetsPay) {
    // Returns the album cards whose counts in the game and on the server differ.
    const auto faults = [&] {
        std::string hris;
        for (const AlbumPtr& album : Feature()->Albums())
            for (const auto& collection : album->Collections)
                for (const auto& card : collection.Collectibles)
                    if (card.Count != CountOnServer(card.Hri)) hris += card.Hri + " ";
        return hris;
    };
    // The server books a chest at once, while the game adds its contents as they are shown. So
    // this goes on tapping until coins and cards agree on both sides.
    const auto takeAll = [&] {
        _game.WaitFor("TapText");
        _game.WaitUntil(
            [&] {
                if (_game.Shows("TapText")) _game.Press("Tap");
                return Game::Held(ItemType::Coins) == practice::Held(_game.OnServer(), "coins") && faults().empty();
            },
            "the chest to be emptied");
        _game.Pass(1);
    };
    _game.Press("Chests");
    _game.Press("OpenButton");
    takeAll();
    EXPECT_GT(Feature()->GetNewCollectiblesCount(), 0);
    EXPECT_EQ(faults(), "");
    _game.Press("PutAway");

    // It takes two presses to trade doubles for a chest.
    Give({{"ships_biscuit", 60}});
    _game.Press("Albums");
    _game.Press("TradeDoubles");
    // Of 60 copies, the first goes into the album, and 59 are new doubles.
    EXPECT_EQ(
        CompareWithScreen({{"Added/Amount", "+59 new"}, {"Albums/Icon", "icons/albums"}, {"Albums/Ends/EndsIn", ""}}),
        "");
    // Closing the popup ends the news: afterwards just the two later copies are new, while the
    // stars grow to 59 + 2 = 61.
    _game.Press("Close");
    Give({{"ships_biscuit", 2}});
    for (const char* const button : {"Albums", "TradeDoubles"}) _game.Press(button);
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Stars/Count", "61"}, {"Added/Amount", "+2 new"}}), "")
        << "doubles are new only once";
    _game.Press("Trade");
    _game.Press("Trade");
    takeAll();
    EXPECT_FALSE(_game.Shows("Added")) << "the traded cards must not be marked as new";
    EXPECT_EQ(faults(), "");
    EXPECT_EQ(Game::GetFeature<ChestFeature>()->GetAmount("copper"), practice::Held(_game.OnServer(), "chests/copper"));
    EXPECT_FALSE(Feature()->CanClaim(*Feature()->TradeShop().Chests.front()));
    // The chest is on cooldown, which the player can pay to skip, but only with enough doubles for the chest.
    EXPECT_EQ(CompareWithScreen({{"Chest(Clone)/Now", ""}}), "");
    // Of 61 stars, the trade has taken 50. With the new biscuits there are again enough for the
    // chest, and the button to skip the wait appears.
    Give({{"ships_biscuit", 60}});
    _game.Press("Now");
    _game.WaitUntil(
        [&] { return Feature()->CanClaim(*Feature()->TradeShop().Chests.front()); }, "the chest's cooldown to end");
    EXPECT_EQ(Game::Held(ItemType::BingoCredits), practice::Held(_game.OnServer(), "bingoCredits"));
    _game.Press("Close");

    // If a claim is refused, the popup closes, and the prize is offered again later.
    Give(CardsOf("harbour_tea"));
    // The letter with the prize stays on the server when the claim is refused, so the game finds
    // it again after the restart.
    _game.server.RefuseNext("MailboxClaim", 1);
    _game.WaitFor("Harbour Tea is complete.");
    _game.Press("Claim");
    _game.Press("Ok");
    _game.WaitUntil([] { return !Game::GetService<IPopupService>()->IsActiveAnyPopup(); }, "the popup to close");
    _game.StartAgain();
    _game.Press("Claim");
    _game.Pass(4);
    const auto inventory = Game::GetService<InventoryBingoService>();
    for (const auto& [type, name] :
        {std::pair{ItemType::Gems, "gems"}, std::pair{ItemType::BingoCredits, "bingoCredits"}})
        EXPECT_EQ(inventory->GetAmount(type)->GetAmount(), practice::Held(_game.OnServer(), name)) << name;
    // A full set brings ten seals, and the refused claim must not have added its own.
    EXPECT_EQ(Feature()->MegaReward().CurrentTokenCount, 10);
    EXPECT_EQ(practice::Held(_game.OnServer(), "megaRewardTokens"), 10);
    EXPECT_FALSE(practice::HasMail(_game.OnServer(), "globalCollectionCompleted"));
    // A restart must not change anything.
    _game.StartAgain();
    _game.WaitFor("WorldTour");
    EXPECT_EQ(faults(), "");
    EXPECT_TRUE(Feature()->TryGetCollection("harbour_tea")->IsCompleted);
    EXPECT_EQ(Feature()->MegaReward().CurrentTokenCount, 10);
}

TEST_F(AlbumWithoutEventTest, DuplicateCannotBeBothSentAndTraded) {
    // Makes a second friend, so that sending to both takes two copies at once.
    practice::Befriend(_game.OnServer(), practice::RegularId(0));
    // Opens the card above the trade shop, checks its doubles and sends one to each of the two
    // friends.
    const auto sendBiscuits = [&](const char* doubles) {
        _game.Press("Biscuit");
        _game.Pass(1);
        EXPECT_EQ(CompareWithScreen({{"Card/Doubles/Number", doubles}}), "");
        _game.Press("Send a double");
        _game.Press("All");
        _game.Press("Send");
        _game.WaitFor("Biscuit has been sent to 2 friends!");
        _game.Pass(1);
        _game.Press("Close");
        _game.Pass(1);
    };
    // 51 copies leave 50 doubles of one star each, exactly the price.
    Give({{"ships_biscuit", 51}});
    _game.Press("Albums");
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"TradeDoubles/Badge/Number", "1"}}), "") << "50 stars are enough for a chest";
    _game.Press("TradeDoubles");
    _game.Press("Trade");
    _game.WaitFor("50 of 50 stars");
    // Load the albums again while the trade shop is open.
    Feature()->FetchGlobalCollectionAlbums({});
    _game.Pass(1);
    // Now there are 52 copies. Two are sent, which leaves 50 copies, 49 doubles and so 49 stars.
    Give({{"ships_biscuit", 1}});
    sendBiscuits("+51");
    EXPECT_TRUE(_game.Shows("49 of 50 stars")) << "the last copy must not count";

    Give({{"ships_biscuit", 2}});
    // The delay keeps the trade unanswered long enough to try sending one of its cards.
    _game.server.DelayNext("TradeShopClaimChest", 3);
    _game.Press("Trade");
    _game.Pass(1);
    _game.TryPress("Biscuit");
    _game.Pass(1);
    EXPECT_FALSE(_game.Shows("Send a double")) << "duplicates that are being traded can't be sent";
    _game.WaitFor("TapText");
}

// The player can choose the doubles to trade, one by one or by their number of stars.
TEST_F(AlbumWithoutEventTest, PlayerChoosesWhichDoublesToTrade) {
    // The doubles are 30, 10 and 2. Fog Bell counts three stars and the others one.
    Give({{"ships_biscuit", 31}, {"fog_bell", 11}, {"odd_button", 3}});
    _game.Press("Albums");
    _game.Press("TradeDoubles");
    _game.Press("Trade");
    // Presses the button, unless its name is empty, and compares the counts, the total and the
    // switch for the automatic choice. The total also decides the other buttons: Trade works at
    // the full price, and More below it.
    const auto expect = [&](const char* button, const char* counts, const char* stars, const char* byItself = "off") {
        if (*button) _game.Press(button);
        _game.Pass(1);
        EXPECT_EQ(CompareWithScreen({{"Cell(Clone)/Count", counts}, {"Paper/Stars", stars},
                      {"Paper/Trade", stars == std::string("50 of 50 stars") ? "button" : "disabled"},
                      {"ByItself", byItself}}),
            "")
            << button;
        const bool mayAdd = CompareWithScreen({{"Cell(Clone)/More", "knob"}}).empty();
        EXPECT_EQ(mayAdd, stars != std::string("50 of 50 stars")) << button;
    };
    // The automatic choice takes the one-star doubles first: 30 + 2, then 6 times 3, is 50.
    expect("", "30 of 30|2 of 2|6 of 10", "50 of 50 stars", "on");
    EXPECT_EQ(CompareWithScreen({{"Card/Title", "Biscuit|Odd Button|Fog Bell"}}), "");
    // Hiding a rank also takes its cards out of the choice, which leaves 6 times 3 = 18.
    expect("Rank1", "6 of 10", "18 of 50 stars");
    EXPECT_FALSE(_game.Shows("0 of 30")) << "cards with one star must be hidden";
    // Showing the rank again does not choose its cards again.
    expect("Rank1", "0 of 30|0 of 2|6 of 10", "18 of 50 stars");
    expect("ByItself", "30 of 30|2 of 2|6 of 10", "50 of 50 stars", "on");
    // A change by hand switches the automatic choice off. Putting the card back below restores the
    // total, but not the switch.
    expect("Less", "29 of 30|2 of 2|6 of 10", "49 of 50 stars");
    expect("More", "30 of 30|2 of 2|6 of 10", "50 of 50 stars");
    expect("Clear", "0 of 30|0 of 2|0 of 10", "0 of 50 stars");
    EXPECT_EQ(CompareWithScreen({{"Cell(Clone)/Less", "knob disabled|knob disabled|knob disabled"}}), "");
    // More is pressed on the last card in the list, Fog Bell, so it has to be found as an object:
    // its name is shared by the other cells.
    stage::Object& list = *stage::Get<stage::Scene>().Find("Cell(Clone)")->Parent();
    _game.Press(*list.Child(list.ChildCount() - 1)->Descendant("More"));
    expect("", "0 of 30|0 of 2|1 of 10", "3 of 50 stars");
    expect("ByItself", "30 of 30|2 of 2|6 of 10", "50 of 50 stars", "on");
    // Repeats a change by hand, so that the trade uses a choice the player has made himself.
    _game.Press("Less");
    _game.Press("More");
    _game.Press("Trade");
    _game.WaitFor("TapText");
    // 45 cards were given, and 30 + 2 + 6 = 38 were traded. The last copy of each must be among
    // the seven that remain.
    EXPECT_EQ(CountOnServer("ships_biscuit") + CountOnServer("odd_button") + CountOnServer("fog_bell"), 45 - 38);
}

// The list adds a few cards in each frame. On a slow device, the player may select some before it is complete.
TEST_F(AlbumWithoutEventTest, DuplicatesKeepTheirPlacesWhileListLoads) {
    // Four copies make three doubles of each card. Three cards from each set give the list more
    // than the eight cells that the check below waits for.
    for (const auto& set : Feature()->Albums().front()->Collections)
        for (int i = 0; i < 3; ++i) Give({{set.Collectibles[static_cast<std::size_t>(i)].Hri, 4}});
    _game.Press("Albums");
    _game.Press("TradeDoubles");
    std::set<float> places;
    // Runs after each frame and notes where the first cell stands, but not before the row is full,
    // because until then it may still move.
    _game.afterFrame = [&] {
        const stage::Object* const first = stage::Get<stage::Scene>().Find("Cell(Clone)");
        const bool isRowFull = first && first->Parent()->ChildCount() > 8;
        if (isRowFull) places.insert(first->GetRect()->AnchoredPosition().x);
    };
    _game.Press("Trade");
    _game.Pass(1);
    // The function refers to places, which ends with this test, so it must be removed first.
    _game.afterFrame = {};
    // One place also proves that the row did fill up: otherwise the set would be empty.
    EXPECT_EQ(places.size(), 1u);
}

TEST_F(AlbumTest, MysteryChestAnswerNamesNextChest) {
    // The answer names the chest that follows, and the next request must ask for it.
    pellavo::TimedClaimClaimResponse answer;
    answer.mutable_timedclaim()->set_hri("another");
    _game.server.AnswerNext("TimedClaimClaim", answer);
    std::string asked;
    // Keeps the last request, so after the second opening it holds what the game asked for then.
    _game.server.onTraffic = [&](const practice::Traffic& traffic) {
        if (traffic.kind == practice::Traffic::Request && traffic.name == "TimedClaimClaim") asked = traffic.payload;
    };
    _game.Press("Shop");
    _game.Press("ChestsTab");
    _game.Press("Open");
    _game.Pass(3);
    // An empty answer means that no further chest follows.
    _game.server.AnswerNext("TimedClaimClaim", pellavo::TimedClaimClaimResponse());
    _game.Press("Open");
    _game.Pass(3);
    // The function writes to asked, a local variable, so it must not outlive the test.
    _game.server.onTraffic = nullptr;
    EXPECT_NE(asked.find("another"), std::string::npos) << asked;
    EXPECT_FALSE(Feature()->TimedClaimCooldown());
    EXPECT_FALSE(_game.Shows("ShopMysteryChest")) << "there must be no chest after the last one";
}

// The player sees the contents of a mystery chest, whether they open it in the shop or among their chests.
TEST_F(AlbumTest, MysteryChestMayContainCoins) {
    const std::int64_t before = Game::Held(ItemType::Coins);
    for (const bool isInShop : {true, false}) {
        pellavo::TimedClaimClaimResponse answer;
        // Naming the next chest keeps one on offer for the second round of the loop.
        answer.mutable_timedclaim()->set_hri("free_chest");
        auto& package =
            *answer.mutable_receiveditems()->mutable_container()->mutable_unlockedrandompackages()->add_data();
        package.set_hri("mysteryChest");
        *package.mutable_items() = practice::MakeItems({{"coins", 700}});
        _game.server.AnswerNext("TimedClaimClaim", answer);
        if (isInShop) {
            _game.Press("Shop");
            _game.Press("ChestsTab");
            _game.Press("Open");
        } else {
            Game::GetFeature<ChestFeature>()->ShowMyChests();
            while (!_game.Shows("Free chest")) _game.Press("Right");
            _game.Press("OpenButton");
        }
        _game.WaitFor("700");
        _game.Pass(1);
        EXPECT_FALSE(_game.Shows("DefaultSystemAlert"));
        _game.CheckScreen(isInShop ? "mystery-coins-shop" : "mystery-coins-chests");
        _game.Pass(5);
        Game::GetService<IPopupService>()->CloseAllPopups(PopupCloseCommand::Close);
        _game.Pass(2);
    }
    EXPECT_EQ(Game::Held(ItemType::Coins), before + 1400);
    // The server may also send coins without a package, or together with a chest.
    pellavo::TimedClaimClaimResponse loose;
    *loose.mutable_receiveditems() = practice::MakeItems({{"coins", 50}});
    // These are totals above the first amount. The first answer has 50 loose coins. A package with
    // a chest is added afterwards, so the second has both, and its coins must still count.
    for (const int coins : {1450, 1500}) {
        _game.server.AnswerNext("TimedClaimClaim", loose);
        Feature()->ClaimTimedClaim([](const Result<std::string>&) {});
        _game.Pass(1);
        EXPECT_EQ(Game::Held(ItemType::Coins), before + coins);
        auto& packages = *loose.mutable_receiveditems()->mutable_container()->mutable_unlockedrandompackages();
        *packages.add_data()->mutable_items() = practice::MakeItems({{"chests/oak", 1}});
    }
}

TEST_F(AlbumTest, LeavingDuringClaimStillAdvancesGrandPrize) {
    pellavo::MailboxMessage letter;
    letter.set_type("megaRewardCompleted");
    *letter.mutable_package()->mutable_items() = practice::MakeItems({{"gems", 10}});
    // Read before the claim, since the letter has to name the tier after the current one.
    const int next = Feature()->MegaReward().CurrentTier() + 1;
    letter.mutable_megareward()->set_currenttier(next);
    practice::SendMail(_game.OnServer(), letter);
    _game.server.DelayNext("MailboxClaim", 4);
    _game.Press("Claim");
    // The player leaves the lobby while the claim is still on its way: half a second has passed of
    // a delay of four.
    _game.Pass(0.5);
    Game::GetFeature<RoomFeature>()->JoinRoom(2);
    // Long enough for both the room and the late answer to arrive.
    _game.Pass(10);
    EXPECT_EQ(Feature()->MegaReward().CurrentTier(), next);
    // The prize must not be lost with the popup that asked for it.
    EXPECT_EQ(Game::Held(ItemType::Gems), practice::Held(_game.OnServer(), "gems"));
}

// Returns a wildcard that has been opened, and can only become this card.
pellavo::Items ChoiceOf(const std::string& uid, const std::string& card) {
    // Holds just the choice. Where the server must own the wildcard as well, callers add the item
    // wildcards/any_rare themselves.
    pellavo::Items wildcard;
    auto& choice = *wildcard.mutable_container()->mutable_activatedwildcards()->add_data();
    choice.set_uid(uid);
    choice.set_variety("any_rare");
    choice.add_globalcollectibles(card);
    return wildcard;
}

TEST_F(AlbumTest, ReleasingHeldRewardsAfterRestartDoesNothing) {
    // Keeps the old feature in memory beyond the restart, so that the hold ends on an object that
    // still exists but no longer belongs to the running game.
    const std::shared_ptr<void> feature = Feature()->shared_from_this();
    auto hold = Feature()->HoldRewards();
    // A reward that waits for the hold, so ending the hold has something it could wrongly show.
    Game::GetService<InventoryBingoService>()->Deposit(ChoiceOf("held", "fog_bell"));
    _game.StartAgain();
    hold.reset();
    _game.WaitFor("WorldTour");
}

TEST_F(AlbumTest, RewardsWaitUntilAllHoldsEnd) {
    bool isOver = false;
    // With nothing waiting, the callback runs before AfterRewards returns.
    Feature()->AfterRewards([&] { isOver = true; });
    EXPECT_TRUE(isOver);

    // Two holds at once: ending the first must not be enough.
    auto hold = Feature()->HoldRewards();
    auto another = Feature()->HoldRewards();
    pellavo::Items wildcards;
    for (const auto& choice : {ChoiceOf("first", "fog_bell"), ChoiceOf("second", "cocoa_mug")}) {
        // Adds one wildcard for each choice, because the server counts wildcards apart from the
        // cards they offer.
        wildcards.MergeFrom(practice::MakeItems({{"wildcards/any_rare", 1}}));
        wildcards.MergeFrom(choice);
    }
    Game::GetService<InventoryBingoService>()->Deposit(practice::Grant(_game.OnServer(), wildcards));
    hold.reset();
    _game.Pass(2);
    EXPECT_FALSE(_game.Shows("GlobalCollectionWildcardSelectPopup"));
    isOver = false;
    another.reset();
    Feature()->AfterRewards([&] { isOver = true; });
    _game.Press("Take");
    _game.Press("Yes");
    _game.WaitUntil([&] { return Count("fog_bell") == 1; }, "the first card to arrive");
    // The player closes the popup without using the second wildcard. They keep the wildcard, and the album offers it
    // again.
    _game.WaitFor("Cocoa");
    // Fetches the albums while the popup is open. Closing it must still be enough to end the
    // rewards.
    Feature()->FetchGlobalCollectionAlbums({});
    _game.Press("Close");
    _game.WaitUntil([&] { return isOver; }, "the last reward to be closed");
    EXPECT_EQ(Feature()->GetWildcardsCount(), 1u);
    _game.StartAgain();
    // The player's choice counts even if they close the popup before the server has answered.
    _game.server.DelayNext("WildcardClaim", 3);
    _game.Press("Take");
    _game.Press("Yes");
    _game.TryPress("Another");
    EXPECT_TRUE(_game.Shows("Yes")) << "the card must not change after it was confirmed";
    // Closed while the answer is still delayed; the card has to arrive without the popup.
    _game.Press("Close");
    _game.WaitUntil([&] { return Count("cocoa_mug") == 1; }, "the second card to arrive");
    EXPECT_EQ(Feature()->GetWildcardsCount(), 0u);
    EXPECT_EQ(practice::Held(_game.OnServer(), "wildcards/any_rare"), 0);

    // The player completes a set, but the letter with its prize hasn't arrived yet. AfterRewards has to wait for it.
    isOver = false;
    Give(CardsOf("lost_buttons"));
    Feature()->AfterRewards([&] { isOver = true; });
    EXPECT_FALSE(isOver);
    _game.Press("Claim");
    _game.WaitUntil([&] { return isOver; }, "the celebration to end");
}

TEST_F(AlbumWithoutEventTest, WildcardCanCompleteASet) {
    // Eight of the nine cards, so that one choice can be the last.
    Cards cards = CardsOf("harbour_tea");
    cards.erase("fog_bell");
    Give(cards);
    _game.Press("Albums");
    _game.Press("Harbour Tea");
    _game.WaitFor("1 card to go");
    // Two wildcards in one delivery. The second card is added to the first choice before the other
    // is merged in, while index 0 is the one entry.
    pellavo::Items wildcard = practice::MakeItems({{"wildcards/any_rare", 1}});
    wildcard.MergeFrom(ChoiceOf("last", "fog_bell"));
    wildcard.mutable_container()->mutable_activatedwildcards()->mutable_data(0)->add_globalcollectibles("cocoa_mug");
    wildcard.MergeFrom(practice::MakeItems({{"wildcards/any_rare", 1}}));
    wildcard.MergeFrom(ChoiceOf("other", "windsock"));
    Game::GetService<InventoryBingoService>()->Deposit(practice::Grant(_game.OnServer(), wildcard));
    _game.WaitFor("This one");
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen(
                  {{"Held/Card/Title", "Fog Bell"}, {"About/Bar/Words", "8/9"}, {"Choice(Clone)/Last", "plate-green"}}),
        "");
    // Reads the fan as lines of text, each with the path of a part and its look, to count the
    // green plates.
    const std::vector<std::string> choices = ReadWidgets(*stage::Get<stage::Scene>().Find("Fan"));
    EXPECT_EQ(std::ranges::count_if(choices, [](const auto& line) { return line.ends_with("/Last plate-green"); }), 1)
        << "only one of the two cards is missing";
    // The album keeps both wildcards for later.
    _game.Press("Close");
    _game.WaitFor("Windsock");
    _game.Press("Close");
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Wildcards/Badge/Number", "2"}}), "");
    _game.Press("Wildcards");
    _game.WaitFor("Cocoa");
    _game.Pass(1);
    SoundRecorder sounds(_game);
    // Index 1 is the second card, Cocoa, which the player owns already.
    _game.Press(*FindSeen("About/Take").at(1));
    _game.Pass(0.5);
    EXPECT_EQ(CompareWithScreen({{"Chosen/Card/Title", "Cocoa"}}), "");
    // Goes back to the fan, where Take then finds the first card, Fog Bell.
    _game.Press("Another");
    EXPECT_TRUE(sounds.Heard("sfx_Generic_card_flip"));
    EXPECT_EQ(CompareWithScreen({{"Chosen/Card/Title", ""}, {"Chosen/Yes", ""}}), "");
    _game.Press("Take");
    _game.Pass(1);
    _game.Press("Yes");
    _game.WaitFor("Windsock");
    _game.Press("Take");
    _game.Pass(1);
    _game.Press("Yes");
    // The set became complete through the first wildcard, and its prize is claimed after the other
    // one has been used.
    _game.Press("Claim");
    _game.Pass(4);
    EXPECT_EQ(CompareWithScreen(
                  {{"Collection/ToGo", "Complete!"}, {"MegaReward/Bar/Words", "10/40"}, {"Foot/Wildcards", ""}}),
        "");
    // Seals may also arrive without flying to the bar.
    Game::GetService<InventoryBingoService>()->Deposit(practice::Grant(_game.OnServer(), {{"megaRewardTokens", 5}}));
    // The ten seals of the set and five more. The bar must change at once, without time passing.
    EXPECT_EQ(CompareWithScreen({{"MegaReward/Bar/Words", "15/40"}}), "");
}

TEST_F(AlbumTest, RewardsAppearAbovePopupThatWaitsForThem) {
    const auto popups = Game::GetService<IPopupService>();
    const auto news = Game::GetService<IControllerFactory>()->Create<RoomUnlockedPopupController>(
        *Game::GetFeature<GameContentFeature>()->GetGameContentModel().Rooms.Find(2));
    // While this lasts, the announcement stays in the queue. The reward has to arrive before the
    // announcement opens, so the deposit comes before End.
    stage::Subscription round = popups->MarkBusy();
    popups->Show(news, {.WaitsWhileBusy = true});
    Game::GetService<InventoryBingoService>()->Deposit(ChoiceOf("late", "fog_bell"));
    round.End();
    _game.WaitUntil([&] { return news->State() == PopupState::Shown; }, "the announcement to open");
    bool isOver = false;
    Feature()->AfterRewards([&] { isOver = true; });
    // The buttons belong to the wildcard's popup, which has to lie above the announcement to be
    // pressed.
    _game.Press("Take");
    _game.Press("Yes");
    _game.WaitUntil([&] { return isOver; }, "the last reward to be closed");
    EXPECT_EQ(news->State(), PopupState::Shown);
}

TEST_F(AlbumTest, OutdatedAlbumAnswerKeepsCardCountsCorrect) {
    // Adds up a number for each card of the loaded albums, so that one comparison covers the whole
    // collection.
    const auto sum = [](const auto& countOf) {
        std::int64_t all = 0;
        for (const AlbumPtr& album : Feature()->Albums())
            for (const auto& collection : album->Collections)
                for (const auto& card : collection.Collectibles) all += countOf(card);
        return all;
    };
    const auto here = [&] { return sum([](const auto& card) { return card.Count; }); };
    const auto onServer = [&] { return sum([&](const auto& card) { return CountOnServer(card.Hri); }); };
    practice::Grant(_game.OnServer(), {{"chests/copper", 10}});
    // In the first round the loot is let go before the old answer arrives, and in the second after
    // it. Both orders must count the new cards exactly once.
    for (const bool isStillLooking : {false, true}) {
        const std::int64_t before = onServer();
        // Lose the answer. The server later repeats it unchanged, without the cards that the player gets in the
        // meantime.
        _game.server.DropNextAnswer("GlobalCollectionsFetch");
        bool isAnswered = false;
        Feature()->FetchGlobalCollectionAlbums([&](const Result<>&) { isAnswered = true; });
        _game.Pass(1);
        std::shared_ptr<PendingReward> loot;
        // Open chests until one contains album cards.
        for (int chests = 0; chests < 10 && onServer() == before; ++chests) {
            // The loot keeps the chest's contents pending in the game. Taking the next chest's
            // loot lets go of the one before.
            Game::GetFeature<ChestFeature>()->UnlockChest(
                "copper", [&](const auto& chest) { loot = chest.Data().Loot; });
            _game.Pass(0.5);
        }
        EXPECT_GT(onServer(), before);
        if (!isStillLooking) loot.reset();
        // The repeated answer must come later than the cards, or the order being tested would not
        // occur.
        EXPECT_FALSE(isAnswered);
        _game.WaitUntil([&] { return isAnswered; }, "the albums to be fetched");
        // Has an effect in the second round only; in the first it is empty already.
        loot.reset();
        EXPECT_EQ(here(), onServer()) << isStillLooking;
    }
}

TEST_F(AlbumTest, TrophyIsWonOnceAndOnlyInItsRoom) {
    constexpr int CaravanCourt = 4, MidnightCarousel = 7;
    const auto trophy = Feature()->TryGetCollectible("gilded_compass");
    Feature()->ShowCollectiblePopup(trophy);
    _game.WaitFor("Caravan Court");
    _game.Pass(1);
    _game.CheckScreen("album-trophy");
    // This room is open to the player, so the popup offers the way there instead of Later.
    EXPECT_EQ(CompareWithScreen({{"Below/Play", "button"}, {"Below/Later", ""}, {"Card/Trophy", "card"}}), "");
    _game.Press("Close");
    Feature()->ShowCollectiblePopup(Feature()->TryGetCollectible("golden_kernel"));
    _game.WaitFor("Later");
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Below/Play", ""}}), "") << "this trophy's room is still locked";
    for (int i = 0; i < 200; ++i) practice::Grant(_game.OnServer(), practice::DrawCards(_game.OnServer(), 3));
    EXPECT_EQ(CountOnServer(trophy->Hri), 0) << "trophies must not come out of chests";

    // Asks the inbox again on each call, so the number follows claims and new letters.
    const auto letters = [&] { return Game::GetFeature<InboxFeature>()->GetMessages("globalCollectible"); };
    // Room 1 has no trophy, and the second win in Caravan Court must not send another letter while
    // the first lies unclaimed. So four wins make two letters.
    for (const int room : {1, CaravanCourt, CaravanCourt, MidnightCarousel})
        practice::WinTrophy(_game.OnServer(), room);
    _game.Pass(1);
    ASSERT_EQ(letters().size(), 2u) << "one trophy from each of the two rooms";
    for (const auto& letter : letters()) Game::GetFeature<InboxFeature>()->ClaimRequest(letter->id, "", {});
    _game.Pass(1);
    // Now the trophy is owned rather than waiting in a letter, which is a separate reason not to
    // send it.
    practice::WinTrophy(_game.OnServer(), CaravanCourt);
    _game.Pass(1);
    EXPECT_EQ(Count(trophy->Hri), 1);
    EXPECT_EQ(letters().size(), 0u) << "a trophy that the player owns must not be sent again";
}

TEST_F(AlbumTest, TrophyLinkClosesPopupsInItsOwnRoom) {
    constexpr int CaravanCourt = 4;
    Game::GetFeature<RoomFeature>()->JoinRoom(CaravanCourt);
    _game.WaitFor("Buy 1");
    const auto trophy = Feature()->TryGetCollectible("gilded_compass");
    // Puts two popups over the room: the set's page, and the trophy above it.
    Feature()->ShowPopupAtCollection(Feature()->TryGetCollection(trophy->Collection().Hri));
    _game.WaitFor("GlobalCollectionPopup");
    Feature()->ShowCollectiblePopup(trophy);
    _game.Press("Go there");
    // Can be pressed again only when both popups have gone.
    _game.Press("Buy 1");
}

TEST_F(AlbumTest, NewEventCardsAppearInOrderOfArrival) {
    // Checks each popup as it opens. The subscription lasts as long as look, so it must be kept in
    // a variable.
    const auto look = Game::GetService<IPopupService>()->OnPopupShown.Subscribe([](const PopupControllerBase& popup) {
        EXPECT_EQ(popup.ConfigAssetName(), "GlobalCollectibleFoundPopup_LostUmbrellas")
            << "the event's own popup must be used";
    });
    // Given one by one, because Cards sorts by name and would put the blue one first.
    for (const char* const card : {"pink_umbrella", "blue_umbrella"}) Give({{card, 1}});
    _game.WaitFor("Pink One");
    _game.Pass(1);
    EXPECT_FALSE(_game.Shows("Blue One"));
    _game.Press("Keep");
    _game.WaitFor("Blue One");
    _game.Press("Keep");
}

// The guide that shows how to leave the chests would cover the popups of found cards. It must wait until the player has
// closed them all.
TEST_F(AlbumTest, LeaveGuideWaitsUntilFoundCardsAreClosed) {
    pellavo::PlayerStateChange push;
    push.mutable_guides()->add_guides("gc_claim_end");
    _game.OnServer().Push(push);
    // Just the game gets these chests, as the answer to opening one is scripted below.
    Game::GetService<InventoryBingoService>()->Deposit(practice::MakeItems({{"chests/oak", 2}}));
    pellavo::ChestUnlockResponse answer;
    auto& chest = *answer.mutable_receiveditems()->mutable_container()->mutable_unlockedchests()->add_data();
    pellavo::ItemsContainer& found = *chest.mutable_items()->mutable_container();
    // The blue card comes twice and is shown once with ×2.
    for (const char* const card : {"pink_umbrella", "blue_umbrella", "blue_umbrella"})
        found.mutable_unlockedglobalcollectibles()->add_data()->set_hri(card);
    auto& choice = *found.mutable_activatedwildcards()->add_data();
    choice.set_uid("found");
    choice.set_variety("any_rare");
    choice.add_globalcollectibles("fog_bell");
    _game.server.AnswerNext("ChestUnlock", answer);
    _game.Pass(0.2);
    Game::GetFeature<ChestFeature>()->ShowMyChests();
    _game.Press("OpenButton");
    _game.WaitFor("TapText");
    EXPECT_EQ(CompareWithScreen({{"Doubles/Number", "×2"}}), "");
    _game.Press("Tap");
    // Waits two more seconds before looking, so that a guide that opened late would be noticed.
    const auto expectInPeace = [&](const char* popup, const char* card) {
        _game.WaitFor(popup);
        _game.Pass(2);
        EXPECT_TRUE(_game.Shows(card)) << _game.ReadScreen();
        EXPECT_FALSE(_game.Shows("guide.gc_claim_end")) << "the guide covers " << card;
    };
    for (const char* const card : {"Pink One", "Blue One"}) {
        expectInPeace("GlobalCollectibleFoundPopup", card);
        _game.PressKey(stage::Key::Escape);
    }
    expectInPeace("GlobalCollectionWildcardSelectPopup", "Fog Bell");
    _game.Press("Close");
    // The last popup is gone, and the guide may now point at the chests, which must still be open.
    _game.WaitFor("guide.gc_claim_end");
    EXPECT_TRUE(Game::GetFeature<ChestFeature>()->IsChestsInventoryPopupOpen());
}

TEST_F(AlbumTest, LeavingRoundForTrophyRoomNeedsConfirmation) {
    const auto room = Game::GetFeature<RoomFeature>();
    room->JoinRoom(1);
    // Joins the round, which makes leaving a matter to confirm.
    _game.Press("Buy 1");
    // Opened before the round begins, so the popup must notice the change while it is open.
    Feature()->ShowCollectiblePopup(Feature()->TryGetCollectible("gilded_compass"));
    _game.WaitUntil(
        [&] { return room->CurrentRoomSubState() == RoomSubState::Game; }, "the round to begin behind the popup");
    _game.Press("Go there");
    _game.Press("Stay");
    _game.Pass(2);
    EXPECT_EQ(room->Data()->RoomId, 1);
    _game.Press("Go there");
    _game.Press("Leave");
    _game.WaitUntil([&] { return room->Data()->RoomId != 1; }, "the trophy's room to open");
}

TEST_F(AlbumTest, MissingEventTrophySaysWhereToWinIt) {
    Feature()->ShowPopupAtCollection(Feature()->TryGetCollection("lost_umbrellas"));
    _game.WaitFor("By letter, for the first bingo of a round in Lemon Steps.");
    _game.Pass(1);
    _game.CheckScreen("album-event");
    // An event's set adds no seals, so its page has no bar for the grand prize.
    EXPECT_EQ(CompareWithScreen({{"Stamp/Title", ""}, {"Stamp/Ends/Time", "59m 56s"}, {"Foot/MegaReward", ""}}), "");
    _game.Press("Go there");
    _game.WaitUntil([] { return IsIn(StateId::Room); }, "the room to open");
    // The room's bingo brings the trophy by letter, as the text on the page has promised.
    practice::WinTrophy(_game.OnServer(), 2);
    EXPECT_TRUE(practice::HasMail(_game.OnServer(), "globalCollectible"));
}

// The first card brings the guides to the album. Each opens at the place that it explains.
TEST_F(AlbumWithoutEventTest, GuidesExplainTheAlbumStepByStep) {
    pellavo::PlayerStateChange push;
    for (const char* const guide :
        {"gc_album_icon", "gc_collection", "gc_mega_reward", "gc_trade_button", "gc_trade_chest", "gc_wildcard"})
        push.mutable_guides()->add_guides(guide);
    _game.OnServer().Push(push);
    _game.Pass(1);
    // The guides wait for the first card; none has been given yet.
    EXPECT_FALSE(_game.Shows("guide.gc_album_icon"));
    Give({{"ships_biscuit", 60}});
    // Each guide is paired with the button that leads to the next one.
    for (const auto& [guide, press] : {std::pair{"gc_album_icon", "Albums"}, {"gc_collection", "Harbour Tea"},
             {"gc_mega_reward", "GoOn"}, {"gc_trade_button", "TradeDoubles"}, {"gc_trade_chest", "Trade"}}) {
        _game.WaitFor(std::string("guide.") + guide);
        _game.Press(press);
    }
    _game.WaitFor("50 of 50 stars");
    _game.Press("Close");
    Game::GetService<InventoryBingoService>()->Deposit(ChoiceOf("first", "fog_bell"));
    _game.WaitFor("guide.gc_wildcard");
}

TEST_F(AlbumTest, TradeGuideFollowsGrandPrizeGuide) {
    // A single copy is no double, so the guide for trading has nothing to show yet.
    Give({{"ships_biscuit", 1}});
    pellavo::PlayerStateChange push;
    for (const char* const guide : {"gc_mega_reward", "gc_trade_button"}) push.mutable_guides()->add_guides(guide);
    _game.OnServer().Push(push);
    _game.Pass(1);
    _game.Press("Albums");
    _game.Press("Harbour Tea");
    _game.WaitFor("guide.gc_mega_reward");
    _game.Press("GoOn");
    _game.Pass(1);
    // Opening and closing a card gives the page an occasion to show the next guide.
    _game.Press("Biscuit");
    _game.Press("Close");
    _game.Pass(1);
    EXPECT_FALSE(_game.Shows("guide.gc_trade_button")) << "the player has no doubles yet";
    Give({{"ships_biscuit", 60}});
    _game.Press("Biscuit");
    _game.Press("Close");
    _game.WaitFor("guide.gc_trade_button");
}

TEST_F(AlbumTest, MissingCardPopupLeadsToChests) {
    _game.Press("Albums");
    _game.Press("Harbour Tea");
    // Pressed in the very moment the page opens, as by a double tap.
    EXPECT_FALSE(_game.TryPress("Fog Bell")) << "the second tap must not open a card";
    SoundRecorder sounds(_game);
    _game.Press("Fog Bell");
    _game.WaitFor("MyChests");
    _game.Pass(1);
    EXPECT_TRUE(sounds.Heard("sfx_Generic_card_flip"));
    _game.CheckScreen("album-missing-card");
    _game.Press("MoreChests");
    _game.WaitFor("ShopMysteryChest");
    _game.Pass(1);
    _game.Press("Close");
    _game.Pass(1);
    _game.Press("MyChests");
    _game.WaitFor("OpenButton");
}

TEST_F(AlbumTest, RefusedAlbumIsFetchedAgainAfterAMinute) {
    // The start and the lobby each ask once, so two refusals are needed to leave the album
    // missing.
    for (int time = 0; time < 2; ++time) _game.server.RefuseNext("GlobalCollectionsFetch", 5);
    _game.StartAgain();
    _game.WaitFor("WorldTour");
    _game.Pass(2);
    EXPECT_FALSE(Feature()->TryGetCollectible("fog_bell"));
    _game.Pass(60);
    EXPECT_TRUE(Feature()->TryGetCollectible("fog_bell"));
    EXPECT_TRUE(_game.Shows("Albums"));
}

TEST_F(AlbumTest, AlbumLostAtStartIsLoadedInLobby) {
    pellavo::MailboxMessage letter;
    letter.set_type("globalCollectible");
    *letter.mutable_package()->mutable_items() = practice::MakeItems({{"globalCollectibles/fog_bell", 1}});
    // Sent before the restart, so the inbox receives a letter with a card that no loaded album
    // knows yet.
    practice::SendMail(_game.OnServer(), letter);
    // One refusal hits the request at the start; the one from the lobby succeeds.
    _game.server.RefuseNext("GlobalCollectionsFetch", 5);
    _game.StartAgain();
    _game.WaitFor("WorldTour");
    _game.Pass(2);
    EXPECT_TRUE(Feature()->TryGetCollectible("fog_bell"));
    // The letter must not be dropped because its card was unknown when it came.
    EXPECT_EQ(Game::GetFeature<InboxFeature>()->GetMessages("globalCollectible").size(), 1u);

    // The inbox shows the card that the player has claimed.
    _game.Press("Inbox");
    _game.Press("ClaimAll");
    _game.WaitUntil([] { return !stage::Get<stage::Scene>().Find("Haul")->Find<PackageView>()->Pairs().empty(); },
        "the card to appear in the inbox");
    _game.Pass(1);
    // Fog Bell has three stars, hence the third picture for rarity.
    EXPECT_EQ(CompareWithScreen({{"Haul/InventoryItemPair/InventoryItemPair icon", "album/rarity/3"}}), "");
}

TEST_F(AlbumTest, CompleteSetIsCelebratedIfAlbumLoadsLate) {
    Give(CardsOf("lost_buttons"));
    // The popup is left unclaimed, so the prize's letter is still there after the restart.
    _game.WaitFor("Claim");
    _game.server.RefuseNext("GlobalCollectionsFetch", 5);
    _game.StartAgain();
    _game.WaitFor("GlobalCollectionCompletePopup");
}

TEST_F(AlbumTest, CompleteSetPaysIfAlbumHasEnded) {
    Give(CardsOf("lost_buttons"));
    _game.WaitFor("Claim");
    _game.server.RefuseNext("GlobalCollectionsFetch", 5);
    // Stays in force, so a later request from the lobby also reports that the album is over.
    _game.server.quirks.change = [](google::protobuf::Message& message) {
        if (auto* const answer = dynamic_cast<pellavo::GlobalCollectionsFetchResponse*>(&message))
            answer->set_active(false);
    };
    _game.StartAgain();
    // No button is pressed: without an album to celebrate in, the game must claim by itself.
    _game.WaitUntil(
        [&] { return !practice::HasMail(_game.OnServer(), "globalCollectionCompleted"); }, "the prize to be claimed");
}

// New cards must still count as new when the game fetches the albums again, for example after an event.
TEST_F(AlbumTest, CardStaysNewUntilViewed) {
    // Fetches first and counts afterwards, because the answer must not reset what counts as new.
    const auto fetch = [&] {
        Feature()->FetchGlobalCollectionAlbums({});
        _game.Pass(1);
        return Feature()->GetNewCollectiblesCount();
    };
    Give({{"fog_bell", 1}});
    EXPECT_EQ(fetch(), 1);
    // Both lines mean the same set, once by name and once through its card. Marking it a second
    // time must change nothing.
    Feature()->UpdateCollectionViewed(*Feature()->TryGetCollection("harbour_tea"));
    Feature()->UpdateCollectionViewed(Feature()->TryGetCollectible("fog_bell")->Collection());
    EXPECT_EQ(fetch(), 0);

    // The second Fog Bell is a double, so just Gong is new, while two of nine cards are owned.
    Give({{"fog_bell", 1}, {"dinner_gong", 1}});
    _game.Press("Albums");
    _game.WaitFor("Harbour Tea");
    EXPECT_EQ(CompareWithScreen({{"Stamp(Clone)/Progress/Words", "2/9"}, {"Stamp(Clone)/News/Number", "1"},
                  {"Albums/Badge/Number", "1"}}),
        "");
    _game.Press("Harbour Tea");
    _game.Press("Back");
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Stamp(Clone)/News/Number", ""}, {"Albums/Badge/Number", ""}}), "");
}

TEST_F(AlbumTest, CardWithoutTradingHoursIsAlwaysTradable) {
    EXPECT_TRUE(Feature()->GetNowTradableCollectibles().empty());
    // Calling mutable_tradableat creates an empty message, so the card has hours without beginning
    // or end.
    _game.server.quirks.change = [](google::protobuf::Message& message) {
        if (auto* const answer = dynamic_cast<pellavo::GlobalCollectionsFetchResponse*>(&message))
            answer->mutable_globalcollectionalbums(0)
                ->mutable_globalcollections(0)
                ->mutable_globalcollectibles(0)
                ->mutable_tradableat();
    };
    Feature()->FetchGlobalCollectionAlbums({});
    _game.Pass(1);
    EXPECT_EQ(Feature()->GetNowTradableCollectibles().size(), 1u);
    _game.Press("Albums");
    _game.Press("Harbour Tea");
    EXPECT_FALSE(_game.Shows("Hours")) << "the plate for trading hours would be empty";
}

// The player can go from the card's popup to chests and back. The popup must then be up to date.
TEST_F(AlbumTest, OpenCardPopupFollowsTradingHours) {
    const AlbumCollectiblePtr card = Feature()->TryGetCollectible("second_best_decanter");
    const std::int64_t now = Game::GetService<ServerTimeService>()->Timestamp();
    card->TradableAt = {now + 5'000, now + 60'000};
    Feature()->ShowCollectiblePopup(card);
    _game.WaitFor("Friends can't send you this one now.");
    _game.Pass(6);
    ASSERT_TRUE(Feature()->IsNowTradable(*card));
    // Each row is one more card given: first another card, then the first copy, then a double. The
    // button for sending appears with the last row.
    const struct {
        const char *found, *send;
        bool isMissing;
    } finds[] = {
        {"windsock", "", true}, {"second_best_decanter", "", false}, {"second_best_decanter", "Send a double", false}};
    for (const auto& [found, send, isMissing] : finds) {
        Give({{found, 1}});
        EXPECT_EQ(CompareWithScreen({{"Send/Caption", send}}), "") << "only doubles can be sent";
        EXPECT_EQ(_game.Shows("MoreChests"), isMissing);
        EXPECT_TRUE(_game.Shows("HoursWords"));
        EXPECT_FALSE(_game.Shows("Friends can't send you this one now."));
        EXPECT_FALSE(_game.Shows("Stays")) << "a tradable card must not be marked as untradable";
    }
    // The hours end while the popup is open. As the player owns the card now, the text speaks of
    // sending it and no longer of friends.
    _game.WaitFor("You can't send this one now.");
}

// The lobby may request the albums again, and the player may open the popup before the answer arrives.
TEST_F(AlbumTest, OpenTradeShopUpdatesCooldowns) {
    // 399 doubles of three stars are 1197, more than the dearest chest costs, so the badge shows
    // 3.
    Give({{"fog_bell", 400}});
    _game.Press("Albums");
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"TradeDoubles/Badge/Number", "3"}}), "");
    _game.Press("Spring Tour");
    _game.Press("TradeDoubles");
    _game.WaitFor("Counter");
    // The second chest costs 100 stars. 33 doubles give 99, so a 34th is needed, and 102 are
    // chosen.
    _game.Press(*FindSeen("Chest(Clone)/Trade").at(1));
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Paper/Stars", "102 of 100 stars"}}), "");
    _game.Press("Close");
    _game.Pass(1);
    EXPECT_TRUE(_game.Shows("Price"));
    EXPECT_FALSE(_game.Shows("Rests"));
    const auto color = [] { return FindSeen("Chest(Clone)/Picture").at(0)->Find<stage::Image>()->GetColor(); };
    // Remembered before the cooldown, since the test does not fix the color, just that it changes.
    const stage::Color usual = color();
    const auto tonight = _game.OnServer().GetServer().UtcNow() + std::chrono::hours(2);
    // Writes the end of the cooldown straight into the server's record, so the game can learn of
    // it only from the next answer.
    for (const char* const chest : {"copper", "silver", "golden"})
        (*_game.OnServer().Change<practice::AlbumProgress>().mutable_resting())[chest] =
            tonight.time_since_epoch().count();
    Feature()->FetchGlobalCollectionAlbums({});
    _game.Pass(1);
    EXPECT_TRUE(_game.Shows("Rests"));
    EXPECT_EQ(CompareWithScreen({{"Chest(Clone)/Trade", ""}}), "");
    EXPECT_FALSE(color() == usual) << "a chest on cooldown must look different";
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
}

// An event that has only been announced may not have any cards yet.
TEST_F(AlbumTest, AlbumOpensDespiteEventWithoutCards) {
    // The event keeps its set but loses the cards in it.
    _game.server.quirks.change = [](google::protobuf::Message& message) {
        auto* const answer = dynamic_cast<pellavo::GlobalCollectionsFetchResponse*>(&message);
        if (!answer) return;
        for (auto& album : *answer->mutable_globalcollectionalbums())
            if (album.type() == "event") album.mutable_globalcollections(0)->clear_globalcollectibles();
    };
    Feature()->FetchGlobalCollectionAlbums({});
    _game.Pass(1);
    ASSERT_TRUE(Feature()->TimedCollection());
    _game.Press("Albums");
    _game.WaitFor("Lost Umbrellas");
    _game.Press("Timed");
    // 0 of 0 cards must not pass for a full set.
    EXPECT_FALSE(_game.Shows("Complete!"));
}

// When the player enters another room, the open popup closes. What it showed must appear again.
TEST_F(AlbumTest, FoundCardsAndUnclaimedPrizesReappearInNextRoom) {
    Cards cards = CardsOf("harbour_tea");
    // Two full sets and one event card are won together, which makes three popups.
    cards.merge(CardsOf("lost_buttons"));
    cards["pink_umbrella"] = 1;
    Give(cards);
    _game.WaitFor("Pink One");
    Game::GetFeature<RoomFeature>()->JoinRoom(2);
    _game.WaitUntil([] { return IsIn(StateId::Room); }, "the room to open");
    _game.WaitFor("Pink One");
    _game.Press("Keep");
    for (int i = 0; i < 2; ++i) {
        _game.WaitFor("Claim");
        _game.Pass(0.5);
        // The back key must not close the popup: the prize would stay unclaimed.
        _game.PressKey(stage::Key::Escape);
        _game.Press("Claim");
        _game.Pass(4);
    }
    EXPECT_FALSE(practice::HasMail(_game.OnServer(), "globalCollectionCompleted"));
}

TEST_F(AlbumTest, PrizeFromEarlierAlbumCompletesNoSet) {
    Give(CardsOf("harbour_tea"));
    _game.WaitFor("Claim");
    // Makes the server forget the completed sets, as for an album that has just begun, but leaves
    // the letter.
    _game.OnServer().Change<practice::AlbumProgress>().clear_completed();
    _game.Press("Claim");
    _game.Pass(4);
    // The prize may be paid, but must not mark the set in the current album.
    EXPECT_FALSE(Feature()->TryGetCollection("harbour_tea")->IsCompleted);
}

// Each full set adds ten seals. The fortieth wins the grand prize, and the bar starts again with the next one.
TEST_F(AlbumWithoutEventTest, FourFullSetsWinTheGrandPrize) {
    SoundRecorder sounds(_game);
    _game.Press("Albums");
    for (int set = 0; set < 4; ++set) {
        Give(CardsOf(Feature()->Albums().front()->Collections[static_cast<std::size_t>(set)].Hri));
        _game.WaitFor("A full set!");
        _game.Pass(1);
        EXPECT_TRUE(sounds.Heard("sfx_album_postmark"));
        EXPECT_EQ(stage::Get<stage::Scene>().Find("Postmark")->GetTransform().LocalScale().x, 1)
            << "the postmark shrinks as it falls";
        _game.Press("Claim");
        _game.Pass(0.5);
        EXPECT_TRUE(sounds.Heard("sfx_Claim_click"));
        _game.Pass(4);
    }
    _game.WaitFor("The grand prize!");
    _game.Pass(1);
    EXPECT_TRUE(sounds.Heard("sfx_congratulations_popups"));
    _game.Press("Claim");
    _game.Pass(4);
    EXPECT_EQ(Game::Held(ItemType::Gems), practice::Held(_game.OnServer(), "gems"));
    // The fortieth seal empties the bar. The next prize is shown, and the fifth set is still
    // untouched.
    EXPECT_EQ(
        CompareWithScreen({{"MegaReward/Bar/Words", "0/40"}, {"Prize/InventoryItemPair/InventoryItemPair text", "10"},
            {"Stamp(Clone)/Progress/Words", "9/9|9/9|9/9|9/9|0/9"}}),
        "");
}

TEST_F(AlbumTest, FullEventSetWinsItsPrize) {
    const std::int64_t credits = Game::Held(ItemType::BingoCredits);
    const Cards cards = CardsOf("lost_umbrellas");
    Give(cards);
    // Each found card has its own popup, and the prize comes after the last.
    for (std::size_t i = 0; i < cards.size(); ++i) _game.Press("Keep"), _game.Pass(1);
    _game.Press("Claim");
    _game.Pass(4);
    EXPECT_EQ(Game::Held(ItemType::BingoCredits), credits + 4);
    for (const char* const button : {"Albums", "Timed"}) _game.Press(button);
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Collection/ToGo", "Complete!"}, {"HowToWin", ""}}), "");
    _game.Press("Back");
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen(
                  {{"Timed/Pays", "You won this!"}, {"Timed/Progress/Words", "6/6"}, {"MegaReward/Bar/Words", "0/40"}}),
        "");
}

// When a season has ended, its album must not sell anything any more, even if its page is open.
TEST_F(AlbumTest, ReplayOfferDisappearsWhenSeasonEnds) {
    Cards season = CardsOf("spring_tour");
    // Replaces the single copy from the set: four copies leave three doubles.
    season["bee_on_her_day_off"] = 4;
    Give(season);
    // The first claim is for the set, the second for the whole album.
    for (int i = 0; i < 2; ++i) _game.Press("Claim"), _game.Pass(4);
    GlobalCollectionAlbumModel& album = Feature()->TryGetCollection("spring_tour")->Album();
    // Changed in the game alone, so the season ends ten seconds from now without a word from the
    // server.
    album.EndsAt = _game.OnServer().GetServer().UtcNow().time_since_epoch().count() + 10'000;
    // Three doubles of four stars are 12 stars, and with this factor 24 credits.
    album.StarModifier = 2;
    _game.Press("Albums");
    _game.Press("Spring Tour");
    _game.Press("Again");
    _game.WaitFor("Deal");
    EXPECT_EQ(CompareWithScreen({{"Deal/Stars", "12"}, {"Deal/Credits", "24"}}), "");
    _game.Press("Close");
    _game.Pass(12);
    EXPECT_FALSE(_game.Shows("Again"));
    // Now two seasons are over, Frost Fair from the start and this one.
    EXPECT_EQ(CompareWithScreen({{"Tab(Clone)/Over", "Over|Over"}, {"Tab(Clone)/Coming", "Starts in 11d"}}), "");
}

TEST_F(AlbumTest, CompleteSeasonHasItsOwnCelebration) {
    std::vector<std::string> looks;
    const auto shown = Game::GetService<IPopupService>()->OnPopupShown.Subscribe(
        [&](const PopupControllerBase& popup) { looks.push_back(popup.ConfigAssetName()); });
    // The game must know that the album is complete even if the server doesn't repeat it.
    for (int time = 0; time < 2; ++time) _game.server.RefuseNext("GlobalCollectionsFetch", 5);
    Give(CardsOf("spring_tour"));
    _game.Press("Claim");
    _game.WaitUntil([&] { return std::ranges::count(looks, "SeasonSpring") == 1; }, "the season's celebration");
    _game.Press("Claim");
    _game.Pass(4);
    for (const char* const button : {"Albums", "Spring Tour"}) _game.Press(button);
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"SeasonPrize/Words", "Complete! Next prize:"}}), "");
}

TEST_F(AlbumTest, SeasonReplayWithoutDuplicatesPaysNothing) {
    Give(CardsOf("spring_tour"));
    for (int i = 0; i < 2; ++i) _game.Press("Claim"), _game.Pass(4);
    // The car came with the first completion, so the next prize already differs before the album
    // is started again.
    const pellavo::Items& next = Feature()->TryGetCollection("spring_tour")->Album().CompletionReward;
    EXPECT_EQ(TotalOf(next, ItemType::Gems), 10) << "gems must replace the car that the player owns";
    // Comes into force with the next fetch, so 10 gems on the page are the game's own estimate and
    // 25 the server's word.
    _game.server.quirks.change = [](google::protobuf::Message& message) {
        auto* const answer = dynamic_cast<pellavo::GlobalCollectionsFetchResponse*>(&message);
        if (!answer) return;
        for (auto& album : *answer->mutable_globalcollectionalbums())
            if (album.has_completionreward())
                *album.mutable_completionreward()->mutable_items() = practice::MakeItems({{"gems", 25}});
    };
    for (const char* const step : {"Albums", "Spring Tour", "Again", "Buy"}) _game.Press(step);
    // The restarted album is shown before this answer arrives. The six seconds make room to see
    // what the game does alone.
    _game.server.DelayNext("GlobalCollectionsFetch", 6);
    _game.Press("Use");
    _game.WaitFor("Lovely");
    _game.Pass(1);
    EXPECT_FALSE(_game.Shows("Your doubles have become:"));
    _game.CheckScreen("album-again-without-doubles");
    _game.Press("Lovely");
    _game.WaitFor("0/9");
    EXPECT_EQ(CompareWithScreen({{"Single/Complete", ""}, {"SeasonPrize/Reward", "10 gems"}}), "")
        << "the album must look empty before the server has answered";
    _game.Pass(6);
    EXPECT_EQ(CompareWithScreen({{"SeasonPrize/Reward", "25 gems"}}), "") << "the server has changed the prize";
}

// One of the answers that a server may send when the player restarts a season's album. It may leave out the credits for
// doubles, or add gems.
struct ReplayAnswer {
    const char* Name;
    // If true, the server's own answer passes unchanged.
    bool NamesCredits;
    // Gems that take the place of the answer's contents; zero leaves it empty.
    std::int64_t Gems;
};
// GoogleTest finds this by its name and prints the case instead of its bytes.
void PrintTo(const ReplayAnswer& answer, std::ostream* out) { *out << answer.Name; }
class ReplayTest : public AlbumTest, public testing::WithParamInterface<ReplayAnswer> {};
INSTANTIATE_TEST_SUITE_P(Album, ReplayTest,
    testing::Values(
        ReplayAnswer{"Credits", true, 0}, ReplayAnswer{"Nothing", false, 0}, ReplayAnswer{"Gems", false, 7}));

TEST_P(ReplayTest, SeasonReplayTurnsDuplicatesIntoCredits) {
    // The server has still booked the credits, so the game must add them whether or not the answer
    // names them. GetParam is static, so the function needs no capture.
    _game.server.quirks.change = [](google::protobuf::Message& message) {
        auto* const delivery = dynamic_cast<pellavo::ShopPurchaseConsume*>(&message);
        if (!delivery || GetParam().NamesCredits) return;
        delivery->clear_receiveditems();
        if (GetParam().Gems > 0) *delivery->mutable_receiveditems() = practice::MakeItems({{"gems", GetParam().Gems}});
    };
    Cards season = CardsOf("spring_tour");
    season["bee_on_her_day_off"] = 4;
    Give(season);
    _game.Press("Claim");
    _game.Pass(4);
    _game.Press("Claim");
    _game.Pass(4);
    EXPECT_EQ(practice::Held(_game.OnServer(), "carAvatars/spring_barrow"), 1);
    // Both are read after the prizes, which would otherwise be counted as gains of the replay.
    const std::int64_t credits = practice::Held(_game.OnServer(), "bingoCredits");
    const std::int64_t gems = Game::Held(ItemType::Gems);
    _game.Press("Albums");
    _game.Press("Spring Tour");
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"SeasonPrize/Words", "Complete! Next prize:"}, {"SeasonPrize/Again", "button"},
                  {"Single/Progress/Words", "9/9"}, {"Single/Complete", "album/postmark"}}),
        "");
    _game.Press("Again");
    _game.WaitFor("Deal");
    EXPECT_EQ(CompareWithScreen({{"Deal/Stars", "12"}, {"Deal/Credits", "12"}, {"Buy/Row/Price", "$0.99"},
                  {"Paper/Words",
                      "Spring Tour is full. Start it again and win more prizes! Your doubles turn into credits."}}),
        "");
    _game.Press("Buy");
    _game.Press("Use");
    _game.WaitFor("Lovely");
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Object/Words", "Your doubles have become:"}, {"Object/Reward", "12 credits"}}), "");
    _game.Press("Lovely");
    _game.Pass(4);
    EXPECT_EQ(CompareWithScreen({{"SeasonPrize/Words", "Prize for the whole album"}, {"SeasonPrize/Again", ""},
                  {"Single/Progress/Words", "0/9"}, {"Single/Complete", ""}, {"Deal/Credits", ""}}),
        "");
    ASSERT_EQ(_game.Shows("ShopPurchaseConfirmPopup"), GetParam().Gems > 0)
        << "the parcel must open only if the answer contains gems";
    if (GetParam().Gems > 0) _game.Press("Claim"), _game.Pass(4);
    EXPECT_EQ(Game::Held(ItemType::Gems), gems + GetParam().Gems);
    // The player gets 12 credits for three doubles with four stars each.
    EXPECT_EQ(practice::Held(_game.OnServer(), "bingoCredits"), credits + 12);
    const auto inventory = Game::GetService<InventoryBingoService>();
    EXPECT_EQ(inventory->GetAmount(ItemType::BingoCredits)->GetAmount(), credits + 12);
    // The sum is zero only if both sides have given up their copies.
    EXPECT_EQ(Count("bee_on_her_day_off") + CountOnServer("bee_on_her_day_off"), 0);
    EXPECT_FALSE(Feature()->TryGetCollection("spring_tour")->IsCompleted);
    const pellavo::Items& promised = Feature()->TryGetCollection("spring_tour")->Album().CompletionReward;
    EXPECT_EQ(TotalOf(promised, ItemType::Gems), 10) << "gems must replace the car that the player owns";
}

TEST_F(AlbumTest, CardCountIsReloadedAfterUnansweredGift) {
    Give({{"ships_biscuit", 3}});
    // A refusal is a clear answer, so the game can put the card back at once.
    _game.server.RefuseNext("MailboxSend", 5);
    Feature()->SendGlobalCollectibleToFriend(Feature()->TryGetCollectible("ships_biscuit"));
    _game.Press("The Messenger");
    _game.Press("Send");
    _game.Press("Ok");
    EXPECT_EQ(Count("ships_biscuit"), 3) << "the player must get back what can't be sent";
    // Without an answer the game can't know whether the card has gone, so it restarts and loads
    // the true count.
    _game.server.RefuseNext("MailboxSend", NoAnswer);
    Feature()->SendGlobalCollectibleToFriend(Feature()->TryGetCollectible("ships_biscuit"));
    _game.Press("The Messenger");
    _game.Pass(0.5);
    EXPECT_EQ(CompareWithScreen({{"Count/Chosen", "1/2"}, {"Object/Gift", "collectibles/ships_biscuit"}}), "")
        << "the player must keep the last copy";
    _game.Press("Send");
    // Remove the card only on the server, as if it had been sent to the friend but the server's answer had been lost.
    practice::Charge(_game.OnServer(), {{"globalCollectibles/ships_biscuit", 1}});
    _game.WaitUntil([] { return !IsIn(StateId::Lobby); }, "the game to restart");
    _game.WaitFor("WorldTour");
    _game.Pass(1);
    EXPECT_EQ(Count("ships_biscuit"), 2);
}

bool IsGranted(const std::function<void()>& ask) {
    // Just a refusal counts as no. Another exception goes on and fails the test.
    try {
        ask();
    } catch (const practice::Refusal&) {
        return false;
    }
    return true;
}

// There is no popup for an event that is over, but the player still gets the prize.
TEST_F(AlbumTest, EventPrizeIsPaidAfterEventEnds) {
    const std::int64_t credits = practice::Held(_game.OnServer(), "bingoCredits");
    pellavo::MailboxMessage letter;
    letter.set_type("globalCollectionCompleted");
    // No loaded album has this set, so there is nothing to celebrate with.
    letter.set_globalcollection("of another day");
    *letter.mutable_package()->mutable_items() = practice::MakeItems({{"bingoCredits", 4}});
    practice::SendMail(_game.OnServer(), letter);
    _game.WaitUntil(
        [&] { return practice::Held(_game.OnServer(), "bingoCredits") == credits + 4; }, "the event's prize");
    _game.Pass(1);
    EXPECT_EQ(Game::Held(ItemType::BingoCredits), credits + 4);
}

TEST_F(AlbumTest, ServerRejectsInvalidTradesAndUsedWildcards) {
    // Ann talks to the server directly, without the game's own checks in between.
    Guest ann(_game.server, "Ann");
    practice::Player& player = *_game.server.FindPlayer(ann.Id());
    ann.Ask<pellavo::GlobalCollectionsFetchResponse>(
        "GlobalCollectionsFetch", pellavo::GlobalCollectionsFetchRequest());
    const auto trade = [&](const char* chest, const std::map<std::string, int>& cards) {
        pellavo::TradeShopClaimChestRequest request;
        request.set_chest(chest);
        // The request names each copy separately, so 26 biscuits are 26 entries.
        for (const auto& [hri, count] : cards)
            for (int i = 0; i < count; ++i) request.add_globalcollectibles(hri);
        return IsGranted([&] { ann.Ask<pellavo::TradeShopClaimChestResponse>("TradeShopClaimChest", request); });
    };
    practice::Grant(player, {{"globalCollectibles/ships_biscuit", 80}, {"globalCollectibles/fog_bell", 10}});
    EXPECT_FALSE(trade("copper", {{"ships_biscuit", 49}})) << "too few stars";
    EXPECT_FALSE(trade("copper", {{"fog_bell", 10}})) << "the last copy must not be traded";
    EXPECT_FALSE(trade("copper", {{"cocoa_mug", 10}})) << "the player owns none of these cards";
    EXPECT_FALSE(trade("oak", {{"ships_biscuit", 50}})) << "this chest is not sold for stars";
    // 26 times 1 and 8 times 3 make exactly 50 stars.
    EXPECT_TRUE(trade("copper", {{"ships_biscuit", 26}, {"fog_bell", 8}}));
    // 54 biscuits are left, so the stars would be enough and the cooldown alone decides.
    EXPECT_FALSE(trade("copper", {{"ships_biscuit", 50}})) << "the chest is on cooldown";
    EXPECT_EQ(practice::Held(player, "globalCollectibles/ships_biscuit"), 54);
    EXPECT_EQ(practice::Held(player, "chests/copper"), 1);

    pellavo::Items wildcard = practice::MakeItems({{"wildcards/any_rare", 1}});
    auto& choice = *wildcard.mutable_container()->mutable_activatedwildcards()->add_data();
    choice.set_uid("joker");
    choice.set_variety("any_rare");
    choice.add_globalcollectibles("dinner_gong");
    practice::Grant(player, wildcard);
    // The first card is not among the choices, the second is, and the third request uses the same
    // wildcard again. The answers are ignored, because the counts below show what was granted.
    for (const char* card : {"second_best_decanter", "dinner_gong", "dinner_gong"}) {
        pellavo::WildcardClaimRequest request;
        request.set_uid("joker");
        request.set_globalcollectible(card);
        IsGranted([&] { ann.Ask<pellavo::WildcardClaimResponse>("WildcardClaim", request); });
    }
    EXPECT_EQ(practice::Held(player, "globalCollectibles/second_best_decanter"), 0);
    EXPECT_EQ(practice::Held(player, "globalCollectibles/dinner_gong"), 1);
}

// 25 days and 23 hours after the start of January, plus 59 minutes, is 23:59 on the 26th.
class AlbumsLastMinuteTest : public AlbumTest {
protected:
    // Starts a minute before the main album ends at midnight. A season ends then, too, but the player's level is too
    // low for seasons.
    AlbumsLastMinuteTest() : AlbumTest(12, 25 * 24 + 23, 59) {}
};

TEST_F(AlbumsLastMinuteTest, NextAlbumStartsAutomaticallyAndIsAnnounced) {
    // Two copies are one new card, hence 1 on the badge, and one double. The next album must keep
    // neither.
    Give({{"fog_bell", 2}});
    EXPECT_EQ(CompareWithScreen({{"Albums/Ends/EndsIn", "58s"}, {"Albums/Badge/Number", "1"}}), "");
    _game.Press("Albums");
    // Goes past midnight with the popup open, with time left to load the next album.
    _game.Pass(75);
    EXPECT_TRUE(_game.Shows("TradeDoubles")) << "the open popup must show the new album";
    _game.Press("Close");
    EXPECT_EQ(Count("fog_bell"), 0);
    EXPECT_GT(practice::DrawCards(_game.OnServer(), 3).ByteSizeLong(), 0u)
        << "chests must contain cards of the new album";

    practice::Count(_game.OnServer(), "rounds");
    // Closes one popup at each try, because others may come before the bulletin.
    const auto isAnnounced = [&] {
        if (_game.Shows("BulletinPopup")) return true;
        Game::GetService<IPopupService>()->CloseCurrent(PopupCloseCommand::Close);
        return false;
    };
    _game.WaitUntil(isAnnounced, "the new album to be announced");
}

TEST_F(AlbumsLastMinuteTest, CardsWonAfterEndCountForNextAlbum) {
    Give({{"fog_bell", 2}});
    bool isOver = false;
    // Stops right between the albums, when the old one is over and the button is hidden.
    const auto ending = Feature()->OnExpired.Subscribe([&] { isOver = true; });
    _game.WaitUntil([&] { return isOver; }, "the album to end");
    EXPECT_FALSE(_game.Shows("Albums"));
    EXPECT_GT(practice::DrawCards(_game.OnServer(), 3).ByteSizeLong(), 0u);
    // The server books this card for the next album, while the game has no album to put it in yet.
    Give({{"fog_bell", 1}});
    _game.Pass(15);
    // One and not three, since the two earlier copies went with the old album.
    EXPECT_EQ(CountOnServer("fog_bell"), 1);
    EXPECT_EQ(Count("fog_bell"), 1);
}

TEST_F(AlbumsLastMinuteTest, UnclaimedSetFromEndedAlbumShowsAllCards) {
    Give(CardsOf("harbour_tea"));
    _game.WaitFor("A full set!");
    _game.Pass(75);
    _game.StartAgain();
    // A new day has begun, and its gift comes before the prize.
    _game.Press("OpenDay");
    _game.Press("Tap");
    _game.WaitFor("A full set!");
    // The cards are shown as they were when the set was filled, although the player has none of
    // them now.
    EXPECT_TRUE(_game.Shows("9/9"));
    EXPECT_EQ(Count("fog_bell"), 0) << "the next album must start without cards";
}

class EventsAlbumTest : public AlbumTest {
protected:
    EventsAlbumTest() : AlbumTest(16, 15, 59) {}
};

// The season's album opens at level 17, and the event's at four o'clock on this day.
TEST_F(EventsAlbumTest, AlbumsAppearAtNewLevelAndEventStart) {
    const auto albums = Game::GetFeature<GlobalCollectionFeature>();
    EXPECT_EQ(albums->Albums().size(), 1u);
    // The server and the game each keep a level, so both are raised. The game gets the least
    // experience that level 17 needs.
    practice::LiftToLevel(_game.OnServer(), 17);
    const auto levels = Game::GetFeature<UserLevelFeature>();
    levels->Init(levels->GetLevelData(17)->min_xp());
    // Coming back from a room makes the lobby look for new albums.
    Game::GetFeature<RoomFeature>()->ForceJoinRoom(1);
    _game.WaitFor("Buy 1");
    Game::GetFeature<RoomFeature>()->LeaveRoom();
    _game.WaitUntil([&] { return albums->Albums().size() > 1; }, "the season's album to appear");
    EXPECT_FALSE(albums->TimedCollection());
    bool isTold = false;
    const auto told = albums->OnTimedCollectionChanged.Subscribe([&] { isTold = true; });
    _game.Press("Albums");
    _game.WaitUntil([&] { return isTold; }, "the event's album");
    EXPECT_TRUE(albums->TimedCollection());
    _game.WaitFor("0/6");
}

class AfterAnEventTest : public AlbumTest {
protected:
    AfterAnEventTest() : AlbumTest(17, 21, 59) {}
};

TEST_F(AfterAnEventTest, NextEventStartsWithoutRestart) {
    const auto albums = Game::GetFeature<GlobalCollectionFeature>();
    ASSERT_TRUE(albums->TimedCollection());
    _game.WaitUntil([&] { return !albums->TimedCollection(); }, "the event to end");
    bool isTold = false;
    // Subscribed after the first event has ended, so just the next one can set isTold.
    const auto told = albums->OnFeatureActivated.Subscribe([&] { isTold = true; });
    Game::GetFeature<RoomFeature>()->ForceJoinRoom(1);
    _game.WaitFor("Buy 1");
    Game::GetFeature<RoomFeature>()->LeaveRoom();
    _game.WaitUntil([&] { return isTold; }, "the next event");
}

TEST_F(AfterAnEventTest, EventPageClosesWhenEventEnds) {
    const auto event = Feature()->TimedCollection();
    ASSERT_TRUE(event);
    Feature()->ShowPopupAtCollection(Feature()->TryGetCollection(event->Collections.front().Hri));
    _game.WaitFor("Back");
    _game.WaitUntil([] { return !Feature()->TimedCollection(); }, "the event to end");
    _game.Pass(1);
    EXPECT_FALSE(_game.Shows("Back"));
}

TEST_F(AfterAnEventTest, NewCardBadgeDisappearsWhenEventEnds) {
    const AlbumPtr event = Feature()->TimedCollection();
    // Puts the card into the game alone, as happens when a chest's contents arrive late.
    const auto win = [&](std::size_t number) {
        pellavo::Item card;
        card.set_id(event->Collections.front().Collectibles.at(number).Hri);
        card.set_amount(1);
        Feature()->Deposit(card);
    };
    const auto news = [] {
        return stage::Get<stage::Scene>().Find("Albums")->Descendant("Badge")->IsActiveInHierarchy();
    };
    win(0);
    EXPECT_EQ(Feature()->GetNewCollectiblesCount(), 1);
    EXPECT_TRUE(news());
    _game.WaitUntil([] { return !Feature()->TimedCollection(); }, "the event to end");
    _game.Pass(1);
    EXPECT_FALSE(news());
    // The player opens a chest just before the event ends, and its card arrives afterwards.
    win(1);
    // Without its event the card has no place to be seen, so counting it would leave a badge that
    // can't be cleared.
    EXPECT_EQ(Feature()->GetNewCollectiblesCount(), 0);
}

class NewcomersAlbumTest : public AlbumTest {
protected:
    NewcomersAlbumTest() : AlbumTest(1) {}
};

// Locked means hidden, not absent: the album is loaded, but has no button, and chests give no
// cards for it.
TEST_F(NewcomersAlbumTest, AlbumIsLockedForNewPlayers) {
    EXPECT_TRUE(Feature()->IsLocked());
    EXPECT_FALSE(_game.Shows("Albums"));
    EXPECT_EQ(Feature()->Albums().size(), 1u);
    EXPECT_EQ(practice::DrawCards(_game.OnServer(), 3).ByteSizeLong(), 0u);
}

// On this day, rare cards can be sent to friends until 16:00, and again from 22:00.
TEST(TradingTileTest, TileIsShownOnlyDuringTradingHours) {
    using namespace std::chrono_literals;
    // Each case starts a minute before a change, and 75 seconds later the tile must be in the
    // other state.
    for (const auto& [hour, isShown] : {std::pair{15h, true}, {21h, false}}) {
        SCOPED_TRACE(hour.count());
        // Each case needs its own starting time, so the game is made here and not by a fixture.
        Game game({}, "assets",
            {.start = std::chrono::sys_days{std::chrono::January / 1 / 2025} + hour + 59min, .seed = 1, .level = 30});
        game.EnterLobby(2);
        EXPECT_EQ(game.Shows("TradingWindow"), isShown);
        // The tile's popup is left open here; the end of the hours must close it too.
        if (isShown) game.Press("TradingWindow");
        game.Pass(75);
        EXPECT_EQ(game.Shows("TradingWindow"), !isShown);
        EXPECT_FALSE(game.Shows("NowTradablePopup"));
    }
}

}  // namespace
}  // namespace Engine
