// Tests the garage as players see it: the shop, their cars, and the list of prices.
#include "content/gcMain.pb.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_service.h"
#include "game/cars/car_avatar_view.h"
#include "game/cars/garage_feature.h"
#include "game/catalogue/game_content_feature.h"
#include "game/garage/car_cosmetics_view.h"
#include "game/garage/car_shop_tab.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/rows/item_pair.h"
#include "game/room/hud/leader_board_car_feature.h"
#include "game/session/login_feature.h"
#include "game/shop/view/parcel_popup.h"
#include "practice/catalogue.h"
#include "practice/company.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/cmdDataLogin.pb.h"
#include "protocol/cmdDataNewPlayerJoin.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/scene/scene.h"
#include "stage/screen/image.h"
#include "stage/screen/surface.h"
#include "stage/screen/theme.h"
#include "stage/widgets/scroll_view.h"
#include "tests/game/driving.h"
#include "tests/game/game.h"
#include "tests/game/reading.h"
#include "tests/game/sound_recorder.h"

namespace Engine {
namespace {

// Checks the arithmetic of the shelves without starting a game. The unit is 90 and the gap 10, so
// columns and rows begin at multiples of 100.
TEST(GarageShelfTest, SmallPacksGoBelowOthers) {
    using enum CarShopPackType;
    // A Wide pack takes two columns of one row, a Tall pack one column of both rows, and a Big
    // pack two columns of both. In the case that starts with Big and Small, the Small after the
    // Tall opens column 4: it doesn't go back to the gap at 2,1.
    const struct {
        std::vector<CarShopPackType> packs;
        // The column and row of each pack.
        std::string places;
    } cases[] = {
        {{}, ""},
        {{Small, Small, Wide, Small}, "0,0 0,1 1,0 1,1 "},
        {{Small, Wide}, "0,0 1,0 "},
        {{Big, Small, Tall, Small, Small}, "0,0 2,0 3,0 4,0 4,1 "},
        {{Big, Wide, Small, Small}, "0,0 2,0 2,1 3,1 "},
    };
    // Places are rounded to whole columns and rows, so 200 becomes 2. A space follows each pair,
    // which is why the expected strings end with one too.
    for (const auto& each : cases) {
        std::string places;
        for (const auto& place : PlanShelf(each.packs, 90, 10).Places)
            places +=
                std::to_string(std::lround(place.x / 100)) + "," + std::to_string(std::lround(place.y / 100)) + " ";
        EXPECT_EQ(places, each.places);
    }
    // Big fills columns 0 and 1, Wide lies over the two Small packs in columns 2 and 3. Four
    // columns and three gaps make 4 * 90 + 3 * 10 = 390, two rows and one gap make 190.
    EXPECT_EQ(PlanShelf({Big, Wide, Small, Small}, 90, 10).Size, (stage::Vector2{390, 190}));
    // On a portrait screen, each pack has a row of its own.
    EXPECT_EQ(PlanUprightShelf({Small, Wide, Tall}, {500, 90}, 10).Size, (stage::Vector2{500, 290}));
}

// Each test calls Enter first, because the game doesn't exist before, and the other helpers use it
// without a check. The tests then press what a player would press, and compare both the screen and
// the player's data on the practice server.
class GarageScreensTest : public testing::Test {
protected:
    void Enter(
        int level = 12, std::vector<std::string> options = {}, practice::UtcTime start = practice::Options().start) {
        // The game is built in place, because the level, the options and the date differ between
        // tests. The fixed seed makes each run the same.
        _game.emplace([](Game&) {}, "assets",
            practice::Options{.start = start, .seed = 1, .level = level, .more = std::move(options)});
        _game->EnterLobby(2);
        // Close the letters that have opened by themselves.
        for (int i = 0; i < 5 && _game->Shows("BulletinPopup"); ++i) {
            // TryPress gives up at once where Press would wait, and the next round tries again a
            // second later. After five rounds the loop ends, so a letter that stays open can't
            // hold up the test forever.
            _game->TryPress("Got it");
            _game->Pass(1);
        }
    }
    // Books the items on the server first, then puts what the server granted into the game's
    // inventory. Both sides agree afterwards, without a restart or a request from the game.
    void Give(const std::string& what, int amount = 1) {
        Game::GetService<InventoryBingoService>()->Deposit(practice::Grant(_game->OnServer(), {{what, amount}}));
    }
    // Reads the look from the server's introduction of the player, not from the screen. A look
    // that is only tried on in the garage doesn't appear here. The result is the car followed by
    // the part in each slot, such as "velvet_comet velvet_comet_skin2 wheels_gilded", so the order
    // of the slots matters.
    std::string SeenByOthers() {
        const auto car = practice::IntroducePlayer(_game->OnServer()).setting().cosmetics();
        std::string seen = car.caravatar();
        for (const auto& slot : car.slots()) seen += " " + slot.caraddon();
        return seen;
    }
    // TakeErrors empties the list, so this covers what was logged since the last call. It belongs
    // at the end of a test.
    void ExpectNoErrors() { EXPECT_EQ(_game->TakeErrors(), std::vector<std::string>()); }

    // Empty until Enter. It is a member of the fixture, so it outlives the local variables of a
    // test, which matters for callbacks that capture them.
    std::optional<Game> _game;
};

TEST_F(GarageScreensTest, BoughtCarCanBePaintedAndEquipped) {
    Enter();
    Give("gems", 500);
    Give("bingoCredits", 500);
    _game->Press("MyCar");
    // A press on a paint offers the car that it belongs to. When the player has bought the car, the garage shows it in
    // this paint, which costs extra.
    _game->Press("Paints");
    // This is a pack of paint, but the purchase that follows is for the car alone. The paint stays
    // on the car as a part that is still to be paid for.
    _game->Press("Pack velvet_comet_skin2_pack");
    _game->Press("Buy");
    _game->Press("DriveHome");
    // A press on the paper behind the car must not close the garage.
    _game->Press("Paper");
    _game->Press("ExtrasTab");
    _game->Press("wheels_gilded");
    // A short wait catches the car in the middle of its movement. After a full second, the scale
    // could be even again, and the comparison below would prove nothing.
    _game->Pass(0.1);
    const stage::Vector3 scale =
        stage::Get<stage::Scene>().Find("MyCars/Stage")->FindInChildren<CarAvatarView>()->GetRect()->LocalScale();
    EXPECT_LT(scale.y, scale.x) << "the car must sink when a part is put on it";
    _game->Press("confetti_trail");
    // TryPress doesn't wait until the game accepts another press, so this is a second tap in quick
    // succession. Its result is ignored, because the trail must stay on whether or not the tap
    // counts.
    _game->TryPress("confetti_trail");
    _game->Pass(1);
    // Another press must not take off the trail: unlike wheels and flags, trails have a separate button for that.
    _game->Press("confetti_trail");
    // CompareWithScreen takes pairs of a widget's path and what it should show, and returns an
    // empty string if all of them match. An empty expectation stands for nothing to be seen there,
    // and a bar separates the values of several widgets, as in "120|30" below.
    EXPECT_EQ(CompareWithScreen({{"NoEffect/Chosen", ""}, {"confetti_trail/Chosen", "focus"}, {"NothingFits", ""},
                  {"SkinRow/velvet_comet_skin1", ""}, {"MyCars/Description", ""}}),
        "");
    // Remove the confetti from the list, and pay for the rest in two currencies.
    _game->Press("BuyParts");
    _game->Press("Without confetti_trail");
    // Two parts are left, so the button says "Buy both". The paint costs 120 credits and the
    // wheels 30 gems; the 25 gems for the confetti must be gone from the sum.
    EXPECT_EQ(CompareWithScreen({{"Pay/Object/Words", "Buy both"}, {"Content/Bill confetti_trail", ""},
                  {"Sum/InventoryItemPair/InventoryItemPair text", "120|30"},
                  {"Price/InventoryItemPair/InventoryItemPair text", "120|30"}}),
        "");
    // Paying also makes this the player's car: nobody presses "Drive", and still the server shows
    // the new look to others.
    _game->Press("Pay");
    _game->WaitFor("CarNote");
    EXPECT_EQ(SeenByOthers(), "velvet_comet velvet_comet_skin2 wheels_gilded");
    _game->Pass(1);
    // Counts the rear wheels that belong to the car itself. The gilded wheels replace them, so the
    // count is 0 now, and 1 after the gilded ones are taken off. The stage is looked up again for
    // each count.
    const auto countOwnWheels = [] {
        return std::ranges::count(
            ReadWidgets(*stage::Get<stage::Scene>().Find("MyCars/Stage")), "Wheels/OwnWheels/Rear cars/epic-wheel");
    };
    EXPECT_EQ(countOwnWheels(), 0);
    _game->CheckScreen("garage-painted");
    _game->Press("PaintTab");
    _game->Pass(0.5);
    // The paint has been paid for, so it is marked as worn and has lost its price.
    EXPECT_EQ(
        CompareWithScreen({{"SkinRow/velvet_comet_skin2/Worn", "disc"}, {"velvet_comet_skin2/PriceTag", ""}}), "");
    // Another press takes the wheels off, and the car's original wheels appear again.
    _game->Press("ExtrasTab");
    _game->Press("wheels_gilded");
    _game->Pass(1);
    EXPECT_EQ(countOwnWheels(), 1);
    stage::Object* const place = stage::Get<stage::Scene>().Find("MyCars/Stage")->Descendant("CarPlace");
    EXPECT_NEAR(place->GetRect()->AnchoredPosition().x, 0, 0.1) << "the new car must stop in the middle";
    // The car in the list is another view than the one on the stage, and has to learn of the
    // purchase separately. The catalogue is searched by the part's id, while the view is asked for
    // the name of the asset.
    const auto* const listed = stage::Get<stage::Scene>().Find("velvet_comet")->FindInChildren<CarAvatarView>();
    const auto& parts = Game::GetFeature<GameContentFeature>()->GetGameContentModel().CarAddons;
    EXPECT_TRUE(listed->Expects("skin", parts.Find("velvet_comet_skin2")->AssetName))
        << "the car in the list must have the new paint";
    // The confetti was removed from the bill, so the server must not have sold it.
    EXPECT_EQ(practice::Held(_game->OnServer(), "carAddons/confetti_trail"), 0);
    // The game must have taken off exactly as many gems as the server charged for the car and the
    // wheels.
    EXPECT_EQ(practice::Held(_game->OnServer(), "gems"), Game::Held(ItemType::Gems));
    ExpectNoErrors();
}

// The button "Buy" appears where the pack was.
TEST_F(GarageScreensTest, QuickTapsOnCarDoNotBuyIt) {
    Enter();
    Give("gems", 500);
    // The size is fixed, because it decides where the pack and the button lie, and so whether the
    // taps would meet the button.
    stage::Get<stage::Surface>().Resize(2400, 1080);
    _game->Press("MyCar");
    _game->WaitFor("Pack pocket_roadster");
    _game->Pass(1);
    const stage::Object* const pack = stage::Get<stage::Scene>().Find("Pack pocket_roadster");
    // The place is worked out before the first tap, while the pack is still on the screen.
    const stage::Vector2 place = stage::Camera::WorldToScreen(pack->GetTransform().Position());
    // A swipe over no distance is a tap on a fixed point. Press would look for the object and wait
    // for its turn, which an impatient player doesn't do.
    for (int tap = 0; tap < 3; ++tap) _game->Swipe(place, 0);
    _game->Pass(1);
    // The button can still be pressed, so the first tap opened the offer, and the later ones
    // bought nothing.
    EXPECT_TRUE(_game->TryPress("Buy")) << "quick taps must not buy the car";
}

TEST_F(GarageScreensTest, CarPurchaseShowsNoEmptyFrame) {
    Enter();
    Give("gems", 500);
    _game->Press("MyCar");
    _game->Press("Pack velvet_comet");
    _game->Press("Buy");
    // Counts the frames in which neither the offer, nor the message about the purchase, nor the
    // way home is visible. A single one would be seen as a flicker.
    int framesBetween = 0;
    _game->afterFrame = [&] {
        const auto isSeen = [&](const char* what) { return _game->Shows(what); };
        framesBetween += std::ranges::none_of(std::array{"Buy", "This car is yours", "DriveHome"}, isSeen);
    };
    _game->WaitFor("DriveHome");
    // The callback refers to a local variable, and the game lives longer than this function.
    // Without the reset, a later frame would write to a variable that no longer exists.
    _game->afterFrame = {};
    EXPECT_EQ(framesBetween, 0);
}

TEST_F(GarageScreensTest, TriedPaintIsOfferedAfterBuyingCar) {
    Enter();
    Give("gems", 500);
    _game->Press("MyCar");
    _game->WaitFor("Pack velvet_comet");
    // The frame has the colour of the car's rarity.
    for (const auto& [pack, color] : {std::pair("Pack velvet_comet", "purple"), {"Pack pocket_roadster", "green-deep"}})
        EXPECT_EQ(stage::Get<stage::Scene>().Find(pack)->Find<stage::Image>()->GetColor(),
            stage::Theme::Current().ColorOf(color))
            << pack;
    EXPECT_EQ(CompareWithScreen({{"Pack velvet_comet/Window/NoCar", ""}}), "")
        << "only a paint can be locked because its car is missing";
    EXPECT_FALSE(_game->Shows("NoCarsYet")) << "the shop isn't empty";
    _game->Press("Pack velvet_comet");
    _game->WaitFor("Buy");
    // The first paint comes with the car, so there is no note about an extra price until another
    // paint is chosen.
    EXPECT_FALSE(_game->Shows("First"));
    // "Plush Green" is the name of velvet_comet_skin2. Choosing it puts the note about the extra
    // price in the place of the description.
    _game->Press("Plush Green");
    _game->WaitFor("First");
    _game->CheckScreen("garage-paint-tried");
    EXPECT_EQ(CompareWithScreen(
                  {{"Paper/Description", ""}, {"Paper/First", "It comes in the first paint. This one costs extra."},
                      {"Skin/VelvetCometSkin2(Clone)", "cars/epic-2"}, {"Paints/velvet_comet_skin2/Chosen", "focus"}}),
        "");
    // Buys the car only. The garage then opens with the tried paint on the car, and asks for its
    // 120 credits in place of offering to drive.
    _game->Press("Buy");
    _game->Press("DriveHome");
    _game->WaitFor("BuyParts");
    _game->Pass(1);
    _game->CheckScreen("garage-paint-for-sale");
    EXPECT_EQ(CompareWithScreen(
                  {{"Total/Row", "120 credits"}, {"Bottom/Drive/Caption", ""}, {"Stage/Title", "Velvet Comet"}}),
        "");
    // The paint was tried and offered, but never paid for, so the server must not count it as the
    // player's.
    EXPECT_EQ(practice::Held(_game->OnServer(), "carAddons/velvet_comet_skin2"), 0);
    ExpectNoErrors();
}

// The player has pressed a paint in the shop, but then prefers the one that comes with the car.
TEST_F(GarageScreensTest, CarCanBeBoughtWithoutThePaintFromTheShop) {
    Enter();
    Give("gems", 500);
    _game->Press("MyCar");
    _game->Press("Paints");
    _game->Press("Pack velvet_comet_skin2_pack");
    _game->WaitFor("Buy");
    _game->Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Paper/First", "It comes in the first paint. This one costs extra."},
                  {"Paints/velvet_comet_skin2/Chosen", "focus"}}),
        "");
    // Goes back to the paint that comes with the car. The note about the extra price must
    // disappear together with the mark on the other paint.
    _game->Press("Curtain Purple");
    _game->Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Paper/First", ""}, {"Paints/velvet_comet_skin2/Chosen", ""}}), "");
    // Begins to listen before the purchase, so that it can't miss the sound of the new car.
    SoundRecorder sounds(*_game);
    _game->Press("Buy");
    _game->WaitFor("DriveHome");
    _game->Pass(1.5);
    EXPECT_TRUE(sounds.Heard("sfx_garage_new_car"));
    EXPECT_TRUE(IsSeen(*stage::Get<stage::Scene>().Find("Confetti")));
    EXPECT_FALSE(IsDriving(*_game, "Driving")) << "the car has arrived";
    _game->Press("DriveHome");
    // The chosen paint belongs to the car, so nothing is left to pay, and the car can be driven at
    // once. With the other paint, the garage would show "BuyParts" here.
    _game->Press("Drive");
    _game->WaitFor("CarNote");
    _game->Pass(1);
    EXPECT_TRUE(sounds.Heard("sfx_garage_toot"));
    EXPECT_FALSE(IsDriving(*_game, "MyCars/Stage"));
    EXPECT_EQ(SeenByOthers(), "velvet_comet velvet_comet_skin1");
    ExpectNoErrors();
}

// The only parts that fit the car have to be bought or won, and the player has none of them.
TEST_F(GarageScreensTest, ExtrasTabSaysWhenPlayerHasNoParts) {
    // A copy of the practice catalogue, changed before the game gets to see it.
    pellavo::GameContent content = practice::Catalogue();
    for (auto& car : *content.mutable_caravatars())
        for (auto& slot : *car.mutable_slots())
            if (slot.id() == "flag" || slot.id() == "wheels") {
                // Leaves one part in each of the two slots: a flag that has to be won, and wheels
                // that have to be bought.
                slot.clear_caraddons();
                slot.add_caraddons(slot.id() == "flag" ? "flag_winner" : "wheels_whitewall");
            }
    Enter();
    // The first start provides a complete answer to a sign-in. The copy differs from it only in
    // the address of the content, so the rest stays valid.
    pellavo::LoginResponse signIn = *Game::GetFeature<LoginFeature>()->LoginData();
    // The path still begins with "/content/game", which is how ServerProxy recognises a request
    // that goes to onContent.
    signIn.set_gamecontentversion("http://practice/content/game?dear");
    // The message is turned into bytes once, and the callback owns them. It can answer any number
    // of sign-ins, also after the local message is gone.
    _game->proxy.onSignIn = [body = signIn.SerializeAsString()](
                                const ServerProxy::Reply& reply) { reply({.body = body}); };
    _game->proxy.onContent = [body = content.SerializeAsString()](
                                 const ServerProxy::Reply& reply) { reply({.body = body}); };
    // Both answers have to be set before this restart, because the game signs in and fetches its
    // content while it starts.
    _game->StartAgain();
    _game->WaitFor("WorldTour");
    _game->Pass(2);
    _game->Press("MyCar");
    _game->Press("MyCarsTab");
    _game->Press("ExtrasTab");
    _game->WaitFor("NothingFits");
    _game->Pass(1);
    _game->CheckScreen("garage-nothing-fits");
    // One padlock for the flags and one for the wheels. No slot may invite the player to fill it,
    // because nothing they own would fit.
    EXPECT_EQ(CompareWithScreen({{"Marker/Fits", ""}, {"Marker/Locked", "padlock|padlock"}}), "");
}

// It is Monday, and cars cost less until midnight.
TEST_F(GarageScreensTest, CarPriceReturnsToNormalWhenSaleEnds) {
    using namespace std::chrono_literals;
    // Ten minutes before midnight, at the end of Monday.
    Enter(12, {}, std::chrono::sys_days{std::chrono::January / 6 / 2025} + 23h + 50min);
    // More than ten minutes of the game's time pass while a popup is open, so longer frames save
    // much of the work.
    _game->skipsIdleFrames = true;
    Give("gems", 500);
    const std::int64_t gems = Game::Held(ItemType::Gems);
    _game->Press("MyCar");
    _game->Press("Pack velvet_comet_yard_sale");
    _game->WaitFor("120");
    _game->Pass(1);
    // The sale takes a quarter off: 160 becomes 120. About four of the ten minutes' 600 seconds
    // went by in the lobby and the shop, which leaves 09m 56s.
    EXPECT_EQ(CompareWithScreen({{"CurrencyRow/InventoryItemPair/InventoryItemPair text", "120"},
                  {"Paper/Sale/Before", "160"}, {"Timer/Time", "09m 56s"}}),
        "");
    // Goes about nine seconds past midnight with the offer still open. The price has to change in
    // place, without the player opening it again.
    _game->Pass(std::chrono::duration<double>(10min + 5s).count());
    EXPECT_EQ(CompareWithScreen({{"CurrencyRow/InventoryItemPair/InventoryItemPair text", "160"},
                  {"Paper/Sale/Before", ""}, {"Timer/Time", ""}}),
        "");
    // The player must pay what the button shows now. Both the game and the server have to take 160
    // gems, not the 120 from before midnight.
    _game->Press("Buy");
    _game->WaitFor("DriveHome");
    EXPECT_EQ(Game::Held(ItemType::Gems), gems - 160);
    EXPECT_EQ(practice::Held(_game->OnServer(), "gems"), gems - 160);
    ExpectNoErrors();
}

TEST_F(GarageScreensTest, NewCarStaysCenteredAfterRotation) {
    Enter();
    // Shows the arrival of a car directly, without a purchase.
    Game::GetFeature<GarageFeature>()->ShowPurchasedCar(practice::MakeItems({{"carAvatars/velvet_comet", 1}}), 0);
    _game->WaitFor("DriveHome");
    auto& surface = stage::Get<stage::Surface>();
    const int width = surface.Width(), height = surface.Height();
    // Turns the screen while the car drives in, and back again after three seconds. A position
    // that was worked out for the other width would leave the car off the middle.
    surface.Resize(height, width);
    _game->Pass(3);
    surface.Resize(width, height);
    _game->Pass(0.5);
    const auto cars = stage::Get<stage::Scene>().Root().FindAllInChildren<CarAvatarView>();
    // Other cars may be in the scene too, so it is enough that one of them is in the middle. The
    // centre of its rectangle is used, which doesn't depend on the pivot, and 20 pixels of
    // difference are allowed.
    EXPECT_TRUE(std::ranges::any_of(cars, [&](const CarAvatarView* car) {
        const stage::RectTransform& rect = *car->GetObject().GetRect();
        const float x = stage::Camera::WorldToScreen(rect.PointToWorld(rect.LocalRect().Center())).x;
        return std::abs(x - static_cast<float>(width) / 2) < 20;
    }));
}

TEST_F(GarageScreensTest, OwnedCarCannotBeBoughtAgain) {
    Enter(12, {"--sale yard_sale"});
    _game->Press("MyCar");
    _game->Press("Pack velvet_comet_yard_sale");
    _game->WaitFor("Buy");
    // The car arrives from elsewhere while its offer is open, so the open popup has to notice it.
    Give("carAvatars/velvet_comet");
    _game->Pass(1);
    EXPECT_FALSE(_game->TryPress("Buy"));
    EXPECT_TRUE(_game->Shows("Owned"));
    // In the offer, the button and the old price are gone. In the shop, the old prices were 320,
    // 160 and 80; the 160 belonged to this car, so "320|80" is left.
    EXPECT_EQ(CompareWithScreen({{"Paper/Buy", ""}, {"Paper/Sale/Before", ""}, {"Line/Yours", "Yours"},
                  {"Line/Sale/Before", "320|80"}}),
        "");
    _game->CheckScreen("garage-car-owned");
    _game->Press("Back");
    _game->Press("Paints");
    _game->Pass(1);
    // Owning the car isn't enough: its paint is a separate purchase, and is marked only when the
    // player gets the paint itself.
    EXPECT_EQ(CompareWithScreen({{"Pack velvet_comet_skin2_pack/Line/Yours", ""}}), "");
    Give("carAddons/velvet_comet_skin2");
    // No time passes after the gift, so the shop must react to the change of the inventory at
    // once.
    EXPECT_EQ(CompareWithScreen({{"Pack velvet_comet_skin2_pack/Line/Yours", "Yours"}}), "");
    // When the server sends new prices, the shop must stay where it is.
    Game::GetFeature<GarageFeature>()->OnCategoriesUpdated.Raise();
    _game->Pass(1);
    // The event above makes the shop build its categories again. It must not fall back to the
    // first one.
    EXPECT_EQ(CompareWithScreen({{"Chosen/ChosenTitle", "Paints"}}), "");
}

TEST_F(GarageScreensTest, CarPopupReturnsToShopOrClosesGarage) {
    Enter();
    _game->Press("MyCar");
    _game->Press("Pack velvet_comet");
    // "Back" leads only one step back, to the shop, or else the pack couldn't be pressed again.
    // "Close" further down must close the shop as well.
    _game->Press("Back");
    _game->Press("Pack velvet_comet");
    _game->Press("Close");
    _game->Pass(1);
    EXPECT_FALSE(_game->Shows("CarPurchasePopup"));
    EXPECT_FALSE(_game->Shows("GaragePopup"));
    // The garage must open again after both popups were closed at once.
    _game->Press("MyCar");
    ExpectNoErrors();
}

TEST_F(GarageScreensTest, OfferDependsOnOwnedCarsAndParts) {
    Enter();
    Give("carAvatars/velvet_comet");
    Give("carAddons/wheels_gilded");
    const auto garage = Game::GetFeature<GarageFeature>();
    const auto& parts = Game::GetFeature<GameContentFeature>()->GetGameContentModel().CarAddons;
    // The offers in turn: the car as it is driven now, a look that needs no payment, a part that
    // can be bought, and a part that can only be won. Empty strings leave the car unchanged.
    const struct {
        const char *car, *slot, *part;
        GarageOffer offer;
    } cases[] = {
        {"tin_runabout", "", "", GarageOffer::Driven},
        {"tin_runabout", "flag", "flag_pennant", GarageOffer::Drive},
        {"velvet_comet", "", "", GarageOffer::Drive},
        {"velvet_comet", "wheels", "wheels_gilded", GarageOffer::Drive},
        {"velvet_comet", "skin", "velvet_comet_skin2", GarageOffer::Buy},
        {"velvet_comet", "flag", "flag_winner", GarageOffer::NotWon},
    };
    for (const auto& each : cases) {
        // Works on a copy, so a part from one case doesn't carry over to the next.
        CarAvatarCosmetics car = *garage->TryGetCosmeticsByCarHri(each.car);
        if (*each.slot) car.SetAddon(each.slot, parts.Find(each.part));
        EXPECT_EQ(garage->OfferFor(car), each.offer) << each.car << " " << each.part;
    }
    // The player has won the flag, so they only have to pay for the confetti.
    Give("carAddons/flag_winner");
    CarAvatarCosmetics car = *garage->TryGetCosmeticsByCarHri("velvet_comet");
    car.SetAddon("flag", parts.Find("flag_winner"));
    car.SetAddon("particles", parts.Find("confetti_trail"));
    // Before the flag was won, it alone led to NotWon. Now the confetti is the one part missing,
    // and that can be bought.
    EXPECT_EQ(garage->OfferFor(car), GarageOffer::Buy);
}

TEST_F(GarageScreensTest, GuidesLeadToTheFirstCar) {
    Enter(9);
    // Exactly the price of the Pocket Roadster, the car that the guides lead to.
    Give("gems", 25);
    // Marks these guides on the server, and the restart below lets the game fetch them. Changing
    // the server's data alone wouldn't reach the game that is already running.
    for (const char* const guide : {"garage_lobby", "garage_carshop", "garage_mycars"})
        _game->OnServer().Change<pellavo::UserStateGetBeforeResponse>().add_guides(guide);
    _game->StartAgain();
    // Waits for the guide's text and then presses what leads on: either the guide's own button, or
    // the object that it points at, such as the pack.
    const auto read = [&](const char* words, const char* press) {
        _game->WaitFor(words);
        _game->Press(press);
    };
    read("guide.garage_lobby", "GoOn");
    _game->Press("MyCar");
    read("guide.garage_carshop", "GoOn");
    read("guide.garage_carpack_small", "Pack pocket_roadster");
    read("guide.garage_carpack_purchase", "GoOn");
    _game->Press("Buy");
    _game->Press("DriveHome");
    read("guide.garage_mycars_tab", "MyCarsTab");
    read("guide.garage_mycars", "GoOn");
    read("guide.garage_mycars_browse_more_cars", "GoOn");
    read("guide.garage_mycars_browse_collection", "GoOn");
    _game->Press("Drive");
    _game->WaitFor("CarNote");
    _game->Pass(1);
    // The player followed the guides to the end, so others see the new car in its first paint.
    EXPECT_EQ(SeenByOthers(), "pocket_roadster pocket_roadster_skin1");
    ExpectNoErrors();
}

// If the server accepts the payment for only one of two parts, the player gets this part, and can pay for the other one
// later.
TEST_F(GarageScreensTest, PartlyFailedPurchaseKeepsPaidParts) {
    Enter();
    Give("carAvatars/velvet_comet");
    Give("bingoCredits", 500);
    Give("gems", 30);
    _game->Press("MyCar");
    _game->Press("MyCarsTab");
    _game->Press("velvet_comet");
    _game->Pass(0.5);
    EXPECT_EQ(CompareWithScreen({{"tin_runabout/Driven", "disc"}, {"velvet_comet/Driven", ""}}), "")
        << "the tick must stay at the car that the player drives";
    _game->Press("velvet_comet_skin2");
    _game->Press("ExtrasTab");
    _game->Press("wheels_gilded");
    // Take the gems on the server only: the game still offers to pay, and the server refuses.
    practice::Charge(_game->OnServer(), {{"gems", practice::Held(_game->OnServer(), "gems")}});
    // The paint costs credits and the wheels cost gems. The server has no more gems for this
    // player, so one payment succeeds and the other fails.
    _game->Press("BuyParts");
    _game->Press("Pay");
    _game->WaitFor("AddonPurchaseFailedPopup");
    _game->CheckScreen("garage-failed");
    EXPECT_EQ(CompareWithScreen({{"Ribbon/Title", "Not quite all"}}), "");
    EXPECT_EQ(practice::Held(_game->OnServer(), "carAddons/velvet_comet_skin2"), 1);
    _game->Press("Got it");
    const auto garage = Game::GetFeature<GarageFeature>();
    EXPECT_TRUE(garage->HasAddon("velvet_comet_skin2"));
    EXPECT_FALSE(garage->HasAddon("wheels_gilded"));
    // Unlike a complete purchase, a partly failed one doesn't change the car that the player
    // drives.
    EXPECT_EQ(SeenByOthers(), "tin_runabout");
    _game->WaitFor("BuyParts");
    // The paint is paid, so only the wheels remain on the bill, with their 30 gems.
    EXPECT_EQ(CompareWithScreen({{"Total/Row", "30 gems"}}), "");
    _game->Press("Close");
    _game->Press("confetti_trail");
    _game->Pass(0.5);
    // The confetti adds its 25 gems to the 30 for the wheels.
    EXPECT_EQ(CompareWithScreen({{"Total/Row", "55 gems"}}), "");
}

// The shop scrolls to the first car that a new player should buy, but only if a guide points at this car. This player
// sees no guide, so the shop must open at the top. So must each category.
TEST_F(GarageScreensTest, CarShopOpensAtTheTop) {
    Enter();
    // An upright screen, on which the packs lie below each other and the shop scrolls up and down.
    stage::Get<stage::Surface>().Resize(1080, 2400);
    _game->Pass(1);
    _game->Press("MyCar");
    _game->WaitFor("Pack pocket_roadster");
    _game->Pass(1);
    auto& shelves = *stage::Get<stage::Scene>().Root().Descendant("Shelves")->Find<stage::ScrollView>();
    // A position of 1 is the top of the list, and 0 is the bottom.
    EXPECT_NEAR(shelves.NormalizedPosition().y, 1, 0.001);
    _game->Press("Paints");
    shelves.SetVerticalPosition(0);
    // Makes sure that the list really scrolled away. Otherwise the last check would pass even if
    // the shop never went back to the top.
    EXPECT_NEAR(shelves.NormalizedPosition().y, 0, 0.001);
    _game->Press("Cars");
    _game->Press("Paints");
    EXPECT_NEAR(shelves.NormalizedPosition().y, 1, 0.001);
    _game->TakePicture("garage-shop-opened-upright");
}

TEST_F(GarageScreensTest, FirstCarCanBeBoughtWithoutGuides) {
    Enter();
    Give("gems", 25);
    _game->Press("MyCar");
    _game->Press("Pack pocket_roadster");
    _game->Press("Buy");
    _game->Press("DriveHome");
    _game->Pass(1);
    // The car comes with its first paint, so the garage offers to drive it straight away, without
    // a bill.
    EXPECT_EQ(CompareWithScreen({{"Stage/Title", "Pocket Roadster"}, {"Drive/Caption", "Drive it like this"}}), "");
    _game->Press("Drive");
    _game->WaitFor("CarNote");
    _game->Pass(1);
    EXPECT_EQ(SeenByOthers(), "pocket_roadster pocket_roadster_skin1");
    EXPECT_EQ(CompareWithScreen({{"tin_runabout/Driven", ""}, {"pocket_roadster/Driven", "disc"}}), "");
    _game->Press("Close");
    _game->Pass(1);
    // The lobby has a view of its own, which must replace the old car after the garage closes.
    EXPECT_EQ(
        CompareWithScreen({{"Skin/PocketRoadsterSkin1(Clone)", "cars/uncommon"}, {"Skin/TinRunaboutSkin1(Clone)", ""}}),
        "")
        << "the lobby must show the car that the player drives";
    ExpectNoErrors();
}

TEST_F(GarageScreensTest, BeforeLevelNineOnlyOwnCarCanBePainted) {
    // One level below the one at which the shop opens. The player can still enter the garage and
    // change the car they started with.
    Enter(8);
    _game->Press("MyCar");
    _game->WaitFor("NoCarsYet");
    _game->Press("MyCarsTab");
    _game->WaitFor("CarNote");
    _game->Press("tin_runabout_skin2");
    _game->Press("BuyParts");
    _game->Pass(1);
    // The button's words follow the number of parts: "Buy it" for one, "Buy both" for two. The
    // test gives the player no credits, so the account's first balance has to cover the 30.
    EXPECT_EQ(CompareWithScreen({{"Bill tin_runabout_skin2/Name", "Sky Blue"},
                  {"Price/InventoryItemPair/InventoryItemPair text", "30"}, {"Pay/Object/Words", "Buy it"}}),
        "");
    _game->Press("Pay");
    // The answer to the payment takes a few frames, so the server's data is checked until it
    // changes.
    _game->WaitUntil(
        [this] { return SeenByOthers() == "tin_runabout tin_runabout_skin2"; }, "the car in its new paint");
    ExpectNoErrors();
}

// The parts appear beside the car, or in a popup on a portrait screen.
TEST_F(GarageScreensTest, EmptySlotOffersFittingParts) {
    Enter();
    _game->Press("MyCar");
    _game->Press("MyCarsTab");
    EXPECT_FALSE(_game->Shows("FlagMarker"));
    _game->Press("ExtrasTab");
    _game->WaitFor("FlagMarker");
    // The list may reuse the car that was on the stage, but must not show its markers.
    for (const char* const button : {"Close", "MyCar", "MyCarsTab"}) _game->Press(button);
    _game->Pass(1);
    EXPECT_FALSE(_game->Shows("FlagMarker"));
    _game->Press("ExtrasTab");
    // Fills an empty slot as a player would. The list must leave out the parts of other slots, and
    // both the list and the marker must go once a part is chosen. The part is looked up inside the
    // list, because an object with the same name may also be in the garage.
    const auto choose = [&](const char* marker, const char* list, const char* part, const char* unfit) {
        _game->Press(marker);
        _game->WaitFor(list);
        _game->Pass(1);
        _game->TakePicture(std::string("garage-offers-") + part);
        stage::Object& parts = *stage::Get<stage::Scene>().Root().Descendant(list);
        EXPECT_FALSE(parts.Descendant(unfit));
        _game->Press(*parts.Descendant(part));
        _game->Pass(1);
        EXPECT_FALSE(_game->Shows(list));
        EXPECT_FALSE(_game->Shows(marker));
    };
    choose("FlagMarker", "Selector(Clone)", "flag_pennant", "wheels_wooden");
    _game->Press("flag_winner");
    _game->Pass(1);
    // A flag that has to be won can be tried on, but then the garage offers neither to drive nor
    // to pay, and explains how to get it.
    EXPECT_EQ(CompareWithScreen({{"Bottom/CarNote", "Win a weekly tournament, and it waves for you."},
                  {"Bottom/Drive", ""}, {"Bottom/BuyParts", ""}, {"flag_winner/Lock", "icons/trophy"}}),
        "");
    // The flag is won while it is being tried on. The screen is compared without waiting, so the
    // lock and the note must go at once.
    Give("carAddons/flag_winner");
    EXPECT_EQ(
        CompareWithScreen({{"Bottom/CarNote", ""}, {"Drive/Caption", "Drive it like this"}, {"flag_winner/Lock", ""}}),
        "");
    _game->Press("flag_pennant");
    _game->Pass(1);
    // Without the flag, its place can be filled again.
    _game->Press("flag_pennant");
    _game->Pass(1);
    // This works only if the press before took the flag off, because the marker appears for an
    // empty slot only.
    choose("FlagMarker", "Selector(Clone)", "flag_pennant", "wheels_wooden");
    stage::Get<stage::Surface>().Resize(1080, 2400);
    // After the screen is turned upright, the parts come in the popup "Offers" instead of beside
    // the car.
    choose("WheelsMarker", "Offers", "wheels_wooden", "flag_pennant");
    _game->Press("Drive");
    _game->WaitFor("CarNote");
    _game->Pass(1);
    EXPECT_EQ(SeenByOthers(), "tin_runabout tin_runabout_skin1 flag_pennant wheels_wooden");
    // Another press on the button beside the car tries the next part.
    _game->Press("Next wheels");
    _game->Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Next wheels/Icon", "garage/icons/WheelsWhitewall_Icon"}}), "");
    ExpectNoErrors();
}

TEST_F(GarageScreensTest, KeptPaintAppearsInTheList) {
    Enter();
    // The player already owns the paint, so the look only has to be kept with "Drive", and no bill
    // gets in the way.
    Give("carAddons/tin_runabout_skin2");
    _game->Press("MyCar");
    _game->Press("MyCarsTab");
    _game->Press("tin_runabout_skin2");
    _game->Pass(1);
    _game->CheckScreen("garage-look-not-kept");
    EXPECT_EQ(CompareWithScreen({{"Drive/Caption", "Drive it like this"}}), "");
    _game->Press("Drive");
    _game->WaitFor("CarNote");
    _game->Pass(5);
    _game->Press("Close");
    _game->Pass(1);
    for (const char* const button : {"MyCar", "MyCarsTab"}) _game->Press(button);
    _game->Pass(1);
    // The list was built anew after the garage was closed, so it must have taken the paint from
    // the kept look.
    EXPECT_TRUE(stage::Get<stage::Scene>().Find("Cars")->Descendant("TinRunaboutSkin2(Clone)"));
    ExpectNoErrors();
}

TEST_F(GarageScreensTest, OldCarPartsAreConvertedToGems) {
    Enter(12, {"--old-parts 7"});
    _game->WaitFor("CarPartsBulletin");
    EXPECT_TRUE(_game->Shows("×7"));
    // The popup names the gems that the old parts brought. They can be compared with the whole
    // balance, because this player has no others.
    EXPECT_TRUE(_game->Shows("×" + std::to_string(practice::Held(_game->OnServer(), "gems"))));
    _game->CheckScreen("garage-old-parts");
    _game->Press("Got it");
    // The conversion happens once. After a restart, the letter about it must not come back.
    _game->StartAgain();
    _game->WaitFor("WorldTour");
    _game->Pass(5);
    EXPECT_FALSE(_game->Shows("CarPartsBulletin"));
    ExpectNoErrors();
}

// A parcel shows a car on its own, and each part mounted on a car.
TEST_F(GarageScreensTest, ParcelShowsCarsAndParts) {
    Enter();
    // The server books the items now, but in the game they are a pending reward, which arrives
    // only when the player claims the parcel. Give would have put them into the inventory at once.
    const auto reward = Game::GetService<InventoryBingoService>()->Grant(practice::Grant(
        _game->OnServer(), {{"carAvatars/velvet_comet", 1}, {"carAddons/flag_pennant", 1},
                               {"carAddons/confetti_trail", 1}, {"carAddons/golden_encore_skin2", 1}, {"coins", 500}}));
    const auto parcel =
        Game::GetService<IControllerFactory>()->Create<ShopPurchaseConsumePopupController>(Parcel{.Reward = reward});
    Game::GetService<IPopupService>()->Show(parcel);
    _game->WaitFor("ShopPurchaseConfirmPopup");
    _game->Pass(1);
    // The order of the rows doesn't matter, but two rows with the same look would count twice.
    // Coins have no car, so five items give four entries.
    std::multiset<std::string> cars;
    for (const auto* const row : stage::Get<stage::Scene>().Root().FindAllInChildren<ItemPair>())
        if (const auto* const car = row->GetObject().FindInChildren<CarAvatarView>()) {
            // A look is the car's object followed by the assets in its filled slots, such as
            // "TinRunabout FlagPennant TinRunaboutSkin1".
            std::string look = car->GetObject().Name();
            for (const CarViewAddonSlot& slot : car->Addons())
                if (slot.Addon) look += " " + slot.AssetName;
            cars.insert(look);
            const stage::RectTransform& picture = *row->Icon()->GetRect();
            EXPECT_GT(picture.Width(), picture.Height()) << look;
            // The car has to fill the width of its picture, to within one unit.
            EXPECT_NEAR(car->GetRect()->BoundsIn(picture).width, picture.Width(), 1) << look;
        }
    // The flag and the trail fit several cars, and are shown on the Tin Runabout. A paint is shown
    // on the car that it belongs to.
    EXPECT_EQ(cars, (std::multiset<std::string>{"GoldenEncore GoldenEncoreSkin2 GoldenEncoreSkin2_Wheels",
                        "TinRunabout ConfettiTrail TinRunaboutSkin1", "TinRunabout FlagPennant TinRunaboutSkin1",
                        "VelvetComet VelvetCometSkin1"}));
    _game->CheckScreen("garage-parcel");
    _game->Press("Claim");
    _game->WaitUntil([] { return Game::GetFeature<GarageFeature>()->HasCar("velvet_comet"); }, "the car to arrive");
    ExpectNoErrors();
}

// Rows of the leaderboard appear and disappear while their cars are loading.
TEST_F(GarageScreensTest, CanceledLeaderboardRowGetsNoCar) {
    Enter();
    const auto cars = Game::GetFeature<LeaderBoardCarFeature>();
    const CarAvatarCosmetics car = *Game::GetFeature<GarageFeature>()->TryGetCosmeticsByCarHri("sunday_coupe");
    std::string order;
    // Only the addresses are used, to tell the rows apart. The values don't matter.
    const int rows[3] = {};
    for (int i = 0; i < 3; ++i)
        cars->LoadCar(&rows[i], car, [&order, i](const auto& loaded) { order += loaded ? std::to_string(i) : "-"; });
    cars->CancelLoadCar(&rows[2]);
    _game->Pass(1);
    // The latest request is served first, so row 1 gets its car before row 0. Row 2 was cancelled
    // and isn't called at all: a call without a car would have added "-".
    EXPECT_EQ(order, "10");
}

TEST_F(GarageScreensTest, GarageFitsAllScreens) {
    Enter(12, {"--sale yard_sale"});
    // Lets the movements end before the check, because a text that is still sliding could seem to
    // lie across another one.
    const auto look = [&](const char* what) {
        _game->Pass(1);
        _game->CheckScreen(std::string("garage-") + what);
    };
    look("lobby");
    _game->Press("MyCar");
    look("shop");
    // The sale takes a quarter off: 320, 160 and 80 become 240, 120 and 60. The Pocket Roadster
    // keeps its 25 and has no old price, so there are four prices but only three old ones.
    EXPECT_EQ(CompareWithScreen({{"Chosen/ChosenTitle", "Cars"},
                  {"Line/Title", "The Golden Encore|Velvet Comet|Sunday Coupé|Pocket Roadster"},
                  {"Row/InventoryItemPair/InventoryItemPair text", "240|120|60|25"}, {"Line/Sale/Before", "320|160|80"},
                  {"Pack pocket_roadster/Badge", "icons/car-uncommon"}, {"Line/Yours", ""},
                  {"MyCarsTab/Badge/Number", ""}, {"Window/TitleAbove", ""}}),
        "");
    EXPECT_EQ(std::ranges::count(
                  ReadWidgets(stage::Get<stage::Scene>().Root()), "Categories/Category(Clone)/Idle button-purple"),
        1)
        << "only the other category is idle";
    _game->Press("Paints");
    look("paints");
    // The paints are listed from the cheapest to the most expensive, each with the name of its
    // car.
    EXPECT_EQ(CompareWithScreen({{"Chosen/ChosenTitle", "Paints"},
                  {"Window/TitleAbove", "Sky Blue|Picnic Red|Evening Purple|Plush Green|Encore Purple"},
                  {"Window/CarName", "Tin Runabout|Pocket Roadster|Sunday Coupé|Velvet Comet|The Golden Encore"},
                  {"Row/InventoryItemPair/InventoryItemPair text", "30|60|90|120|150"}}),
        "");
    // The padlock marks a paint whose car the player lacks. The Tin Runabout is theirs from the
    // start.
    EXPECT_EQ(CompareWithScreen({{"Pack tin_runabout_skin2_pack/Window/NoCar", ""},
                  {"Pack velvet_comet_skin2_pack/Window/NoCar", "padlock"}}),
        "");
    _game->Press("Info");
    look("badges");
    _game->Press("Got it");
    _game->Press("Cars");
    _game->Press("Pack golden_encore_yard_sale");
    look("car");
    EXPECT_EQ(
        CompareWithScreen({{"Stage/Title", "The Golden Encore"}, {"Rarity/Name", "Legendary"},
            {"Paints/golden_encore_skin1/Name", "House Gold"}, {"Paints/golden_encore_skin2/Name", "Encore Purple"},
            {"Paper/Description", "Leaves every place twice."},
            {"CurrencyRow/InventoryItemPair/InventoryItemPair text", "240"}}),
        "");
    EXPECT_FALSE(_game->Shows("This car is yours"));
    _game->Press("Back");
    _game->Press("MyCarsTab");
    look("one-car");
    EXPECT_EQ(
        CompareWithScreen({{"Groups/CarsCount", "1 car"}, {"Stage/Title", "Tin Runabout"},
            {"SkinRow/tin_runabout_skin2/Name", "Sky Blue"}, {"Row/InventoryItemPair/InventoryItemPair text", "30"},
            {"MyCars/Description", "Wound up by hand. Never hurries, so never late."},
            {"Bottom/CarNote", "Your current car"}, {"Bottom/Drive", ""}, {"Bottom/BuyParts", ""},
            {"tin_runabout_skin1/Worn/Object", "check"}, {"tin_runabout/Driven/Object", "check"},
            {"Cars/tin_runabout/Selected", "focus"}}),
        "");
    // Four gifts and the first car make five cars, one of each rarity. The badge counts just the
    // four that the player hasn't looked at.
    for (const char* const car : {"pocket_roadster", "sunday_coupe", "velvet_comet", "golden_encore"})
        Give(std::string("carAvatars/") + car);
    EXPECT_EQ(CompareWithScreen({{"MyCarsTab/Badge/Number", "4"}}), "");
    _game->Press("velvet_comet");
    look("all-cars");
    // Looking at the Velvet Comet made it lose its mark, so the badge falls from 4 to 3. It is
    // selected, but the Tin Runabout is still the car that the player drives.
    EXPECT_EQ(
        CompareWithScreen({{"Groups/CarsCount", "5 cars"}, {"Head/Rarity/Name", "Legendary|Epic|Rare|Uncommon|Common"},
            {"Head/Count", "1|1|1|1|1"}, {"MyCarsTab/Badge/Number", "3"}, {"New/Number", "!|!|!"},
            {"Stage/Title", "Velvet Comet"}, {"Drive/Caption", "Drive it like this"}, {"Bottom/CarNote", ""},
            {"MyCars/Description", "You hear the hush before you see it."}, {"Cars/velvet_comet/Selected", "focus"},
            {"Cars/tin_runabout/Selected", ""}}),
        "");
    // The longest list of prices: one part for each currency.
    _game->Press("velvet_comet_skin2");
    _game->Press("ExtrasTab");
    _game->Press("wheels_whitewall");
    _game->Press("confetti_trail");
    look("extras");
    // The wheels cost 25K coins, the paint 120 credits and the trail 25 gems. They are chosen but
    // not yet worn, because they aren't paid for.
    EXPECT_EQ(CompareWithScreen({{"Slot(Clone)/Title", "Wheels|Flag|Trail"},
                  {"Total/Row", "25K coins, 120 credits, 25 gems"}, {"Parts/wheels_whitewall/Name", "White Walls"},
                  {"Parts/soap_bubbles/Name", "Soap Bubbles"}, {"wheels_whitewall/PriceTag", "badge-gold"},
                  {"wheels_whitewall/Chosen", "focus"}, {"wheels_whitewall/Worn", ""}}),
        "");
    _game->Press("BuyParts");
    look("bill");
    // The prices follow the order of the parts, with the paint first. The sum has an order of its
    // own, with coins first, so the same three amounts appear as "120|25K|25" and "25K|120|25".
    EXPECT_EQ(
        CompareWithScreen({{"Content/Bill velvet_comet_skin2/Name", "Plush Green"},
            {"Content/Bill wheels_whitewall/Name", "White Walls"},
            {"Price/InventoryItemPair/InventoryItemPair text", "120|25K|25"},
            {"Price/InventoryItemPair/InventoryItemPair icon", "icons/credits|icons/coins|icons/gems"},
            {"Sum/InventoryItemPair/InventoryItemPair text", "25K|120|25"}, {"Pay/Object/Words", "Buy all three"}}),
        "");
    // Leaves the bill without paying.
    _game->Press("Close");
    Game::GetFeature<GarageFeature>()->ShowPurchasedCar(practice::MakeItems({{"carAvatars/velvet_comet", 1}}), 0);
    _game->WaitFor("DriveHome");
    // Together with the second that `look` waits, this gives the car time to arrive before the
    // screen is checked.
    _game->Pass(1.2);
    look("new-car");
    EXPECT_EQ(CompareWithScreen({{"Object/Title", "Velvet Comet"}, {"Object/Rarity/Name", "Epic"}}), "");
    // Covers the whole tour, because nothing has emptied the list of errors since the game
    // started.
    ExpectNoErrors();
}

}  // namespace
}  // namespace Engine
