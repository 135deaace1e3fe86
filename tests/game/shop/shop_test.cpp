/*
 * Plays the shop from the lobby to the last claimed parcel, with a real client talking to a
 * practice server in the same process. A test starts a game, presses buttons by name, lets the
 * game's time pass and compares texts, pictures and sounds with what the player should get. Client
 * and server keep separate books: Game::Held reads the client's and practice::Held the server's,
 * so a change made directly on the server reaches the client through Deposit, a pushed message or
 * a restart. Answers can be delayed, dropped, refused or replaced, and this must be arranged
 * before the request that they are meant for. Mailed offers are built by Offer, and OpenWithAGift
 * opens the shop on one of them.
 */
#include "content/gcMain.pb.h"
#include "framework/assets/asset_folder_service.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/album/global_collection_feature.h"
#include "game/cars/garage_feature.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/shop_pack.h"
#include "game/guide/tooltip_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/offers/context_fields.h"
#include "game/payments/payments_service.h"
#include "game/payments/shop_model.h"
#include "game/player/user_level_feature.h"
#include "game/round/power_ups_feature.h"
#include "game/shop/shop_feature.h"
#include "game/shop/view/parcel_popup.h"
#include "game/shop/view/purchase_button.h"
#include "game/shop/view/shop_tab_view.h"
#include "practice/clock.h"
#include "practice/features/mail.h"
#include "practice/features/reports.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/cmdCashbackModifierGet.pb.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataPlayerStateChange.pb.h"
#include "protocol/cmdDataShopGet.pb.h"
#include "protocol/cmdDataShopPurchase.pb.h"
#include "protocol/cmdDataShopPurchaseConsume.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/assets/template.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/screen/canvas.h"
#include "stage/screen/image.h"
#include "stage/screen/surface.h"
#include "stage/screen/text.h"
#include "stage/widgets/input.h"
#include "stage/widgets/scroll_view.h"
#include "tests/game/flight.h"
#include "tests/game/game.h"
#include "tests/game/reading.h"
#include "tests/game/sound_recorder.h"

namespace Engine {
namespace {

// Holds the one game that a test plays. Tests that need a special start time or a hook on the
// server fill _game themselves and then call EnterLobby, as Enter does.
class ShopTest : public testing::Test {
protected:
    // Calling this again in a test destroys the previous game before the new one is built.
    // Pointers and references into the old game, such as features or scene objects, must not be
    // used afterwards. The fixed seed makes runs repeatable.
    void Enter(int level = 12, std::vector<std::string> options = {}) {
        _game.emplace([](Game&) {}, "assets", practice::Options{.seed = 1, .level = level, .more = std::move(options)});
        _game->EnterLobby(2);
    }
    // Defined further down, because it needs the function Offer.
    void OpenWithAGift(const char* shelf, ShopType type);

    // Optional because a game can't be built before the test has chosen its options, and because
    // emplace can then replace it with a new one in the middle of a test.
    std::optional<Game> _game;
};

TEST_F(ShopTest, BoughtCoinsArriveAsAParcel) {
    Enter(1);
    // Taken before the purchase, so that the wait below checks the exact gain of 55,000 and not a
    // total that depends on the starting amount.
    const std::int64_t before = Game::Held(ItemType::Coins);
    _game->Press("Coins");
    _game->WaitFor("Buy purse_of_coins");
    EXPECT_EQ(CompareWithScreen({{"BoostersTab/Closed/Words", "Level 10"}}), "")
        << "beginners can't buy boosters: they have the daub alert for free";
    _game->Press("Buy purse_of_coins");
    _game->WaitFor("ShopPurchaseConfirmPopup");
    EXPECT_EQ(CompareWithScreen({{"Host/Parcel", "shop/coins-purse"}, {"Paper/Bonus", ""}}), "")
        << "only the game on a web page shows a bonus";
    // Must exist before the button is pressed, or the first sound of the claim could be missed.
    // Each of the two sounds has to be heard exactly once: a parcel that is claimed twice, or a
    // counter that starts twice, would show up here.
    SoundRecorder sounds(*_game);
    _game->Press("Claim");
    _game->WaitUntil([&] { return Game::Held(ItemType::Coins) == before + 55'000; }, "the coins to arrive");
    const auto heard = sounds.Take();
    for (const char* const sound : {"sfx_claimGoods", "sfx_coinCounter"})
        EXPECT_EQ(std::ranges::count(heard, sound, &SoundRecorder::Effect::name), 1) << sound;
    _game->Pass(3);
    // A beginner starts with 20,000 coins. With the 55,000 from the purse that makes 75,000, which
    // the counter shortens to 75K.
    EXPECT_EQ(TextAt("CoinsCounter/Amount"), "75K");
    EXPECT_EQ(practice::Held(_game->OnServer(), "coins"), Game::Held(ItemType::Coins));
}

TEST_F(ShopTest, CarInAParcelIsShown) {
    Enter();
    // The hook sees messages of many types, and the cast yields null for the others, which stay as
    // they are. MergeFrom adds the car to what is already in the parcel instead of replacing it.
    _game->server.quirks.change = [](google::protobuf::Message& message) {
        if (auto* const parcel = dynamic_cast<pellavo::ShopPurchaseConsume*>(&message))
            parcel->mutable_receiveditems()->MergeFrom(practice::MakeItems({{"carAvatars/velvet_comet", 1}}));
    };
    for (const char* const button : {"Coins", "Buy purse_of_coins", "Claim"}) _game->Press(button);
    _game->WaitFor("DriveHome");
}

TEST_F(ShopTest, PacksShowTheirPointsAndStamps) {
    Enter(20, {"--points 500"});
    _game->Press("Coins");
    _game->WaitFor("Buy purse_of_coins");
    const std::string linen = "progression/loyalty/linen";
    EXPECT_EQ(CompareWithScreen({{"Buy purse_of_coins/Loyalty/LoyaltyIcon", linen}}), "");
    EXPECT_EQ(CompareWithScreen({{"Bonus/Percent", "+11%"}, {"Bonus/TierWord", ""}}), "")
        << "for the player's level and status";
    _game->Press("Info");
    _game->WaitFor("LevelTierLoyaltyBonusPopup");
    _game->Press("Close");
    // The next button lies in the shop beneath this popup, so the popup has to be gone before the
    // button is pressed.
    _game->WaitUntil([&] { return !_game->Shows("LevelTierLoyaltyBonusPopup"); }, "the shop to appear");
    _game->Press("Buy purse_of_coins");
    _game->WaitFor("ShopPurchaseConfirmPopup");
    EXPECT_EQ(CompareWithScreen(
                  {{"Both/Loyalty/Picture", linen}, {"Both/Loyalty/Number", "+100"}, {"Both/Stamps/Number", "+2"}}),
        "");
    // The stamp must be visible before the button gets its other pack. Otherwise the check for its
    // absence at the end would prove nothing.
    EXPECT_EQ(CompareWithScreen({{"Buy purse_of_coins/Stamps/Stamp", "offers/stamp"}}), "");
    // A button can get another pack, as on the wagons of the parcel train. Packs for credits have no stamps or points.
    const auto* const other = Game::GetFeature<GameContentFeature>()->TryGetShopPackByHri("power_ups_fifteen");
    // The view has already been filled with the purse. It must therefore hide what the new pack
    // lacks, and not only show what the new pack has.
    stage::Get<stage::Scene>().Find("Buy purse_of_coins")->Find<PurchaseButtonView>()->InjectShopPack(*other);
    EXPECT_EQ(CompareWithScreen({{"Buy purse_of_coins/Stamps", ""}, {"Buy purse_of_coins/Loyalty", ""}}), "");
}

// On a slow connection, the game's clock is ahead of the server's. The game must not request the sale before it has
// begun on the server.
TEST_F(ShopTest, SaleStartsWhileTheShopIsOpen) {
    // Midnight in UTC, when the sale begins. The game starts two minutes earlier, which leaves
    // time to reach the lobby and open the shop first.
    const practice::UtcTime parcelDay = std::chrono::sys_days{std::chrono::January / 27 / 2027};
    // Enter has no parameter for the network or the start time, so the game is built here. The
    // shortest and the longest delay are equal, which leaves nothing to chance: each delay is 1.5
    // seconds.
    _game.emplace([](Game& game) { game.network->SetFaults({.shortestDelay = 1.5, .longestDelay = 1.5}); }, "assets",
        practice::Options{.start = parcelDay - std::chrono::minutes(2), .seed = 1, .level = 12});
    _game->EnterLobby(2);
    _game->Press("Coins");
    // Without this check, the test would also pass if the sale were shown too early.
    EXPECT_FALSE(_game->Shows("Parcel day"));
    // Request the offers again just before the sale begins. The answer contains the old offers, and must not hide the
    // sale.
    _game->WaitUntil([&] { return _game->server.UtcNow() > parcelDay - std::chrono::seconds(5); }, "the last moment");
    Game::GetFeature<ShopFeature>()->RequestShopUpdate();
    // The test makes no further request from here on. The client has to fetch the sale by itself,
    // although it has just received an answer without it.
    _game->WaitFor("Parcel day");
    _game->Pass(1);
    // Three packs contain chests. The sale raises each from one chest to two, and the usual number
    // is still shown next to it.
    EXPECT_EQ(CompareWithScreen({{"Chests/ChestCount", "2|2|2"}, {"OldChests/OldChestCount", "1|1|1"}}), "");
    EXPECT_TRUE(_game->Shows("ShopSaleParcelDay_Icon(Clone)(Clone)")) << "the lobby must announce the sale, too";
}

TEST_F(ShopTest, PacksFromBeforeASaleAreFetchedAgain) {
    Enter();
    const auto shop = Game::GetFeature<ShopFeature>();
    pellavo::ShopGetResponse old;
    old.mutable_coins()->set_hri("old");
    // The time is in milliseconds, so the answer says that its packs were due for replacement half
    // a second ago. The client must ask again instead of keeping them.
    old.set_nextupdatetimestamp(practice::Now(_game->OnServer()) - 500);
    _game->server.AnswerNext("ShopGet", old);
    shop->RequestShopUpdate();
    _game->Pass(5);
    // AnswerNext replaces a single answer. The repeated request gets the server's usual packs, so
    // the old name must be gone.
    EXPECT_NE(shop->TryGetShopModel(ShopType::Coins)->Hri, "old");
}

TEST_F(ShopTest, OutdatedPacksAreIgnored) {
    Enter();
    const auto shop = Game::GetFeature<ShopFeature>();
    // The answer to this request is lost. When the client repeats the request, the server sends the same answer, which
    // is outdated by then.
    _game->server.DropNextAnswer("ShopGet");
    shop->RequestShopUpdate();
    // Long enough for the first request to be sent and its answer to be lost, but the second
    // request must still go out before the first is repeated.
    _game->Pass(1);
    pellavo::ShopGetResponse news;
    news.mutable_coins()->set_hri("new");
    _game->server.AnswerNext("ShopGet", news);
    shop->RequestShopUpdate();
    // Leaves time for the first request to be repeated and answered. That answer arrives last but
    // belongs to the older request, so the order of arrival must not decide which packs are kept.
    _game->Pass(30);
    EXPECT_EQ(shop->TryGetShopModel(ShopType::Coins)->Hri, "new");
}

TEST_F(ShopTest, UpdateWhileOpeningDuplicatesNoPack) {
    Enter();
    const auto shop = Game::GetFeature<ShopFeature>();
    // The delays let the answer arrive at different moments while the popup is being opened: at
    // once, or up to 0.4 seconds later. Packs that are built by the opening and again by the
    // update would appear twice.
    for (const double delay : {0.0, 0.1, 0.2, 0.3, 0.4}) {
        _game->server.DelayNext("ShopGet", delay);
        shop->RequestShopUpdate();
        shop->ShowShopPopup(ShopType::Coins);
        _game->Pass(3);
        int cards = 0;
        // The search covers the whole scene, including inactive objects, so it finds the pack of
        // power-ups although the shop has been opened at the coins. The comparison counts as 1 for
        // each object with that name.
        stage::Get<stage::Scene>().Root().ForEach(
            [&](const stage::Object& object) { cards += object.Name() == "Buy power_ups_fifteen"; });
        EXPECT_EQ(cards, 1) << delay;
        _game->Press("Close");
        _game->Pass(1);
    }
}

TEST_F(ShopTest, OutdatedCashbackRateIsIgnored) {
    Enter();
    const auto shop = Game::GetFeature<ShopFeature>();
    // The label is the only field that is set, and serves to tell the answers apart. It must be
    // called before FetchCashbackModifier, since it prepares the answer to the next request.
    const auto answer = [this](const char* label) {
        pellavo::CashbackModifierGetResponse rate;
        rate.set_label(label);
        _game->server.AnswerNext("CashbackModifierGet", rate);
    };
    // The answer to this request is lost. When the client repeats the request, the server sends the same answer, which
    // is outdated by then.
    _game->server.DropNextAnswer("CashbackModifierGet");
    shop->FetchCashbackModifier();
    _game->Pass(1);
    answer("new");
    shop->FetchCashbackModifier();
    _game->Pass(30);
    EXPECT_EQ(shop->CashbackModifier()->label(), "new");
    // Ignoring outdated answers must not make the client deaf to later ones: the next request in
    // order still has to change the rate.
    answer("newer");
    shop->FetchCashbackModifier();
    _game->Pass(1);
    EXPECT_EQ(shop->CashbackModifier()->label(), "newer");
}

TEST_F(ShopTest, PressedCountersShowTheExactAmount) {
    Enter(1);
    // The amounts cover an empty purse, a number with one separator and one with five digits. The
    // game must spell them out in full when the counter is pressed.
    constexpr std::pair<int, const char*> Amounts[] = {{0, ""}, {4200, "4,200"}, {12'345, "12,345"}};
    for (const auto& [amount, text] : Amounts) {
        // Grants the difference to the wanted amount. After the round with 4,200 gems, for
        // example, 8,145 are added to reach 12,345. If the player has more than wanted, the
        // difference is negative and takes gems away.
        practice::Grant(_game->OnServer(), {{"gems", amount - practice::Held(_game->OnServer(), "gems")}});
        // The grant above changed only the server's books. After a restart the client loads the
        // new amount from there.
        _game->StartAgain();
        _game->WaitFor("WorldTour");
        _game->Pass(2);
        _game->Press("Gems");
        _game->Press("GemsCounter");
        _game->Pass(0.2);
        // Must be looked up again in each round, because the restart has replaced the scene.
        const auto* const exact = stage::Get<stage::Scene>().Find("GemsCounter")->Descendant("Exact");
        EXPECT_EQ(exact->FindInChildren<stage::Text>()->VisibleText(), text);
    }
    for (const auto& [counter, text] : {std::pair{"CoinsCounter", "20,000"}, {"CreditsCounter", "30"}}) {
        _game->Press(counter);
        _game->Pass(0.2);
        EXPECT_EQ(TextAt(std::string(counter) + "/Exact"), text);
    }
    // Here the client learns of the grant at once, through Deposit. The exact amount is already on
    // the screen and must follow without another press: 30 credits and 5 more make 35.
    Game::GetService<InventoryBingoService>()->Deposit(practice::Grant(_game->OnServer(), {{"bingoCredits", 5}}));
    EXPECT_EQ(TextAt("CreditsCounter/Exact"), "35");
    _game->Press("ChestsCounter");
    _game->Pass(0.2);
    _game->CheckScreen("shop-chests-counter");
    const std::int64_t chests = Game::Held(ItemType::Chest);
    EXPECT_EQ(TextAt("ChestsCounter/Exact"), std::to_string(chests));
    Game::GetService<InventoryBingoService>()->Deposit(practice::Charge(_game->OnServer(), {{"chests/oak", -chests}}));
    EXPECT_EQ(CompareWithScreen({{"ChestsCounter/Amount", "0"}}), "");
    EXPECT_EQ(TextAt("ChestsCounter/Exact"), "0");
    _game->Press("VoucherCounter");
    _game->Pass(0.2);
    EXPECT_EQ(CompareWithScreen({{"VoucherCounter/Amount", "$2.00"}, {"Exact/Number", "$2.00"}}), "");
}

TEST_F(ShopTest, CountersCanBePressedWhileItemsFlyToThem) {
    Enter();
    Game::GetFeature<ShopFeature>()->ShowShopPopup(ShopType::Chests);
    _game->Press("Buy oak_chest");
    // The chests have been paid for by now but are still on their way to the counter.
    _game->Pass(0.6);
    stage::Object* const counter = stage::Get<stage::Scene>().Find("ChestsCounter");
    // A counter gets a canvas of its own while it is raised. The test stops here if there is none,
    // since pressing a counter that lies beneath the popup would say nothing about the flight.
    ASSERT_TRUE(counter->Find<stage::Canvas>()) << "the counter must be raised above the popup";
    EXPECT_TRUE(_game->TryPress(*counter));
    EXPECT_TRUE(counter->Descendant("Exact")->IsActive());
}

TEST_F(ShopTest, MixedPowerUpsShowAsOneAmount) {
    Enter();
    // The popup is filled directly, without a purchase, as only its contents matter here. The 75
    // power-ups are of mixed kinds, and the popup must add them up to one number.
    const auto sacks = Game::GetService<InventoryBingoService>()->Grant(practice::SomePowerUps(_game->OnServer(), 75));
    Game::GetService<IPopupService>()->Show(
        Game::GetService<IControllerFactory>()->Create<ShopPurchaseConsumePopupController>(
            Parcel{.Reward = sacks, .Stamps = 10}));
    _game->WaitFor("75");
    // Ten stamps fill the card, so a sentence takes the place of the number.
    EXPECT_EQ(CompareWithScreen({{"Stamps/Number", ""}, {"Stamps/Full", "Your stamp card is full"}}), "");
    _game->Press("Claim");
}

TEST_F(ShopTest, DoubleTapBuysOnePack) {
    Enter();
    _game->Press("PowerUps");
    _game->WaitFor("Buy power_ups_fifteen");
    _game->Pass(1);
    // Holds back the answer to the first purchase only. The second tap comes 0.1 seconds after the
    // first and so falls into the wait for that answer; in the second round the answer comes
    // without this delay.
    _game->server.DelayNext("ShopPurchase", 0.3);
    // The player starts with 30 credits and the pack costs 14: one purchase leaves 16, the next
    // one 2. The second round also shows that the button works again after the first purchase.
    for (const int left : {16, 2}) {
        for (int tap = 0; tap < 2; ++tap) {
            _game->TryPress("Buy power_ups_fifteen");
            _game->Pass(0.1);
        }
        _game->Pass(0.3);
        EXPECT_EQ(Game::Held(ItemType::BingoCredits), left) << "a double tap must buy only one pack";
    }
}

TEST_F(ShopTest, RepeatedTapsBuyOnePack) {
    Enter();
    _game->Press("PowerUps");
    _game->WaitFor("Buy power_ups_fifteen");
    _game->Pass(1);
    // One delay is used up by each purchase. Three are prepared so that purchases made by mistake
    // would be slow as well, and the conditions stay the same for all the taps.
    for (int answer = 0; answer < 3; ++answer) _game->server.DelayNext("ShopPurchase", 0.3);
    _game->Press("Buy power_ups_fifteen");
    // Eight taps at intervals of 0.15 seconds last 1.2 seconds, so they go on well after the
    // answer, which takes 0.3 seconds. They hit whatever is at that place by then, be it the
    // button or something that covers it.
    for (int tap = 0; tap < 8; ++tap) {
        _game->Pass(0.15);
        _game->TapSamePlaceAgain();
    }
    _game->Pass(1);
    EXPECT_EQ(Game::Held(ItemType::BingoCredits), 16);
}

TEST_F(ShopTest, MissingCreditsOpenTheirTab) {
    Enter();
    _game->Press("PowerUps");
    // With 30 credits the loop buys twice, at 30 and at 16, and stops at 2, which is less than the
    // price of 14. The limit of 20 ends the loop if a purchase fails to take any credits.
    for (int bought = 0; Game::Held(ItemType::BingoCredits) >= 14 && bought < 20; ++bought) {
        _game->Press("Buy power_ups_fifteen");
        _game->Pass(1);
    }
    _game->Press("Buy power_ups_fifteen");
    _game->WaitFor("Strip of credits");
    // The press that led to the credits must not have added any power-ups. Client and server have
    // to agree on the number of daubs.
    EXPECT_EQ(practice::Held(_game->OnServer(), "powerups/1"),
        dynamic_cast<BaseItemMapFeature&>(*Game::GetService<InventoryBingoService>()->GetItemFeature(ItemType::PowerUp))
            .GetAmount("1"));
}

// The shop opens with a pack for real money right where the player is tapping.
TEST_F(ShopTest, RepeatedTapsNeverSpendRealMoney) {
    // The first name is the button that is tapped, the second the pack that the shop then offers
    // for real money. Pressing that pack at the end shows that it did open, and that it can still
    // be bought on purpose once the hasty taps are over. The lambda reads _game anew at each call,
    // so it also works after Enter has replaced the game.
    const auto tapOn = [&](const char* button, const char* comes) {
        _game->TapRepeatedly(button);
        EXPECT_FALSE(Game::GetService<PaymentsService>()->IsBuying()) << button;
        _game->Press(comes);
    };
    Enter(18);
    stage::Get<stage::Surface>().Resize(540, 1170);
    _game->Pass(1);
    _game->Press("Coins");
    _game->Press("BoostersTab");
    _game->WaitFor("Buy hour_at_half_price");
    tapOn("Buy hour_at_half_price", "Buy barrow_of_gems");

    Enter();
    _game->Press("MyCar");
    _game->Press("Pack velvet_comet");
    _game->WaitFor("CarPurchasePopup");
    tapOn("Buy", "Buy strip_of_credits");

    Enter();
    // Leave enough for two cards.
    const std::int64_t coins = practice::Held(_game->OnServer(), "coins") - 500;
    // Takes all but 500 coins: of 20,000 coins, for example, 19,500 are charged. The result goes
    // to the client as well, since the client has to notice by itself that a third card is too
    // expensive.
    Game::GetService<InventoryBingoService>()->Deposit(practice::Charge(_game->OnServer(), {{"coins", coins}}));
    _game->Press("Play");
    tapOn("Buy 3", "Buy purse_of_coins");
}

// Builds a letter that shows up as a banner in the shop, for the coins unless the caller sets
// another shelf. With the type "claim" the goods are free, with "purchase" they cost money, and
// the value names the pack. The letter can be used once. It carries no identifier and no contents;
// callers add contents where they matter.
pellavo::MailboxMessage Offer(const char* key, const char* type, const char* value) {
    pellavo::MailboxMessage letter;
    letter.set_type("bulletin");
    letter.set_displaytarget("shopStatic");
    letter.set_shop("coins");
    letter.set_purchaselimit(1);
    letter.mutable_asset()->set_name("ShopOffer");
    auto& entry = *letter.mutable_asset()->add_context();
    entry.set_key(key);
    entry.set_type(type);
    entry.set_value(value);
    return letter;
}

TEST_F(ShopTest, BoughtOfferDisappearsAfterClosingTheShop) {
    Enter();
    _game->Press("Play");
    _game->WaitFor("Buy 1");
    const auto shop = Game::GetFeature<ShopFeature>();
    // Asks the client's inbox and not the screen, so it works while the shop is closed, both
    // before the offer is shown and after it has been taken.
    const auto isOffered = [&] { return !shop->GetShopInboxMessages(ShopType::Coins, true, false).empty(); };
    practice::SendMail(_game->OnServer(), Offer("goods", "purchase", "purse_of_coins"));
    _game->WaitUntil(isOffered, "the offer to arrive");
    shop->ShowShopPopup(ShopType::Coins);
    _game->WaitFor("Take");
    EXPECT_EQ(CompareWithScreen({{"Goods", "55K coins"}}), "");
    pellavo::ShopPurchaseRequest purchase;
    // The handler writes to a local variable, so it has to be removed before this test ends: the
    // game outlives the variable. If there were several requests, the last one would remain, as
    // parsing replaces the previous contents.
    _game->server.onTraffic = [&](const practice::Traffic& traffic) {
        if (traffic.name == "ShopPurchase" && traffic.kind == practice::Traffic::Request)
            purchase.ParseFromString(traffic.payload);
    };
    // The answer is still three seconds away when the shop is closed two lines below. The purchase
    // must be completed, and the offer removed, without the screen on which it began.
    _game->server.DelayNext("ShopPurchase", 3);
    _game->Press("Take");
    _game->PressKey(stage::Key::Escape);
    _game->Pass(5);
    EXPECT_FALSE(isOffered());
    EXPECT_NE(purchase.mailboxmessageid(), "") << "the server must know which offer was taken";
    _game->server.onTraffic = {};
}

// One offer is free, the other costs money. Each disappears when it has been taken.
TEST_F(ShopTest, MailedOffersAppearInTheirTab) {
    Enter();
    const auto shop = Game::GetFeature<ShopFeature>();
    // The contents are given twice: in the package itself, and in the map under the name that the
    // goods field refers to.
    auto gift = Offer("goods", "claim", "email_verified");
    *gift.mutable_package()->mutable_items() = practice::MakeItems({{"coins", 500}});
    (*gift.mutable_shoppackitems())["email_verified"] = gift.package().items();
    practice::SendMail(_game->OnServer(), gift);
    _game->WaitUntil([&] { return shop->HasFreeClaim(ShopType::Coins); }, "the gift");
    // A tab shows one label at most, and a free gift goes before a sale. The credits have an offer
    // of their own that doesn't come from this test's letter.
    EXPECT_EQ(CompareWithScreen({{"Coins/Free/Words", "Free"}, {"Coins/Sale", ""}, {"Credits/Free", ""},
                  {"Credits/Sale/Words", "Offer"}, {"Gems/Free", ""}, {"Gems/Sale", ""}}),
        "");
    const std::int64_t before = Game::Held(ItemType::Coins);
    _game->Press("Coins");
    _game->WaitFor("Take");
    EXPECT_EQ(CompareWithScreen({{"CoinsTab/Free/Words", "Free"}, {"CoinsTab/Sale", ""}, {"CreditsTab/Free", ""},
                  {"CreditsTab/Sale/Words", "Offer"}, {"GemsTab/Free", ""}, {"GemsTab/Sale", ""}}),
        "");
    // After a refusal, the player can try again.
    _game->server.RefuseNext("MailboxClaim", 1);
    // The first press is refused, the second closes the message, the third claims the gift. The
    // refusal must neither use up the offer nor leave its button locked.
    for (const char* const button : {"Take", "Ok", "Take"}) _game->Press(button);
    _game->WaitUntil([&] { return Game::Held(ItemType::Coins) == before + 500; }, "the gift");
    _game->WaitUntil([&] { return !_game->Shows("ShopOffer"); }, "the offer to disappear");
    EXPECT_FALSE(shop->HasFreeClaim(ShopType::Coins));
    EXPECT_EQ(CompareWithScreen({{"CoinsTab/Free", ""}}), "");
    _game->Press("Close");
    _game->Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Coins/Free", ""}}), "");

    // The pack contains coins but is offered among the gems, so the label must follow the shelf
    // named in the letter and not the goods.
    auto sale = Offer("goods", "purchase", "purse_of_coins");
    sale.set_shop("gems");
    auto& price = *sale.mutable_asset()->add_context();
    price.set_key("price");
    price.set_value("purse_of_coins");
    // Copies the contents of each coin pack under its name, as the client knows them at this
    // moment. The offer looks up its goods there.
    for (const auto& pack : shop->TryGetShopModel(ShopType::Coins)->Packs)
        (*sale.mutable_shoppackitems())[pack->ShopPack->Hri()] = *pack->Items;
    // The sale begins while the shop is open.
    _game->Press("Coins");
    _game->WaitFor("GemsTab");
    practice::SendMail(_game->OnServer(), sale);
    _game->Pass(3);
    EXPECT_EQ(CompareWithScreen({{"GemsTab/Sale/Words", "Offer"}}), "");
    _game->Press("Close");
    _game->Press("Gems");
    _game->Press("Take");
    _game->WaitFor("ShopPurchaseConfirmPopup");
    _game->Press("Claim");
    // Compares the two books instead of naming an amount: the purchase is complete for the player
    // when the client has caught up with the server.
    _game->WaitUntil([&] { return Game::Held(ItemType::Coins) == practice::Held(_game->OnServer(), "coins"); },
        "the coins to arrive");
    _game->WaitUntil([&] { return !_game->Shows("ShopOffer"); }, "the offer to disappear");
    _game->Pass(1);
    EXPECT_EQ(CompareWithScreen({{"GemsTab/Sale", ""}}), "");
}

// Reads the number from the screen, not from the inventory. The row must be visible, and the text
// must begin with a number, or stoll throws. A shortened "99+" would be read as 99, so it suits
// small amounts only.
std::int64_t ShownDaubPowerUps() {
    const stage::Object& daubs = *stage::Get<stage::Scene>().Find("BasicRow")->Descendant("Daub/Number");
    return std::stoll(daubs.Find<stage::Text>()->GetText());
}

TEST_F(ShopTest, FreeLabelOpensTheFreeOffer) {
    Enter();
    auto gift = Offer("goods", "claim", "handful_of_power_ups");
    gift.set_shop("powerups");
    *gift.mutable_package()->mutable_items() = practice::MakeItems({{"powerups/1", 3}});
    practice::SendMail(_game->OnServer(), gift);
    _game->WaitUntil([] { return Game::GetFeature<ShopFeature>()->HasFreeClaim(ShopType::Powerups); }, "the gift");
    // The word "Free" hangs below the counter, and is part of the same button.
    _game->Press(*stage::Get<stage::Scene>().Find("PowerUps")->Descendant("Free"));
    _game->WaitFor("A few power-ups");
    EXPECT_TRUE(_game->Shows("ShopOffer"));
    // Fifteen seconds are longer than the offer's usual turn. The turn must not run out while the
    // player can't see the offer.
    _game->Press("CoinsTab");
    _game->Pass(15);
    _game->Press("PowerUpsTab");
    EXPECT_TRUE(_game->Shows("ShopOffer")) << "the offer must wait while another tab is open";
    auto& tab = *stage::Get<stage::Scene>().Find("Take")->FindInParents<ShopTabView>();
    // Moves the list to a known place and notes where it ended up. The later comparison is exact,
    // so even a small shift of the packs makes the test fail.
    tab.ReturnTo({1, 1});
    const float scrolled = tab.Place().x;
    _game->Press("Take");
    _game->WaitFor("BasicRow");
    EXPECT_EQ(tab.Place().x, scrolled) << "the list must not move: the next tap would buy another pack";
    EXPECT_EQ(ShownDaubPowerUps(), practice::Held(_game->OnServer(), "powerups/1"));
    // While there is an offer, it takes turns with the player's power-ups.
    _game->Pass(17);
    EXPECT_FALSE(_game->Shows("ShopOffer")) << "the gift has been claimed";
}

// Starts a new game and opens the shop on a shelf with a free gift. Both parameters must mean the
// same shelf, once as the server writes it and once as the client's type, or the wait for the gift
// can't succeed. The shop opens after the gift has arrived, so the offer is there from the
// beginning.
void ShopTest::OpenWithAGift(const char* shelf, ShopType type) {
    Enter();
    auto gift = Offer("goods", "claim", "email_verified");
    gift.set_shop(shelf);
    practice::SendMail(_game->OnServer(), gift);
    const auto shop = Game::GetFeature<ShopFeature>();
    _game->WaitUntil([&] { return shop->HasFreeClaim(type); }, "the gift");
    shop->ShowShopPopup(type);
    _game->WaitFor("ShopOffer");
}

TEST_F(ShopTest, InventoryCountsBoughtPowerUpsOnce) {
    OpenWithAGift("powerups", ShopType::Powerups);
    // By now the offer's turn is over, and the inventory with the numbers to be read has taken its
    // place.
    _game->Pass(11);
    // The expected text is the plain number on the server. That works for up to 99 power-ups, as
    // larger amounts are shown as "99+".
    const std::string place = "DoubleXp/Badge/Number",
                      before = std::to_string(practice::Held(
                          _game->OnServer(), "powerups/" + PowerUpTypeUtils::ToId(PowerUpType::DoubleXp)));
    SoundRecorder sounds(*_game);
    _game->Press("Buy power_ups_fifteen");
    _game->WaitFor("PowerupPurchaseAnimation(Clone)");
    EXPECT_EQ(TextAt(place), before) << "the power-ups haven't landed yet";
    _game->WaitFor("Sparks");
    _game->Pass(5);
    EXPECT_NE(TextAt(place), before);
    EXPECT_EQ(ShownDaubPowerUps(), practice::Held(_game->OnServer(), "powerups/1"));
    // A set keeps equal times once, so power-ups that land at the same moment count as one
    // landing. Of the fifteen in the pack, at least eleven must have a moment of their own.
    std::set<double> landings;
    for (const auto& effect : sounds.Take())
        if (effect.name == "sfx_powerupPurchaseLand") landings.insert(effect.time);
    EXPECT_GT(landings.size(), 10U) << "the power-ups land one after the other";
}

TEST_F(ShopTest, InventoryShowsEachPowerUpAndTheTotals) {
    Enter();
    // Give the player a different number of each kind of power-up, and very many of the last one.
    for (int kind = 1; kind <= practice::KindsOfPowerUps; ++kind)
        Game::GetService<InventoryBingoService>()->Deposit(practice::Grant(
            _game->OnServer(), {{"powerups/" + std::to_string(kind), kind < practice::KindsOfPowerUps ? kind : 100}}));
    Game::GetFeature<ShopFeature>()->ShowShopPopup(ShopType::Powerups);
    _game->WaitFor("BasicRow");
    // Each row has a total and the kinds that belong to it. A kind that is moved to another row
    // has to be moved here as well, or both totals will be wrong.
    const std::pair<const char*, std::vector<PowerUpType>> rows[] = {
        {"BasicTotal", {PowerUpType::Daub, PowerUpType::DoublePayout, PowerUpType::Coins, PowerUpType::Houses,
                           PowerUpType::DoubleDaub}},
        {"AdvancedTotal",
            {PowerUpType::DoubleXp, PowerUpType::BingoCredits, PowerUpType::Shuffler, PowerUpType::Joker}},
        {"UniqueTotal", {PowerUpType::Nitro, PowerUpType::InstanceBingo}}};
    Sights expected;
    for (const auto& [place, kinds] : rows) {
        std::int64_t total = 0;
        for (const PowerUpType kind : kinds) {
            const std::int64_t held = practice::Held(_game->OnServer(), "powerups/" + PowerUpTypeUtils::ToId(kind));
            // The badge is shortened above 99, but the total is not: a kind with 100 pieces shows
            // "99+" and still adds 100 to its row.
            expected.emplace_back(
                stage::EnumName(kind) + "/Badge/Number", held > 99 ? std::string("99+") : std::to_string(held));
            total += held;
        }
        expected.emplace_back(place, std::to_string(total));
    }
    EXPECT_EQ(CompareWithScreen(expected), "");
    // The opacity of an icon in the inventory. It is compared with that of a kind the player still
    // has, so the test doesn't depend on the exact shade.
    const auto alpha = [](const char* icon) {
        return stage::Get<stage::Scene>().Find("BasicRow")->Descendant(icon)->Find<stage::Image>()->GetColor().a;
    };
    const std::string houses = "powerups/" + PowerUpTypeUtils::ToId(PowerUpType::Houses);
    // Charges exactly what the server holds, so that none is left, and tells the client. The icon
    // must change while the inventory is open.
    Game::GetService<InventoryBingoService>()->Deposit(
        practice::Charge(_game->OnServer(), {{houses, practice::Held(_game->OnServer(), houses)}}));
    EXPECT_LT(alpha("Houses/Icon"), alpha("DoublePayout/Icon")) << "a power-up must look faded if none is left";
    // Two descriptions in a row: the second replaces the first after two seconds and must get its
    // full time. It is still there 2.7 seconds after its own press, and gone after 4.7. If the end
    // of the first one hid the second, it would vanish too early.
    _game->Press("DoublePayout");
    _game->Pass(2);
    _game->Press("Houses");
    _game->Pass(0.2);
    _game->CheckScreen("shop-houses");
    _game->Pass(2.5);
    EXPECT_EQ(TextAt("Description"), "Houses: squares that pay on the way home");
    _game->Pass(2);
    EXPECT_FALSE(_game->Shows("Houses: squares that pay on the way home"));
}

TEST_F(ShopTest, BuyingShowsTheInventoryInsteadOfTheOffer) {
    // Power-ups and boosters behave alike but have their own inventory, sound and flying icon. The
    // members are unpacked by position in the loop below, so their order must match there.
    const struct {
        const char *shelf, *pack, *place, *sound, *flying;
        ShopType type;
    } cases[] = {
        {"powerups", "Buy power_ups_fifteen", "ShopPowerupsInventory(Clone)", "sfx_powerupPurchase",
            "PowerupPurchaseAnimation(Clone)/Icon", ShopType::Powerups},
        {"boosters", "Buy hour_of_double_xp", "ShopBoostersInventory(Clone)", "sfx_purchaseBoosts",
            "BoosterPurchaseAnimation(Clone)/Icon", ShopType::Boosters},
    };
    for (const auto& [shelf, pack, place, sound, flying, type] : cases) {
        SCOPED_TRACE(shelf);
        OpenWithAGift(shelf, type);
        // The offer and the inventory share one place, and the offer has the first turn. The
        // purchase must bring the inventory forward before its turn.
        EXPECT_FALSE(_game->Shows(place));
        _game->Pass(1);
        EXPECT_EQ(CompareWithScreen({{"ShopOffer(Clone)/Goods", "20 credits"}}), "");
        auto& tab = *stage::Get<stage::Scene>().Find("Take")->FindInParents<ShopTabView>();
        tab.ReturnTo({1, 1});
        const float scrolled = tab.Place().x;
        SoundRecorder sounds(*_game);
        // Taken anew for each shelf, since OpenWithAGift has started another game.
        auto& scene = stage::Get<stage::Scene>();
        _game->Press(pack);
        // Follows the icons from the card of the pack to the inventory. The inventory is looked up
        // before the flight is watched, so it must already exist right after the press, or there
        // would be nothing to fly to.
        EXPECT_EQ(CompareFlight(*_game, flying, *scene.Find(pack)->Parent(), *scene.Find(place)), "");
        _game->Pass(1);
        EXPECT_TRUE(sounds.Heard(sound));
        EXPECT_TRUE(_game->Shows(place));
        EXPECT_FALSE(_game->Shows("ShopOffer"));
        EXPECT_EQ(tab.Place().x, scrolled) << "the list must not move: the player may want another pack";
        // The purchase only interrupts the offer, which hasn't been claimed and must get its turn
        // again.
        _game->WaitFor("ShopOffer");
        // Parts of the inventory grow when something lands on them. By now each must be back near
        // its normal size of 1, even if several landings followed each other quickly.
        scene.Find(place)->ForEach([](const stage::Object& part) {
            EXPECT_LT(part.GetTransform().LocalScale().x, 1.1f) << part.Name() << " must shrink again";
        });
    }
}

// Two offers in the same tab take turns.
TEST_F(ShopTest, PressedOfferStopsSliding) {
    Enter();
    auto gift = Offer("goods", "claim", "email_verified");
    *gift.mutable_package()->mutable_items() = practice::MakeItems({{"coins", 500}});
    for (int i = 0; i < 2; ++i) practice::SendMail(_game->OnServer(), gift);
    _game->Pass(3);
    const std::int64_t before = Game::Held(ItemType::Coins);
    _game->Press("Coins");
    _game->WaitFor("ShopOffer");
    const stage::Object& button = *stage::Get<stage::Scene>().Find("Take");
    // Calculated anew at each call, because the button moves with its banner. The result is in
    // pixels of the screen, as the touches below need it.
    const auto place = [&] { return stage::Camera::WorldToScreen(button.GetTransform().Position()); };
    _game->Pass(1);
    const stage::Vector2 seen = place();
    // A shift of more than one pixel to the left shows that the slide has begun, and a little
    // later the old place no longer matches the button's own place.
    _game->WaitUntil([&] { return place().x < seen.x - 1; }, "the next offer to slide in");
    _game->Pass(0.2);
    auto& input = stage::Get<stage::Input>();
    // The finger goes down where the button was before the slide and stays there for a second. The
    // banners must stand still meanwhile, or the release would meet another object than the touch
    // did and claim nothing. The exact gain of 500 shows that only one of the two gifts was
    // claimed.
    input.FeedTouch(1, stage::TouchPhase::Began, seen);
    _game->Pass(1);
    input.FeedTouch(1, stage::TouchPhase::Ended, seen);
    _game->WaitUntil([&] { return Game::Held(ItemType::Coins) == before + 500; }, "the gift");
}

TEST_F(ShopTest, OfferStaysWhileATipCoversIt) {
    OpenWithAGift("powerups", ShopType::Powerups);
    const auto guides = Game::GetFeature<TooltipFeature>();
    guides->ShowTooltip({.TooltipId = "newlobby_shop", .GhostGuide = true});
    _game->WaitUntil([&] { return guides->IsTooltipPlaying(); }, "the tip to appear");
    // Without the tip, the inventory would have replaced the offer long before. The turn must be
    // suspended while the player can't reach the banner.
    _game->Pass(20);
    EXPECT_TRUE(_game->Shows("ShopOffer"));
    guides->ForcefullyStop();
    // The turns must go on as soon as the tip is gone. The offer has to come back later as well,
    // so the pause must not have ended them for good.
    _game->WaitUntil([&] { return !_game->Shows("ShopOffer"); }, "the inventory to replace the offer");
    _game->Press("Houses");
    _game->WaitFor("ShopOffer");
}

TEST_F(ShopTest, OfferDisappearsWhenItExpires) {
    Enter();
    auto gift = Offer("goods", "claim", "email_verified");
    gift.set_shop("gems");
    // Expires 20 seconds from now by the server's clock, in milliseconds. This leaves time for the
    // letter to arrive and the shop to open.
    gift.set_expiresat(practice::Now(_game->OnServer()) + 20'000);
    practice::SendMail(_game->OnServer(), gift);
    const auto shop = Game::GetFeature<ShopFeature>();
    _game->WaitUntil([&] { return shop->HasFreeClaim(ShopType::Gems); }, "the gift");
    shop->ShowShopPopup(ShopType::Gems);
    _game->WaitFor("ShopOffer");
    // A tenth of a second past the end, so that the check below doesn't fall on the very moment of
    // expiry. The claim must end at once, although the banner may remain a little longer.
    const auto isOver = [&] { return practice::Now(_game->OnServer()) > gift.expiresat() + 100; };
    _game->WaitUntil(isOver, "the offer to expire");
    EXPECT_FALSE(shop->HasFreeClaim(ShopType::Gems));
    // The banner disappears a second after the offer has expired.
    _game->WaitUntil(
        [&] { return practice::Now(_game->OnServer()) > gift.expiresat() + 2'000; }, "the offer to expire");
    EXPECT_FALSE(_game->Shows("ShopOffer"));
    // Without the banner all the packs of gems fit on the page, so there is no arrow to further
    // ones.
    EXPECT_EQ(CompareWithScreen({{"GemsPage/Further", ""}, {"GemsTab/Free", ""}}), "")
        << "the packs take up the room of the offer";
}

// If a bulletin's image already shows the price, the bulletin has a plain button without a price.
TEST_F(ShopTest, PlainButtonAcceptsMoneyAndVouchers) {
    Enter();
    // Builds a small bulletin by hand, as no real one is needed: a button whose field finds the
    // button and the voucher icon by their names in the template.
    stage::Object& bulletin = stage::ParseTemplate(R"({
        "ShopBonusView": {},
        "children": [{
            "name": "Buy", "Image": {}, "ExtendedButton": {},
            "PurchaseButtonContextField": { "_button": "Buy", "_voucherIcon": "Voucher" },
            "children": [{ "name": "Voucher" }]
        }] })",
        "bulletin")
                                  ->Instantiate();
    auto& field = *bulletin.FindInChildren<PurchaseButtonContextField>();
    // Sets the context before each click, as the field decides there whether the player's vouchers
    // cover the price. After a grant of vouchers, a click alone would not show whether the icon
    // has changed.
    const auto press = [&] {
        field.SetContext(*bulletin.Find<ViewBase>(), {.Value = "purse_of_coins", .ID = "7"});
        field.GetObject().Find<ExtendedButton>()->OnClick.Raise();
    };
    const stage::Object& voucher = *field.GetObject().Child("Voucher");

    press();
    EXPECT_FALSE(voucher.IsActive());
    _game->Press("Claim");
    // The pack costs $4.99, and vouchers are counted in cents. A player with 200 cents gets 299
    // more, so that the payment leaves exactly nothing.
    const std::int64_t missing = 499 - Game::Held(ItemType::Voucher);
    Game::GetService<InventoryBingoService>()->Deposit(
        practice::Grant(_game->OnServer(), practice::Amounts{{"voucherCents", missing}}));
    press();
    EXPECT_TRUE(voucher.IsActive());
    _game->Press("Use");
    _game->Press("Claim");
    _game->WaitUntil([&] { return Game::Held(ItemType::Coins) == practice::Held(_game->OnServer(), "coins"); },
        "the coins to arrive");
    EXPECT_EQ(Game::Held(ItemType::Voucher), 0);
    // If the screen that sold the pack is gone, the popup with the purchase waits until the current popup has closed.
    _game->WaitFor("GoOn");
    _game->Pass(1);
    press();
    // The references to the field and its icon end here, so nothing below may use them. The
    // purchase has begun by now and must be completed without its button.
    bulletin.Destroy();
    _game->Press("GoOn");
    _game->Press("Claim");
    _game->WaitUntil([&] { return Game::Held(ItemType::Coins) == practice::Held(_game->OnServer(), "coins"); },
        "the coins to arrive");
    // A payment with vouchers is not reported as revenue.
    const auto& told = _game->server.Part<practice::Reports>().Told["attribution/event"];
    const auto isSale = [](const std::string& event) { return event.find("af_purchase") != std::string::npos; };
    // Three packs were bought, the second with vouchers, so two sales remain.
    EXPECT_EQ(std::ranges::count_if(told, isSale), 2);
}

// The player gets what the shop promised, even if the payment ends on the next day.
TEST_F(ShopTest, SaleStillCountsIfItEndsDuringPayment) {
    using namespace std::chrono;
    // The last half minute of a Sunday.
    const practice::UtcTime sunday = sys_days(2025y / January / 5) + 23h + 59min + 30s;
    _game.emplace([](Game&) {}, "assets", practice::Options{.start = sunday, .seed = 1, .level = 1});
    _game->EnterLobby(2);
    const std::int64_t before = Game::Held(ItemType::Coins);
    _game->Press("Coins");
    _game->WaitFor("ShopSaleNightFair");
    // Keeps the payment open until after midnight. The pack was ordered during the sale and is
    // delivered after it.
    _game->server.DelayNext("ShopPurchase", 12);
    _game->Press("Buy purse_of_coins");
    _game->Press("Claim");
    // The sale adds a quarter: 55,000 coins become 68,750. With the amount of the next day, only
    // 55,000 would arrive and the wait would fail.
    _game->WaitUntil([&] { return Game::Held(ItemType::Coins) == before + 55'000 * 5 / 4; }, "the coins to arrive");
    _game->WaitUntil([&] { return !_game->Shows("ShopSaleNightFair"); }, "the sale to end on Monday");
    EXPECT_EQ(practice::Held(_game->OnServer(), "coins"), Game::Held(ItemType::Coins));
}

// The sale ends while the question about vouchers covers the shop.
TEST_F(ShopTest, PurchaseIsRefusedIfItsSaleHasEnded) {
    using namespace std::chrono;
    const practice::UtcTime sunday = sys_days(2025y / January / 5) + 23h + 59min + 30s;
    // Each way of paying is refused with a message of its own, so both are tried, each in a new
    // game that starts before midnight again.
    for (const auto& [way, answer] : {std::pair{"Pay", "PurchaseNotAllowedPopup"}, {"Use", "Purchase not completed"}}) {
        _game.emplace([](Game&) {}, "assets", practice::Options{.start = sunday, .seed = 1, .level = 1});
        _game->EnterLobby(2);
        // Covers the price of $4.99 in full, whatever the player had before. This makes the shop
        // ask how to pay.
        Game::GetService<InventoryBingoService>()->Deposit(
            practice::Grant(_game->OnServer(), practice::Amounts{{"voucherCents", 499}}));
        const std::int64_t coins = Game::Held(ItemType::Coins), vouchers = Game::Held(ItemType::Voucher);
        _game->Press("Coins");
        _game->WaitFor("ShopSaleNightFair");
        _game->Press("Buy purse_of_coins");
        _game->WaitFor("VoucherPopup");
        // The popup must stay open while the shop beneath it changes, because the answer is to be
        // given after the end of the sale.
        _game->WaitUntil([&] { return !_game->Shows("ShopSaleNightFair"); }, "the sale to end on Monday");
        EXPECT_EQ(
            CompareWithScreen({{"VoucherPopup/Paper/Words", "This costs $4.99. Your vouchers will cover it."}}), "");
        _game->Press(way);
        _game->WaitFor(answer);
        // Read from the server, where a mistaken payment would be recorded. Neither coins may be
        // added nor vouchers taken.
        EXPECT_EQ(practice::Held(_game->OnServer(), "coins"), coins) << way;
        EXPECT_EQ(practice::Held(_game->OnServer(), "voucherCents"), vouchers) << way;
    }
}

// The first banner has to be the one that explains why amounts are crossed out.
TEST_F(ShopTest, DailySaleComesBeforeTheIslandSale) {
    // The order must not depend on which banner has loaded first. One round runs without delays,
    // and in the others one of the two banners arrives late.
    for (const std::string slow : {"", "ShopSaleNightFair", "ShopSaleIsland"}) {
        Enter(12, {"--sale night_fair"});
        // An empty name is checked first, because each file name ends with it and the delay would
        // apply to all of them.
        std::dynamic_pointer_cast<AssetFolderService>(Game::GetService<IAssetBundlesService>())->DebugDelivery =
            [&](const std::string& file) { return !slow.empty() && file.ends_with(slow) ? 0.1 : 0; };
        _game->Press("Coins");
        _game->WaitFor("Buy trunk_of_coins");
        _game->Pass(1);
        EXPECT_TRUE(_game->Shows("ShopSaleNightFair")) << "slow: " << slow;
    }
}

TEST_F(ShopTest, NewTierRaisesTheAmountsInPacks) {
    // The tier rises once while the player only looks at the shop, and once while a payment is
    // under way. An update that is put off during the payment must be made up for afterwards.
    for (const bool isBuying : {false, true}) {
        Enter(4);
        _game->Press("Coins");
        _game->WaitFor("20K");
        if (isBuying) {
            _game->server.DelayNext("ShopPurchase", 4);
            _game->Press("Buy purse_of_coins");
            _game->Pass(0.5);
            EXPECT_FALSE(_game->TryPress("CreditsTab")) << "the shop must be covered while the player pays";
        }
        pellavo::GameSummaryResponse summary;
        practice::GainXp(_game->OnServer(), 80, summary);
        // The amounts below depend on the new tier. If the experience weren't enough to reach it,
        // waiting for them would be pointless.
        ASSERT_EQ(practice::LevelTierOf(_game->OnServer()), 2);
        if (isBuying) _game->Press("Claim");
        _game->WaitFor("40.8K");
    }
}

TEST_F(ShopTest, LevelUnlocksAppearImmediately) {
    Enter(8);
    const auto garage = Game::GetFeature<GarageFeature>();
    EXPECT_TRUE(garage->CarShopCategories().empty());
    EXPECT_FALSE(_game->Shows("ChangeJar"));
    practice::LiftToLevel(_game->OnServer(), 10);
    // No round is played here, so the test raises the event that tells the client about its new
    // level. The server has to be at level 10 first, as the client may ask it for what is new.
    Game::GetFeature<UserLevelFeature>()->OnUserLevelChanged.Raise(10);
    _game->Pass(1);
    EXPECT_FALSE(garage->CarShopCategories().empty());
    EXPECT_TRUE(_game->Shows("ChangeJar"));
}

// Sales may begin or end while the player looks at packs further along the shelf.
TEST_F(ShopTest, UpdateKeepsTheScrollPosition) {
    Enter(1);
    _game->Press("Coins");
    _game->WaitFor("Buy purse_of_coins");
    _game->Pass(2);
    auto& view = *stage::Get<stage::Scene>().Find("Buy purse_of_coins")->FindInParents<stage::ScrollView>();
    // Scrolls to the middle from left to right and leaves the height as it is.
    view.SetNormalizedPosition({0.5f, view.NormalizedPosition().y});
    _game->Pass(1);
    const float before = view.Content()->AnchoredPosition().x;
    // The content moves to the left when the player scrolls on, so its place is negative. If it
    // had hardly moved, a list that jumps back to the start would go unnoticed.
    ASSERT_LT(before, -50);
    Game::GetFeature<ShopFeature>()->RequestShopUpdate();
    _game->Pass(5);
    // The same scroll view is read before and after the update. The packs in it may be replaced,
    // but the view itself has to survive.
    EXPECT_NEAR(view.Content()->AnchoredPosition().x, before, 1);
}

TEST_F(ShopTest, PacksAreNeverCutOff) {
    Enter();
    _game->Press("Coins");
    // A long phone, a common wide screen and a nearly square tablet, with the ratios 20:9, 16:9
    // and 4:3. The shop is open all the time, so it must adapt to each new size.
    for (const auto& [width, height] : {std::pair{2400, 1080}, {1920, 1080}, {2048, 1536}}) {
        stage::Get<stage::Surface>().Resize(width, height);
        for (const char* const tab : {"CoinsTab", "PowerUpsTab"}) {
            _game->Press(tab);
            _game->Pass(1);
            stage::Get<stage::Scene>().Root().ForEach([&](const stage::Object& goods) {
                if (goods.Name() != "Goods" || !goods.IsActiveInHierarchy()) return;
                const float room = goods.Parent()->GetRect()->Width();
                // A shelf with few packs would always fit and prove nothing. The assertion leaves
                // only this function, so the search goes on with the next object.
                ASSERT_GT(goods.ChildCount(), 3U);
                for (std::size_t i = 0; i < goods.ChildCount(); ++i) {
                    const stage::RectTransform& pack = *goods.Child(i)->GetRect();
                    // The anchored place refers to the pivot, so the pivot's share of the width is
                    // taken off to get the left edge. A pack of width 200 at 150, with its pivot
                    // in the middle, reaches from 50 to 250.
                    const float left = pack.AnchoredPosition().x - pack.Pivot().x * pack.Width();
                    // A pack must end inside the visible room or begin beyond it. If the room is
                    // 1,000 wide, a pack of width 200 may begin at 800 or at 1,000, but not at
                    // 900.
                    EXPECT_TRUE(left + pack.Width() <= room || left >= room) << tab << " " << width << " " << i;
                }
            });
        }
    }
}

TEST_F(ShopTest, ArrowsScrollToHiddenPacks) {
    Enter(12, {"--sale night_fair"});
    stage::Get<stage::Surface>().Resize(1920, 1080);
    _game->Press("Coins");
    _game->Pass(1);
    // A pack counts as seen if it could be pressed now. It exists in the scene either way, so
    // finding it would not be enough.
    const auto isSeen = [&](const char* pack) { return _game->CanPress(*stage::Get<stage::Scene>().Find(pack)); };
    EXPECT_TRUE(isSeen("Buy pocket_of_coins") && !isSeen("Buy trunk_of_coins"));
    EXPECT_EQ(CompareWithScreen({{"CoinsPage/Back", ""}, {"CoinsPage/Further", "knob"}}), "");
    _game->Press("Further");
    // A second, hasty tap. The arrow may be gone already, so it is allowed to miss, and it must
    // not scroll the list past its end or back again.
    _game->TryPress("Further");
    _game->Pass(1);
    EXPECT_TRUE(!isSeen("Buy pocket_of_coins") && isSeen("Buy trunk_of_coins"));
    EXPECT_EQ(CompareWithScreen({{"CoinsPage/Back", "knob"}, {"CoinsPage/Further", ""}}), "");
    _game->Press("Back");
    _game->Pass(1);
    EXPECT_TRUE(isSeen("Buy pocket_of_coins") && !isSeen("Buy trunk_of_coins"));
}

// While the voucher popup is open, the shop replaces its packs, and with them the button that was pressed.
TEST_F(ShopTest, UpdateDuringTheVoucherQuestionKeepsThePurchase) {
    Enter(20);
    Game::GetService<InventoryBingoService>()->Deposit(
        practice::Grant(_game->OnServer(), practice::Amounts{{"voucherCents", 499}}));
    const std::int64_t before = Game::Held(ItemType::Coins);
    _game->Press("Coins");
    _game->Press("Buy purse_of_coins");
    _game->WaitFor("VoucherPopup");
    _game->Pass(1);
    _game->CheckScreen("vouchers-or-money");
    // Beginners are asked the same question without the last sentence. Here the player has a
    // status to lose points for, so the popup must mention it.
    EXPECT_EQ(CompareWithScreen({{"VoucherPopup/Paper/Words",
                  "This costs $4.99. Your vouchers will cover it. With vouchers you get no status points."}}),
        "");
    Game::GetFeature<ShopFeature>()->RequestShopUpdate();
    _game->Pass(3);
    // The button that opened the popup has been replaced by now. The purchase must keep what it
    // needs itself and not ask the old button for it.
    _game->Press("Pay");
    _game->Press("Claim");
    _game->WaitUntil([&] { return Game::Held(ItemType::Coins) > before; }, "the coins to arrive");
    // The vouchers are still there. Once they are spent, the packs must not show their icon any more.
    _game->Press("GoOn");
    _game->Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Buy purse_of_coins/Row/Voucher", "icons/tickets"}}), "");
    // The second purse is paid for with the vouchers that the first one left untouched.
    for (const char* const button : {"Buy purse_of_coins", "Use", "Claim"}) _game->Press(button);
    _game->Pass(3);
    EXPECT_EQ(CompareWithScreen({{"Buy purse_of_coins/Row/Voucher", ""}}), "");
}

TEST_F(ShopTest, PacksWithOneDayOrOnePowerUpSaySo) {
    // Changes the packs while the content is on its way to the client. Boosters are measured in
    // minutes, so 24 times 60 makes exactly one day, and each kind of power-up in a pack is cut to
    // a single one.
    const auto change = [](google::protobuf::Message& message) {
        auto* const content = dynamic_cast<pellavo::GameContent*>(&message);
        if (!content) return;
        for (auto& package : *content->mutable_packages()) {
            auto& goods = *package.mutable_items()->mutable_container();
            for (auto& booster : *goods.mutable_timedboosters()->mutable_data()) booster.set_amount(24 * 60);
            for (auto& rank : *goods.mutable_artifacts()->mutable_powerupranks()->mutable_data()) rank.set_amount(1);
        }
    };
    // The hook is set while the game is being built, since the content is loaded before the shop
    // can be opened. After Enter it would come too late.
    _game.emplace(
        [&](Game& game) { game.server.quirks.change = change; }, "assets", practice::Options{.seed = 1, .level = 12});
    _game->EnterLobby(2);
    _game->Press("PowerUps");
    _game->WaitFor("Buy power_ups_fifteen");
    _game->Pass(1);
    // Even a count of one has to be written out.
    EXPECT_EQ(CompareWithScreen({{"Basic/Count", "1|1"}, {"Advanced/Count", "1|1"}, {"Unique/Count", "1"}}), "");
    _game->Press("BoostersTab");
    _game->Pass(0.5);
    EXPECT_EQ(CompareWithScreen({{"Body/Value", "1|1|1|1"}, {"Body/Unit", "day|day|day|day"}}), "");
}

TEST_F(ShopTest, RibbonsMarkTheRightPacks) {
    Enter();
    // The player hasn't seen the guide to the free chest yet.
    pellavo::PlayerStateChange unseen;
    // The server sends this without being asked. It marks the guide as not yet seen, which brings
    // the word "New" to the tab of the chests.
    unseen.mutable_guides()->add_guides("gc_shop_chests");
    _game->OnServer().Push(unseen);
    _game->Pass(0.2);
    _game->Press("Coins");
    _game->WaitFor("Buy trunk_of_coins");
    _game->Pass(1);
    std::string marked;
    // Collects the ribbons in the order of the scene, together with the title of their pack.
    // Comparing the whole text also finds a ribbon that is there twice or on a third pack. Hidden
    // ribbons are skipped, as a pack may contain them without showing them.
    stage::Get<stage::Scene>().Root().ForEach([&](const stage::Object& object) {
        if ((object.Name() != "Popular" && object.Name() != "BestValue") || !object.IsActiveInHierarchy()) return;
        marked +=
            object.Name() + ": " + object.Parent()->Descendant("Title")->Find<stage::Text>()->VisibleText() + "\n";
    });
    EXPECT_EQ(marked, "Popular: Purse of coins\nBestValue: Trunk of coins\n");
    EXPECT_EQ(CompareWithScreen({{"ChestsTab/New/Words", "New"}, {"CoinsTab/New/Words", ""}}), "");
}

TEST_F(ShopTest, EveryTabLooksRight) {
    Enter(12, {"--sale night_fair"});
    // Some servers list the usual amounts in the packages. The amounts with the sale are in a field of their own. A
    // sale of credits has no end here, so its packs must not show a countdown.
    _game->server.quirks.change = [](google::protobuf::Message& message) {
        auto* const answer = dynamic_cast<pellavo::ShopGetResponse*>(&message);
        if (!answer) return;
        for (auto& offer : *answer->mutable_bingocredits()->mutable_segment()->mutable_items())
            for (auto& sale : *offer.mutable_sales()) sale.mutable_timerange()->clear_endsat();
        // Reduces the contents of each pack to a single piece. If the shop took its amounts from
        // this field, it would show 1 everywhere and the comparison below would fail.
        for (const auto& [shelf, currency] :
            {std::pair(answer->mutable_coins(), "coins"), {answer->mutable_bingocredits(), "bingoCredits"}})
            for (auto& offer : *shelf->mutable_segment()->mutable_items())
                *offer.mutable_finalpackages(0)->mutable_package()->mutable_items() =
                    practice::MakeItems({{currency, 1}});
    };
    // The client already has an answer from before the hook was set, so it must ask again.
    Game::GetFeature<ShopFeature>()->RequestShopUpdate();
    _game->Press("Coins");
    _game->Pass(1);
    // The paper is three levels above the tab. The title is converted to the paper's own
    // coordinates, so that the two rectangles can be compared.
    const stage::Object& paper = *stage::Get<stage::Scene>().Find("CreditsTab")->Parent()->Parent()->Parent();
    const stage::Rect title = paper.Child("Ribbon")->GetRect()->BoundsIn(*paper.GetRect());
    EXPECT_TRUE(stage::Touches(title, paper.GetRect()->LocalRect())) << "the title must have dropped into its place";
    // Paths that several tabs share. They match one text per pack, and the expected texts are
    // joined in the order of the shelf.
    const std::string amounts = "Row/InventoryItemPair/InventoryItemPair text",
                      gold = "CurrencyRow/InventoryItemPair/InventoryItemPair text", dollars = "Row/Price",
                      allDollars = "$1.99|$4.99|$9.99|$19.99|$49.99";
    // The amounts of the coins follow from the sale of 25%: the usual 62.4K becomes 78K, and
    // 171.6K becomes 214.5K. A tab can also be checked for what it must not show, such as the
    // countdown of the credits, whose sale has no end here.
    const std::pair<std::string, Sights> tabs[] = {
        {"Credits", {{"ShopPackCurrencyBonusReward(Clone)/Icon",
                         "shop/credits-strip|shop/credits-card|shop/credits-stack|shop/credits-tray|shop/credits-till"},
                        {amounts, "104|286|624|1352|3900"}, {dollars, allDollars}, {"Title/Name", "Parcel day"},
                        {"Time/Time", ""}, {"Bonus/InventoryItemPair/InventoryItemPair text", "+5|+5|+5|+5|+5"}}},
        {"Coins", {{amounts, "78K|214.5K|468K|1.01M|2.92M"}, {dollars, allDollars},
                      {"Old/OldAmount", "62.4K|171.6K|374.4K|811.2K|2.34M"},
                      {"ShopPackCurrencyBonusReward(Clone)/Icon",
                          "shop/coins-purse|shop/coins-pouch|shop/coins-sack|shop/coins-trunk"},
                      {"ShopPackCurrencyBonusReward(Clone)/Title",
                          "Purse of coins|Pouch of coins|Sack of coins|Trunk of coins"},
                      {"Object/StampCount", "1|2|5"}, {"FullCard/Object/Object", "Fills|Fills"},
                      {"Chests/ChestCount", "1|1|1"}, {"OldChests/OldChestCount", ""},
                      {"Chests/Chest", "chests/epic-closed|chests/legendary-closed|chests/mythical-closed"},
                      {"Title/Name", "Coin weekend"}, {"Seal/More", "+25%"}, {"CreditsTab/Idle/Caption", "Credits"},
                      {"CoinsTab/Idle/Caption", ""}, {"Time/Time", "23h 59m"}, {"Bonus/Percent", "+4%"},
                      {"Tier/Level", "3"}}},
        {"PowerUps",
            {{"ShopPackPowerups(Clone)/Icon", "icons/power-ups|shop/tricks-coins|shop/tricks-pair|shop/tricks-hat"},
                {"ShopPackPowerups(Clone)/Title", "A few power-ups|A few power-ups|More power-ups|Lots of power-ups"},
                {amounts, "5|5|15|40"}, {gold, "5|3000|14|35"}, {"Basic/Count", "11|25"}, {"Advanced/Count", "4|11"},
                {"Unique/Count", "4"}}},
        {"Gems", {{"ShopPackCurrency(Clone)/Icon",
                      "shop/gems-handful|shop/gems-teacup|shop/gems-bag|shop/gems-hatbox|shop/gems-barrow"},
                     {amounts, "20|55|120|260|750"}, {dollars, allDollars}, {"Old/OldAmount", ""}}},
        {"Boosters", {{"ShopPackBooster(Clone)/Title", "Daub alerts|Double XP|Double chests|Half-price cards"},
                         {"ShopPackBooster(Clone)/Icon",
                             "icons/daub-alert|icons/double-xp|boosters/double-chests|icons/room-discount"},
                         {"Body/Value", "3|1|1|1"}, {"Body/Unit", "hours|hour|hour|hour"}, {gold, "25|30|45|15"},
                         {"Awake/Time/Time", "04m 50s"}}},
        {"Chests",
            {{"ShopPackChest(Clone)/Icon",
                 "chests/common-closed|chests/rare-closed|chests/epic-closed|chests/legendary-closed|chests/mythical-closed"},
                {"ShopPackChest(Clone)/Title", "Travelling trunk|Sailor's chest|Jewel box|Golden chest|Little theatre"},
                {gold, "10|14|33|18|126K"}, {"Open/Caption", "Claim"}, {"ChestsTab/New", ""}}},
    };
    for (const auto& [tab, shows] : tabs) {
        SCOPED_TRACE(tab);
        _game->Press(tab + "Tab");
        _game->Pass(1);
        _game->CheckScreen("shop-" + tab);
        EXPECT_EQ(CompareWithScreen(shows), "");
    }
    _game->Press("BoostersTab");
    // Five minutes would take long to play frame by frame, so the frames in which nothing happens
    // are left out from here on. The alert had 4 minutes and 50 seconds left, which is less than
    // the 300 seconds that pass.
    _game->skipsIdleFrames = true;
    _game->Pass(5 * 60);
    EXPECT_EQ(CompareWithScreen({{"Awake/Time", ""}}), "") << "the daub alert of the happy hour is over";
    // Costs 25 of the player's 30 credits, so 5 remain. The three hours begin with the purchase,
    // and after three seconds the countdown shows 2 hours and 59 minutes.
    _game->Press("Buy evening_of_daub_alerts");
    _game->Pass(3);
    EXPECT_EQ(CompareWithScreen({{"Awake/Time/Time", "2h 59m"}, {"CreditsCounter/Amount", "5"}}), "");
}

}  // namespace
}  // namespace Engine
