// Tests purchases, from the button to what the player owns afterwards, even if something goes wrong on the way.
#include "framework/net/http_service.h"
#include "framework/platform/device_service.h"
#include "framework/platform/facebook_service.h"
#include "framework/platform/partners/facebook_sdk.h"
#include "framework/platform/store/iap_service.h"
#include "framework/platform/store/payload_storage.h"
#include "framework/states/fsm.h"
#include "framework/texts/currency_utils.h"
#include "framework/ui/popups/popup_service.h"
#include "game/album/global_collection_feature.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/shop_pack.h"
#include "game/friends/friends_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/trade_feature.h"
#include "game/mail/inbox_feature.h"
#include "game/payments/payments_service.h"
#include "game/payments/purchaser.h"
#include "game/round/room_feature.h"
#include "game/session/login_feature.h"
#include "game/shop/purchase_consume_feature.h"
#include "game/shop/shop_feature.h"
#include "practice/player.h"
#include "practice/shop.pb.h"
#include "practice/wallet.h"
#include "protocol/cmdDataPurchaseIntent.pb.h"
#include "protocol/cmdDataShopPurchase.pb.h"
#include "protocol/cmdDataShopPurchaseConsume.pb.h"
#include "stage/system/preferences.h"
#include "tests/game/game.h"
#include "tests/game/reading.h"
#include "tests/game/room_player.h"

namespace Engine {
namespace {

// The result of the lookup is dereferenced unchecked, so `hri` must name a pack that the loaded
// game content has.
const IShopPack& Pack(const std::string& hri) {
    return *Game::GetFeature<GameContentFeature>()->TryGetShopPackByHri(hri);
}

// The practice store keeps its unconfirmed orders as JSON text in the preferences. A missing entry
// and an empty object both mean that no order is open. An order stays open from the payment until
// the game confirms the delivery, so most tests use this to see whether a purchase is really
// finished.
bool HasOpenOrder() {
    const std::string orders = stage::Get<stage::Preferences>().GetString("practice_store_orders");
    return !orders.empty() && orders != "{}";
}

// Platform and configuration together decide the provider, as EachPlatformUsesItsPaymentProvider
// shows. Tests that restart the client call this again afterwards, before they continue with the
// payment.
void PayThroughSocialNetwork() {
    Game::GetService<DeviceService>()->SetCurrentPlatform(PlatformType::WebGL);
    Client::BaseInstance()->GetConfigResolver()->SetConfig(WebglBaseConfig());
}

// Replaces the social network, too.
void PayThroughSocialNetwork(const std::shared_ptr<Foundation::MissingFacebookSdk>& network) {
    const auto services = Client::BaseInstance()->GetServiceResolver();
    // The old service is disposed of before the new one takes its place. The caller keeps its own
    // pointer to the network, and can steer it while the service uses it.
    services->DisposeService<FacebookService>();
    services->Inject<FacebookService>(std::make_shared<FacebookService>(network));
    PayThroughSocialNetwork();
}

// A social network whose payments only succeed when the test calls TakeMoney.
class SlowFacebook final : public Foundation::MissingFacebookSdk {
public:
    // Empty until a payment has been requested, so a test can wait for it to be set.
    std::function<void()> TakeMoney;

private:
    void Pay(const std::string&, const std::string& requestId, Callback onComplete) override {
        // Holds its own copy of the request id and the callback, because it runs long after Pay
        // has returned, possibly even after the client that asked for the payment has restarted.
        // The request id goes back in the answer, which ties the payment to its intent.
        TakeMoney = [requestId, onComplete = std::move(onComplete)] {
            onComplete({.Payment = {{"payment_id", "1"}, {"amount", "1.00"}, {"currency", "USD"},
                            {"request_id", requestId}, {"signed_request", "practice"}}});
        };
    }
};

// A social network that answers each payment with `Ending`.
class UnpaidFacebook final : public Foundation::MissingFacebookSdk {
public:
    // Read when a payment is requested, so a test can change it between two purchases.
    Foundation::FacebookAnswer Ending;

private:
    void Pay(const std::string&, const std::string&, Callback onComplete) override { onComplete(Ending); }
};

// Gives each test its own game, already in the lobby, with its own practice server. Tests start
// purchases with Buy, disturb the server, the network or the store, and then compare three things:
// what the game shows, what the server has booked, and whether the store still has an open order.
class PaymentsTest : public testing::Test {
protected:
    PaymentsTest() { _game.EnterLobby(2); }

    // Buys a pack without opening the shop, and shows the parcel as the shop does.
    void Buy(const std::string& hri) {
        // The answer may come long after Buy has returned, so tests let time pass before they look
        // at the counters. `_answers` adds up over all purchases unless a test resets it, while
        // `_succeeded` describes the latest answer. A failed purchase shows no parcel from here.
        Game::GetService<PaymentsService>()->Purchase(Pack(hri), [this](const PurchaseResult& result) {
            ++_answers;
            _succeeded = result.Success();
            if (result.Success()) Game::GetFeature<PurchaseConsumeFeature>()->Consume(result);
        });
    }
    // Makes the server accept the next purchase without delivering it.
    void LoseNextDelivery() { _game.server.AnswerNext("ShopPurchase", pellavo::ShopPurchaseResponse()); }
    // Leaves a paid but undelivered order behind. Despite the name, the game keeps running: the
    // callers restart it or change the player themselves. A failed ASSERT_TRUE ends just this
    // function, and the calling test goes on.
    void BuyAndQuit(const std::string& hri) {
        LoseNextDelivery();
        Buy(hri);
        _game.Pass(2);
        ASSERT_TRUE(HasOpenOrder());
    }
    void SignInAsAnotherPlayer() {
        Game::GetFeature<LoginFeature>()->ReLoginToFacebook();
        // "Keep" leaves the guest's account separate from the one signed in to.
        // MergedAccountReceivesTheGuestsPurchase presses "Merge" instead.
        for (const char* const button : {"Facebook", "OldFriend", "Keep"}) _game.Press(button);
        _game.WaitFor("WorldTour");
    }

    Game _game;
    int _answers = 0;
    bool _succeeded = false;
};

TEST_F(PaymentsTest, PaidPackArrivesAsAParcel) {
    const std::int64_t before = Game::Held(ItemType::Coins);
    // Drops what was reported during the start, so that the check at the end concerns the purchase
    // alone.
    _game.TakeErrors();
    Buy("purse_of_coins");
    _game.WaitFor("ShopPurchaseConfirmPopup");
    // Press the back key while the popup is still appearing. The popup must ignore it.
    _game.PressKey(stage::Key::Escape);
    _game.Pass(1);
    _game.CheckScreen("shop-parcel");
    EXPECT_EQ(
        CompareWithScreen({{"Goods/InventoryItemPair/InventoryItemPair icon", "icons/coins"},
            {"Goods/InventoryItemPair/InventoryItemPair text", "55K"}, {"Both/Stamps", ""}, {"Both/Loyalty", ""}}),
        "");
    _game.Press("Claim");
    _game.WaitUntil([&] { return Game::Held(ItemType::Coins) == before + 55'000; }, "the coins to arrive");
    // The game and the server count coins separately. Comparing them finds a reward that was
    // booked on one side only.
    EXPECT_EQ(practice::Held(_game.OnServer(), "coins"), Game::Held(ItemType::Coins));
    EXPECT_EQ(_answers, 1);
    EXPECT_FALSE(HasOpenOrder());
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
}

// Some things open as soon as they are bought. The server lists what was in them separately.
TEST_F(PaymentsTest, ParcelContainsWhatHasOpened) {
    // The hook sees other messages of the server, too. The cast yields null for them, and they
    // pass unchanged.
    _game.server.quirks.change = [](google::protobuf::Message& message) {
        auto* const delivery = dynamic_cast<pellavo::ShopPurchaseConsume*>(&message);
        if (!delivery) return;
        auto& opened = *delivery->mutable_items()->mutable_container();
        *opened.mutable_unlockedrandompackages()->add_data()->mutable_items() = practice::MakeItems({{"gems", 7}});
        opened.mutable_unlockedglobalcollectibles()->add_data()->set_hri("the_good_teapot");
        auto& wildcard = *opened.mutable_activatedwildcards()->add_data();
        wildcard.set_uid("bought");
        wildcard.set_variety("any_rare");
        wildcard.add_globalcollectibles("fog_bell");
    };
    Buy("purse_of_coins");
    _game.WaitFor("ShopPurchaseConfirmPopup");
    _game.Pass(1);
    // The gems from the opened package are listed together with the coins that were bought
    // directly.
    EXPECT_EQ(CompareWithScreen({{"Paper/Goods", "55K coins, 7 gems"}}), "");
    _game.Press("Claim");
    // The wildcard offers a single collectible, so its choice must appear once the parcel has been
    // claimed.
    _game.WaitFor("Fog Bell");
    EXPECT_EQ(Game::GetFeature<GlobalCollectionFeature>()->TryGetCollectible("the_good_teapot")->Count, 1);
}

TEST_F(PaymentsTest, ClosingTheParcelCountsFlyingCoinsOnce) {
    const std::int64_t bought = Game::Held(ItemType::Coins) + 55'000;
    Buy("purse_of_coins");
    _game.Press("Claim");
    // After 0.3 seconds the coins are still on their way to the top bar. Closing the popup now
    // must neither lose them nor add them a second time when their flight would have ended.
    _game.Pass(0.3);
    Game::GetService<IPopupService>()->CloseAllPopups(PopupCloseCommand::CloseIfActive);
    _game.Pass(6);
    EXPECT_EQ(Game::Held(ItemType::Coins), bought);
    // The amount on the screen is checked as well as the count behind it, because an interrupted
    // flight could leave the top bar at an old value.
    EXPECT_TRUE(_game.Shows(CurrencyUtils::FormatCurrencyDefault(bought, 10'000))) << _game.ReadScreen();
}

TEST_F(PaymentsTest, MissingCurrencyIsReported) {
    std::vector<ShopType> missing;
    // The subscription has to live as long as the purchases below. It is declared after `missing`,
    // so it ends before the vector it writes to is destroyed.
    const auto listening =
        Game::GetService<PaymentsService>()->OnOutOfMoney.Subscribe([&](ShopType type) { missing.push_back(type); });
    // Changes the game's own count, which is enough for the game to notice the missing gems. The
    // credits further down are missing on the server instead.
    Game::GetService<InventoryBingoService>()->SetBalance(ItemType::Gems, 0);
    Buy("golden_chest");
    Buy("velvet_chest_1");
    // Take the credits on the server only: the game asks for the purchase, and the server refuses.
    practice::Charge(_game.OnServer(), {{"bingoCredits", practice::Held(_game.OnServer(), "bingoCredits")}});
    Buy("power_ups_five");
    _game.Pass(2);
    // Both ways of noticing must report the currency, in the order of the purchases. Each purchase
    // must also end with an answer, or the caller would wait forever.
    EXPECT_EQ(missing, (std::vector{ShopType::Gems, ShopType::Coins, ShopType::BingoCredits}));
    EXPECT_EQ(_answers, 3);
    EXPECT_FALSE(_succeeded);
}

TEST_F(PaymentsTest, RefusedPurchaseIsExplainedAndCanBeRetried) {
    // The same error 5 needs different popups: a refused PurchaseIntent comes before the payment,
    // a refused ShopPurchase after it.
    constexpr struct {
        const char* command;
        int error;
        const char* told;
    } Refusals[] = {
        {"PurchaseIntent", 26, "PurchaseNotAllowedPopup"},
        {"PurchaseIntent", 5, "DefaultSystemAlert"},
        {"ShopPurchase", 5, "PurchaseFailedPopup"},
    };
    for (const auto& [command, error, told] : Refusals) {
        SCOPED_TRACE(told);
        _answers = 0;
        // Covers a single request, which is why the purchase after the loop can succeed without
        // any cleaning up.
        _game.server.RefuseNext(command, error);
        Buy("purse_of_coins");
        _game.WaitFor(told);
        _game.Pass(1);
        _game.CheckScreen(std::string("refused-") + told);
        EXPECT_EQ(_answers, 1);
        EXPECT_FALSE(_succeeded);
        // An order left open would spoil the next attempt, because the store would answer it with
        // the old payment.
        EXPECT_FALSE(HasOpenOrder());
        _game.Press("Ok");
        _game.Pass(1);
    }
    Buy("purse_of_coins");
    _game.WaitFor("ShopPurchaseConfirmPopup");
}

// Players who cancel know why they haven't paid. All others need an explanation.
TEST_F(PaymentsTest, OnlyACancelledPaymentNeedsNoExplanation) {
    const auto store = Game::GetService<IAPService>();
    const struct {
        const char* pack;
        PurchaseFailureReason reason;
        bool isExplained;
    } cases[] = {{"purse_of_coins", PurchaseFailureReason::UserCancelled, false},
        {"strip_of_credits", PurchaseFailureReason::PaymentDeclined, true}};
    for (const auto& [pack, reason, isExplained] : cases) {
        SCOPED_TRACE(stage::EnumName(reason));
        // The practice store takes the money without asking, so its success is turned into a
        // failure here. The handler stays in place after this round of the loop and therefore
        // needs its own copy of the reason.
        store->OnPurchaseSucceed = [&store, reason = reason](const auto& paid) {
            store->OnPurchaseFail({paid.Product, reason, ""});
        };
        _answers = 0;
        Buy(pack);
        // Waits for the answer first, so that the absence of the message after a cancelled payment
        // means something. Checked too early, it would be absent in both cases.
        _game.WaitUntil([this] { return _answers == 1; }, "the end of the purchase");
        _game.Pass(1);
        EXPECT_FALSE(_succeeded);
        EXPECT_EQ(_game.Shows("Payment failed"), isExplained);
    }
}

TEST_F(PaymentsTest, LateOrRepeatedAnswersDeliverOnce) {
    const std::int64_t before = Game::Held(ItemType::BingoCredits);
    // The delivery is a message of its own and doesn't wait for this answer, so the player can
    // claim the parcel long before the answer arrives.
    _game.server.DelayNext("ShopPurchase", 8);
    Buy("strip_of_credits");
    _game.Press("Claim");
    _game.Pass(0.1);
    // The second purchase loses its answer altogether. Whatever the game does about it, the server
    // must not grant the credits again.
    _game.server.DropNextAnswer("ShopPurchase");
    Buy("strip_of_credits");
    _game.Press("Claim");
    _game.Pass(5);
    // Two purchases of 100 credits each. If the late answer or a repeated request delivered once
    // more, there would be 300.
    EXPECT_EQ(Game::Held(ItemType::BingoCredits), before + 200);
    EXPECT_EQ(practice::Held(_game.OnServer(), "bingoCredits"), before + 200);
}

TEST_F(PaymentsTest, LostDeliveryArrivesAfterARestart) {
    const std::int64_t before = Game::Held(ItemType::BingoCredits);
    LoseNextDelivery();
    Buy("strip_of_credits");
    _game.WaitFor("DefaultSystemAlert");
    // The purchase counts as failed for its caller although the money has been taken. The open
    // order is what lets the game fetch the parcel afterwards.
    EXPECT_EQ(_answers, 1);
    EXPECT_FALSE(_succeeded);
    _game.Press("Ok");
    _game.Press("Claim");
    _game.WaitUntil([&] { return Game::Held(ItemType::BingoCredits) == before + 100; }, "the credits to arrive");
    EXPECT_FALSE(HasOpenOrder());
}

TEST_F(PaymentsTest, LostConnectionAfterPaymentSuggestsNoRetry) {
    // Neither the answer nor the delivery can arrive soon: the answer takes 9 seconds and the
    // delivery 60. After 2 seconds the payment is through, and then a request gets lost.
    _game.server.DelayNext("ShopPurchase", 9);
    _game.server.quirks.pushDelay = 60;
    Buy("strip_of_credits");
    _game.Pass(2);
    _game.network->SetFaults({.lostRequests = 1});
    // This message asks for patience. One that suggested trying again could make the player pay
    // twice.
    _game.WaitFor("This is taking a while");
}

TEST_F(PaymentsTest, LostDeliveryDoesntInterruptTheRound) {
    // Belongs to the client that is replaced further down, so it must not be used after that
    // restart.
    const auto rooms = Game::GetFeature<RoomFeature>();
    rooms->JoinRoom(1);
    RoomPlayer player(_game, 1);
    player.Buy(1);
    _game.WaitUntil([&] { return rooms->CurrentRoomSubState() == RoomSubState::Game; }, "the player's round to begin");
    // Doesn't keep the client alive. It expires when the client is replaced, which is how this
    // test notices a restart.
    const auto life = Client::BaseInstance()->Life();
    // A popup tells the player about each lost delivery.
    for (const char* const pack : {"strip_of_credits", "purse_of_coins"}) {
        LoseNextDelivery();
        Buy(pack);
        _game.Press("Ok");
        _game.Pass(2);
    }
    // Recovering the deliveries takes a restart, which would throw the player out of the round. It
    // has to wait until the round is over and the prizes are claimed.
    EXPECT_FALSE(life.expired());
    rooms->SkipRound();
    _game.WaitUntil([] { return IsIn(StateId::EndGame); }, "the round's prizes");
    player.ClaimRewards();
    _game.WaitUntil([&] { return life.expired(); }, "the client to restart");
    // Two packs were lost, so two parcels come. The pause lets the first one finish before the
    // next is claimed.
    for (int parcels = 0; parcels < 2; ++parcels) _game.Press("Claim"), _game.Pass(4);
    EXPECT_TRUE(IsIn(StateId::Room)) << "the parcels must appear in the room where the player continues";
}

// While a delivery is on its way, the player can buy something else.
TEST_F(PaymentsTest, SlowDeliveriesAllArrive) {
    const std::int64_t before = Game::Held(ItemType::BingoCredits);
    // Longer than the game waits for a delivery, so the purchase ends with a message and the
    // client restarts while the credits are still on their way.
    _game.server.quirks.pushDelay = 40;
    Buy("strip_of_credits");
    _game.Press("Ok");
    _game.WaitFor("WorldTour");
    _game.Pass(20);
    // Taken after the first restart on purpose: the check at the end is about a second one.
    const auto life = Client::BaseInstance()->Life();
    EXPECT_FALSE(_game.Shows("DefaultSystemAlert"));
    // An outstanding delivery must not count as a purchase in progress. Otherwise the next
    // purchase would be refused, as in SecondPurchaseDuringTheFirstIsRefused.
    EXPECT_FALSE(Game::GetService<PaymentsService>()->IsBuying());
    _game.server.quirks.pushDelay = 0;
    Buy("purse_of_coins");
    _game.Press("Claim");
    _game.WaitFor("ShopPurchaseConfirmPopup");
    _game.Press("Claim");
    // The credits of the first purchase come last, after the coins have been bought and claimed.
    _game.WaitUntil([&] { return Game::Held(ItemType::BingoCredits) == before + 100; }, "the credits to arrive");
    _game.WaitUntil([] { return !HasOpenOrder(); }, "the store to confirm the purchase");
    _game.Pass(1);
    EXPECT_FALSE(life.expired()) << "the client must not restart for a purchase that was delivered";
}

// The game is closed during the payment. If the payment got through, the player must get the credits exactly once:
// directly, or in a parcel at the next start.
TEST_F(PaymentsTest, QuittingDuringPaymentDeliversAtNextStart) {
    const std::int64_t before = Game::Held(ItemType::BingoCredits);
    int paid = 0;
    // Tries ten moments, from 0.05 to 0.95 seconds, so that the game closes before, during and
    // after the payment.
    for (double seconds = 0.05; seconds < 1; seconds += 0.1) {
        SCOPED_TRACE(seconds);
        Buy("strip_of_credits");
        _game.Pass(seconds);
        // After each restart the payment counts if its order is still open or the server has
        // already booked it. If three payments were counted and the wallet holds `before` + 300,
        // an open order makes `paid` 4, and the wallet must then reach `before` + 400.
        _game.StartAgain();
        // Count the payments that got through before the game was closed.
        paid += HasOpenOrder() || practice::Held(_game.OnServer(), "bingoCredits") > before + 100 * paid;
        _game.WaitFor("Play");
        _game.Pass(2);
        // There is no parcel if the payment didn't get through or the credits were delivered
        // directly, so it is claimed only if it is there.
        if (_game.Shows("ShopPurchaseConfirmPopup")) _game.Press("Claim");
        _game.Pass(4);
        EXPECT_EQ(practice::Held(_game.OnServer(), "bingoCredits"), before + 100 * paid);
        EXPECT_EQ(Game::Held(ItemType::BingoCredits), before + 100 * paid);
        EXPECT_FALSE(HasOpenOrder());
    }
    // More than half of the attempts must have reached the payment. If none did, the checks in the
    // loop would pass without testing any delivery.
    EXPECT_GT(paid, 5);
}

TEST_F(PaymentsTest, DeliveryLostTwiceIsRequestedAgain) {
    const std::int64_t before = Game::Held(ItemType::BingoCredits);
    BuyAndQuit("strip_of_credits");
    _game.StartAgain();
    // Each call refuses one request, so it takes three to make the game fail repeatedly. The
    // request after them is accepted but answered late.
    for (int i = 0; i < 3; ++i) _game.server.RefuseNext("ShopPurchase", 666);
    _game.server.DelayNext("ShopPurchase", 9);
    // Long enough for the refused attempts to pass, so that the next purchase meets the lost one
    // while it is being requested again.
    _game.Pass(38);
    Buy("purse_of_coins");
    _game.Pass(1);
    // Success belongs to the coins just bought, the open order to the lost credits. Both have to
    // be true at the same time.
    EXPECT_TRUE(_succeeded && HasOpenOrder()) << "another purchase must work while the lost one is requested again";
    for (int parcels = 0; parcels < 2; ++parcels) _game.Press("Claim"), _game.Pass(4);
    _game.WaitUntil([&] { return Game::Held(ItemType::BingoCredits) == before + 100; }, "the credits to arrive");
    EXPECT_FALSE(HasOpenOrder());
}

TEST_F(PaymentsTest, CoinsDeliveredDuringACardPurchaseCountOnce) {
    BuyAndQuit("purse_of_coins");
    _game.StartAgain();
    for (int i = 0; i < 3; ++i) _game.server.RefuseNext("ShopPurchase", 666);
    // Opens a gap of 3 seconds in which the server has booked the coins but the game doesn't know
    // of them yet. The card has to be bought within this gap.
    _game.server.quirks.pushDelay = 3;
    _game.WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby to appear");
    Game::GetFeature<RoomFeature>()->JoinRoom(1);
    _game.WaitFor("Buy 1");
    practice::Player& player = _game.OnServer();
    // A larger amount on the server shows that the gap has begun.
    _game.WaitUntil([&] { return practice::Held(player, "coins") > Game::Held(ItemType::Coins); },
        "the server to deliver the purchase");
    _game.Press("Buy 1");
    _game.Pass(4);
    const std::int64_t inParcel = Game::GetService<InventoryBingoService>()->PendingAmount(ItemType::Coins);
    // Coins in an unclaimed parcel are pending and not yet held. Say the server has 1,000 coins,
    // adds 55,000 and takes 100 for a card: it holds 55,900, and the game must arrive at 900 held
    // plus 55,000 pending. Counting the delivery twice would give 110,900.
    EXPECT_EQ(Game::Held(ItemType::Coins) + inParcel, practice::Held(player, "coins"));
}

// The server accepts the purchase each time, but never delivers it.
TEST_F(PaymentsTest, MissingDeliveryDoesntBlockCardPurchases) {
    BuyAndQuit("strip_of_credits");
    _game.StartAgain();
    // Loses the deliveries of the next two requests, in addition to the one BuyAndQuit has lost.
    for (int i = 0; i < 2; ++i) LoseNextDelivery();
    _game.Pass(50);
    bool isHisTurn = false;
    Game::GetFeature<TradeFeature>()->WhenIdle(stage::InAnyCase([&](int) { isHisTurn = true; }));
    // No time passes after WhenIdle, so the callback must have run at once. If the lost purchase
    // still occupied the trades, a player could not buy cards.
    EXPECT_TRUE(isHisTurn);
}

// The connection breaks just as the server delivers.
TEST_F(PaymentsTest, DeliveryDuringADisconnectIsRecovered) {
    const std::int64_t bought = Game::Held(ItemType::BingoCredits) + 100;
    // The server and its players outlive a restart of the game, so the reference can still be used
    // after StartAgain.
    practice::Player& player = _game.OnServer();
    BuyAndQuit("strip_of_credits");
    // The server books the credits 5 seconds before it sends the message. The connection breaks in
    // between and stays down for 6 seconds, so the message falls into the interruption.
    _game.server.quirks.pushDelay = 5;
    _game.StartAgain();
    _game.WaitUntil(
        [&] { return practice::Held(player, "bingoCredits") == bought; }, "the server to deliver the purchase");
    _game.network->SetReachable(false);
    _game.Pass(6);
    _game.network->SetReachable(true);
    // The game can no longer rely on the message. It has to find out by itself that the purchase
    // was delivered, confirm it to the store, and restart to load the right balance.
    _game.WaitUntil([] { return !HasOpenOrder(); }, "the store to confirm the purchase");
    _game.WaitUntil([] { return !IsIn(StateId::Lobby); }, "the client to restart");
    _game.WaitFor("WorldTour");
    EXPECT_EQ(Game::Held(ItemType::BingoCredits), bought);
}

TEST_F(PaymentsTest, PurchaseWaitsForThePlayerWhoPaid) {
    const int payer = _game.OnServer().Id();
    const std::int64_t before = practice::Held(_game.OnServer(), "bingoCredits");
    BuyAndQuit("strip_of_credits");
    SignInAsAnotherPlayer();
    _game.Pass(3);
    // Makes sure that the account has really changed. Otherwise the rest would test the payer's
    // own purchase.
    EXPECT_NE(_game.OnServer().Id(), payer);
    Buy("strip_of_credits");
    // The store answers with the payment that is still open, and this payment belongs to someone
    // else. The current player must get neither the credits nor a parcel.
    _game.WaitFor("PurchaseFailedPopup");
    _game.Pass(1);
    _game.CheckScreen("paid-by-another");
    _game.Press("Ok");
    // If the refusal closed the order, the payer could no longer receive what was paid for.
    EXPECT_TRUE(HasOpenOrder());
    Game::GetFeature<LoginFeature>()->Logout();
    _game.Press("Guest");
    _game.Press("Claim");
    _game.WaitUntil([] { return !HasOpenOrder(); }, "the store to confirm the purchase");
    // Looks up the payer by id instead of relying on whoever is signed in, so the test fails if
    // the credits went to another account.
    EXPECT_EQ(practice::Held(*_game.server.FindPlayer(payer), "bingoCredits"), before + 100);
}

TEST_F(PaymentsTest, AbandonedPurchaseGoesToTheCurrentPlayer) {
    BuyAndQuit("strip_of_credits");
    auto& payloads = stage::Get<Foundation::PayloadStorage>();
    // Saved payloads are filed under the product id of the store, not under the pack's hri.
    const std::string product = Pack("strip_of_credits").GetPricePointForProvider(PurchaseProvider::google);
    PurchaseIntent paid;
    ASSERT_TRUE(stage::FromJsonText(payloads.GetPayload(product).value_or(""), paid));
    // The receipt shows that the payment got through before the game was left, so there is
    // something to deliver.
    EXPECT_FALSE(paid.Receipt.empty());
    // BegunAt counts milliseconds. Seven days are 604,800,000 of them, which makes the purchase
    // old enough to go to whoever is playing. PurchaseWaitsForThePlayerWhoPaid covers a recent
    // one.
    paid.BegunAt -= std::chrono::milliseconds(std::chrono::days{7}).count();
    payloads.SavePayload(product, stage::ToJsonText(paid));
    SignInAsAnotherPlayer();
    _game.Press("Claim");
    _game.WaitUntil([] { return !HasOpenOrder(); }, "the store to confirm the purchase");
    // The signed-in account's balance before the merge. The guest's balance is read separately
    // below.
    const std::int64_t others = practice::Held(_game.OnServer(), "bingoCredits");

    // The player buys something as a guest, and merges this account into another one before the purchase is confirmed
    // to the store. The server has already delivered the purchase, and must not do so again.
    Game::GetFeature<LoginFeature>()->Logout();
    _game.Press("Guest");
    _game.WaitFor("WorldTour");
    _game.Pass(2);
    // The server books the credits, but its message takes 40 seconds. This keeps the order open
    // until the accounts are merged.
    _game.server.quirks.pushDelay = 40;
    Buy("strip_of_credits");
    _game.Pass(2);
    _game.server.quirks.pushDelay = 0;
    ASSERT_TRUE(HasOpenOrder());
    // Already contains the purchase, because the server has booked it by now.
    const std::int64_t own = practice::Held(_game.OnServer(), "bingoCredits");
    Game::GetFeature<LoginFeature>()->ReLoginToFacebook();
    _game.Press("Merge");
    _game.WaitUntil([] { return !HasOpenOrder(); }, "the store to confirm the purchase");
    // The merge adds both balances. A second delivery would show up as 100 credits too many.
    EXPECT_EQ(practice::Held(_game.OnServer(), "bingoCredits"), own + others);
}

TEST_F(PaymentsTest, MergedAccountReceivesTheGuestsPurchase) {
    BuyAndQuit("strip_of_credits");
    // The guest's purchase was not delivered. The player merges the guest account into another one, and the first
    // delivery to that account is lost as well.
    LoseNextDelivery();
    Game::GetFeature<LoginFeature>()->ReLoginToFacebook();
    for (const char* const button : {"Facebook", "OldFriend", "Merge"}) _game.Press(button);
    _game.WaitFor("WorldTour");
    _game.Pass(2);
    // Read after the merge and the second lost delivery, so it includes both accounts' balances
    // but not yet the purchase.
    const std::int64_t before = practice::Held(_game.OnServer(), "bingoCredits");
    // The former guest account has been merged, so "Guest" leads to one that has nothing to do
    // with the purchase.
    Game::GetFeature<LoginFeature>()->Logout();
    _game.Press("Guest");
    _game.WaitFor("WorldTour");
    _game.Pass(3);
    EXPECT_TRUE(HasOpenOrder()) << "this guest must not get another player's purchase";
    Game::GetFeature<LoginFeature>()->ReLoginToFacebook();
    for (const char* const button : {"Keep", "Claim"}) _game.Press(button);
    _game.WaitUntil([] { return !HasOpenOrder(); }, "the store to confirm the purchase");
    // The purchase follows the merged account: it waits while someone else plays, and arrives once
    // when this player returns.
    EXPECT_EQ(practice::Held(_game.OnServer(), "bingoCredits"), before + 100);
}

TEST_F(PaymentsTest, TwoOpenPurchasesAreBothDelivered) {
    const std::int64_t coins = Game::Held(ItemType::Coins), credits = Game::Held(ItemType::BingoCredits);
    BuyAndQuit("purse_of_coins");
    // The player buys a second pack before the first one is delivered. The second purchase has to wait.
    Buy("strip_of_credits");
    _game.Pass(1);
    _game.StartAgain();
    // Each claim is followed by a pause, since the second parcel can only be claimed when the
    // first has gone. Their order doesn't matter, as both amounts are checked at the end.
    _game.Press("Claim");
    _game.Pass(3);
    _game.Press("Claim");
    _game.Pass(4);
    EXPECT_EQ(Game::Held(ItemType::Coins), coins + 55'000);
    EXPECT_EQ(Game::Held(ItemType::BingoCredits), credits + 100);
    EXPECT_FALSE(HasOpenOrder());
}

TEST_F(PaymentsTest, SecondPurchaseDuringTheFirstIsRefused) {
    const std::int64_t coins = Game::Held(ItemType::Coins), credits = Game::Held(ItemType::BingoCredits);
    Buy("purse_of_coins");
    // No time passes between the two calls, so the first purchase is still in progress. The second
    // must be answered as well, which brings `_answers` to 2.
    Buy("strip_of_credits");
    _game.WaitUntil([&] { return _answers == 2; }, "both purchases to end");
    _game.Press("Claim");
    _game.Pass(4);
    _game.CheckScreen("one-at-a-time");
    EXPECT_EQ(
        CompareWithScreen({{"Ribbon/Title", "One at a time"}, {"Ok/Caption", "Got it"}, {"Buttons/Support", ""}}), "");
    _game.Press("Ok");
    EXPECT_EQ(Game::Held(ItemType::Coins), coins + 55'000);
    // Checked on the server, because the refused purchase must not have reached it. The closed
    // order below shows that the store has taken no money for it either.
    EXPECT_EQ(practice::Held(_game.OnServer(), "bingoCredits"), credits);
    EXPECT_FALSE(HasOpenOrder());
}

// The store doesn't take the money twice: it answers the second purchase with the first payment.
TEST_F(PaymentsTest, BuyingAgainDeliversTheLostPack) {
    const std::int64_t before = Game::Held(ItemType::BingoCredits);
    BuyAndQuit("strip_of_credits");
    Game::GetService<PaymentsService>()->Dispose();
    _game.StartAgain();
    // Stops the first request for the lost delivery, so that the player's own attempt comes while
    // the order is still open.
    _game.server.RefuseNext("ShopPurchase", 999);
    _game.WaitFor("Play");
    Buy("strip_of_credits");
    _game.Press("Claim");
    _game.Pass(4);
    // Whether a second parcel comes depends on how the old order and the new purchase meet. The
    // test allows both, and so demands at least 100 credits and the same amount on the server.
    if (_game.Shows("Claim")) _game.Press("Claim");
    _game.Pass(4);
    EXPECT_EQ(practice::Held(_game.OnServer(), "bingoCredits"), Game::Held(ItemType::BingoCredits));
    EXPECT_GE(Game::Held(ItemType::BingoCredits), before + 100);
    EXPECT_FALSE(HasOpenOrder());
}

// The player chooses to pay in cash. The store answers only after the cash has been paid.
TEST_F(PaymentsTest, DelayedPaymentIsDeliveredLater) {
    const std::int64_t before = Game::Held(ItemType::BingoCredits);
    const auto store = Game::GetService<IAPService>();
    std::optional<Foundation::PurchaseResult> paid;
    // Takes the game's handler out of the store and leaves one that merely keeps the result. For
    // the game, the store is silent from now on, and the test can deliver the answer whenever it
    // likes.
    const auto onPaid = std::exchange(store->OnPurchaseSucceed, [&](const auto& result) { paid = result; });
    Buy("strip_of_credits");
    _game.Pass(40);
    EXPECT_FALSE(_game.Shows("No answer yet")) << "the player may still be paying in the store";
    // The first touch after a long pause tells the game that the player is back from the store.
    // The short wait for an answer starts here and not with the purchase.
    _game.TapSamePlaceAgain();
    _game.Pass(3);
    EXPECT_FALSE(_game.Shows("No answer yet")) << "the answer may come shortly after the player returns";
    _game.WaitFor("No answer yet");
    _game.Pass(1);
    _game.CheckScreen("no-answer-from-the-store");
    // The purchase has ended for its caller, although the payment may still come. A later answer
    // must not depend on this purchase.
    EXPECT_EQ(_answers, 1);
    _game.Press("Ok");
    // The purchase of coins below needs the real handler again.
    store->OnPurchaseSucceed = onPaid;
    Game::GetFeature<RoomFeature>()->JoinRoom(1);
    _game.WaitFor("Buy 1");
    Buy("purse_of_coins");
    // The old payment arrives while another purchase is running. It must not be mistaken for the
    // answer to that one: both packs have to be delivered, each in its own parcel.
    onPaid(*paid);
    for (int parcels = 0; parcels < 2; ++parcels) _game.Press("Claim"), _game.Pass(4);
    EXPECT_EQ(Game::Held(ItemType::BingoCredits), before + 100);
    EXPECT_EQ(practice::Held(_game.OnServer(), "bingoCredits"), before + 100);
    EXPECT_FALSE(HasOpenOrder());
}

// The parcel must open in front of the shop. If it waited behind the shop, the player might pay again.
TEST_F(PaymentsTest, LateStoreAnswerShowsTheParcelInTheShop) {
    const auto store = Game::GetService<IAPService>();
    std::optional<Foundation::PurchaseResult> paid;
    const auto onPaid = std::exchange(store->OnPurchaseSucceed, [&](const auto& result) { paid = result; });
    // The shop stays open for the whole test, so "Claim" can only be pressed if the parcel comes
    // to the front.
    Game::GetFeature<ShopFeature>()->ShowShopPopup(ShopType::BingoCredits);
    Buy("strip_of_credits");
    _game.Pass(40);
    _game.TapSamePlaceAgain();
    _game.WaitFor("No answer yet");
    onPaid(*paid);
    _game.Press("Claim");
    _game.Pass(5);
    // The message is out of date as soon as the payment arrives, and has to go without the player
    // closing it.
    EXPECT_FALSE(_game.Shows("No answer yet"));
}

// The parcel waits behind the inbox, and the player leaves the room without having seen it.
TEST_F(PaymentsTest, UnseenParcelFollowsThePlayer) {
    const auto rooms = Game::GetFeature<RoomFeature>();
    rooms->JoinRoom(1);
    _game.WaitFor("Buy 1");
    // Entering the same room again, following a friend and going back to the lobby leave a room in
    // different ways. Each could lose a parcel that is still waiting.
    const std::pair<std::function<void()>, StateId> ways[] = {{[&] { rooms->ForceJoinRoom(1); }, StateId::Room},
        {[] { Game::GetFeature<FriendsFeature>()->JoinRoomInstance(1, {}); }, StateId::Room},
        {[&] { rooms->LeaveRoom(); }, StateId::Lobby}};
    for (const auto& [go, place] : ways) {
        // The inbox covers the screen, so that the parcel pushed next has to queue behind it.
        Game::GetFeature<InboxFeature>()->ShowInboxPopup(0);
        _game.Pass(1);
        pellavo::ShopPurchaseConsume late;
        *late.mutable_receiveditems() = practice::Grant(_game.OnServer(), {{"bingoCredits", 100}});
        _game.OnServer().Push(late);
        _game.Pass(1);
        // Leaves while the parcel is still waiting. Pressing "Claim" afterwards doubles as the
        // check that it has come along.
        go();
        _game.Press("Claim");
        _game.Pass(2);
        EXPECT_TRUE(IsIn(place));
    }
}

// The player is on the way to a friend's room, and presses the back key before this room has appeared.
TEST_F(PaymentsTest, ParcelArrivesAfterACancelledRoomJoin) {
    const auto rooms = Game::GetFeature<RoomFeature>();
    rooms->JoinRoom(1);
    _game.WaitFor("Buy 1");
    Game::GetFeature<FriendsFeature>()->JoinRoomInstance(1, {});
    // Waits for the old room to go first. Without this, the next condition could already hold for
    // the room being left.
    _game.WaitUntil([&] { return !rooms->IsActiveRoom(); }, "the player to leave the room");
    _game.WaitUntil([&] { return rooms->IsActiveRoom() && !Game::GetService<ClientFSM>()->IsInTransition(); },
        "the friend's room to be joined");
    _game.PressKey(stage::Key::Escape);
    _game.WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby to appear");
    pellavo::ShopPurchaseConsume late;
    *late.mutable_receiveditems() = practice::Grant(_game.OnServer(), {{"bingoCredits", 100}});
    // Sent after the cancelled join has ended in the lobby. If the game still believed it was on
    // its way to a room, the parcel would keep waiting and "Claim" would not appear.
    _game.OnServer().Push(late);
    _game.Press("Claim");
}

// While the player is joining a friend, they choose another friend, whose room is still locked.
TEST_F(PaymentsTest, ParcelArrivesAfterChoosingALockedRoom) {
    constexpr int Belfry = 6;
    Game::GetFeature<RoomFeature>()->JoinRoom(1);
    _game.WaitFor("Buy 1");
    // The second choice comes after 0.1 seconds, while the first join is still running. The locked
    // room then interrupts it without a new room being entered.
    for (const int room : {2, Belfry}) {
        Game::GetFeature<FriendsFeature>()->JoinRoomInstance(room, {});
        _game.Pass(0.1);
    }
    _game.WaitFor("The Belfry");
    pellavo::ShopPurchaseConsume late;
    *late.mutable_receiveditems() = practice::Grant(_game.OnServer(), {{"bingoCredits", 100}});
    _game.OnServer().Push(late);
    _game.Press("Claim");
}

TEST_F(PaymentsTest, EachPlatformUsesItsPaymentProvider) {
    constexpr struct {
        // WebGL appears twice, because only `isWebapp` tells the two web providers apart.
        PlatformType platform;
        bool isWebapp;
        PurchaseProvider provider;
    } Platforms[] = {{PlatformType::Android, false, PurchaseProvider::google},
        {PlatformType::iOS, false, PurchaseProvider::apple}, {PlatformType::WebGL, true, PurchaseProvider::bt},
        {PlatformType::WebGL, false, PurchaseProvider::facebook},
        {PlatformType::Unknown, false, PurchaseProvider::unknown}};
    for (const auto& [platform, isWebapp, provider] : Platforms) {
        SCOPED_TRACE(stage::EnumName(provider));
        Game::GetService<DeviceService>()->SetCurrentPlatform(platform);
        WebglBaseConfig config;
        config.isWebapp = isWebapp;
        Client::BaseInstance()->GetConfigResolver()->SetConfig(config);
        EXPECT_EQ(Game::GetService<PaymentsService>()->GetPayProvider(), provider);
        // Read anew for each platform, as the earlier ones have already added credits.
        const std::int64_t before = Game::Held(ItemType::BingoCredits);
        // Web requests take a minute, so the delivery arrives before their answers.
        Game::GetService<IHttpService>()->DebugSimulatedLatency = 60'000;
        Buy("strip_of_credits");
        // Without a provider there is nothing to pay with: the purchase must fail visibly, and no
        // parcel will come.
        if (provider == PurchaseProvider::unknown) {
            _game.WaitFor("PurchaseFailedPopup");
            continue;
        }
        _game.Press("Claim");
        _game.WaitUntil([&] { return Game::Held(ItemType::BingoCredits) == before + 100; }, "the credits to arrive");
        EXPECT_EQ(stage::Get<PayloadStorage>().Payloads().Size(), 0)
            << "a delivered purchase must not lead to support later";
    }
}

TEST_F(PaymentsTest, UnclearPaymentSuggestsContactingSupport) {
    PayThroughSocialNetwork();
    pellavo::PurchaseIntentResponse agreed;
    // The answer is made up by the test, so the payment that follows refers to a request the
    // server can't match with an intent of its own. The game then knows of a payment, but not
    // whether it counts.
    agreed.set_requestid("forgotten");
    _game.server.AnswerNext("PurchaseIntent", agreed);
    Buy("purse_of_coins");
    _game.WaitFor("If you paid, contact support");
    EXPECT_TRUE(_game.Shows("Support")) << "the message needs a button that opens the support";
    EXPECT_FALSE(_succeeded);
}

// The connection breaks after the social network has taken the money, but before the server knows of it.
TEST_F(PaymentsTest, FacebookPaymentIsReportedUntilConfirmed) {
    const std::int64_t before = Game::Held(ItemType::BingoCredits);
    PayThroughSocialNetwork();
    // Makes each web request fail. The network takes the money, but the report to the server gets
    // lost, and a record of the payment is all that remains.
    Game::GetService<IHttpService>()->DebugRequestFailRate = 1;
    Buy("strip_of_credits");
    _game.Press("Ok");
    _game.WaitUntil([] { return !IsIn(StateId::Lobby); }, "the client to restart");
    _game.WaitFor("WorldTour");
    EXPECT_EQ(practice::Held(_game.OnServer(), "bingoCredits"), before);
    auto& records = stage::Get<PayloadStorage>();
    // A copy, taken before the successful report removes the records. It is put back below to make
    // the game report the same payment again.
    const auto untold = records.Payloads();
    PayThroughSocialNetwork();
    // Tries twice, as a player would by entering the lobby twice. The credits must still arrive a
    // single time.
    for (int lobby = 0; lobby < 2; ++lobby) Game::GetFeature<ShopFeature>()->TryToRestorePurchasing();
    _game.Press("Claim");
    _game.Pass(5);
    EXPECT_EQ(practice::Held(_game.OnServer(), "bingoCredits"), before + 100);
    EXPECT_EQ(Game::Held(ItemType::BingoCredits), before + 100);
    EXPECT_FALSE(_game.Shows("PurchaseFailedPopup"));

    // Let the game report the same payment again, as if the server's answer had been lost. This time, the server
    // rejects the report.
    for (const auto& [cri, payload] : untold) records.SavePayload(cri, payload);
    // The server recognises a repeated report by its receipts. Without them it has to reject this
    // one.
    _game.OnServer().Change<practice::ShopMemory>().clear_receipts();
    Game::GetService<IHttpService>()->DebugRequestFailRate = 1;
    Game::GetFeature<ShopFeature>()->TryToRestorePurchasing();
    // Failing the first attempt leaves the report to a later one, which now gets through and is
    // rejected while the player is busy.
    Game::GetService<IHttpService>()->DebugRequestFailRate = 0;
    // Holds back popups as a round would, until the subscription is replaced by an empty one.
    stage::Subscription round = Game::GetService<IPopupService>()->MarkBusy();
    _game.Pass(35);
    EXPECT_FALSE(_game.Shows("PurchaseFailedPopup")) << "the popup must not cover the cards during a round";
    round = {};
    _game.WaitFor("Missing something you paid for?");
    _game.Pass(1);
    _game.CheckScreen("payment-told-twice");
    EXPECT_EQ(CompareWithScreen({{"Ribbon/Title", "Your last purchase"}, {"Support/Caption", "Support"}}), "");
}

TEST_F(PaymentsTest, FailedFacebookPaymentIsExplained) {
    const auto network = std::make_shared<UnpaidFacebook>();
    PayThroughSocialNetwork(network);
    for (const bool isCancelled : {true, false}) {
        // A cancelled payment carries no error text, a failed one does. The service shares this
        // object, so the next purchase sees the new ending.
        network->Ending = {.Cancelled = isCancelled, .Error = isCancelled ? "" : "no money"};
        Buy("strip_of_credits");
        _game.Pass(2);
        EXPECT_EQ(_game.Shows("Payment failed"), !isCancelled);
    }
}

TEST_F(PaymentsTest, FacebookPaymentAfterARestartIsDelivered) {
    const std::int64_t before = Game::Held(ItemType::BingoCredits);
    const auto network = std::make_shared<SlowFacebook>();
    PayThroughSocialNetwork(network);
    Buy("strip_of_credits");
    _game.WaitUntil([&] { return network->TakeMoney != nullptr; }, "the payment to reach Facebook");
    // The client that asked for the payment is gone when the money is taken. The new one has to
    // recover the purchase from what was saved.
    Client::RestartApplication("He was away for long");
    _game.WaitUntil([] { return !IsIn(StateId::Lobby); }, "the client to restart");
    _game.WaitFor("WorldTour");
    PayThroughSocialNetwork();
    Game::GetFeature<ShopFeature>()->TryToRestorePurchasing();
    // Answers the old client's request. The function is taken out before it is called, so the
    // network doesn't keep the callback and what it holds.
    std::exchange(network->TakeMoney, {})();
    _game.Press("Claim");
    _game.WaitUntil([&] { return Game::Held(ItemType::BingoCredits) == before + 100; }, "the credits to arrive");
}

// Credits that were paid for minutes ago arrive while the payment page for a season pass is open. The player then
// closes the page without paying.
TEST_F(PaymentsTest, LateWebDeliveryDoesntEndAnotherPurchase) {
    Game::GetService<DeviceService>()->SetCurrentPlatform(PlatformType::WebGL);
    WebglBaseConfig config;
    config.isWebapp = true;
    Client::BaseInstance()->GetConfigResolver()->SetConfig(config);
    std::function<void(int)> leave;
    std::string receipt;
    // Stands in for the payment page. It keeps the callback, so the page stays open until the test
    // calls `leave`.
    Game::GetService<PaymentsService>()->Page = [&](const auto&, const auto&, const std::string& name, const auto&,
                                                    const std::function<void(int)>& onEnd) {
        receipt = name;
        leave = onEnd;
    };
    pellavo::PurchaseIntentResponse agreed;
    agreed.set_requestid("unpaid");
    _game.server.AnswerNext("PurchaseIntent", agreed);
    Buy("season_golden");
    _game.WaitUntil([&] { return leave != nullptr; }, "the payment page to open");
    // The page must show the player a readable name, not the hri of the pack.
    EXPECT_EQ(receipt, "Golden pass");
    pellavo::ShopPurchaseConsume late;
    // Neither the cri nor the pack matches the purchase on the open page, so the game has to treat
    // this as a separate delivery.
    late.set_cri("of another start");
    late.set_shoppackid("strip_of_credits");
    *late.mutable_receiveditems() = practice::Grant(_game.OnServer(), {{"bingoCredits", 100}});
    _game.OnServer().Push(late);
    _game.Pass(1);
    // If any delivery ended the current purchase, the season pass would count as bought here.
    EXPECT_EQ(_answers, 0);
    leave(static_cast<int>(BtErrorCode::ClosedByUser));
    // Leaving the page answers the purchase at once, without time passing, and the parcel with the
    // old credits can still be claimed.
    EXPECT_EQ(_answers, 1);
    EXPECT_FALSE(_succeeded);
    _game.Press("Claim");
}

TEST_F(PaymentsTest, PaymentErrorsFitTheirPopup) {
    Game::GetService<DeviceService>()->SetCurrentPlatform(PlatformType::WebGL);
    WebglBaseConfig config;
    config.isWebapp = true;
    Client::BaseInstance()->GetConfigResolver()->SetConfig(config);
    for (const BtErrorCode code : {BtErrorCode::GeneralPaymentDeclined, BtErrorCode::IntentUpdateError}) {
        // The page fails before it even returns, so the purchase must cope with an answer that
        // comes during the call. The code is captured by value because the hook stays installed
        // after this round.
        Game::GetService<PaymentsService>()->Page = [code](const auto&, const auto&, const auto&, const auto&,
                                                        const std::function<void(int)>& onEnd) {
            onEnd(static_cast<int>(code));
        };
        Buy("purse_of_coins");
        _game.WaitFor("PurchaseFailedPopup");
        _game.Pass(1);
        // Each code gets a screen of its own, since the messages differ in length and all have to
        // fit.
        _game.CheckScreen("refused-" + std::to_string(static_cast<int>(code)));
        _game.Press("Ok");
        _game.Pass(1);
    }
}

TEST(WebCodesTest, HaveTheirOwnMessages) {
    constexpr struct {
        int code;
        bool hasSupport;
    } Codes[] = {{1, false}, {202, true}, {204, false}, {412, true}, {504, true}};
    for (const auto& [code, hasSupport] : Codes) {
        const PaymentProblem* const problem = FindPaymentProblem(code);
        // Stops here for a code without a message, because the next line dereferences the pointer.
        ASSERT_TRUE(problem) << code;
        EXPECT_EQ(problem->HasOptionalButton, hasSupport) << code;
    }
    // Codes without an entry give null, even right next to known ones: 0 lies beside 1, and 201
    // beside 202. Callers need a fallback of their own.
    for (const int code : {0, 201, 300}) EXPECT_FALSE(FindPaymentProblem(code)) << code;
}

}  // namespace
}  // namespace Engine
