// When boosters apply, and for how long.
#include "content/gcMain.pb.h"
#include "framework/ui/popups/popup_service.h"
#include "game/boosters/timed_booster_feature.h"
#include "game/catalogue/game_content_feature.h"
#include "game/happy_hours/double_achievement_feature.h"
#include "game/happy_hours/happy_hour_popup.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/rows/item_layout_config.h"
#include "game/room/board/card_view.h"
#include "game/round/room_config.h"
#include "game/round/room_feature.h"
#include "game/session/server_time_service.h"
#include "game/shop/shop_feature.h"
#include "practice/catalogue.h"
#include "practice/player.h"
#include "practice/rooms/rehearsal.h"
#include "practice/rooms/rooms.h"
#include "practice/wallet.h"
#include "practice/wallet.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/scene/scene.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"
#include "stage/widgets/button.h"
#include "tests/game/reading.h"
#include "tests/game/room_player.h"
#include "tests/game/sample_round.h"

namespace Engine {
namespace {

// The members' order matters: _boosters is fetched through static functions of Game, so _game must
// be constructed before it. The constructor then enters the lobby and lets a second pass, so each
// test starts from a running lobby with the same seed.
class BoostersTest : public testing::Test {
protected:
    explicit BoostersTest(const practice::Options& options = {.seed = 1}) : _game({}, "assets", options) {
        _game.EnterLobby();
        _game.Pass(1);
    }
    // Wraps one timed booster in the form in which the inventory receives items. The end is an
    // absolute moment on the game's own server clock, so a running game is needed. Negative
    // seconds give a booster that has already ended, which a test below uses to switch the daub
    // alert off.
    static pellavo::Items MakeBooster(
        double seconds, const std::string& id, const std::string& variant = {}, int charges = 0) {
        pellavo::Items items;
        auto& booster = *items.mutable_container()->mutable_timedboosters()->add_data();
        booster.set_id(id);
        booster.set_variant(variant);
        booster.set_charges(charges);
        const auto now = std::chrono::duration_cast<std::chrono::milliseconds>(
            Game::GetService<ServerTimeService>()->GetUtcTime().time_since_epoch());
        // The multiplication comes before the cast, so fractions survive: 1.5 seconds become 1500
        // milliseconds, not 1000.
        booster.set_expiresat(now.count() + static_cast<std::int64_t>(seconds * 1000));
        return items;
    }
    // Deposits into the game's inventory only; the practice server doesn't learn of it. Tests in
    // which the server has to know the booster call practice::Grant, and those that replace the
    // whole inventory call SetData.
    static void Give(const pellavo::Items& items) { Game::GetService<InventoryBingoService>()->Deposit(items); }

    Game _game;
    std::shared_ptr<TimedBoosterFeature> _boosters = Game::GetFeature<TimedBoosterFeature>();
};

TEST_F(BoostersTest, BoostersApplyInTheirRoomsUntilTheyExpire) {
    TBRoomDiscount& discounts = _boosters->RoomDiscounts();
    TBDoubleAchievement& doubles = _boosters->DoubleAchievements();
    int told = 0;
    const auto listening = discounts.OnDeposited.Subscribe([&](const auto&) { ++told; });

    Give(MakeBooster(12, "double_chests"));
    Give(MakeBooster(5, "room_discount", "coast_at_half_price"));
    // Two room discounts are deposited, yet told must be 1 afterwards: a variant that the game
    // can't resolve raises no event and gives no discount.
    Give(MakeBooster(60, "room_discount", "unknown booster"));
    EXPECT_TRUE(_boosters->GameSummery().HasDoubleChestsHH());
    ASSERT_TRUE(discounts.TryGetActiveByRoom(1));
    EXPECT_FALSE(discounts.TryGetActiveByRoom(4));
    EXPECT_EQ(told, 1);

    // In the game, the discount ends a little earlier than on the server. If the player then gets it again, the same
    // booster continues.
    const auto discount = discounts.TryGetActiveByRoom(1);
    int changes = 0;
    const auto watching = discount->OnChanged.Subscribe([&] { ++changes; });
    // The booster was given 5 seconds and is expected to be over after 3.5, so the game must end
    // it at least 1.5 seconds before its nominal end.
    _game.Pass(3.5);
    EXPECT_FALSE(discounts.TryGetActiveByRoom(1));
    EXPECT_EQ(changes, 1) << "the booster's end must be reported";
    Give(MakeBooster(30, "room_discount", "coast_at_half_price"));
    // This compares pointers, not contents. Whoever holds the booster or listens to its OnChanged
    // keeps working after the renewal, without looking it up again.
    EXPECT_EQ(discounts.TryGetActiveByRoom(1), discount);
    Game::GetService<InventoryBingoService>()->SetData(MakeBooster(60, "room_discount", "coast_at_half_price"));
    // The deposit before gave 30 seconds, so more than 50 can only come from the full load's 60.
    // It proves that the load moved the end of the existing object.
    EXPECT_GT(discount->TimeLeft(), std::chrono::seconds(50));
    EXPECT_EQ(told, 2) << "a full load must not raise OnDeposited";
    _game.Pass(9);
    EXPECT_FALSE(_boosters->GameSummery().HasDoubleChestsHH());

    // A booster for double achievements works only once. When the player gets another one, the prize is doubled again.
    for (int i = 0; i < 2; ++i) {
        Give(MakeBooster(60, "double_achievement", "10101", 1));
        ASSERT_TRUE(Game::GetFeature<DoubleAchievementFeature>()->TryGetRoomBooster(1));
        // The booster has a single charge, so one Consume uses it up and the lookup returns null,
        // long before its 60 seconds are over. The second pass shows that a used booster doesn't
        // block a new one with the same variant.
        doubles.TryGetBooster("10101")->Consume();
        EXPECT_FALSE(doubles.TryGetBooster("10101"));
    }
    EXPECT_FALSE(doubles.TryGetBooster("10102"));
    // CompareWithScreen returns an empty string when the screen agrees with the list, and
    // otherwise something to print. An empty expected value means that nothing is shown at that
    // path.
    EXPECT_EQ(CompareWithScreen({{"RightColumn/DoubleAchievements", ""}}), "") << "no prize is doubled any more";
    // The list of new rooms also shows where a prize is doubled.
    Give(MakeBooster(600, "double_achievement", "10201", 1));
    // A new double achievement can bring up its popup unasked, so popups are closed before the
    // button is pressed. Of the 600 seconds, one passes here and one after the press, which leaves
    // 598, or 09m 58s.
    _game.Pass(1);
    Game::GetService<IPopupService>()->CloseAllPopups(PopupCloseCommand::Close);
    _game.Press("NewRooms");
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Words/Double", "×2 09m 58s"}}), "");
}

// Unlike MakeBooster, this parcel carries amounts instead of an end. The server turns them into
// moments when it grants the parcel, and the returned items carry the result to the game.
TEST_F(BoostersTest, BoostersOfSameKindRunInSequence) {
    pellavo::Items parcel;
    for (int hour = 0; hour < 2; ++hour) {
        auto& booster = *parcel.mutable_container()->mutable_timedboosters()->add_data();
        booster.set_id("double_chests");
        booster.set_amount(60);
    }
    // The server grants two parcels with the same booster. The player opens the second one first.
    const pellavo::Items first = practice::Grant(_game.OnServer(), parcel);
    // The list is built before the loop runs, so the second grant happens first and its items are
    // deposited first. A game that simply kept the latest deposit would finish with the earlier
    // end of the first parcel.
    for (const pellavo::Items& unpacked : {practice::Grant(_game.OnServer(), parcel), first}) Give(unpacked);
    const BoosterPtr running = _boosters->GameSummery().TryGetByName("DoubleChests");
    ASSERT_TRUE(running);
    for (const auto& booster : _game.OnServer().Recall<practice::Wallet>().boosters())
        if (booster.id() == "double_chests") {
            // Both sides are absolute moments in milliseconds, so they must be equal exactly. The
            // server's wallet is the reference.
            EXPECT_EQ(running->ExpiresAt(), booster.expiresat());
        }
}

TEST_F(BoostersTest, LobbyShowsActiveBoosters) {
    // The practice server starts a happy hour when the player signs in.
    _game.Press("Lobby");
    _game.WaitFor("HappyHourPopupView");
    _game.Pass(0.5);
    _game.CheckScreen("happy-hour-popup");
    EXPECT_EQ(CompareWithScreen({{"Ribbon/Title", "Double chests"}, {"Countdown/Time", "04m 56s"},
                  {"Paper/Description", "Play four or more cards, and you may win two chests instead of one."}}),
        "");
    _game.Press("Ok");
    _game.Pass(0.5);
    Give(MakeBooster(300, "room_discount", "coast_at_half_price"));
    Give(MakeBooster(400, "double_achievement", "10101", 1));
    // Nothing is pressed here: the deposit itself must bring up the popup. The room discount is
    // deposited first so that the same card can show both offers.
    _game.WaitFor("DoubleAchievementPopup");
    _game.Pass(0.5);
    _game.CheckScreen("double-achievement");
    // The two times show the early end of discounts. 400 seconds still read 06m 40s, while the 300
    // of the discount already read 04m 58s, about two seconds less.
    EXPECT_EQ(CompareWithScreen({{"Card(Clone)/Room", "The Harbour Light"},
                  {"Card(Clone)/Icon", "collections/icons/dynamic_collection_101"}, {"Countdown/Time", "06m 40s"},
                  {"Face/Icon", "icons/room-discount"}, {"DiscountTime/Caption", "Half price:"},
                  {"DiscountTime/Left", "04m 58s"}, {"DoubleTime/Left", "Prize ×2: 06m 40s"},
                  {"DoubleAchievements/Timer/Time", "06m 40s"}}),
        "");
    _game.Press("Close");
    _game.Press("Lobby");
    _game.Pass(0.5);
    _game.CheckScreen("happy-hour-menu");
    // A path that fits several objects yields their values joined by bars, in the same order for
    // pictures and times. The second icon, for example, is the double achievement with 06m 38s.
    EXPECT_EQ(CompareWithScreen({{"MenuIcon(Clone)/Face/Icon",
                                     "icons/room-discount|boosters/double-achievement|boosters/double-chests"},
                  {"MenuIcon(Clone)/Timer/Time", "04m 56s|06m 38s|04m 53s"}}),
        "");
    EXPECT_FALSE(_game.TryPress("Shop")) << "the first press beside the menu must only close it";
    _game.PressKey(stage::Key::Escape);
    _game.Pass(0.5);
    EXPECT_TRUE(_game.TryPress("Shop")) << "the back key must close the menu";
    _game.Press("Close");
    // A press on an icon opens the popup of the booster that it shows.
    for (const char* const picture : {"boosters/double-chests", "icons/room-discount"}) {
        _game.Press("Lobby");
        _game.WaitFor("MenuIcon(Clone)");
        _game.Pass(0.5);
        // All icons in the menu share one name, so the picture tells them apart. The search is
        // repeated in each pass, after the menu has been opened again, and the object itself is
        // pressed because its name would be ambiguous.
        const stage::Object* pressed = nullptr;
        stage::Get<stage::Scene>().Root().ForEach([&](stage::Object& object) {
            if (object.Name() == "MenuIcon(Clone)" &&
                object.Descendant("Face/Icon")->Find<stage::Image>()->ShownSprite()->AssetName() == picture)
                pressed = &object;
        });
        ASSERT_TRUE(pressed) << picture;
        _game.Press(*pressed);
        _game.WaitFor("HappyHourPopupView");
        _game.Pass(0.5);
        EXPECT_EQ(CompareWithScreen({{"HappyHourPopupView/Paper/Icon", picture}}), "");
        _game.Press("Ok");
        _game.Pass(1);
    }
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
    // The button shows them in turn.
    for (const char* const picture :
        {"icons/room-discount", "boosters/double-achievement", "boosters/double-chests", "icons/room-discount"})
        _game.WaitUntil([&] { return CompareWithScreen({{"Lobby/Face/Icon", picture}}).empty(); }, picture);
    // Two of the three end after five minutes, and the last one a little later.
    _game.Pass(5 * 60);
    EXPECT_EQ(CompareWithScreen({{"Lobby/Face/Icon", "boosters/double-achievement"}, {"DiscountTime/Caption", ""},
                  {"Tags/DoubleTime", "glass"}}),
        "");
    // The double achievement had 400 seconds, so at most 100 are left after the first five
    // minutes, and these 120 end it.
    _game.Pass(2 * 60);
    EXPECT_EQ(CompareWithScreen({{"Lobby/Face/Icon", ""}, {"Tags/DoubleTime", ""}}), "");
}

// The popup for half-price cards names continents, not rooms, so its discount must apply to whole continents, except
// for the tutorial's room.
TEST_F(BoostersTest, HalfPriceAppliesToWholeContinents) {
    const auto& rooms = practice::Catalogue().c_continent_room();
    for (const auto& discount : practice::Catalogue().roomdiscounts()) {
        // Only discounts with this asset use the popup that names continents; others may cover
        // single rooms.
        if (discount.asset().name() != "RoomDiscountHalf") continue;
        const auto isCheaper = [&](const auto& room) { return std::ranges::count(discount.rooms(), room.id()) > 0; };
        for (const auto& room : rooms) {
            // A continent counts as named as soon as one of its rooms is cheaper. If a continent
            // has rooms 5, 6 and 7 and the discount lists only 5, then 6 and 7 fail the check
            // below. The tutorial's room is held to the opposite: it must not be cheaper, even if
            // its neighbours are.
            const bool isNamed = std::ranges::any_of(rooms,
                [&](const auto& other) { return other.continent_id() == room.continent_id() && isCheaper(other); });
            EXPECT_EQ(isCheaper(room), isNamed && !practice::IsTutorialRoom(room.id()))
                << discount.hri() << ", " << room.name();
        }
    }
    Give(MakeBooster(60, "room_discount", "tour_at_half_price"));
    // The popup is opened directly instead of through the menu. front() needs a non-empty list,
    // which the deposit just before provides; it is the discount that ends first.
    HappyHourPopupController::Show(*Client::BaseInstance()->GetServiceResolver(),
        _boosters->RoomDiscounts().GetAllActiveSortedByExpiration().front());
    _game.WaitFor("The Night Fair");
    _game.CheckScreen("half-price");
    EXPECT_EQ(CompareWithScreen({{"Ribbon/Title", "Half price"}, {"Countdown/Time", "58s"},
                  {"Paper/Description",
                      "Bingo cards are half price here: Lantern Coast, Sugar Dunes, Mossy Heights, "
                      "Frostbell, The Night Fair, The Long Way Round."}}),
        "");
    _game.Pass(60);
    EXPECT_FALSE(_game.Shows("HappyHourPopupView")) << "the half price is over";
    // Another discount applies to the first two rooms, but not to the third.
    Give(MakeBooster(60, "room_discount_free", "a_round_on_the_house"));
    // Each pass checks the room in front and only then moves on, so the third caption belongs to
    // the third room. The second that passes first lets the lobby catch up with the deposit or the
    // press.
    for (const char* const caption : {"Free cards:", "Free cards:", ""}) {
        _game.Pass(1);
        EXPECT_EQ(CompareWithScreen({{"DiscountTime/Caption", caption}}), "");
        _game.Press("RightArrow");
    }
}

class HappyHourTest : public BoostersTest {
protected:
    // The chest for reaching level 10 must not count: the player already had it before this round.
    HappyHourTest() : BoostersTest({.seed = 1, .level = 10}) {}
};

// What counts is the booster at the start of the round, not at its end. The booster is granted on
// the server alone and taken away while balls are being called, and the chest must still be
// doubled.
TEST_F(HappyHourTest, AppliesToRoundsStartedDuringIt) {
    practice::Player& player = _game.OnServer();
    practice::Grant(player, MakeBooster(600, "double_chests"));
    // This puts a chest on the first card of each deal. It has to be set before the room is joined
    // and cards are bought, because it acts when cards are dealt.
    _game.server.Part<practice::Rooms>().rigging.deal = [](auto& cards) { cards[0].set_chest("oak"); };
    Game::GetFeature<RoomFeature>()->ForceJoinRoom(1);
    RoomPlayer somebody(_game, 1);
    // The double chests need four or more cards, as their popup says; with fewer, the check at the
    // end would not hold.
    somebody.Buy(4);
    // The first ball proves that the round has begun. If the boosters were cleared earlier, the
    // round would start without them.
    _game.WaitUntil([] { return RoomPlayer::Look().NewestBall > 0; }, "the first ball");
    EXPECT_EQ(CompareWithScreen({{"Bingo 1/ChestPlace/Chest", "chests/common-closed"}}), "");
    player.Change<practice::Wallet>().clear_boosters();
    somebody.PlayRound();
    _game.WaitFor("ClaimButton");
    EXPECT_EQ(CompareWithScreen({{"Counter(Clone)/Double/Object", "×2"}}), "");
}

// The same counter offers a purchase to players of a higher level once their alert has run out, as
// CounterShowsTheTimeLeft shows. For a new player, a press on it must not lead to the shop.
TEST(DaubAlertTest, FreeDaubAlertDoesNotOpenShop) {
    Game game;
    game.EnterLobby(1);
    game.Press("Play");
    game.WaitFor("Buy 1");
    game.Pass(1);
    game.CheckScreen("free-daub-alert");
    game.Press("DaubAlert");
    game.Pass(1);
    EXPECT_FALSE(Game::GetFeature<ShopFeature>()->IsShopPopupOpen());
}

class BoughtDaubAlertTest : public BoostersTest {
protected:
    BoughtDaubAlertTest() : BoostersTest({.seed = 1, .level = 12}) {}
};

// The daub alert points out bingos even in rooms that don't always do so themselves.
TEST_F(BoughtDaubAlertTest, PointsOutMissedNumbersAndBingos) {
    // The room's own alert is switched off so that the booster is the only possible cause.
    // Otherwise the bingo button could be animated without a booster, and the first pass of the
    // loop below would fail.
    SampleRound round(1, [](RoomIdConfigNew& room) { room.ShowBingoAlert = false; });
    _game.WaitFor("Buy 1");
    round.Buy(1);
    round.Begin();
    // Squares are named by card and number, while the test thinks in positions. If position 7 of
    // card 1 holds 23, its square is "1:23".
    const auto square = [&](int position) { return "1:" + std::to_string(round.NumberAt(1, position)); };
    _game.WaitFor(square(1));
    _game.Pass(0.5);
    // These five are called and daubed, which completes a bingo that the player doesn't claim. It
    // gives the bingo button something to point out.
    for (int position = 1; position <= 5; ++position) {
        round.CallBall(round.NumberAt(1, position));
        _game.Press(square(position));
    }
    // These two are called but not pressed, so they are the missed numbers. Position 7 stands for
    // both in the checks.
    for (const int position : {7, 8}) round.CallBall(round.NumberAt(1, position));
    auto& scene = stage::Get<stage::Scene>();
    const stage::Object& mark = *scene.Find(square(7))->Descendant("Frame");
    const CardBaseView& card = *scene.Find(square(7))->FindInParents<CardBaseView>();
    // The player begins with a daub alert. End it first.
    Game::GetService<InventoryBingoService>()->SetData(MakeBooster(-1, "daub_alert"));
    // The case without an alert comes first, on the same round and the same objects. The second
    // pass then shows that a new booster also points out what was missed before it arrived, with
    // no further ball called.
    for (const bool hasAlert : {false, true}) {
        if (hasAlert) Give(MakeBooster(60, "daub_alert"));
        _game.Pass(0.5);
        EXPECT_EQ(mark.IsActive(), hasAlert);
        EXPECT_EQ(card.BingoButtonAlertAnim()->IsPlaying(), hasAlert);
    }
    // Half a second of the booster's 60 is already gone, so this passes its end.
    _game.Pass(60);
    EXPECT_FALSE(mark.IsActive()) << "the alert has run out";
}

TEST(DaubAlertTest, CounterShowsTheTimeLeft) {
    Game game({}, "assets", {.seed = 1, .level = 12});
    game.EnterLobby(1);
    game.Press("Play");
    game.WaitFor("Buy 1");
    game.Pass(1);
    // The game begins with a happy hour, which includes the daub alert for five minutes.
    EXPECT_EQ(CompareWithScreen({{"DaubAlert/Time", "04m"}, {"DaubAlert/Buy", ""}, {"About/MorePrizes", ""},
                  {"Happy/Icon", "boosters/double-chests"}}),
        "");
    // After these five minutes the counter has to change from the time left to the offer to buy,
    // and the icon of the happy hour has to go.
    game.Pass(5 * 60);
    EXPECT_EQ(CompareWithScreen({{"DaubAlert/Time", ""}, {"DaubAlert/Buy", "plus-gold"}, {"Happy/Icon", ""},
                  {"About/MorePrizes", "Costs more, wins more"}, {"About/Locked", ""}}),
        "");
    // Raises the stake up to seven times. TryPress tolerates a button that can no longer be
    // pressed, so the loop needn't know at which stake this player is stopped.
    for (int tier = 1; tier < 8; ++tier) game.TryPress("Plus"), game.Pass(0.5);
    EXPECT_EQ(CompareWithScreen({{"About/MorePrizes", ""}, {"About/Locked", "No higher stake yet"}}), "");
}

// The popup has a card for each double achievement. Those that end later are further to the left.
TEST_F(BoostersTest, DoubleAchievementsScrollOneAtATime) {
    // The last three digits spread the ends: 10101 gets 300 + 101 = 401 seconds, 10202 gets 502
    // and 10703 gets 1003. They are deposited with the earliest end first, the reverse of their
    // places from the left.
    for (const char* const achievement : {"10101", "10202", "10703"})
        Give(MakeBooster(300 + std::atoi(achievement) % 1000, "double_achievement", achievement, 1));
    Game::GetService<IPopupService>()->CloseAllPopups(PopupCloseCommand::Close);
    _game.Pass(1);
    // This one ends second, so its card has a neighbour on each side and both arrows must be
    // visible at first.
    Game::GetFeature<DoubleAchievementFeature>()->ShowPopup("10202");
    _game.WaitFor("DoubleAchievementPopup");
    _game.Pass(1.5);
    _game.CheckScreen("double-achievements");
    for (const char* const set :
        {"set 1 of The Keeper's Shelf", "set 2 of The Gardener's Apron", "set 3 of From the Ticket Booth"})
        EXPECT_EQ(CompareWithScreen(
                      {{"Card(Clone)/Words", std::string("Complete ") + set + " for double coins and credits."}}),
            "");
    // The map sorts by horizontal position, so reading it in order gives the cards from left to
    // right, whatever their order in the scene.
    std::map<float, std::string> fromTheLeft;
    stage::Get<stage::Scene>().Root().ForEach([&](stage::Object& object) {
        if (object.Name() == "Card(Clone)")
            fromTheLeft[object.GetTransform().Position().x] =
                object.Descendant("Countdown/Time")->Find<stage::Text>()->VisibleText();
    });
    std::string times;
    for (const auto& [place, time] : fromTheLeft) times += time + ' ';
    // Each time is about three seconds below what was given: 1003 has become 1000 (16m 40s), 502
    // has become 499 and 401 has become 398.
    EXPECT_EQ(times, "16m 40s 08m 19s 06m 38s ");
    const auto shows = [](const char* arrow) {
        bool isShown = false;
        stage::Get<stage::Scene>().Root().ForEach([&](stage::Object& object) {
            // Other objects may bear the same name, so only an active one with a button counts,
            // and a single match anywhere is enough.
            isShown |= object.Name() == arrow && object.Find<stage::Button>() && object.IsActiveInHierarchy();
        });
        return isShown;
    };
    EXPECT_TRUE(shows("Left") && shows("Right"));
    // Leads to the card that ends last, 10703, at the left end. The arrow must vanish as soon as
    // the movement starts, so it is checked after 0.1 seconds, while the animation still runs.
    _game.Press("Left");
    _game.Pass(0.1);
    EXPECT_FALSE(shows("Left")) << "there must be no arrow beyond the last card";
    _game.TryPress("Right");
    EXPECT_FALSE(shows("Left")) << "a press during the animation must be ignored";
    _game.Pass(0.5);
    EXPECT_FALSE(_game.Shows("Midnight Carousel")) << "the room's name must be an image, not a text";
    if (std::getenv("PICTURES")) _game.TakePicture("double-achievement-carousel");
    // From the left end, two presses are needed to reach 10101. The pause between them is
    // essential, because a press during the animation is ignored.
    _game.Press("Right");
    _game.Pass(0.5);
    _game.Press("Right");
    EXPECT_FALSE(shows("Right"));
    _game.Pass(0.5);
    // The card in front is the last one, because it covers the others. The first one has a picture of its room's name.
    EXPECT_EQ(CompareWithScreen({{"Card(Clone)/Room", "|Lemon Steps|The Harbour Light"}}), "");
    // Uses up the achievement whose card is in front. Its neighbour 10202 takes the place, so Play
    // has to lead to room 2 rather than to the room of the used one.
    _boosters->DoubleAchievements().TryGetBooster("10101")->Consume();
    _game.Pass(1);
    EXPECT_FALSE(_game.Shows("The Keeper's Shelf")) << "a used double achievement must disappear";
    _game.Press("Play");
    _game.WaitUntil([] { return IsIn(StateId::Room); }, "the room of the card in front");
    EXPECT_EQ(Game::GetFeature<RoomFeature>()->Data()->RoomId, 2);
}

// A saga has its own booster, which lasts as long as its room is open.
TEST_F(BoostersTest, SagaHasItsOwnBooster) {
    // Only the moment is taken from this booster; its empty id plays no part.
    const std::int64_t inAMinute = MakeBooster(60, "").container().timedboosters().data(0).expiresat();
    EXPECT_FALSE(_boosters->TryGetSagaBooster({"unknown booster"}, inAMinute));
    // Names that the game doesn't know are skipped, and the first known one gives the booster. A
    // list with none, as before, gives null.
    const BoosterPtr booster = _boosters->TryGetSagaBooster({"unknown booster", "doubleXp"}, inAMinute);
    ASSERT_TRUE(booster);
    EXPECT_EQ(booster->DefaultAsset(), "DoubleXp");
    // The end lies 60 seconds ahead, but the game stops boosters early, so 57 to 59 seconds are
    // accepted.
    EXPECT_NEAR(std::chrono::duration<double>(booster->TimeLeft()).count(), 58, 1);
}

// The device's clock is wrong by an hour, and the discount ends or is extended while the player hesitates.
TEST(DiscountsTest, CardsNeverCostMoreThanShown) {
    const struct {
        const char* what;
        int hours;
        // Seconds since the discount was first given; an extendedAfter of 0 means no extension.
        // Bought at 18.5 of 20 seconds, cards already show the full price, although the server's
        // discount still runs. Extended at 15 by another 20, the discount lasts until 35, so at 25
        // it still applies.
        double lasts, extendedAfter, boughtAfter;
        bool isCheaper;
    } cases[] = {
        {"in time", 1, 20, 0, 3, true},
        {"in time, with a slow clock", -1, 20, 0, 3, true},
        {"in its last moment", 1, 20, 0, 18.5, false},
        {"too late", -1, 20, 0, 21, false},
        {"extended", 1, 20, 15, 25, true},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        practice::Options options{.seed = 1};
        // The shift must be in the options before the game is created from them.
        options.start += std::chrono::hours(c.hours);
        Game game({}, "assets", options);
        game.EnterLobby();
        game.Pass(1);
        practice::Player& player = game.OnServer();
        // Unlike MakeBooster, this takes the time from the server's clock and gives the same items
        // to both sides. Server and game thus agree on the end, and just the device's clock
        // differs.
        const auto discount = [&](double seconds) {
            pellavo::Items items;
            auto& booster = *items.mutable_container()->mutable_timedboosters()->add_data();
            booster.set_id("room_discount");
            booster.set_variant("coast_at_half_price");
            booster.set_expiresat(std::chrono::duration_cast<std::chrono::milliseconds>(
                game.server.UtcNow().time_since_epoch() + std::chrono::milliseconds(static_cast<int>(seconds * 1000)))
                                      .count());
            practice::Grant(player, items);
            Game::GetService<InventoryBingoService>()->Deposit(items);
        };
        const double start = game.network->Now();
        // Waits until a moment counted from the start, not for a duration, because entering the
        // room takes time of its own. If the moment has already passed, nothing is waited.
        const auto passUntil = [&](double seconds) { game.Pass(std::max(start + seconds - game.network->Now(), 0.0)); };
        discount(c.lasts);
        game.Pass(0.5);
        EXPECT_TRUE(game.Shows("DiscountTime")) << "the lobby must show the time left";
        game.Press("Play");
        game.WaitFor("Buy 1");
        if (c.extendedAfter > 0) {
            passUntil(c.extendedAfter);
            discount(c.lasts);
        }
        passUntil(c.boughtAfter);
        stage::Object* button = nullptr;
        stage::Get<stage::Scene>().Root().ForEach([&](stage::Object& object) {
            if (object.Name() == "Buy 1") button = &object;
        });
        // The price is read from the button right before the press, since the promise concerns
        // what the player sees at that moment.
        const int price = std::atoi(button->Descendant("CoinPrice")->Find<stage::Text>()->GetText().c_str());
        EXPECT_EQ(price, c.isCheaper ? 125 : 250);
        EXPECT_EQ(TextAt("Buy 1/OldPrice"), c.isCheaper ? "250" : "");
        const std::int64_t coins = practice::Held(player, "coins");
        game.Press("Buy 1");
        game.Pass(3);
        // Measured in the server's wallet, which decides what is really paid. It must be above
        // zero, or a purchase that never happened would satisfy the limit. Less than the shown
        // price is allowed: in the last moment 250 is shown while the server may still charge 125.
        const std::int64_t paid = coins - practice::Held(player, "coins");
        EXPECT_GT(paid, 0);
        EXPECT_LE(paid, price);
    }
}

TEST_F(BoostersTest, DurationsAreShownInHoursAndMinutes) {
    // Below two hours, minutes are shown alone; from 120 on, they are split: 121 = 2 × 60 + 1
    // gives 2H1, and 1439 = 23 × 60 + 59 gives 23H59. Zero minutes are left out, so 120 is just
    // 2H.
    const std::pair<std::int64_t, const char*> texts[] = {{119, "119<size=70%> min</size>"}, {120, "2H"},
        {121, "2H1<size=70%>min</size>"}, {1439, "23H59<size=70%>min</size>"}};
    for (const auto& [minutes, text] : texts) EXPECT_EQ(_boosters->TextFormat(ItemLayoutConfig(), minutes), text);
}

}  // namespace
}  // namespace Engine
