// The time between the purchase of cards and the first ball: the shops, and what is bought there.
#include "game/inventory/inventory_bingo_service.h"
#include "game/room/purchase/pregame_parts.h"
#include "game/round/auto_daub_feature.h"
#include "game/round/board_feature.h"
#include "game/round/power_ups_feature.h"
#include "game/round/pregame_shop_feature.h"
#include "game/round/room_config.h"
#include "game/round/room_feature.h"
#include "game/shop/shop_feature.h"
#include "practice/rooms/pregame_shop.h"
#include "protocol/cmdDataPregameShopPurchase.pb.h"
#include "protocol/cmdDataPurchaseAutoDaub.pb.h"
#include "protocol/cmdDataPurchaseCards.pb.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/scene/transform.h"
#include "stage/screen/image.h"
#include "stage/screen/surface.h"
#include "stage/screen/texture.h"
#include "stage/sound/audio_clip.h"
#include "stage/system/device.h"
#include "stage/widgets/input.h"
#include "tests/game/flight.h"
#include "tests/game/game.h"
#include "tests/game/reading.h"
#include "tests/game/room/press_buy.h"
#include "tests/game/room_player.h"
#include "tests/game/sample_round.h"
#include "tests/game/sound_recorder.h"

namespace Engine {
namespace {

// Fixture for the break between purchase and first ball. The constructor leaves a room open with
// no cards bought, so each test chooses its own purchase: BuyCards brings a shop with extras,
// while _round->Buy brings none. Answers to shop purchases are queued with AnswerNext before the
// press that sends the request.
class PregameTest : public testing::Test {
protected:
    explicit PregameTest(std::function<void(Game&)> prepare = {}) : _game(std::move(prepare)) {
        _game.EnterLobby();
        _game.Pass(0.5);
        // Let the player mark numbers that weren't called.
        _round.emplace(1, [](RoomIdConfigNew& room) { room.ShowFakeDaub = true; });
        // The button for one card is the sign that the room is open for purchases, so the tests
        // can buy straight away.
        _game.WaitFor("Buy 1");
        _game.Pass(1);
    }
    // Buys two cards, and offers the extras of another room.
    void BuyCards(int roomOfExtras) {
        // The callback edits the response to the purchase. The hand is built from the cards in
        // that same response, so the extras are worked out for the cards that the player really
        // gets.
        PressBuy(_game, *_round, 2, [&](pellavo::PurchaseCardsResponse& purchase) {
            practice::Hand hand;
            for (const auto& card : purchase.cards()) hand.cards.push_back({.card = card});
            practice::Chance chance(1);
            practice::OfferExtras(roomOfExtras, hand, purchase, chance);
            // Cleared after OfferExtras, so that nothing which that call or the purchase put into
            // this list is left. Bonuses then come from the answers that the tests queue.
            purchase.clear_complementarybonuses();
        });
        _game.Pass(1);
    }
    // Tries to buy extras without coins. The shop with coins must open instead.
    void BuyWithoutCoins() {
        const auto inventory = Game::GetService<InventoryBingoService>();
        // The balance is put back at the end, because callers go on to buy:
        // ARefusedPickerCostsNothing presses "Buy" again right after this.
        const std::int64_t coins = Game::Held(ItemType::Coins);
        inventory->SetBalance(ItemType::Coins, 0);
        _game.Press("Buy");
        _game.WaitFor("Pocket of coins");
        _game.Press("Close");
        _game.Pass(1);
        inventory->SetBalance(ItemType::Coins, coins);
    }
    // Returns a bonus that daubs the first square of the first card.
    static pellavo::SharedBonus FreeDaub() {
        pellavo::SharedBonus bonus;
        bonus.set_effect("daubs");
        // Only the card is set. The rest of the position keeps its protobuf default, and
        // IsFirstSquareFree looks for the result on square 1 of card 1.
        bonus.mutable_position()->set_card(1);
        return bonus;
    }
    // Reads the model instead of the screen, and asks for IsFreeDaub, so a mark that the player
    // has made doesn't count. Cards must have been bought, since the result of FindCard is used
    // unchecked.
    bool IsFirstSquareFree() const { return Game::GetFeature<BoardFeature>()->FindCard(1)->FindSquare(1)->IsFreeDaub; }

    // Declared before _round, because members are destroyed in reverse order: the round is gone
    // before the game it runs in.
    Game _game;
    // Optional, so that a test can replace a finished round by calling emplace again.
    std::optional<SampleRound> _round;
};

// Nothing may cover the bought cards, however the player holds or turns the tablet.
TEST(BoughtCardsTest, StayVisibleUntilTheRound) {
    for (const int room : {1, 8, 10}) {
        Game game([](Game&) { stage::Get<stage::Device>().Pretend(10, true); }, "assets", {.seed = 1, .level = 40});
        game.EnterLobby(1);
        Game::GetFeature<RoomFeature>()->ForceJoinRoom(room);
        game.WaitFor("Buy 4");
        game.Pass(1);
        game.TryPress("Got it");
        game.Pass(1);
        game.Press("Buy 4");
        game.Pass(1.5);
        auto& root = stage::Get<stage::Scene>().Root();
        // The rectangle is looked up once and measured again after each change of size, since its
        // object stays the same while the layout moves it.
        const stage::RectTransform& cards = *root.Descendant("Buy 4")->Descendant("Plate")->GetRect();
        const stage::Object& shop = *root.Descendant("PreGame")->Descendant("Shop");
        // A shop without children has nothing to sell in this room. The tip is then checked in its
        // place.
        const stage::Object* const others[] = {shop.ChildCount() > 0 ? shop.Child(0) : root.Descendant("Tip"),
            root.Descendant("TokenMedal"), root.Descendant("Marquee")};
        for (const auto& [width, height] :
            {std::pair(2400, 1080), {1920, 1080}, {2048, 1536}, {1536, 2048}, {1080, 2400}, {1080, 1920}}) {
            stage::Get<stage::Surface>().Resize(width, height);
            game.Pass(0.5);
            const stage::Rect own = cards.LocalRect();
            for (const stage::Object* const other : others) {
                // BoundsIn converts the other object's rectangle to the coordinates of the card
                // plate, so both can be compared directly.
                const stage::Rect its = other->GetRect()->BoundsIn(cards);
                // Two rectangles are apart if they are separated along either axis, and touching
                // edges count as apart. If the plate ends at x = 400 and the other object begins
                // at 400, it is beside the plate whatever its height.
                const bool isBeside = its.x >= own.Max().x || its.Max().x <= own.x;
                EXPECT_TRUE(isBeside || its.y >= own.Max().y || its.Max().y <= own.y)
                    << other->Name() << " in room " << room << ", " << width << " × " << height;
            }
        }
    }
}

// The buttons that sell cards appear where "Got it" was a moment ago. So does the button that opens chests. A tap too
// many must not buy anything.
TEST(BoughtCardsTest, TapsAfterAPopupClosesBuyNone) {
    Game game([](Game&) {}, "assets", {.seed = 1, .level = 40});
    stage::Get<stage::Surface>().Resize(1600, 900);
    game.EnterLobby(1);
    Game::GetFeature<RoomFeature>()->ForceJoinRoom(8);
    game.WaitFor("Got it");
    const std::int64_t coins = Game::Held(ItemType::Coins);
    game.TapRepeatedly("Got it");
    EXPECT_EQ(Game::Held(ItemType::Coins), coins) << "taps on the rules must not buy cards";
    game.Press("Chests");
    game.TapRepeatedly("OpenButton");
    // At least as many coins, not exactly as many, because chests may add some.
    EXPECT_GE(Game::Held(ItemType::Coins), coins) << "taps on the last chest must not buy cards";
    // The button is still there, so the sale of cards is still open and the taps have really
    // bought nothing.
    EXPECT_TRUE(game.Shows("Buy 3"));
}

// On a phone held sideways, the button for four cards is where "Play" was.
TEST(BoughtCardsTest, RepeatedTapsOnPlayBuyNone) {
    // Each run is the control for the other. Hasty taps on "Play" must leave the coins alone,
    // while one press followed by a deliberate one on "Buy 4" must cost some. Without the second
    // run, a button that ignores all presses would pass.
    for (const bool tapsOn : {false, true}) {
        Game game([](Game&) {}, "assets", {.seed = 1, .level = 40});
        stage::Get<stage::Surface>().Resize(2400, 1080);
        game.EnterLobby(1);
        const std::int64_t coins = Game::Held(ItemType::Coins);
        if (tapsOn) {
            game.TapRepeatedly("Play");
        } else {
            game.Press("Play");
            game.WaitUntil([] { return IsIn(StateId::Room); }, "the room to open");
            // By now the button must accept presses again. This limits how long the protection
            // against hasty taps may last.
            game.Pass(0.6);
            game.TryPress("Buy 4");
            game.Pass(1);
        }
        // With tapsOn the comparison must be false, without it true, so one line covers both runs.
        EXPECT_EQ(Game::Held(ItemType::Coins) < coins, !tapsOn);
    }
}

// Extras for the round are for sale where the button for cards was.
TEST(BoughtCardsTest, RepeatedTapsBuyNoExtras) {
    for (const int room : {8, 9}) {
        Game game([](Game&) {}, "assets", {.seed = 1, .level = 60});
        stage::Get<stage::Surface>().Resize(1080, 2400);
        int extras = 0;
        // Counts what is sent to the server, not what the screen shows. The condition is added as
        // a number: 1 for a request to buy extras, 0 for other traffic and for responses.
        game.server.onTraffic = [&](const practice::Traffic& traffic) {
            extras += traffic.kind == practice::Traffic::Request && traffic.name == "PregameShopPurchase";
        };
        game.EnterLobby(1);
        Game::GetFeature<RoomFeature>()->ForceJoinRoom(room);
        game.WaitFor("Buy 3");
        game.Pass(1);
        game.TryPress("Got it");
        game.TapRepeatedly("Buy 3");
        EXPECT_EQ(extras, 0) << "in room " << room;
    }
}

TEST_F(PregameTest, TipsAppearWithoutAShop) {
    // Bought directly through the round and not with BuyCards, so no extras are offered and the
    // tips take the place of the shop.
    _round->Buy(2);
    _game.Pass(1);
    // The first two tips are for this room, and the next ones are for all rooms.
    EXPECT_TRUE(_game.Shows("Tip 4"));
    // The test presses nothing here, so a later tip can only come from the passing of time.
    _game.Pass(10);
    EXPECT_TRUE(_game.Shows("Tip 6"));
    _round->Begin();
    _round->End();
    // A new round replaces the finished one. The tips must start over instead of going on from
    // "Tip 6".
    _round.emplace();
    _game.WaitFor("Buy 1");
    _game.Pass(1);
    _round->Buy(2);
    _game.Pass(1);
    EXPECT_TRUE(_game.Shows("Tip 4")) << "each break begins with the first tip";
}

TEST_F(PregameTest, BoughtPickerWaitsForTheRound) {
    BuyCards(8);
    _game.CheckScreen("pregame-pickers");
    EXPECT_EQ(CompareWithScreen({{"Picker1/Name", "A daub on each card"}, {"Picker1/Icon", "icons/daub"},
                  {"Picker4/Name", "Double payout"}, {"Disc/Coins", "icons/coins|icons/coins|icons/coins"},
                  {"Disc/Credits", "icons/credits"}, {"Price/Amount", "70|70|70|2"}}),
        "");
    pellavo::PregameShopPurchaseResponse answer;
    *answer.add_triggeredbonuses() = FreeDaub();
    _game.server.AnswerNext("PregameShopPurchase", answer);
    SoundRecorder sounds(_game);
    _game.Press("Buy");
    _game.Pass(1);
    EXPECT_TRUE(sounds.Heard("sfx_PreShopBuyBtn"));
    // The purchase is counted at once, but the daub that came with the answer must not reach the
    // board yet. LateBonusAppliesImmediately covers an answer that arrives after the beginning.
    EXPECT_EQ(Game::GetFeature<PregameShopFeature>()->Data()->PickersBought, 1);
    EXPECT_FALSE(IsFirstSquareFree());
    EXPECT_TRUE(_game.Shows("Pick 2 for this round"));
    EXPECT_EQ(
        CompareWithScreen({{"Picker1/Bought", "check"}, {"Picker2/Bought", ""}, {"Picker3/Buy", "button-gold"}}), "");
    _game.server.AnswerNext("PregameShopPurchase", answer);
    // The first pass buys the second picker, and the next pass must change nothing, so both expect
    // the count 2. TryPress is used because the buttons may be disabled by then.
    for (int press = 0; press < 2; ++press) {
        _game.TryPress("Buy");
        _game.Pass(1);
        EXPECT_EQ(Game::GetFeature<PregameShopFeature>()->Data()->PickersBought, 2) << "the room sells only two";
        // Another answer is queued even though no purchase should follow. If one slipped through,
        // it would succeed and raise the count to 3, where the test notices it.
        _game.server.AnswerNext("PregameShopPurchase", answer);
        EXPECT_EQ(CompareWithScreen({{"Picker1/Bought", "check"}, {"Picker2/Bought", "check"},
                      {"Picker3/Buy", "button-gold-disabled disabled"}}),
            "");
    }
}

// The player already has power-ups for double payout and double XP when they buy the same effects.
TEST_F(PregameTest, RedundantDoublePowerUpsAreSkipped) {
    BuyCards(8);
    // A reference into the feature's own data, so the last check sees what the feature has left in
    // the queue.
    auto& atHand = Game::GetFeature<PowerUpsFeature>()->Data()->PowerUpIds;
    // The picker makes the first entry redundant, and the booster from the shop the second. Only
    // Daub may remain.
    atHand = {PowerUpType::DoublePayout, PowerUpType::DoubleXp, PowerUpType::Daub};
    pellavo::PregameShopPurchaseResponse answer;
    answer.add_triggeredbonuses()->set_effect("doublePayout");
    _game.server.AnswerNext("PregameShopPurchase", answer);
    _game.Press("Buy");
    _game.Pass(1);
    Game::GetFeature<ShopFeature>()->ShowShopPopup(ShopType::Boosters);
    _game.Press("Buy hour_of_double_xp");
    _game.Pass(1);
    _round->Begin();
    // Called directly, so that the test needn't daub squares until the next power-up is due.
    Game::GetFeature<PowerUpsFeature>()->UpdateDaubProgress();
    EXPECT_EQ(atHand, std::deque{PowerUpType::Daub});
}

// After a refusal, the shop is closed for this round, but the round begins as usual.
TEST_F(PregameTest, ARefusedPickerCostsNothing) {
    BuyCards(8);
    // Comes before the refusal, and shows the difference: a lack of coins opens the coin shop and
    // leaves "Buy" usable, while a refusal by the server closes the offers.
    BuyWithoutCoins();
    _game.server.RefuseNext("PregameShopPurchase", 1);
    _game.Press("Buy");
    _game.Pass(1);
    EXPECT_EQ(Game::GetFeature<PregameShopFeature>()->Data()->PickersBought, 0);
    // The second picker is checked, because a refusal must disable the other offers too.
    EXPECT_EQ(CompareWithScreen({{"Picker2/Buy", "button-gold-disabled disabled"}}), "");
    _round->Begin();
    // Squares are named after card and number, such as "1:7" for the 7 on the first card. The
    // square can be found once the cards of the round are shown.
    _game.WaitFor("1:" + std::to_string(_round->NumberAt(1, 1)));
}

TEST_F(PregameTest, LateBonusAppliesImmediately) {
    BuyCards(8);
    pellavo::PregameShopPurchaseResponse answer;
    *answer.add_triggeredbonuses() = FreeDaub();
    _game.server.AnswerNext("PregameShopPurchase", answer);
    // Equal limits make the delay exactly 4 seconds. The round therefore begins while the purchase
    // is still unanswered.
    _game.network->SetFaults({.shortestDelay = 4, .longestDelay = 4});
    _game.Press("Buy");
    _round->Begin();
    const std::string square = "1:" + std::to_string(_round->NumberAt(1, 1));
    _game.WaitFor(square);
    _game.Pass(1);
    // The number hasn't been called. The mark is possible because the constructor has switched on
    // ShowFakeDaub, and it lets the test check what the late free daub does to a square that is
    // already marked.
    _game.Press(square);
    EXPECT_EQ(CompareWithScreen({{square + "/Daub/Mark", "daubers/classic"}}), "") << "the player marks it early";
    // Long enough for the delayed answer. The free daub then replaces the player's own mark:
    // "Free/Mark" is filled and "Daub/Mark" empty.
    _game.Pass(9);
    EXPECT_TRUE(IsFirstSquareFree());
    EXPECT_EQ(CompareWithScreen({{square + "/Free/Mark", "daub"}, {square + "/Daub/Mark", ""}}), "");
}

TEST_F(PregameTest, BoughtSparkLeavesWhenDaubed) {
    BuyCards(9);
    _game.CheckScreen("pregame-serials");
    EXPECT_EQ(CompareWithScreen({{"PregameSerials(Clone)/Name", "Sparks"}, {"Units/Unit3", "icons/spark"},
                  {"Buy/Product", "icons/spark"}, {"Price/Amount", "25"}}),
        "");
    pellavo::PregameShopPurchaseResponse answer;
    auto& spark = *answer.add_triggeredbonuses();
    spark.set_effect("bonusSquares");
    spark.set_assetname("PregameSparks");
    spark.mutable_position()->set_card(1);
    _game.server.AnswerNext("PregameShopPurchase", answer);
    _game.Press("Buy");
    _game.Pass(1);
    _round->Begin();
    const int number = _round->NumberAt(1, 1);
    _game.WaitFor("1:" + std::to_string(number));
    _game.Pass(3);
    _round->CallBall(number);
    // The call alone must not collect the spark. It leaves when the player daubs its square.
    EXPECT_FALSE(_game.Shows("SparkTakeAnim(Clone)"));
    _game.Press("1:" + std::to_string(number));
    EXPECT_TRUE(_game.Shows("SparkTakeAnim(Clone)"));
}

TEST_F(PregameTest, BoughtSparksFillTheirPlaces) {
    BuyCards(9);
    const auto unit = [](int number) {
        return stage::Get<stage::Scene>().Find("Unit" + std::to_string(number))->Find<stage::Image>()->GetColor();
    };
    // Taken before the first purchase, when no place is filled, and used below as the look of an
    // empty place.
    const stage::Color dimmed = unit(1);
    constexpr const char* Prices[] = {"25", "30", "35"};
    SoundRecorder sounds(_game);
    auto& scene = stage::Get<stage::Scene>();
    for (int bought = 1; bought <= 3; ++bought) {
        EXPECT_EQ(CompareWithScreen({{"Buy/Price/Amount", Prices[bought - 1]}, {"AllBought", ""}}), "");
        // The answer has no bonuses, so the places must fill because of the purchase itself.
        _game.server.AnswerNext("PregameShopPurchase", pellavo::PregameShopPurchaseResponse());
        _game.Press("Buy");
        // Checked right after the press, while the product is still on its way. The second spark,
        // for example, must fly from "Product" to "Unit2".
        EXPECT_EQ(CompareFlight(
                      _game, "Product(Clone)", *scene.Find("Product"), *scene.Find("Unit" + std::to_string(bought))),
            "");
        _game.Pass(0.5);
        EXPECT_TRUE(sounds.Heard("sfx_PreShopBuyBtn"));
        EXPECT_NE(unit(bought), dimmed);
        // After the third purchase there is no next place. The short circuit then keeps unit(4)
        // from looking for one.
        EXPECT_TRUE(bought == 3 || unit(bought + 1) == dimmed);
    }
    EXPECT_FALSE(_game.Shows("Buy"));
    EXPECT_EQ(CompareWithScreen({{"PregameSerials(Clone)/AllBought", "check"}}), "");
}

TEST_F(PregameTest, TwoQuickTapsBuyOneSpark) {
    BuyCards(9);
    // Raw touches are fed at a fixed place, so that two complete taps fit into 0.2 seconds, and
    // the second one lands there whatever the first has changed.
    const stage::Vector2 place =
        stage::Camera::WorldToScreen(stage::Get<stage::Scene>().Find("Buy")->GetTransform().Position());
    for (int tap = 0; tap < 2; ++tap) {
        // Each tap gets an answer. A second purchase would therefore succeed and show up as the
        // count 2.
        _game.server.AnswerNext("PregameShopPurchase", pellavo::PregameShopPurchaseResponse());
        stage::Get<stage::Input>().FeedTouch(1, stage::TouchPhase::Began, place);
        _game.Pass(0.05);
        stage::Get<stage::Input>().FeedTouch(1, stage::TouchPhase::Ended, place);
        _game.Pass(0.05);
    }
    _game.Pass(1);
    EXPECT_EQ(Game::GetFeature<PregameShopFeature>()->Data()->SerialsBought, 1);
}

// The player buys a spark, and leaves the room just before the shop offers the next one.
TEST_F(PregameTest, LeavingRightAfterBuyingASparkWorks) {
    BuyCards(9);
    _game.server.AnswerNext("PregameShopPurchase", pellavo::PregameShopPurchaseResponse());
    _game.Press("Buy");
    _game.Pass(0.1);
    // Makes sure that the purchase has been counted before the player leaves. Otherwise the test
    // would pass without reaching the moment it is about.
    ASSERT_EQ(Game::GetFeature<PregameShopFeature>()->Data()->SerialsBought, 1);
    Game::GetFeature<RoomFeature>()->LeaveRoom();
    _game.WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby to appear");
}

// The colour of a price must follow the player's balance: a player who can't pay may buy coins in the shop, and come
// back.
TEST_F(PregameTest, UnaffordablePricesHaveAnotherColor) {
    const auto inventory = Game::GetService<InventoryBingoService>();
    BuyCards(9);
    BuyWithoutCoins();
    const auto color = [] {
        const PregamePriceView* price = nullptr;
        // The view is searched for at each call, and the last one found is used. There must be a
        // price on the screen, since the result isn't checked for null.
        stage::Get<stage::Scene>().Root().ForEach([&](stage::Object& object) {
            if (const auto* const found = object.Find<PregamePriceView>()) price = found;
        });
        return price->GetObject().FindInChildren<stage::Text>()->GetColor();
    };
    // No time passes between a change of the balance and the look at the colour, so the price must
    // react to the change itself and not to a later refresh.
    inventory->SetBalance(ItemType::Coins, 0);
    const stage::Color tooDear = color();
    EXPECT_GT(tooDear.r, tooDear.g + 0.2f) << "red";
    inventory->SetBalance(ItemType::Coins, 10'000);
    EXPECT_NE(color(), tooDear);
}

TEST_F(PregameTest, LuckyNumbersAreMarkedAndDaubed) {
    BuyCards(10);
    _game.CheckScreen("pregame-lucky");
    EXPECT_EQ(CompareWithScreen({{"SmallNumber(Clone)/Object", "1"}, {"SmallNumber(Clone)/Object", "75"}}), "");
    _game.Press("Choose");
    _game.WaitFor("Lucky 75");
    _game.Pass(1);
    // The 40 is pressed twice in quick succession, which must count as one press. The choice is
    // then 5, 40, 12 and 71, with the price for four. If the second press undid the first, three
    // numbers would be left.
    for (const int number : {5, 40, 40, 12, 71}) _game.Press("Lucky " + std::to_string(number));
    _game.Pass(0.4);
    EXPECT_EQ(TextAt("Buy/Price"), "54") << "four numbers";
    // The 33 becomes the fifth number, and the 34 must be ignored as the sixth.
    for (const int number : {33, 34}) _game.Press("Lucky " + std::to_string(number));
    EXPECT_EQ(TextAt("Buy/Price"), "70") << "five numbers, which is the most that the server sells";
    _game.Pass(0.4);
    // A later press on a chosen number removes it. Without 33 and 5, the numbers 40, 12 and 71
    // remain.
    for (const int number : {33, 5}) _game.Press("Lucky " + std::to_string(number));
    _game.CheckScreen("pregame-lucky-popup");
    EXPECT_EQ(TextAt("Buy/Price"), "38") << "three numbers";
    EXPECT_EQ(CompareWithScreen({{"Lucky 40/Chosen", "daub"}, {"Lucky 5/Chosen", ""}, {"Lucky 34/Chosen", ""},
                  {"Paper/Purse", "You have 20K"}}),
        "");
    pellavo::PregameShopPurchaseResponse answer;
    auto& lucky = *answer.add_triggeredbonuses();
    lucky.set_effect("luckyNumbers");
    for (const int number : {40, 12, 71}) lucky.add_luckynumbers(number);
    *lucky.add_triggeredbonuses() = FreeDaub();
    _game.server.AnswerNext("PregameShopPurchase", answer);
    // Collects the numbers of each purchase request. If the second press below bought again, the
    // three numbers would appear twice.
    std::string sent;
    _game.server.onTraffic = [&](const practice::Traffic& traffic) {
        pellavo::PregameShopPurchaseRequest request;
        if (traffic.kind == practice::Traffic::Request && traffic.name == "PregameShopPurchase" &&
            request.ParseFromString(traffic.payload))
            for (const int number : request.luckynumbers()) sent += std::to_string(number) + " ";
    };
    // Holds the answer back for a moment, so that there is time for a second press while the
    // purchase is pending.
    _game.network->SetFaults({.shortestDelay = 0.5, .longestDelay = 0.5});
    SoundRecorder sounds(_game);
    _game.Press("Buy");
    _game.Pass(0.5);
    // Before the answer, a second press must not buy them again.
    _game.TryPress("Buy");
    _game.network->SetFaults({});
    _game.Pass(2);
    EXPECT_TRUE(sounds.Heard("sfx_PreShopBuyBtn"));
    EXPECT_EQ(sent, "40 12 71 ");
    EXPECT_FALSE(_game.Shows("Lucky 75"));
    _game.CheckScreen("pregame-lucky-bought");
    EXPECT_EQ(CompareWithScreen({{"PregameLuckyNumbers(Clone)/Offer/Choose", ""}, {"Ball4/White", ""}}), "")
        << "they are sold once";
    // The request keeps the order of choosing, 40 12 71, but the balls are shown in ascending
    // order.
    EXPECT_EQ(TextAt("Ball1/Number") + " " + TextAt("Ball2/Number") + " " + TextAt("Ball3/Number"), "12 40 71");
    const auto* const ball = stage::Get<stage::Scene>().Find("Ball1")->GetRect();
    EXPECT_EQ(ball->Size(), stage::Vector2(124, 124));
    EXPECT_FALSE(IsFirstSquareFree());
    _round->Begin();
    _game.WaitUntil([this] { return IsFirstSquareFree(); }, "the daub for the lucky number");
    _game.Press("BallsTab");
    _game.Pass(0.5);
    const auto look = [](const char* label) {
        return stage::Get<stage::Scene>().Find(label)->Find<stage::Image>()->GetColor();
    };
    EXPECT_NE(look("Label 40"), look("Label 41")) << "lucky numbers are marked among all numbers";
}

// When the round begins, a ball falls on each square with a lucky number.
TEST(BoughtCardsTest, LuckyNumbersFallOnTheirSquares) {
    Game game({}, "assets", {.seed = 1, .level = 60});
    game.EnterLobby(1);
    Game::GetFeature<RoomFeature>()->ForceJoinRoom(10);
    // Also buys lucky numbers.
    RoomPlayer(game, 1).Buy(2);
    game.WaitFor("LuckyNumberAppear(Clone)");
    std::set<std::string> lucky;
    // Kept as text, because they are compared with the label on the ball. The test doesn't assume
    // which of them falls first.
    for (const int ball : Game::GetFeature<PregameShopFeature>()->Data()->LuckyNumberBalls)
        lucky.insert(std::to_string(ball));
    EXPECT_TRUE(lucky.contains(TextAt("LuckyNumberAppear(Clone)/Daub/Ball/Number")));
}

TEST_F(PregameTest, LuckyNumbersCloseWhenTheRoundBegins) {
    BuyCards(10);
    _game.Press("Choose");
    _game.WaitFor("BuyLuckyNumbersPopup");
    // The popup is still open here, and the test doesn't close it. The beginning of the round must
    // do so.
    _round->Begin();
    _game.WaitFor("1:" + std::to_string(_round->NumberAt(1, 1)));
    _game.Pass(1);
    EXPECT_FALSE(_game.Shows("BuyLuckyNumbersPopup"));
}

class TabletPregameTest : public PregameTest {
protected:
    TabletPregameTest() : PregameTest([](Game&) { stage::Get<stage::Device>().Pretend(10, true); }) {}
};

TEST_F(TabletPregameTest, LuckyNumbersAreChosenBesideTheCards) {
    BuyCards(10);
    _game.CheckScreen("pregame-lucky-tablet");
    // A tablet shows the numbers without a press on "Choose". Nothing can be bought until one is
    // chosen, so BuyWithoutCoins must come after the choice.
    EXPECT_EQ(CompareWithScreen({{"PregameLuckyNumbers(Clone)/All/Buy", "button-gold-disabled disabled"}}), "");
    for (const int number : {5, 75}) _game.Press("Lucky " + std::to_string(number));
    BuyWithoutCoins();
    // Upright, the choice moves to a popup. After turning back, "Buy" is pressed without choosing
    // again, so the chosen numbers must survive both changes of layout.
    stage::Get<stage::Surface>().Resize(1536, 2048);
    _game.Pass(0.5);  // until the layout has changed
    _game.Press("Choose");
    _game.WaitFor("BuyLuckyNumbersPopup");
    _game.Press("Close");
    stage::Get<stage::Surface>().Resize(2048, 1536);
    pellavo::PregameShopPurchaseResponse answer;
    answer.add_triggeredbonuses()->set_effect("luckyNumbers");
    answer.mutable_triggeredbonuses(0)->add_luckynumbers(75);
    _game.server.AnswerNext("PregameShopPurchase", answer);
    _game.Press("Buy");
    _game.WaitFor("Ball1");
    EXPECT_FALSE(_game.Shows("Lucky 75"));
}

TEST_F(TabletPregameTest, LuckyNumbersCoverNoMedal) {
    auto& root = stage::Get<stage::Scene>().Root();
    const auto medals = [&] { return root.Descendant("BreakRow")->GetTransform().Position().x; };
    // Measured before the shop appears. The medals must move aside for the numbers, and return to
    // this place once the round has begun.
    const float usual = medals();
    BuyCards(10);
    EXPECT_NE(medals(), usual);
    for (const auto& [width, height] : {std::pair(1920, 1080), {2048, 1536}, {1440, 900}, {1920, 1080}}) {
        stage::Get<stage::Surface>().Resize(width, height);
        _game.Pass(0.5);
        // Two levels above one number is the area that holds all of them.
        const stage::RectTransform& numbers = *root.Descendant("Lucky 75")->Parent()->Parent()->GetRect();
        const stage::RectTransform& medal = *root.Descendant("TokenMedal")->GetRect();
        // The lower edge of the medal must not be below the upper edge of the numbers, as y grows
        // upwards.
        EXPECT_GE(medal.BoundsIn(numbers).y, numbers.LocalRect().Max().y) << width << "x" << height;
        EXPECT_TRUE(_game.CanPress(*root.Descendant("Lucky 75")));
    }
    _round->Begin();
    _game.Pass(2);
    EXPECT_EQ(medals(), usual) << "in the next break, nothing is in their way";
}

TEST(AutoDaubTest, IsOfferedFromLevelThree) {
    for (const int level : {2, 3}) {
        Game game({}, "assets", {.seed = 1, .level = level});
        game.EnterLobby();
        SampleRound round;
        game.WaitFor("Buy 1");
        round.Buy(1);
        game.Pass(1);
        EXPECT_EQ(game.Shows("AutoDaub"), level == 3);
    }
}

// Auto daub is bought for one round. It daubs all called numbers, even those from before the purchase, and can be
// switched off.
TEST_F(PregameTest, AutoDaubDaubsCalledNumbers) {
    const auto autoDaub = Game::GetFeature<AutoDaubFeature>();
    const auto board = Game::GetFeature<BoardFeature>();
    _round->Buy(2);
    _round->Begin();
    _game.Pass(6);
    // None of the three is daubed. The 4th square is then marked as missed, since another ball has
    // followed its own.
    for (const int position : {3, 4, 5}) _round->CallBall(_round->NumberAt(1, position));
    const std::string missed = "1:" + std::to_string(_round->NumberAt(1, 4)) + "/Missed/Frame";
    EXPECT_EQ(CompareWithScreen({{missed, "focus-gold"}}), "");
    // The player has also daubed a number that wasn't called.
    const std::string wrong = "1:" + std::to_string(_round->NumberAt(1, 25));
    _game.Press(wrong);
    EXPECT_EQ(CompareWithScreen({{wrong + "/Daub/Mark", "daubers/classic"}}), "");
    // The first attempt is refused, which must leave auto daub unbought and allow the second
    // attempt to succeed.
    _game.server.RefuseNext("purchase_auto_daub", 2);
    autoDaub->BuyAutoDaub();
    _game.Pass(1);
    EXPECT_FALSE(autoDaub->Data().IsAutoDaubBought);
    pellavo::PurchaseAutoDaubResponse answer;
    answer.set_usercoins(49'000);
    _game.server.AnswerNext("purchase_auto_daub", answer);
    autoDaub->BuyAutoDaub();
    // Waits for the exact moment when the first old number is daubed, so that the next line can
    // check that the following one still waits for its turn.
    _game.WaitUntil([&] { return board->FindCard(1)->FindSquare(3)->IsDaub; }, "the first daub");
    EXPECT_FALSE(board->FindCard(1)->FindSquare(4)->IsDaub) << "one after the other";
    EXPECT_EQ(CompareWithScreen({{missed, ""}}), "") << "the player has nothing to do";
    _game.Pass(1);
    EXPECT_TRUE(board->FindCard(1)->FindSquare(4)->IsDaub);
    // The mark on the number that wasn't called is taken away once auto daub is in charge.
    EXPECT_EQ(CompareWithScreen({{wrong + "/Daub/Mark", ""}}), "");
    _round->CallBall(_round->NumberAt(1, 8));
    // With the old numbers done, a new ball is daubed within 0.1 seconds. After switching off, the
    // 9th square gets a whole second and must stay as it is.
    _game.Pass(0.1);
    EXPECT_TRUE(board->FindCard(1)->FindSquare(8)->IsDaub);
    autoDaub->AutoDaub(false);
    _round->CallBall(_round->NumberAt(1, 9));
    _game.Pass(1);
    EXPECT_FALSE(board->FindCard(1)->FindSquare(9)->IsDaub);
}

// The player buys auto daub before the round, and switches it off later.
TEST_F(PregameTest, SquaresCanBeDaubedAfterAutoDaub) {
    const auto autoDaub = Game::GetFeature<AutoDaubFeature>();
    _round->Buy(1);
    _game.Pass(1);
    _game.server.AnswerNext("purchase_auto_daub", pellavo::PurchaseAutoDaubResponse());
    autoDaub->BuyAutoDaub();
    _game.Pass(1);
    _round->Begin();
    _game.Pass(6);
    EXPECT_TRUE(autoDaub->Data().IsAutoDaub);
    // The switch is turned off before the call, so the daub below must come from the player's own
    // press.
    autoDaub->AutoDaub(false);
    _round->CallBall(_round->NumberAt(1, 3));
    _game.Press("1:" + std::to_string(_round->NumberAt(1, 3)));
    EXPECT_TRUE(Game::GetFeature<BoardFeature>()->FindCard(1)->FindSquare(3)->IsDaub);
}

}  // namespace
}  // namespace Engine
