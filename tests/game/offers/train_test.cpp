// The parcel train: when the player takes a parcel, the next one moves up.
#include "game/offers/rolling_sales_feature.h"
#include "game/offers/wagons.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "protocol/cmdDataRollingSaleClaimFreeOffer.pb.h"
#include "protocol/sharedRollingSale.pb.h"
#include "stage/scene/scene.h"
#include "stage/scene/transform.h"
#include "stage/screen/surface.h"
#include "stage/widgets/button.h"
#include "stage/widgets/input.h"
#include "tests/game/game.h"
#include "tests/game/reading.h"
#include "tests/game/sound_recorder.h"

namespace Engine {
namespace {

// Starts on a Thursday, when nothing else is on sale except cars.
practice::Options WithTrain() {
    using namespace std::chrono;
    return {.start = sys_days{January / 2 / 2025}, .seed = 1, .level = 7, .more = {"--sale train"}};
}

std::size_t ParcelsLeft() {
    const auto& sale = Game::GetFeature<RollingSalesFeature>()->CurrentRollingSale();
    return static_cast<std::size_t>(sale.availableoffers_size() + sale.extravisibleoffers_size());
}

TEST(TrainTest, RemainingOffersKeepTheirWagon) {
    constexpr struct {
        const char *wagons, *available, *visible, *then;
    } Moves[] = {
        {"...", "a", "bcd", "Abc"},  // The train arrives. Capitals can be taken.
        {"bca", "b", "cd", "Bcd"},   // The first parcel was taken, and its wagon moved to the end.
        {"abc", "b", "cd", "dBc"},   // If the wagons don't move, the next parcel fills the gap.
        {"abc", "xa", "", "AX."},    // New parcels go on the wagons behind.
        {"abc", "", "", "..."},
    };
    for (const auto& [wagons, available, visible, then] : Moves) {
        pellavo::RollingSale sale;
        for (const char id : std::string(available)) sale.add_availableoffers()->set_id(std::string(1, id));
        for (const char id : std::string(visible)) sale.add_extravisibleoffers()->set_id(std::string(1, id));
        std::vector<std::string> ids;
        for (const char id : std::string(wagons)) ids.emplace_back(1, id);
        std::string loaded;
        for (const WagonLoad& load : LoadWagons(ids, sale)) {
            const char id = load.Offer ? load.Offer->id()[0] : '.';
            loaded += load.IsAvailable ? static_cast<char>(std::toupper(id)) : id;
        }
        EXPECT_EQ(loaded, then) << wagons;
    }
}

TEST(TrainTest, TrainEndsAfterTheLastParcel) {
    Game game({}, "assets", WithTrain());
    game.EnterLobby();
    game.WaitFor("ParcelTrainPopup");
    game.Press("Close");
    game.Pass(1);
    game.CheckScreen("offers-train-in-lobby");
    game.Press("Sales");
    game.WaitFor("ParcelTrainPopup");
    game.Pass(2);
    game.CheckScreen("offers-train");
    EXPECT_EQ(CompareWithScreen({{"Wagon1/Claim/Caption", "Claim"}, {"Wagon2/Closed/Price", "Free"},
                  {"Wagon3/Closed/Price", "$0.99"}, {"Wagon4/Closed/Price", "Free"}, {"Wagon5/Closed/Price", "$1.99"},
                  {"Wagon1/Closed", ""}, {"Wagon1/Left/Number", ""}, {"Wagon3/Buy", ""},
                  {"Goods/InventoryItemPair/InventoryItemPair text", "10|10|125|1|50"}, {"Safe/Next4", "chevron-white"},
                  {"TimeLeft/Time", "19m 55s"}}),
        "");
    practice::Player& player = game.OnServer();
    const std::int64_t credits = Game::Held(ItemType::BingoCredits), gems = Game::Held(ItemType::Gems);
    for (int left = 5; left > 0; --left) {
        SCOPED_TRACE(left);
        const bool isFree = left != 3 && left != 1;
        // If the server refuses to give the player a parcel, the parcel stays where it is, and the game requests the
        // sale again. The answer arrives late, when the player has already taken further parcels.
        if (left == 5) {
            game.server.RefuseNext("RollingSaleClaimFreeOffer", 5);
            game.server.DropNextAnswer("RollingSaleGet");
            game.Press("Claim");
            game.Press("Ok");
            EXPECT_EQ(ParcelsLeft(), 5u);
        }
        if (left == 3) {
            game.CheckScreen("offers-train-shorter");
            EXPECT_EQ(CompareWithScreen({{"Place1/Wagon2/Buy", "button-gold"}, {"Wagon2/Closed", ""},
                          {"Place2/Wagon3/Closed", "glass"}, {"Place3/Wagon4/Closed", "glass"},
                          {"Safe/Next2", "chevron-white"}, {"Safe/Next3", ""}}),
                "");
        }
        if (!isFree) {
            game.Press("Buy");
            game.Press("Pay");
            game.WaitFor("ShopPurchaseConfirmPopup");
        }
        if (left == 4) {
            EXPECT_EQ(CompareWithScreen({{"Place1/Wagon2/Claim", "button"}, {"Place2/Wagon3/Closed", "glass"},
                          {"Place4/Wagon5/Closed", "glass"}}),
                "");
            game.server.DelayNext("RollingSaleClaimFreeOffer", 5);
        }
        game.Press("Claim");
        if (left == 4) {
            game.Press("Close");
            game.Press("Sales");
            game.WaitFor("ParcelTrainPopup");
            game.Pass(1);
            EXPECT_FALSE(game.TryPress("Claim")) << "a parcel can't be claimed twice";
        }
        game.WaitUntil(
            [&] { return ParcelsLeft() == static_cast<std::size_t>(left - 1); }, "the next parcel to move up");
        SoundRecorder sounds(game);
        game.Pass(5);
        EXPECT_TRUE(sounds.Heard("sfx_train_rolls"));
        EXPECT_EQ(ParcelsLeft(), static_cast<std::size_t>(left - 1));
    }
    // The purchases have earned a stamp: close the stamp card.
    game.Press("GoOn");
    game.WaitFor("That was the last parcel. Mind the gap.");
    game.WaitUntil([&] { return !game.Shows("ParcelTrainPopup"); }, "the train to leave");
    EXPECT_EQ(CompareWithScreen({{"Sales/Body/Face", ""}}), "") << "the lobby must not lead to an empty train";
    EXPECT_FALSE(Game::GetFeature<RollingSalesFeature>()->Active());
    EXPECT_EQ(Game::Held(ItemType::BingoCredits), credits + 10 + 125);
    EXPECT_EQ(Game::Held(ItemType::Gems), gems + 50);
    EXPECT_EQ(practice::Held(player, "bingoCredits"), Game::Held(ItemType::BingoCredits));
}

// Enters the lobby and takes the first parcel. `change` can change the sale that the server sends in its answer.
void ClaimFirst(Game& game, const std::function<void(pellavo::RollingSale& sale)>& change) {
    game.EnterLobby();
    game.WaitFor("ParcelTrainPopup");
    pellavo::RollingSaleClaimFreeOfferResponse answer;
    *answer.mutable_rollingsale() = Game::GetFeature<RollingSalesFeature>()->CurrentRollingSale();
    change(*answer.mutable_rollingsale());
    game.server.AnswerNext("RollingSaleClaimFreeOffer", answer);
    game.Press("Claim");
}

// After a claim, the server either offers no parcel that can be claimed, or replaces all parcels with a new one. The
// train must stop in both cases.
TEST(TrainTest, StopsWhenNoOfferIsAvailable) {
    for (const bool isAnother : {false, true}) {
        Game game({}, "assets", WithTrain());
        ClaimFirst(game, [isAnother](pellavo::RollingSale& sale) {
            sale.clear_availableoffers();
            if (!isAnother) return;
            sale.clear_extravisibleoffers();
            auto& offer = *sale.add_availableoffers();
            offer.set_id("another");
            offer.set_isfree(true);
            offer.set_maxclaimcount(5);
            offer.set_claimsremaining(2);
            *offer.mutable_package()->mutable_items() = practice::MakeItems({{"coins", 777}});
        });
        game.WaitUntil(
            [] { return stage::Get<stage::Scene>().Find("Place5")->Child("Wagon1"); }, "the next parcel to move up");
        EXPECT_FALSE(game.Shows("Claim")) << "a claimed parcel must not come back";
        game.Pass(10);
        EXPECT_EQ(game.Shows("777"), isAnother);
        if (isAnother) {
            const auto* const claim = stage::Get<stage::Scene>().Root().Descendant("Claim")->Find<stage::Button>();
            EXPECT_EQ(claim->State(), stage::WidgetState::Normal) << "the new parcel can be claimed";
            EXPECT_EQ(CompareWithScreen({{"Left/Number", "2/5"}}), "") << "two claims are left";
        }
        const auto place = [] { return stage::Get<stage::Scene>().Find("Wagon2")->GetTransform().Position().x; };
        const float before = place();
        game.Pass(0.5);
        EXPECT_EQ(place(), before) << "the train must have stopped";
    }
}

// The server offers the claimed parcel again, but locks it until the player has taken another one.
TEST(TrainTest, RelockedParcelMovesToTheEnd) {
    Game game({}, "assets", WithTrain());
    ClaimFirst(game,
        [](pellavo::RollingSale& sale) { sale.mutable_availableoffers(0)->Swap(sale.mutable_extravisibleoffers(0)); });
    game.Pass(5);
    EXPECT_TRUE(stage::Get<stage::Scene>().Find("Place1")->Child("Wagon2"));
    const auto place = [](const char* name) {
        return stage::Get<stage::Scene>().Find(name)->GetTransform().Position().x;
    };
    EXPECT_NEAR(place("Wagon1"), place("Place5"), 0.01) << "the locked parcel moves behind all others";
}

// The button that buys the next parcel appears where "Claim" was.
TEST(TrainTest, RepeatedTapsBuyNoParcel) {
    Game game({}, "assets", WithTrain());
    game.EnterLobby();
    game.TapRepeatedly("Claim");
    EXPECT_EQ(ParcelsLeft(), 3u);
    EXPECT_FALSE(game.Shows("VoucherPopup"));
    const auto* const buy = stage::Get<stage::Scene>().Root().Descendant("Buy")->Find<stage::Button>();
    EXPECT_EQ(buy->State(), stage::WidgetState::Disabled) << "the price must look disabled while it can't be pressed";
    game.Pass(0.9);
    EXPECT_EQ(buy->State(), stage::WidgetState::Normal);
    stage::Get<stage::Surface>().Resize(1080, 2400);
    game.Pass(0.1);
    EXPECT_EQ(buy->State(), stage::WidgetState::Normal) << "rotating the screen must not disable the price";
    game.Press("Buy");
    game.WaitFor("VoucherPopup");
}

TEST(TrainTest, TapBesideADisabledPriceKeepsItDisabled) {
    Game game({}, "assets", WithTrain());
    game.EnterLobby();
    game.TapRepeatedly("Claim");
    const auto* const buy = stage::Get<stage::Scene>().Root().Descendant("Buy")->Find<stage::Button>();
    const stage::RectTransform& rect = *buy->GetObject().GetRect();
    const stage::Rect local = rect.LocalRect();
    const stage::Vector2 below = stage::Camera::WorldToScreen(rect.PointToWorld({local.Center().x, local.y - 5}));
    for (const auto phase : {stage::TouchPhase::Began, stage::TouchPhase::Ended})
        stage::Get<stage::Input>().FeedTouch(1, phase, below);
    game.Pass(0.1);
    EXPECT_EQ(buy->State(), stage::WidgetState::Disabled);
    game.Pass(0.9);
    EXPECT_EQ(buy->State(), stage::WidgetState::Normal);
}

// The player pays for a parcel, and closes the game before it arrives. After the next start, they must have this parcel
// exactly once, and the train must have moved on.
TEST(TrainTest, ParcelPaidBeforeQuittingArrivesAtNextStart) {
    for (const double seconds : {0.2, 0.6}) {
        SCOPED_TRACE(seconds);
        Game game({}, "assets", WithTrain());
        game.EnterLobby();
        game.Press("Claim");
        game.WaitUntil([] { return ParcelsLeft() == 4; }, "the second parcel to move up");
        game.Pass(5);
        game.Press("Claim");
        game.WaitUntil([] { return ParcelsLeft() == 3; }, "the third parcel to move up");
        game.Pass(5);
        const std::int64_t credits = Game::Held(ItemType::BingoCredits);
        game.Press("Buy");
        game.Press("Pay");
        game.Pass(seconds);
        game.StartAgain();
        game.WaitFor("ParcelTrainPopup");
        game.WaitUntil([] { return ParcelsLeft() == 2; }, "the fourth parcel to move up");
        game.Pass(2);
        while (game.Shows("ShopPurchaseConfirmPopup")) {
            game.Press("Claim");
            game.Pass(4);
        }
        EXPECT_EQ(Game::Held(ItemType::BingoCredits), credits + 125);
        EXPECT_EQ(ParcelsLeft(), 2u);
    }
}

}  // namespace
}  // namespace Engine
