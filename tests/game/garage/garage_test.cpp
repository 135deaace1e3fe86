// Tests which cars players can drive, and who sees them.
#include "game/cars/garage_feature.h"

#include <algorithm>

#include "content/gcMain.pb.h"
#include "framework/assets/asset_folder_service.h"
#include "framework/ui/controller_factory.h"
#include "game/cars/car_avatar.h"
#include "game/cars/car_avatar_view.h"
#include "game/catalogue/game_content_feature.h"
#include "game/guide/tutorial_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/mail/inbox_feature.h"
#include "game/profile/passport/level_strip.h"
#include "game/round/room_feature.h"
#include "practice/company.h"
#include "practice/player.h"
#include "practice/rooms/rooms.h"
#include "practice/wallet.h"
#include "practice/wallet.pb.h"
#include "protocol/cmdDataChestUnlock.pb.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataGarageUpdateCosmetics.pb.h"
#include "protocol/cmdDataNewPlayerJoin.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/screen/canvas.h"
#include "stage/screen/image.h"
#include "stage/screen/surface.h"
#include "tests/game/driving.h"
#include "tests/game/guest.h"
#include "tests/game/reading.h"
#include "tests/game/room_player.h"

namespace Engine {
namespace {

// Each test drives a whole game client against a practice server in the same process, starting
// from the lobby. Items are granted on the server and passed on to the client's inventory, and
// cars are then chosen through GarageFeature or by pressing buttons. Nothing reaches the server or
// the screen until the test lets time run with Pass, WaitFor or WaitUntil. Results are read from
// two sides: from the messages the server gives to other players, and from the cars and texts in
// the scene.
class GarageTest : public testing::Test {
protected:
    // TEST_F builds the fixture without arguments, so every test here runs at level 12. The fixed
    // seed keeps the server's random choices the same from run to run.
    explicit GarageTest(int level = 12) : _game([](Game&) {}, "assets", practice::Options{.seed = 1, .level = level}) {
        _game.EnterLobby(2);
    }

    // The item is named by its kind and its own name, as in "carAddons/wheels_gilded". The server
    // is changed first, and its answer is deposited in the client's inventory, so that both sides
    // agree on what the player owns.
    void Give(const std::string& what) {
        Game::GetService<InventoryBingoService>()->Deposit(practice::Grant(_game.OnServer(), {{what, 1}}));
    }
    static const GameContentModel& Content() { return Game::GetFeature<GameContentFeature>()->GetGameContentModel(); }
    // Returns the car as other players see it: "velvet_comet velvet_comet_skin1 flag_pennant".
    std::string SeenByOthers() {
        // Read from the server's introduction of the player and not from the client's garage, so a
        // choice that the server refused does not show up here. Parts follow in the order of the
        // message's slots, and expected texts must keep that order.
        const auto car = practice::IntroducePlayer(_game.OnServer()).setting().cosmetics();
        std::string seen = car.caravatar();
        for (const auto& slot : car.slots()) seen += " " + slot.caraddon();
        return seen;
    }
    // Works on a copy of the garage's cosmetics, so the player's car changes only when a test
    // saves the result. Ownership is not checked here, which lets tests ask for cars and parts the
    // player does not have. The lookup is dereferenced at once, so the car must be one the garage
    // can find.
    static CarAvatarCosmetics Car(
        const std::string& car, const std::vector<std::pair<std::string, std::string>>& parts) {
        CarAvatarCosmetics cosmetics = *Game::GetFeature<GarageFeature>()->TryGetCosmeticsByCarHri(car);
        for (const auto& [slot, part] : parts) cosmetics.SetAddon(slot, Content().CarAddons.Find(part));
        return cosmetics;
    }

    // Returns all visible cars with their parts: "VelvetComet FlagPennant VelvetCometSkin2".
    static std::set<std::string> CarsInSight() {
        // A set sorts its entries and merges equal ones: two cars with the same look count as one.
        std::set<std::string> cars;
        for (const auto* const car : stage::Get<stage::Scene>().Root().FindAllInChildren<CarAvatarView>()) {
            // Hidden cars stay in the scene tree, so they must be left out by hand.
            if (!car->GetObject().IsActiveInHierarchy()) continue;
            std::string text = car->GetObject().Name();
            // A slot without a part adds nothing, so a car whose paint did not load reads just
            // "VelvetComet".
            for (const CarViewAddonSlot& slot : car->Addons())
                if (slot.Addon) text += " " + slot.AssetName;
            cars.insert(text);
        }
        return cars;
    }

    Game _game;
};

TEST_F(GarageTest, ServerRejectsCarsAndPartsNotOwned) {
    Give("carAvatars/velvet_comet");
    Give("carAddons/wheels_gilded");
    // The order of the cases matters, because a refused save must leave the last accepted car in
    // place. The first case is refused and leaves the starting car, the second switches to
    // velvet_comet, the next three are refused and leave it unchanged, and the last adds two
    // parts. All cars are built here, before the first save, so no case starts from parts saved by
    // an earlier one.
    const struct {
        const char* what;
        CarAvatarCosmetics car;
        std::string seen;
    } cases[] = {
        {"another player's car", Car("golden_encore", {}), "tin_runabout"},
        {"an owned car without changes", Car("velvet_comet", {}), "velvet_comet velvet_comet_skin1"},
        {"an unpaid paint", Car("velvet_comet", {{"skin", "velvet_comet_skin2"}}), "velvet_comet velvet_comet_skin1"},
        {"a trophy that was not won", Car("velvet_comet", {{"flag", "flag_winner"}}),
            "velvet_comet velvet_comet_skin1"},
        {"wheels without a place on it", Car("tin_runabout", {{"wheels", "wheels_gilded"}}),
            "velvet_comet velvet_comet_skin1"},
        {"owned parts and free parts",
            Car("velvet_comet", {{"wheels", "wheels_gilded"}, {"particles", "soap_bubbles"}}),
            "velvet_comet velvet_comet_skin1 wheels_gilded soap_bubbles"},
    };
    for (const auto& each : cases) {
        Game::GetFeature<GarageFeature>()->SaveCarConfiguration(each.car);
        // Gives the save time to reach the server before its view is read.
        _game.Pass(1);
        EXPECT_EQ(SeenByOthers(), each.seen) << each.what;
    }
    // Each car must be as the player left it, before and after a restart.
    Game::GetFeature<GarageFeature>()->SaveCarConfiguration(Car("tin_runabout", {{"flag", "flag_pennant"}}));
    // Looks up the garage and the catalogue anew on each call, because StartAgain replaces the
    // game's features and a pointer kept from before would belong to the old ones.
    const auto expectBothCars = [] {
        const auto garage = Game::GetFeature<GarageFeature>();
        const auto& parts = Content().CarAddons;
        EXPECT_EQ(garage->GetCurrentCarCosmetics()->GetAddon("flag"), parts.Find("flag_pennant"));
        // velvet_comet is no longer the current car, so its wheels from the last case must have
        // survived the saving of another car.
        EXPECT_EQ(garage->GetSavedCarConfiguration(*Content().CarAvatars.Find("velvet_comet")).GetAddon("wheels"),
            parts.Find("wheels_gilded"));
    };
    // No time has passed since the save, so this checks the client's own state. The second call
    // checks what comes back after the restart.
    expectBothCars();
    // Without this the restart could come before the server has the flag.
    _game.Pass(1);
    _game.StartAgain();
    _game.WaitFor("WorldTour");
    expectBothCars();
}

TEST_F(GarageTest, FirstCarNeedNotBeInTheInventory) {
    // The reverse of Give: the car is taken away on the server, and the result is passed to the
    // client's inventory.
    Game::GetService<InventoryBingoService>()->Deposit(
        practice::Charge(_game.OnServer(), {{"carAvatars/tin_runabout", 1}}));
    _game.Press("MyCar");
    _game.Press("Paints");
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Pack tin_runabout_skin2_pack/Window/NoCar", ""}}), "");
    _game.Press("MyCarsTab");
    _game.Pass(1);
    // The first car is still counted and shown although the inventory holds none.
    EXPECT_EQ(CompareWithScreen({{"Groups/CarsCount", "1 car"}, {"Stage/Title", "Tin Runabout"}}), "");
}

TEST_F(GarageTest, GarageWorksWithoutTheDefaultCar) {
    // A copy of the content is edited and then installed as a whole, so the running catalogue does
    // not change halfway.
    pellavo::GameContent content = Game::GetFeature<GameContentFeature>()->GameContent();
    auto& cars = *content.mutable_caravatars();
    // The projection compares each entry's hri with the name. Erasing needs a real position, so
    // tin_runabout must be in the content.
    cars.erase(std::ranges::find(cars, "tin_runabout", [](const auto& car) { return car.hri(); }));
    Game::GetFeature<GameContentFeature>()->Install(content);
    Give("carAvatars/velvet_comet");
    std::vector<std::string> listed;
    for (const auto* const car : Game::GetFeature<GarageFeature>()->GetOwnedCarAvatars()) listed.push_back(car->Hri);
    EXPECT_EQ(listed, std::vector<std::string>{"velvet_comet"});
    // No test step has saved velvet_comet as the choice, so the garage itself must fall back to
    // it.
    EXPECT_EQ(Game::GetFeature<GarageFeature>()->GetCurrentCarCosmetics()->Avatar->Hri, "velvet_comet")
        << "the only owned car must be the current one";
    // Raises the tutorial's event directly, which opens the popup without playing up to that
    // point.
    Game::GetFeature<TutorialFeature>()->OnFirstCar.Raise();
    _game.WaitFor("TutorialFirstCarPopup");
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Ribbon/Title", "Velvet Comet"}, {"Skin/VelvetCometSkin1(Clone)", "cars/epic"}}), "");
}

TEST_F(GarageTest, PartPricesAreSummedPerCurrency) {
    // The empty list must give no price at all, which reads as an empty text. In the last case
    // parts paid in different currencies are mixed, and each currency must appear once with its
    // total.
    const struct {
        std::vector<std::string> parts;
        std::string price;
    } cases[] = {
        {{}, ""},
        {{"wheels_gilded", "confetti_trail"}, "55 gems"},
        {{"wheels_gilded", "velvet_comet_skin2", "tin_runabout_skin2", "wheels_whitewall"},
            "25000 coins, 150 credits, 30 gems"},
    };
    for (const auto& each : cases) {
        std::vector<const GameContentCarAddon*> addons;
        for (const auto& part : each.parts) addons.push_back(Content().CarAddons.Find(part));
        const auto price = GarageFeature::CalculateAddonsPrice(addons);
        std::string read;
        // Writes every entry it finds, so two gem prices that were not merged would read as two
        // gem amounts and fail the comparison. The calls below fix the order: coins, credits,
        // gems.
        const auto add = [&](const auto& currency, const char* name) {
            for (const auto& entry : currency.data())
                read += (read.empty() ? "" : ", ") + std::to_string(entry.amount()) + name;
        };
        if (price) {
            add(price->container().currencies().coins(), " coins");
            add(price->container().currencies().bingocredits(), " credits");
            add(price->container().currencies().gems(), " gems");
        }
        EXPECT_EQ(read, each.price);
    }
}

// The player's car drives down the street after a round, and appears on the leaderboard of the next round. The
// leaderboard also shows another player's car.
TEST_F(GarageTest, NewCarAppearsOnRideAndLeaderboard) {
    // Bots would bring their own cars to the leaderboard, and the last check expects exactly two
    // cars. This must be set before Play opens a room.
    _game.server.Part<practice::Rooms>().bots = 0;
    Give("carAvatars/velvet_comet");
    Give("carAddons/velvet_comet_skin2");
    Give("carAddons/wheels_gilded");
    Game::GetFeature<GarageFeature>()->SaveCarConfiguration(
        Car("velvet_comet", {{"skin", "velvet_comet_skin2"}, {"flag", "flag_pennant"}, {"wheels", "wheels_gilded"},
                                {"particles", "soap_bubbles"}}));
    _game.Press("Play");
    RoomPlayer(_game, 1).Buy(1);
    const auto room = Game::GetFeature<RoomFeature>();
    // Ann needs the room's id to join, so she waits until the player is in a running round.
    _game.WaitUntil([&] { return room->CurrentRoomSubState() == RoomSubState::Game; }, "the round to begin");

    Guest ann(_game.server, "Ann");
    // Ann has no client here, so the grant is made on the server alone. It must come before her
    // request, since the server refuses cars that a player does not own.
    practice::Grant(*_game.server.FindPlayer(ann.Id()), {{"carAvatars/sunday_coupe", 1}});
    pellavo::GarageUpdateCosmeticsRequest drive;
    *drive.mutable_equippedcosmetics() = Car("sunday_coupe", {}).ToSharedCosmetics();
    ann.Ask<pellavo::GarageUpdateCosmeticsResponse>("GarageUpdateCosmetics", drive);
    pellavo::JoinRoomRequest join;
    join.set_roomid(room->Data()->RoomId);
    const auto hall = ann.Ask<pellavo::JoinRoomResponse>("join_room", join);
    // The users are keyed by the player's id written as text, and at() requires the entry to
    // exist. The reference points into hall, which must outlive it.
    const auto& seen = hall.leaderboard_info().users().at(std::to_string(_game.OnServer().Id())).setting().cosmetics();
    // The hash joins each slot's name with its part's name, such as "skin" and
    // "velvet_comet_skin2", so one text checks all four slots and their order.
    EXPECT_EQ(Game::GetFeature<GarageFeature>()->FromSharedCosmetics(seen)->GenerateHash(),
        "skinvelvet_comet_skin2flagflag_pennantwheelswheels_gildedparticlessoap_bubbles");

    _game.Pass(5);
    room->SkipRound();
    _game.WaitFor("VelvetComet");
    _game.WaitUntil([&] { return IsDriving(_game, "VelvetComet"); }, "the car to drive home");
    _game.WaitFor("ClaimButton");
    // Asks only that this car is among those in sight, as the street may show others.
    EXPECT_TRUE(CarsInSight().contains("VelvetComet SoapBubbles FlagPennant VelvetCometSkin2 WheelsGilded"))
        << "the ride home must show the new car";
    _game.Press("ClaimButton");
    // TryPress reports whether the button could be pressed. Each attempt closes the popups in the
    // way and then tries the tab, so the test does not depend on which popups appear.
    _game.WaitUntil(
        [&] {
            for (const char* const way : {"Close", "Ok", "Got it"})
                if (_game.TryPress(way)) _game.Pass(0.5);
            return _game.TryPress("RanksTab");
        },
        "the next round's leaderboard");
    _game.Pass(1);
    // The leaderboard's small cars have no trails.
    EXPECT_EQ(CarsInSight(), (std::set<std::string>{"VelvetComet FlagPennant VelvetCometSkin2 WheelsGilded",
                                 "SundayCoupe SundayCoupeSkin1"}));
}

TEST_F(GarageTest, CarTrailMayLoadAfterRideEnds) {
    Give("carAddons/confetti_trail");
    Game::GetFeature<GarageFeature>()->SaveCarConfiguration(Car("tin_runabout", {{"particles", "confetti_trail"}}));
    _game.Pass(1);
    // The function gives each file's delay. Garage files take 30, so the trail is still on its way
    // while the ride is shown, and all other files arrive at once.
    std::dynamic_pointer_cast<AssetFolderService>(Game::GetService<IAssetBundlesService>())->DebugDelivery =
        [](const std::string& file) { return file.starts_with("garage/") ? 30 : 0; };
    // Stands in for a finished round, so that the ride starts without playing one.
    Game::GetFeature<InboxFeature>()->OnGameSummaryReceive.Raise({}, 1);
    _game.Press("ClaimButton");
    _game.WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby to open");
    // Lets the delayed files arrive after the ride is gone. No expectation follows: the game only
    // has to survive the late arrival.
    _game.Pass(30);
}

TEST_F(GarageTest, RestartWhileGarageOpensDoesNotLeak) {
    // A weak pointer does not keep the resolver alive. It expires only when every owner has let
    // go, including callbacks that still wait for a file.
    const std::weak_ptr<FeatureResolver> features = Game::GetService<FeatureResolver>();
    std::dynamic_pointer_cast<AssetFolderService>(Game::GetService<IAssetBundlesService>())->DebugDelivery =
        [](const std::string& file) { return file.starts_with("garage/cars/") ? 30 : 0; };
    Game::GetFeature<GarageFeature>()->ShowGaragePopup({});
    // Stops at 2 of the 30 that the car files need, so the restart happens with loads pending.
    _game.Pass(2);
    _game.StartAgain();
    EXPECT_TRUE(features.expired());
}

TEST_F(GarageTest, PassportShowsWholeFlagAndTrail) {
    for (const char* const part : {"carAddons/flag_winner", "carAddons/confetti_trail"}) Give(part);
    Game::GetFeature<GarageFeature>()->SaveCarConfiguration(
        Car("tin_runabout", {{"flag", "flag_winner"}, {"particles", "confetti_trail"}}));
    _game.Press("Player");
    _game.WaitFor("PassportPopup");
    _game.Pass(1);
    const auto* const road = stage::Get<stage::Scene>().Root().FindInChildren<PassportPlayerProgressionView>();
    // Takes the rect's lower corner to world space, because the images and the road have different
    // parents and their local positions cannot be compared.
    const auto left = [](const stage::Component& shown) {
        const stage::RectTransform& rect = *shown.GetObject().GetRect();
        return rect.PointToWorld(rect.LocalRect().Min()).x;
    };
    // An image that starts left of the road would stick out of the view, so each one is checked,
    // flag and trail included.
    for (const auto* const image : road->CarContainer->GetObject().FindAllInChildren<stage::Image>())
        EXPECT_GE(left(*image), left(*road)) << image->GetObject().Name();
}

TEST_F(GarageTest, FailedPaintIsLoadedNextTime) {
    Give("carAvatars/velvet_comet");
    const auto assets = std::dynamic_pointer_cast<AssetFolderService>(Game::GetService<IAssetBundlesService>());
    // Returning no value makes a file fail, zero delivers it at once, and the empty function
    // restores normal delivery. The first look loses its paint; the second saves the same car and
    // must get it, so a failure must not be remembered as the final result.
    const struct {
        std::function<std::optional<double>(const std::string&)> delivery;
        const char* seen;
    } looks[] = {
        {[](const std::string& file) { return file.ends_with("Skin1") ? std::nullopt : std::optional<double>(0); },
            "VelvetComet"},
        {{}, "VelvetComet VelvetCometSkin1"}};
    for (const auto& look : looks) {
        assets->DebugDelivery = look.delivery;
        Game::GetFeature<GarageFeature>()->SaveCarConfiguration(Car("velvet_comet", {}));
        _game.Pass(1);
        EXPECT_EQ(CarsInSight(), std::set<std::string>{look.seen});
    }
}

TEST_F(GarageTest, PartChosenWhileCarIsLoadingAppears) {
    const auto assets = std::dynamic_pointer_cast<AssetFolderService>(Game::GetService<IAssetBundlesService>());
    // Every file takes 0.2, so the car cannot be ready when the part is chosen right after Init.
    assets->DebugDelivery = [](const std::string&) { return std::optional<double>(0.2); };
    stage::Object& place = stage::Object::Create("Place");
    place.GetRect()->SetSize({250, 188});
    const auto car = Game::GetService<IControllerFactory>()->Create<CarAvatarController>();
    car->Init(Car("velvet_comet", {}), place.GetRect());
    car->LoadAddon("skin", Content().CarAddons.Find("velvet_comet_skin2"));
    // Guards the premise: if the view were already loaded, the rest would not test a choice made
    // during loading.
    ASSERT_FALSE(car->ViewLoaded());
    _game.Pass(2);
    // The later choice must win over the paint that Init asked for.
    EXPECT_TRUE(CarsInSight().contains("VelvetComet VelvetCometSkin2"));
    // The car's view was placed under this rect, so the controller is disposed of before the
    // object is destroyed.
    car->Dispose();
    place.Destroy();
}

TEST_F(GarageTest, Every1500thChestContainsNewCar) {
    Guest ann(_game.server, "Ann");
    practice::Player& player = *_game.server.FindPlayer(ann.Id());
    // Sets the count to one less than the wanted number, so that this chest becomes that number:
    // for 1500 the count is set to 1499. This avoids opening thousands of chests.
    const auto openChest = [&](int number) {
        practice::Grant(player, {{"chests/oak", 1}});
        player.Change<practice::OpenedChests>().set_count(number - 1);
        pellavo::ChestUnlockRequest request;
        request.set_chest("oak");
        ann.Ask<pellavo::ChestUnlockResponse>("ChestUnlock", request);
    };
    // Returns how many of each car the player has, in the catalogue's order. The last three are prizes of the album.
    const auto readCars = [&] {
        std::string held;
        // Each count is followed by a space, the last one too, which is why the expected texts end
        // in a space.
        for (const auto& [hri, car] : Content().CarAvatars)
            held += std::to_string(practice::Held(player, "carAvatars/" + std::string(hri))) + " ";
        return held;
    };
    // Gives Ann the third car of the catalogue in advance, to show that a prize passes over cars
    // she already has.
    practice::Grant(player, {{"carAvatars/sunday_coupe", 1}});
    // Chest 1500 gives the second car and 1501 nothing. Chest 3000 skips the third car, already
    // held, and gives the fourth, and 4500 gives the fifth. At 6000 only the album's prizes are
    // left, so nothing is added.
    const struct {
        int chest;
        const char* cars;
    } cases[] = {{1499, "1 0 1 0 0 0 0 0 "}, {1500, "1 1 1 0 0 0 0 0 "}, {1501, "1 1 1 0 0 0 0 0 "},
        {3000, "1 1 1 1 0 0 0 0 "}, {4500, "1 1 1 1 1 0 0 0 "}, {6000, "1 1 1 1 1 0 0 0 "}};
    for (const auto& each : cases) {
        openChest(each.chest);
        EXPECT_EQ(readCars(), each.cars) << "after chest " << each.chest;
    }
}

// Saves an image of every car with every part as build/pictures/cars.png.
TEST_F(GarageTest, EveryPartLoadsOnEveryCar) {
    stage::Object& sheet = stage::Object::Create("Sheet");
    // A high sorting order draws the sheet over the game's own screens in the picture.
    sheet.Add<stage::Canvas>().SetSortingOrder(500);
    sheet.Add<stage::CanvasScaler>();
    sheet.GetRect()->SetSize({2200, 1000});
    stage::Object& paper = stage::Object::Create("Paper", &sheet);
    paper.Add<stage::Image>().SetColor({0.95f, 0.9f, 1, 1});
    paper.GetRect()->SetSize({2400, 1100});
    const auto factory = Game::GetService<IControllerFactory>();
    std::vector<std::shared_ptr<CarAvatarController>> cars;
    int shown = 0, column = 0;
    for (const auto& [hri, car] : Content().CarAvatars) {
        for (int row = 0; row < 4; ++row) {
            CarAvatarCosmetics cosmetics = car->GenerateCarAvatarCosmetics();
            // Row 0 keeps the car's default look, and the other rows take the part at the row
            // number modulo the slot's size. A slot with three parts shows parts 1, 2 and 0 in
            // rows 1 to 3, and a slot with two shows 1, 0 and 1. Empty slots are skipped, which
            // also avoids a division by zero.
            for (const auto& [id, slot] : car->Slots)
                if (row > 0 && !slot.Addons.empty())
                    cosmetics.SetAddon(id, slot.Addons[static_cast<std::size_t>(row) % slot.Addons.size()]);
            // Set after the loop so that it replaces the loop's choice: row 2 has bubbles and row
            // 3 confetti.
            if (row > 1)
                cosmetics.SetAddon("particles", Content().CarAddons.Find(row == 2 ? "soap_bubbles" : "confetti_trail"));
            stage::Object& place = stage::Object::Create("Place", &sheet);
            place.GetRect()->SetSize({250, 188});
            // Places one car per column and one look per row. Column 0, row 0 is at (-950, 370),
            // and column 7, row 3 at (940, -365), which with a width of 250 still fits the sheet's
            // half width of 1100. A ninth column would not.
            place.GetRect()->SetAnchoredPosition(
                {-950.f + 270.f * static_cast<float>(column), 370.f - 245.f * static_cast<float>(row)});
            cars.push_back(factory->Create<CarAvatarController>());
            // Init returns before the car has loaded, so the callback counts finished cars. It
            // holds a reference to shown, which lives until the end of the test.
            cars.back()->Init(
                cosmetics, place.GetRect(), {.Animation = CarAvatarAnimation::idle, .OnShown = [&] { ++shown; }});
        }
        ++column;
    }
    // Eight cars in four looks make 32 callbacks, and the picture must wait for the last of them.
    _game.WaitUntil([&] { return shown == static_cast<int>(cars.size()); }, "all cars to load");
    _game.TakePicture("cars");
    for (const auto& car : cars) {
        EXPECT_TRUE(car->ViewLoaded());
        car->Dispose();
    }
    // A part that fails to load need not stop its car from being shown, so the collected errors
    // are checked as well.
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
    sheet.Destroy();
}

}  // namespace
}  // namespace Engine
