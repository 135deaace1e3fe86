// News and sales that arrive through the inbox.
#include <map>

#include <google/protobuf/util/json_util.h>

#include "content/gcMain.pb.h"
#include "framework/net/http_service.h"
#include "framework/platform/device_service.h"
#include "framework/ui/popups/popup_service.h"
#include "game/friends/friends_feature.h"
#include "game/lobby/lobby_room_feature.h"
#include "game/mail/inbox_feature.h"
#include "game/offers/bulletin_feature.h"
#include "game/offers/bulletin_popup.h"
#include "game/shop/shop_feature.h"
#include "practice/catalogue.h"
#include "practice/clock.h"
#include "practice/deeds.h"
#include "practice/features/mail.h"
#include "practice/features/maintenance.h"
#include "practice/notices.pb.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/cmdDataMailboxClaim.pb.h"
#include "protocol/cmdDataPurchaseIntent.pb.h"
#include "protocol/cmdDataShopPurchase.pb.h"
#include "protocol/sharedMailboxMessage.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/assets/template.h"
#include "stage/scene/scene.h"
#include "stage/screen/text.h"
#include "stage/system/device.h"
#include "stage/system/files.h"
#include "tests/game/game.h"
#include "tests/game/reading.h"

namespace Engine {
namespace {

// The game is optional because each test chooses its own level and options, and some start several
// games one after the other.
class BulletinsTest : public testing::Test {
protected:
    // Replaces a game that is already running, so a test can call this again in a loop. The seed
    // is fixed, so that runs are alike.
    void Enter(int level, std::vector<std::string> options = {}) {
        _game.emplace([](Game&) {}, "assets", practice::Options{.seed = 1, .level = level, .more = std::move(options)});
        _game->EnterLobby();
    }
    // Looked up at each call and not stored, because the tests replace or restart the game.
    static std::shared_ptr<InboxFeature> Inbox() { return Game::GetFeature<InboxFeature>(); }
    // Reads the notices from the server's own file once, at the first use, and shares them between
    // tests. They are constant, so tests that change a letter copy it first. If the file can't be
    // parsed, the test that asked first fails.
    static const practice::Notices& Board() {
        static const practice::Notices board = [] {
            practice::Notices read;
            EXPECT_TRUE(
                google::protobuf::util::JsonStringToMessage(*stage::ReadFile("practice/notices.json"), &read).ok());
            return read;
        }();
        return board;
    }

    std::optional<Game> _game;
};

TEST_F(BulletinsTest, BulletinAppearsOnceAndLeadsToItsRoom) {
    Enter(25);
    // News waits until the player has played a round today.
    _game->Pass(70);
    // More than a minute in the lobby without a round must not bring the news.
    EXPECT_FALSE(_game->Shows("BulletinPopup"));
    // Counts a round on the server without playing one, which is enough to release the news.
    practice::Count(_game->OnServer(), "rounds");
    _game->WaitFor("BulletinPopup");
    _game->CheckScreen("offers-bulletin");
    // CompareWithScreen must return an empty text, which means that everything listed was found as
    // expected.
    EXPECT_EQ(CompareWithScreen({{"Paper/Headline", "The carousel turns"},
                  {"Paper/Picture", "lobby/places/midnight-carousel"}, {"Go/Caption", "Take me there"}}),
        "");
    _game->Press("Go");
    _game->WaitUntil([] { return IsIn(StateId::Room); }, "the carousel's room to open");
    EXPECT_FALSE(_game->Shows("BulletinPopup"));
    _game->WaitUntil([&] { return Inbox()->GetMessages("bulletin").size() == 1; }, "only the shop's gift to remain");
}

// Presses the buttons of every letter. The player's level is high enough for all the places to which they lead.
TEST_F(BulletinsTest, EveryBulletinButtonLeadsToItsPlace) {
    Enter(60, {"--race race"});
    // For each letter, the text or popup that shows that the player has arrived. A new letter that
    // leads to a place needs an entry here, since the test expects all others to leave the player
    // in the lobby.
    std::map<std::string, std::string> leads{{"carousel_is_back", "Midnight Carousel"},
        {"the_tour_begins", "VideoPopup"}, {"race_to_the_pier", "LanternRace"}, {"summer_season", "Lantern Season"},
        {"night_train_leaves", "Departure"}, {"fresh_caravans", "GaragePopup"}, {"album_has_room", "TradeDoubles"},
        {"low_wheel_oiled", "Small wheel"}, {"high_wheel_polished", "Large wheel"},
        {"chests_in_the_hall", "Free chest"}, {"keys_for_chests", "Travelling trunk"},
        {"chairs_for_friends", "ShareSheetView"}, {"friends_on_facebook", "Come and play bingo with me!"},
        {"popcorn_for_breakfast", "SpinGolden"}, {"painter_on_stage", "EditProfileActionPopup"},
        {"jar_on_the_quilt", "PiggyBankClaimPopup"}, {"frost_on_the_windows", "Frostbell"},
        {"river_is_high", "River Run"}, {"walk_in_the_grove", "Mossy Heights"}, {"grove_by_night", "Quiet Grove"}};
    // Each address is followed by a space, so the search for "/home " at the end finds only an
    // address that ends there, and not one that continues.
    std::string opened;
    const auto listening = stage::Get<stage::Device>().OnAddressOpened.Subscribe(
        [&](const std::string& address) { opened += address + " "; });
    for (const auto& notice : Board().notices()) {
        // Daily notices aren't part of this test.
        if (notice.daily()) continue;
        // A copy, because the board is shared and the type has to be set before sending.
        pellavo::MailboxMessage letter = notice.letter();
        SCOPED_TRACE(letter.hri());
        letter.set_type("bulletin");
        const std::string id = practice::SendMail(_game->OnServer(), letter);
        for (const auto& entry : letter.asset().context())
            if (!entry.text().empty()) _game->Press(entry.text());
        // Buttons that open a website, or only change something, leave the player in the lobby.
        _game->WaitFor(leads.contains(letter.hri()) ? leads[letter.hri()] : "WorldTour");
        _game->Pass(1);
        // The letter's own text must be gone, so the button has closed the popup as well as opened
        // its place.
        for (const auto& entry : letter.asset().context())
            if (entry.key() == "text") {
                EXPECT_FALSE(_game->Shows(entry.value()));
            }

        // Popups are closed twice: first those that the button has opened, so that the way to the
        // lobby is free, and then those that appear within three seconds after arriving. Otherwise
        // they could cover the next letter.
        Game::GetService<IPopupService>()->CloseAllPopups(PopupCloseCommand::Close);
        Game::GetFeature<LobbyRoomFeature>()->GoToLobby();
        _game->WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby to appear");
        _game->Pass(3);
        Game::GetService<IPopupService>()->CloseAllPopups(PopupCloseCommand::Close);
        _game->Pass(1);
        // Letters that can't be dismissed and letters with a video must still be in the inbox
        // after their buttons were pressed. All others must be gone.
        const bool isKept = letter.isnondismissible() || letter.displaytarget() == "video";
        EXPECT_EQ(Inbox()->TryGetSavedMessage(id) != nullptr, isKept);
    }
    EXPECT_NE(opened.find("/home "), std::string::npos) << opened;
}

// Checks the data alone, without starting a game, so a mistake in the notices is found even for
// letters that no other test opens.
TEST_F(BulletinsTest, BulletinsNeverLeadToLockedPlaces) {
    for (const auto& notice : Board().notices())
        for (const auto& entry : notice.letter().asset().context()) {
            // The value of an entry is the number of a room for the first two types, and the
            // number of a continent for the other two. Entries of different types are skipped
            // before their value is read as a number.
            const bool isRoom = entry.type() == "GoToRoom" || entry.type() == "JoinRoom";
            if (!isRoom && entry.type() != "GoToLobbyContinent" && entry.type() != "GoToContinent") continue;
            const int id = std::stoi(entry.value());
            // For a continent, one open room is enough. The level is that from which the notice is
            // sent: a notice from level 20 must not lead to a room that opens at 25.
            EXPECT_TRUE(std::ranges::any_of(practice::Catalogue().c_continent_room(), [&](const auto& room) {
                return (isRoom ? room.id() : room.continent_id()) == id && room.unlock_achievement_id() == 0 &&
                       room.unlock_level_id() <= notice.fromlevel();
            })) << notice.letter().hri();
        }
}

// Sends the permanent letters itself instead of waiting for the server to do so.
TEST_F(BulletinsTest, PermanentBulletinsReappearAtEachStart) {
    Enter(12);
    for (const auto& notice : Board().notices()) {
        if (!notice.letter().isnondismissible()) continue;
        pellavo::MailboxMessage letter = notice.letter();
        letter.set_type("bulletin");
        practice::SendMail(_game->OnServer(), letter);
    }
    // The first pass closes the letter in the running game. The second shows that closing hasn't
    // deleted it, because it opens again after a restart.
    for (const bool isSecondTime : {false, true}) {
        if (isSecondTime) _game->StartAgain();
        _game->WaitFor("Is your game up to date?");
        _game->Press("Close");
        _game->WaitUntil([&] { return !_game->Shows("Is your game up to date?"); }, "the lobby to appear");
    }
}

TEST_F(BulletinsTest, NewsOpensBeforeOtherLetters) {
    Enter(2);
    // As long as this subscription is held, the popup service counts as busy and opens nothing, so
    // both letters are in the inbox before the first one is chosen.
    stage::Subscription round = Game::GetService<IPopupService>()->MarkBusy();
    pellavo::MailboxMessage letter;
    letter.set_type("bulletin");
    std::string news;
    // The video is sent first, so opening in the order of arrival would show the wrong letter
    // first. After the loop, news holds the id of the second letter, the one without a target.
    for (const char* const target : {"video", ""}) {
        letter.set_displaytarget(target);
        news = practice::SendMail(_game->OnServer(), letter);
    }
    _game->Pass(1);
    // Assigning an empty subscription ends the busy state, and the waiting letters may open.
    round = {};
    _game->WaitFor("BulletinPopup");
    EXPECT_FALSE(_game->Shows("VideoPopup"));
    _game->Press("Close");
    _game->WaitFor("VideoPopup");
    EXPECT_FALSE(Inbox()->TryGetSavedMessage(news)) << "a letter that was read must not open again";
}

// The compensation must reach the player exactly once, both in the game and on the server.
TEST_F(BulletinsTest, MaintenanceCompensationIsGrantedOnce) {
    Enter(12);
    practice::Player& player = _game->OnServer();
    const std::int64_t credits = Game::Held(ItemType::BingoCredits);
    // Marks the player as one who was sent away during maintenance, without having to play that
    // through.
    _game->server.Part<practice::Maintenance>().sentAway.insert(player.Id());
    practice::Count(player, "rounds");
    _game->WaitFor("Thank you for waiting");
    _game->Pass(1);
    // The game adds the credits by itself, so its balance and the server's are compared
    // separately. Both must have grown by 5.
    EXPECT_EQ(Game::Held(ItemType::BingoCredits), credits + 5);
    EXPECT_EQ(practice::Held(player, "bingoCredits"), credits + 5);
    _game->CheckScreen("offers-thanks-for-waiting");
    EXPECT_EQ(TextAt("Goods"), "5");
    _game->Press("Got it");
    // Gives the server more than two minutes in which it could send the letter again.
    _game->Pass(130);
    EXPECT_FALSE(_game->Shows("Thank you for waiting"));
}

// After the player has bought the first bag, the second one is offered ten minutes later, even if the game restarts.
TEST_F(BulletinsTest, EveningBagCanBeBoughtTwice) {
    Enter(12, {"--sale evening_bag"});
    const std::int64_t credits = Game::Held(ItemType::BingoCredits);
    // Buys the bag that is open on the screen. It ends when the game and the server agree on the
    // credits, because the goods arrive some time after the popup is closed.
    const auto buy = [&] {
        _game->Press("Buy");
        _game->Pass(1);
        _game->Press("Pay");
        _game->WaitFor("ShopPurchaseConfirmPopup");
        _game->Press("Claim");
        _game->WaitUntil(
            [&] { return Game::Held(ItemType::BingoCredits) == practice::Held(_game->OnServer(), "bingoCredits"); },
            "the credits to arrive");
    };
    _game->WaitFor("EveningBag");
    _game->Pass(1);
    // Values found in several places are joined with bars, in the order of the goods: 78 credits,
    // 10 gems and 75 power-ups. The time is just below 24 hours, because a few seconds have passed
    // since the start.
    EXPECT_EQ(CompareWithScreen({{"Disclaimer/Number", "2"}, {"Disclaimer/Remaining", "purchases remaining!"},
                  {"Paper/Headline", "A bag for the evening"}, {"Picture/GiftCards", ""}, {"Row/Price", "$1.99"},
                  {"Picture/Left/Time", "23h 59m"}, {"Goods/InventoryItemPair/InventoryItemPair text", "78|10|75"},
                  {"Goods/InventoryItemPair/InventoryItemPair icon", "icons/credits|icons/gems|icons/power-ups"}}),
        "");
    _game->CheckScreen("offers-evening-bag");
    // A letter can sell a pack for less than the shop, so the server must know from which letter the player buys.
    std::string letter;
    // Listens for the purchase request and keeps the id of the letter that it names. The handler
    // writes to a local variable.
    _game->server.onTraffic = [&](const practice::Traffic& traffic) {
        pellavo::PurchaseIntentRequest request;
        if (traffic.kind == practice::Traffic::Request && traffic.name == "PurchaseIntent" &&
            request.ParseFromString(traffic.payload))
            letter = request.meta().mailboxmessageid();
    };
    // Read before the purchase, since the sale is no longer in the list afterwards.
    const std::string bag = Inbox()->Sales().front()->id;
    buy();
    // Removed as soon as the purchase is done, so that the second purchase doesn't overwrite the
    // id.
    _game->server.onTraffic = {};
    EXPECT_EQ(letter, bag);
    EXPECT_EQ(Game::Held(ItemType::BingoCredits), credits + 78) << "75 credits, and the bonus of the player's tier";
    EXPECT_TRUE(Inbox()->Sales().empty());

    _game->StartAgain();
    _game->WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby to appear");
    // Ten seconds after the restart the pause isn't over, so the restart must not have ended it
    // early.
    _game->Pass(10);
    EXPECT_FALSE(_game->Shows("EveningBag"));
    _game->Pass(600);
    // The singular form shows that this is the last purchase. At the first offer the text was
    // "purchases remaining!" with the number 2.
    _game->WaitFor(" purchase remaining!");
    buy();
    EXPECT_TRUE(Inbox()->Sales().empty());
    // After the second purchase the letter is gone from the server too, so the sale can't return.
    EXPECT_FALSE(practice::HasMail(_game->OnServer(), "bulletin"));
}

TEST_F(BulletinsTest, SecondEveningBagHasTheSameContents) {
    Enter(12, {"--sale evening_bag"});
    // Waits for the bag and reads the first text among its goods.
    const auto readGoods = [&] {
        _game->WaitFor("EveningBag");
        _game->Pass(1);
        return stage::Get<stage::Scene>().Root().Descendant("Goods")->FindInChildren<stage::Text>()->GetText();
    };
    // Must be read before the purchase, which closes the popup.
    const std::string goods = readGoods();
    for (const char* const button : {"Buy", "Pay", "Claim", "GoOn"}) _game->Press(button);
    _game->WaitUntil([] { return Inbox()->Sales().empty(); }, "the sale to pause");
    _game->Pass(600);
    // Opens the sale directly, so the test doesn't depend on when the game would show it. By now
    // the pause of ten minutes is over and the sale is back in the list.
    Game::GetFeature<BulletinFeature>()->ShowSale(Inbox()->Sales().front(), 0);
    EXPECT_EQ(readGoods(), goods);
}

TEST_F(BulletinsTest, SaleWithoutAPauseClosesUntilThePlayerReturns) {
    Enter(12);
    // The notice must be on the board, because the result is used without a check.
    const auto bag = std::ranges::find_if(
        Board().notices(), [](const auto& notice) { return notice.letter().hri() == "evening_bag"; });
    pellavo::MailboxMessage letter = bag->letter();
    letter.set_type("bulletin");
    // Without a pause between purchases, the sale stays in the inbox after the first one. The
    // expectations at the end tell these apart: the popup is closed, but the sale is still there.
    letter.clear_purchasecooldownms();
    // Times in letters are in milliseconds, so the sale ends in one hour, long after the test is
    // over.
    letter.set_expiresat(practice::Now(_game->OnServer()) + 3'600'000);
    practice::SendMail(_game->OnServer(), letter);
    for (const char* const button : {"Buy", "Pay", "Claim"}) _game->Press(button);
    _game->WaitUntil([&] { return !_game->Shows("ShopPurchaseConfirmPopup"); }, "the parcel to close");
    _game->Pass(1);
    EXPECT_FALSE(_game->Shows("EveningBag"));
    EXPECT_EQ(Inbox()->Sales().size(), 1U);
}

// Starts 40 seconds before midnight, which leaves enough time for the sale to open, and then waits
// for it to close by itself.
TEST_F(BulletinsTest, SaleClosesAtMidnight) {
    const practice::UtcTime midnight = std::chrono::sys_days{std::chrono::January / 2 / 2025};
    _game.emplace([](Game&) {}, "assets",
        practice::Options{
            .start = midnight - std::chrono::seconds(40), .seed = 1, .level = 12, .more = {"--sale evening_bag"}});
    _game->EnterLobby();
    _game->WaitFor("EveningBag");
    // Keeps the sale after it has left the inbox, so that it can be passed to ShowSale below.
    const auto bag = Inbox()->Sales().front();
    _game->WaitUntil([&] { return !_game->Shows("EveningBag"); }, "the sale to close");
    // The sale has ended while it was waiting behind the popups of the new day, so it must not open any more.
    _game->Pass(1);
    Game::GetService<IPopupService>()->CloseAllPopups(PopupCloseCommand::Close);
    _game->Pass(1);
    Game::GetFeature<BulletinFeature>()->ShowSale(bag, 0);
    // Looks every tenth of a second for two seconds, so that a popup that opens and closes again
    // at once is noticed too.
    for (int i = 0; i < 20; ++i) {
        _game->Pass(0.1);
        ASSERT_FALSE(_game->Shows("EveningBag"));
    }
}

// Starts 90 seconds before midnight, so the test sees the gifts of two days.
TEST_F(BulletinsTest, ShopHasOneFreeGiftADay) {
    const practice::UtcTime midnight = std::chrono::sys_days{std::chrono::January / 2 / 2025};
    _game.emplace([](Game&) {}, "assets",
        practice::Options{.start = midnight - std::chrono::seconds(90), .seed = 1, .level = 12});
    _game->EnterLobby();
    practice::Count(_game->OnServer(), "rounds");
    // Counts the letters that the shop shows on its tab for power-ups.
    const auto presents = [] { return Inbox()->GetShopMessages("powerups").size(); };
    _game->WaitUntil([&] { return presents() == 1; }, "today's gift");
    // Passes midnight. There must still be one gift: that of the new day has replaced the old one
    // instead of being added to it.
    _game->Pass(200);
    EXPECT_EQ(presents(), 1u);
    Game::GetService<IPopupService>()->CloseAllPopups(PopupCloseCommand::Close);
    _game->Pass(1);
    _game->Press("PowerUps");
    _game->WaitFor("Today's handful");
    _game->Pass(1);
    // At least 200 - 90 = 110 seconds have passed since midnight, which leaves 23h 58m 10s. The
    // time spent on loading and on the popups brings this below 23h 58m.
    EXPECT_EQ(CompareWithScreen({{"Left/Time", "23h 57m"}}), "") << "the gift is there until midnight";
    _game->Press("CoinsTab");
    _game->WaitFor("Purse of coins");
    _game->Pass(1);
    EXPECT_FALSE(_game->Shows("Today's handful")) << "the gift belongs to another tab";
}

// A sale that is closed while its payment is under way counts as bought, whether the goods arrive
// in this session or after a restart.
TEST_F(BulletinsTest, SaleClosedDuringPaymentIsNotOfferedAgain) {
    Enter(12, {"--sale evening_bag"});
    // Holds back the answer for five seconds, so that Escape is pressed while the payment is still
    // open.
    _game->server.DelayNext("ShopPurchase", 5);
    _game->Press("Buy");
    _game->Press("Pay");
    _game->Pass(1);
    _game->PressKey(stage::Key::Escape);
    _game->Pass(1);
    ASSERT_FALSE(_game->Shows("EveningBag"));
    // Closing the sale doesn't cancel the purchase: its goods still arrive.
    _game->WaitFor("ShopPurchaseConfirmPopup");
    EXPECT_TRUE(Inbox()->Sales().empty());

    // The sale must not be offered again even if its purchase is delivered only at the next start. This applies to
    // payments through a store and through the social network.
    for (const PlatformType platform : {PlatformType::Android, PlatformType::WebGL}) {
        Enter(12, {"--sale saturday_stall"});
        // Applied twice, because the platform has to be chosen again after the restart and before
        // purchases are restored.
        const auto choosePlatform = [&] {
            Game::GetService<DeviceService>()->SetCurrentPlatform(platform);
            Client::BaseInstance()->GetConfigResolver()->SetConfig(WebglBaseConfig());
        };
        choosePlatform();
        // The server answers this purchase with nothing, and all later requests fail, so the goods
        // can't be delivered before the restart.
        _game->server.AnswerNext("ShopPurchase", pellavo::ShopPurchaseResponse());
        Game::GetService<IHttpService>()->DebugRequestFailRate = 1;
        for (const char* const button : {"Right", "Pay"}) _game->Press(button);
        _game->Pass(2);
        _game->StartAgain();
        _game->WaitFor("WorldTour");
        choosePlatform();
        // Delivers the purchase that was left open. The sale must then be gone, although this
        // session has never shown its payment.
        Game::GetFeature<ShopFeature>()->TryToRestorePurchasing();
        _game->WaitFor("ShopPurchaseConfirmPopup");
        EXPECT_TRUE(Inbox()->Sales().empty());
    }
}

// The Saturday stall has a button for each item. Some cost money and others credits, and the player can buy only one.
TEST_F(BulletinsTest, SaturdayStallSellsOnlyOneItem) {
    // Plays the sale twice with a new game, first buying gems for money and then power-ups for
    // credits.
    for (const bool isForMoney : {true, false}) {
        Enter(12, {"--sale saturday_stall"});
        // Gives the player the price of the item in the middle. The credits are granted on the
        // server, so the game starts again before the balance is read.
        practice::Grant(_game->OnServer(), {{"bingoCredits", 60}});
        _game->StartAgain();
        const ItemType wanted = isForMoney ? ItemType::Gems : ItemType::PowerUp;
        _game->WaitFor("SaturdayStall");
        _game->Pass(1);
        // Read after the grant, so the expectations below show what the purchase alone has
        // changed.
        const std::int64_t held = Game::Held(wanted), credits = Game::Held(ItemType::BingoCredits);
        _game->CheckScreen("offers-saturday-stall");
        EXPECT_EQ(CompareWithScreen({{"Left/Tag/Price", "$0.99"}, {"Right/Tag/Price", "$0.99"},
                      {"Time/Time", "23h 59m"}, {"Inside/InventoryItemPair/InventoryItemPair text", "60"},
                      {"Credits/InventoryItemPair/InventoryItemPair text", "78"},
                      {"PowerUps/InventoryItemPair/InventoryItemPair text", "75"},
                      {"Gems/InventoryItemPair/InventoryItemPair text", "15"}}),
            "");
        // The right item is paid for in the store, which needs one more step. The middle one costs
        // 60 credits and is bought at once.
        _game->Press(isForMoney ? "Right" : "Middle");
        _game->Pass(1);
        if (isForMoney) _game->Press("Pay");
        _game->Press("Claim");
        _game->WaitUntil(
            [&] { return Game::Held(wanted) == held + (isForMoney ? 15 : 75); }, "the bought items to arrive");
        // The credits must not change when the player pays with money, and must fall by exactly 60
        // otherwise.
        EXPECT_EQ(Game::Held(ItemType::BingoCredits), isForMoney ? credits : credits - 60);
        EXPECT_FALSE(_game->Shows("SaturdayStall"));
        // One purchase ends the sale of the other items too, in the game and on the server.
        EXPECT_TRUE(Inbox()->Sales().empty());
        EXPECT_FALSE(practice::HasMail(_game->OnServer(), "bulletin"));
    }
}

TEST_F(BulletinsTest, GiftForJoinedAccountsCanBeClaimed) {
    Enter(12, {"--letters"});
    // The condition also does the work: at each check it closes one of the popups that are in
    // front of the letter. It looks for the letter first, so that it doesn't press the letter's
    // own button.
    _game->WaitUntil(
        [&] {
            if (_game->Shows("Your accounts are combined")) return true;
            for (const char* const way : {"Claim", "GotIt", "Close"})
                if (_game->TryPress(way)) break;
            return false;
        },
        "the letter about the joined accounts");
    _game->Pass(1);
    _game->CheckScreen("offers-joined-accounts");
    EXPECT_EQ(TextAt("Goods"), "1000");
    // Read before the claim, while the letter is still open.
    const std::int64_t coins = Game::Held(ItemType::Coins);
    _game->Press("Claim");
    _game->WaitUntil([&] { return Game::Held(ItemType::Coins) == coins + 1000; }, "the coins to arrive");
}

// If a gift could not be claimed, its letter isn't deleted when the popup closes.
TEST_F(BulletinsTest, UnclaimedGiftsAreKept) {
    Enter(2);
    pellavo::MailboxMessage letter;
    letter.set_type("bulletin");
    letter.set_isnondismissible(true);
    *letter.mutable_package()->mutable_items() = practice::MakeItems({{"gems", 7}});
    letter.mutable_asset()->set_name("BulletinPopup");
    // Both parts of the letter claim the same package. The player must still get 7 gems and not
    // 14, as the check after the first claim shows.
    for (const char* const slot : {"goods", "go"}) {
        auto& entry = *letter.mutable_asset()->add_context();
        entry.set_key(slot);
        entry.set_type("claim");
        entry.set_text("Thank you");
        *entry.mutable_items() = letter.package().items();
    }
    const std::int64_t gems = Game::Held(ItemType::Gems);
    practice::SendMail(_game->OnServer(), letter);
    _game->Press("Thank you");
    _game->WaitUntil([&] { return Game::Held(ItemType::Gems) == gems + 7; }, "the gems to arrive");
    _game->WaitUntil([&] { return !_game->Shows("BulletinPopup"); }, "the lobby to appear");

    // From here on the letters can be dismissed, so closing the popup could delete a gift that
    // hasn't been claimed yet.
    letter.set_isnondismissible(false);
    // The player closes both popups before the server has answered.
    _game->server.DelayNext("MailboxClaim", 3);
    // Each letter is claimed and closed at once. The first answer takes three seconds, so its
    // popup is gone before the gems arrive.
    for (int present = 0; present < 2; ++present) {
        practice::SendMail(_game->OnServer(), letter);
        _game->Press("Thank you");
        _game->Press("Close");
    }
    // One gift from before and two from the loop are 3 * 7 = 21 gems.
    _game->WaitUntil([&] { return Game::Held(ItemType::Gems) == gems + 3 * 7; }, "the gems of both gifts to arrive");

    // Some servers don't delete a claimed letter themselves. The game must then delete it.
    _game->server.quirks.change = [](google::protobuf::Message& message) {
        // The cast picks out the answers to claims and leaves other messages unchanged. Without
        // the list of dismissed letters, the game has to remove the letter by itself.
        if (auto* const answer = dynamic_cast<pellavo::MailboxClaimResponse*>(&message)) answer->clear_dismissed();
    };
    const std::string empty = practice::SendMail(_game->OnServer(), letter);
    _game->Press("Thank you");
    _game->WaitUntil([&] { return !Inbox()->TryGetSavedMessage(empty); }, "the letter to be deleted");
    _game->server.quirks.change = {};

    // The server throws this letter away while its popup is open, so the claim must fail. The
    // letter has to have arrived in the game first, or there would be no button to press.
    const std::string lost = practice::SendMail(_game->OnServer(), letter);
    _game->WaitUntil([&] { return Inbox()->TryGetSavedMessage(lost) != nullptr; }, "the letter to arrive");
    _game->WaitFor("Thank you");
    practice::ThrowAway(_game->OnServer(), lost);
    _game->Press("Thank you");
    _game->WaitUntil([&] { return !_game->Shows("Thank you"); }, "an alert in place of the popup");
    // The failed claim must neither delete the letter nor pay anything. The four gifts so far are
    // the first one, the two that were closed early, and the one that the game deleted itself.
    EXPECT_TRUE(Inbox()->TryGetSavedMessage(lost));
    EXPECT_EQ(Game::Held(ItemType::Gems), gems + 4 * 7);

    // The alert has to be closed before the next letter can open.
    _game->Press("Ok");
    practice::SendMail(_game->OnServer(), letter);
    _game->WaitFor("Thank you");
    // Entering a room closes the open letter, but the player must not lose it.
    Game::GetFeature<FriendsFeature>()->JoinRoomInstance(1, {});
    _game->WaitUntil([] { return IsIn(StateId::Room); }, "the room to open");
    EXPECT_TRUE(practice::HasMail(_game->OnServer(), "bulletin")) << "the room has closed the letter, not the player";
    // Another letter arrives while the player is on the way to a room that is still locked.
    const std::string next = practice::SendMail(_game->OnServer(), letter);
    // Waits until the letter is in the inbox, so that the journey begins with an unread letter.
    _game->WaitUntil([&] { return Inbox()->TryGetSavedMessage(next) != nullptr; }, "the next letter to arrive");
    // At level 2 the player can't enter this room and ends up in the lobby again.
    Game::GetFeature<FriendsFeature>()->JoinRoomInstance(9, {});
    _game->WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby to appear");
    _game->Pass(3);
    EXPECT_TRUE(Inbox()->TryGetSavedMessage(next)) << "an unread letter must be kept";
}

// In the web app, an offer also shows how much the player would get in the shop for the same price, in round numbers.
TEST_F(BulletinsTest, DiscountsShowRoundedAmounts) {
    Enter(2);
    // The amount before the discount is the amount divided by the rate, rounded down: 1,000 / 0.7
    // is about 1,428 and becomes 1,400, 300 / 0.7 is about 428 and becomes 425, and 1,000 / 0.6 is
    // about 1,666 and becomes 1,660. Results that are already round stay as they are, such as 60 /
    // 0.8 = 75.
    constexpr struct {
        const char* item;
        int amount;
        // With a rate of 0 there is no earlier amount to show, and the text must stay "-" as in
        // the template.
        float rate;
        const char* before;
    } Cases[] = {{"coins", 1000, 0.8f, "1250"}, {"coins", 1000, 0.7f, "1400"}, {"coins", 1000, 0, "-"},
        {"bingoCredits", 60, 0.8f, "75"}, {"bingoCredits", 300, 0.7f, "425"}, {"bingoCredits", 1000, 0.6f, "1660"}};
    for (const auto& [item, amount, rate, before] : Cases) {
        SCOPED_TRACE(std::string(item) + " " + before);
        // The fields of the view begin with "Coin" or "Bc", depending on the currency.
        const std::string kind = item == std::string("coins") ? "Coin" : "Bc";
        const std::string discount =
            "\"" + kind + "DiscountRate\": " + std::to_string(rate) + ", \"" + kind + "OriginText\": \"Before\"";
        // Builds a small popup instead of opening a real letter. The discount stands second in its
        // list, so it belongs to the second package, "Goods", and the empty first entry leaves
        // "Gift" without one.
        stage::Object& popup = stage::ParseTemplate(R"({
            "BulletinPopupView": { "PackageViews": ["Gift", "Goods"], "_discountPackageViews": [{}, { )" +
                                                        discount + R"( }] },
            "children": [
                { "name": "Gift", "PackageView": {}, "PackageContextField": { "_packageView": "Gift" } },
                { "name": "Goods", "PackageView": {}, "PackageContextField": { "_packageView": "Goods" } },
                { "name": "Before", "Text": { "_text": "-" }, "RichTextCurrencyView": { "_text": "Before" } }
            ] })",
            "bulletin")
                                   ->Instantiate();
        auto& view = *popup.Find<BulletinPopupView>();
        // The goods as JSON, in the form in which a letter carries them. The name of the currency
        // is also the name of the field.
        const std::string goods = R"({"container":{"currencies":{")" + std::string(item) + R"(":{"data":[{"amount":)" +
                                  std::to_string(amount) + "}]}}}}";
        // The goods must be set before InitDiscount, which needs their amount to work out the
        // earlier one.
        view.PackageViews[1]->SetContext(view, {.Type = "claim", .SubValue = goods});
        view.InitDiscount();
        EXPECT_EQ(popup.Child("Before")->Find<stage::Text>()->GetText(), before);
        // Each case builds its own popup, so the old one is removed first.
        popup.Destroy();
    }
}

}  // namespace
}  // namespace Engine
