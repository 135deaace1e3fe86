// The wheels of fortune in a room.
#include <cmath>

#include "framework/core/action_service.h"
#include "framework/ui/popups/popup_service.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/room/room_screen_feature.h"
#include "game/room/wheel/room_wheel_view.h"
#include "game/round/room_feature.h"
#include "game/session/bingo_actions.h"
#include "game/wheel/room_wheel_feature.h"
#include "game/wheel/wheel_rotor.h"
#include "practice/wallet.h"
#include "protocol/cmdDataWheelSpin.pb.h"
#include "stage/scene/scene.h"
#include "stage/widgets/button.h"
#include "tests/game/game.h"
#include "tests/game/reading.h"
#include "tests/game/sound_recorder.h"

namespace Engine {
namespace {

// Seconds of game time that the first test lets pass for a spin: the wheel turns until 4.5, then
// the prize stays in view and is gone 4 later. A complete spin therefore takes 8.5, and the waits
// and interruption times in the other tests only make sense against these figures.
constexpr double Turning = 4.5, Flying = 4;

// Each test starts in a room with the wheel tab open and with balances that agree on the client
// and the practice server. Most tests then disturb a spin in some way and compare the two balances
// as text, while _answers shows that the server really answered a spin.
class RoomWheelTest : public testing::Test {
protected:
    RoomWheelTest() {
        _game.EnterLobby();
        _game.Pass(1);
        // The same 70 credits go to the server and to the client's inventory. Granting them on one
        // side only would make every comparison of Wallet with ServerWallet fail from the start.
        const auto credits = practice::MakeItems({{"bingoCredits", 70}});
        practice::Grant(_game.OnServer(), credits);
        Game::GetService<InventoryBingoService>()->Deposit(credits);
        EnterRoom();
        // Counts responses rather than requests, so a press that leads to no answered spin leaves
        // the counter as it was.
        _game.server.onTraffic = [this](const practice::Traffic& traffic) {
            if (traffic.kind == practice::Traffic::Response && traffic.name == "WheelSpin") ++_answers;
        };
    }

    // Expects the lobby to be showing, because it begins with the Play button. Tests that leave a
    // room wait for WorldTour before they call this again.
    void EnterRoom() {
        _game.Press("Play");
        _game.WaitFor("Buy 1");
        _game.Press("WheelTab");
        _game.Pass(0.2);
    }
    // Returns how much the player has of everything that a wheel can cost or give.
    std::string Wallet() const {
        std::string wallet;
        // The order and the names must match the text built in ServerWallet, since the two strings
        // are compared whole.
        for (const ItemType type : {ItemType::Coins, ItemType::BingoCredits, ItemType::Gems, ItemType::PowerUp,
                 ItemType::Wheel, ItemType::Chest})
            wallet += std::string(stage::EnumName(type)) + " " + std::to_string(Game::Held(type)) + "\n";
        return wallet;
    }
    // Builds the same text as Wallet from the server's own items. The server keeps separate
    // entries for each power-up, wheel and chest, while the client is asked for one total per
    // type, so the entries are summed. A new kind of item must be added to its list here, or the
    // totals will differ.
    std::string ServerWallet() {
        const auto sum = [this](std::initializer_list<const char*> items) {
            std::int64_t all = 0;
            for (const char* const item : items) all += practice::Held(_game.OnServer(), item);
            return std::to_string(all) + "\n";
        };
        return "Coins " + sum({"coins"}) + "BingoCredits " + sum({"bingoCredits"}) + "Gems " + sum({"gems"}) +
               "PowerUp " +
               sum({"powerups/1", "powerups/2", "powerups/3", "powerups/4", "powerups/5", "powerups/6", "powerups/7",
                   "powerups/8", "powerups/9", "powerups/10", "powerups/11"}) +
               "Wheel " + sum({"wheels/low", "wheels/high"}) + "Chest " +
               sum({"chests/oak", "chests/copper", "chests/silver", "chests/golden"});
    }
    // Looks the view up on every call, so no reference outlives a room that was left. The result
    // is dereferenced unchecked, which means that a room with a wheel must be open.
    static RoomWheelView& Wheel() { return *stage::Get<stage::Scene>().Root().FindInChildren<RoomWheelView>(); }
    // Returns the slice that is highest on the screen. Doesn't use the angles that the wheel itself calculates.
    static int SliceUnderPointer(RoomWheelView::WheelType type) {
        const auto& slices = Wheel().PackageViews(type);
        // The slice with the largest y is the one at the top, where the pin is. If several are
        // equally high, the first one wins.
        const auto highest =
            std::ranges::max_element(slices, {}, [](const auto& slice) { return slice->GetTransform().Position().y; });
        return static_cast<int>(highest - slices.begin());
    }

    Game _game;
    // Tests that check several cases reset this with std::exchange, so that an earlier case can't
    // satisfy a later one.
    int _answers = 0;
};

// Spins each wheel once for every slice, with the server told in advance which slice to grant, and
// checks the picture at three moments: while turning, when stopped, and after the prize has flown
// away.
TEST_F(RoomWheelTest, WheelStopsAtTheGrantedSlice) {
    using WheelType = RoomWheelView::WheelType;
    // Only the presence of the variable counts, so even an empty value turns the pictures on.
    const bool takesPictures = std::getenv("PICTURES");
    if (takesPictures) _game.CheckScreen("wheel");
    // The low wheel has two free spins and the high one has one. After those, each spin costs 5 or
    // 25 credits, so the starting 70 wouldn't pay for all slices. Only the client gets these
    // credits, which does no harm here because the test never compares balances with the server.
    pellavo::Items purse;
    AddEntry(purse, ItemType::BingoCredits, 500);
    Game::GetService<InventoryBingoService>()->Deposit(purse);
    SoundRecorder sounds(_game);
    for (const WheelType type : {WheelType::Low, WheelType::High}) {
        const bool isLow = type == WheelType::Low;
        if (!isLow) {
            // Runs on the second pass of the loop, when the low wheel has already made all its
            // spins, so both sounds must have been heard by then.
            EXPECT_EQ(sounds.Missing({"sfx_wof_knock", "sfx_wof_prize"}), std::vector<std::string>());
            _game.Press("WheelSwitch");
            _game.Pass(0.1);
            EXPECT_TRUE(sounds.Heard("sfx_wof_change_type"));
        }
        // At first the price is the number of free spins. The badge on the switch belongs to the
        // other wheel: the low wheel shows one for the high wheel's free spin, and it's gone once
        // the high wheel is in front.
        EXPECT_EQ(
            CompareWithScreen({{"Object/Price", isLow ? "2" : "1"},
                {"Object/Currency", isLow ? "icons/spin-low" : "icons/spin-high"},
                {"WheelSwitch/LargeFree", isLow ? "badge" : ""},
                {"Pin", isLow ? "room/wheel-pin-low" : "room/wheel-pin-high"},
                {"Rows/InventoryItemPair/InventoryItemPair text", isLow ? "1|3|4|4|2|5|8|" : "5|15|20|20|10|25|40|"}}),
            "");
        const auto packages =
            Game::GetFeature<RoomWheelFeature>()->GetPackages(type == WheelType::Low ? "low" : "high");
        for (int slice = 0; slice < Wheel().SliceCount(); ++slice) {
            SCOPED_TRACE(slice);
            pellavo::WheelSpinResponse answer;
            answer.set_slice(slice);
            *answer.mutable_receiveditems() = packages.at(slice)->items();
            // Must come before the press, because it decides the answer to the next request. The
            // items are those of the chosen slice, so that slice and prize agree.
            _game.server.AnswerNext("WheelSpin", answer);
            _game.Press("Spin");
            _game.Pass(0.1);
            // Tries to change wheels in the middle of a turn. The toggle check after the stop
            // expects this to have had no effect.
            _game.TryPress("WheelSwitch");
            _game.Pass(1);
            EXPECT_NE(stage::Get<stage::Scene>().Find("Pin")->GetTransform().LocalRotation().z, 0) << "it trembles";
            // 0.1 and 1 second have already passed since the press, so 3.4 remain until the wheel
            // stands still at 4.5.
            _game.Pass(Turning - 1.1);
            EXPECT_EQ(Wheel().Toggle()->IsOn(), !isLow) << "a turning wheel must stay in sight";
            EXPECT_EQ(SliceUnderPointer(type), slice);
            // Slice 7 must be tested first, because it's odd and would otherwise count as a
            // power-up.
            const char* const prize = slice == 7       ? isLow ? "chests/rare-closed" : "chests/epic-closed"
                                      : slice % 2 == 0 ? "icons/credits"
                                                       : "icons/power-ups";
            EXPECT_EQ(CompareWithScreen({{"Won/InventoryItemPair/InventoryItemPair icon", prize}}), "");
            _game.Pass(Flying);
            EXPECT_EQ(CompareWithScreen({{"Won/InventoryItemPair/InventoryItemPair icon", ""}}), "");
            EXPECT_FLOAT_EQ(stage::Get<stage::Scene>().Find("Pin")->GetTransform().LocalRotation().z, 0) << "it rests";
        }
        // The free spins are used up now, so the button shows the price in credits.
        EXPECT_EQ(CompareWithScreen({{"Object/Price", isLow ? "5" : "25"}, {"Object/Currency", "icons/credits"},
                      {"WheelSwitch/SmallFree", ""}, {"WheelSwitch/LargeFree", isLow ? "badge" : ""}}),
            "");
    }
    if (!takesPictures) return;
    _game.Press("Spin");
    // Takes 40 pictures 0.2 seconds apart, the last one 7.8 seconds after the first, which covers
    // the turn and most of the flight. Starting at 10 gives every name two digits, so the files
    // sort in order.
    for (int step = 10; step < 50; ++step) {
        _game.TakePicture("wheel-turns-" + std::to_string(step));
        _game.Pass(0.2);
    }
}

TEST_F(RoomWheelTest, InterruptedSpinKeepsBalancesInSync) {
    auto& server = _game.server;
    const auto leave = [this] {
        Game::GetFeature<RoomFeature>()->LeaveRoom();
        _game.WaitFor("WorldTour");
        _game.Pass(1);
        EnterRoom();
    };
    // The seconds choose the phase in which the spin is cut: 0.1 comes before an answer delayed by
    // 1.5, 2 is during the turn, and 5 is after the stop at 4.5 but before the prize is gone at
    // 8.5. Empty functions are skipped.
    const struct {
        const char* what;
        std::function<void()> before;
        double seconds;
        std::function<void()> after;
    } Cuts[] = {
        {"not at all", {}, 0, {}},
        {"the player leaves before the answer", [&] { server.DelayNext("WheelSpin", 1.5); }, 0.1, leave},
        {"the player leaves while the wheel turns", {}, 2, leave},
        {"the player leaves while the prize flies", {}, 5, leave},
        {"the player opens another page", {}, 1,
            [&] {
                _game.Press("BallsTab");
                _game.Pass(10);
                _game.Press("WheelTab");
            }},
        {"the server refuses", [&] { server.RefuseNext("WheelSpin", 3); }, 0, {}},
        {"the answer is lost", [&] { server.DropNextAnswer("WheelSpin"); }, 0, {}},
        {"the connection is lost", {}, 0.01,
            [&] {
                _game.network->SetReachable(false);
                _game.Pass(4);
                _game.network->SetReachable(true);
            }},
        {"something covers it", {}, 1, [&] { Game::GetFeature<RoomScreenFeature>()->ShowRoomInfoPopup(); }},
    };
    // In the second round, every cut meets the balances that the first round left behind.
    for (int round = 0; round < 2; ++round)
        for (const auto& cut : Cuts) {
            SCOPED_TRACE(cut.what);
            if (cut.before) cut.before();
            _game.Press("Spin");
            _game.Pass(cut.seconds);
            if (cut.after) cut.after();
            // Far longer than the 8.5 seconds of a spin, so that delayed or repeated work has
            // settled before the balances are compared.
            _game.Pass(25);
            EXPECT_EQ(Wallet(), ServerWallet());
            // Without an answered spin, the equal balances above would prove nothing.
            EXPECT_GT(std::exchange(_answers, 0), 0);
        }
}

// The answer to a purchase contains the player's balances. Whether or not these already include a spin that is under
// way, it must count exactly once.
TEST_F(RoomWheelTest, BuyingCardsDuringASpinKeepsBalancesInSync) {
    const struct {
        const char* what;
        const char* hindered;
        const char *first, *second;
    } Orders[] = {
        {"a spin whose answer is lost, then cards", "WheelSpin", "Spin", "Buy 1"},
        {"a spin, then cards whose answer is lost", "purchase_cards", "Spin", "Buy 1"},
    };
    for (const auto& order : Orders) {
        SCOPED_TRACE(order.what);
        // Set before either press, so that it catches the first answer of that name.
        _game.server.DropNextAnswer(order.hindered);
        _game.Press(order.first);
        // No time is passed on purpose between the two presses, so the purchase overlaps the spin.
        _game.Press(order.second);
        _game.WaitUntil([&] { return Game::GetFeature<RoomFeature>()->CurrentRoomSubState() == RoomSubState::Game; },
            "the bought cards");
        _game.Pass(12);
        EXPECT_GT(std::exchange(_answers, 0), 0);
        EXPECT_EQ(Wallet(), ServerWallet());
        // The purchase has moved the room on to the game, so the next order needs a fresh entry.
        Game::GetFeature<RoomFeature>()->LeaveRoom();
        _game.WaitFor("WorldTour");
        _game.Pass(1);
        EnterRoom();
    }
}

TEST_F(RoomWheelTest, RepeatedTapsDontPayAfterTheLastFreeSpin) {
    // The player wins more free spins. The button shows only those for this wheel.
    Wheel().SetCurrencyAmountWithId(7, "high");
    EXPECT_EQ(CompareWithScreen({{"Object/Price", "2"}}), "");
    Wheel().SetCurrencyAmountWithId(7, "low");
    EXPECT_EQ(CompareWithScreen({{"Object/Price", "7"}}), "");
    _game.Press("WheelSwitch");
    // An empty response means slice 0 and no items, so nothing won can change the price.
    _game.server.AnswerNext("WheelSpin", pellavo::WheelSpinResponse());
    // The 70 credits would pay for two more spins at 25, so a tap that slipped through would show
    // up as a second answer.
    _game.TapRepeatedly("Spin");
    EXPECT_EQ(_answers, 1);
    // The amount of 7 set for the high wheel was for display only: one spin uses up its free
    // spins. The badge now stands for the low wheel.
    EXPECT_EQ(CompareWithScreen({{"Object/Price", "25"}, {"WheelSwitch/SmallFree", "badge"}}), "");
    const auto& button =
        *stage::Get<stage::Scene>().Root().FindInChildren<SpinBtnView>()->GetObject().Find<stage::Button>();
    EXPECT_FALSE(button.CanBeUsed()) << "the button must be disabled until the price has been seen";
    _game.Pass(1);
    EXPECT_TRUE(button.CanBeUsed());
    _game.Press("Spin");
    _game.Pass(1);
    EXPECT_EQ(_answers, 2) << "a press on the visible price must pay";
}

TEST_F(RoomWheelTest, HoldingSpinsUntilCreditsRunOut) {
    const int credits = 60;
    // Leaves 10 of the 70 credits on both sides, enough for two paid spins at 5 after the free
    // ones. Anything beyond that is paid from winnings.
    practice::Charge(_game.OnServer(), practice::MakeItems({{"bingoCredits", credits}}));
    pellavo::Items price;
    AddEntry(price, ItemType::BingoCredits, -credits);
    Game::GetService<InventoryBingoService>()->Deposit(price);
    // Hold the button down, so that the wheel spins again and again.
    auto& button = *stage::Get<stage::Scene>().Root().FindInChildren<SpinBtnView>();
    // Calls the pointer handlers directly, because the button has to stay down for 3.5 seconds.
    button.OnPointerDown({});
    _game.Pass(3.5);
    button.OnPointerUp({});
    EXPECT_EQ(TextAt("Spin/Stop") + TextAt("Spin/Hold"), "Stop");
    // The button still counts as pressed after the pointer is released, and this ends only when
    // the spinning does.
    _game.WaitUntil([&] { return !button.IsPressed(); }, "the credits to run out");
    // When the player has too few credits for another spin, the shop opens.
    _game.WaitFor("Strip of credits");
    _game.Press("Close");
    EXPECT_LT(Game::Held(ItemType::BingoCredits), 5);
    EXPECT_EQ(Wallet(), ServerWallet());
    const int spins = _answers;
    EXPECT_GT(spins, 8);
    _game.Pass(10);
    EXPECT_EQ(_answers, spins);
    _game.Press("Spin");
    _game.WaitFor("Strip of credits");
}

// An offer or a letter may lead to the wheel from anywhere.
TEST(WayToTheWheelTest, OpensFromEverywhere) {
    Game game({}, "assets", {.seed = 1, .level = 6});
    game.EnterLobby();
    game.Pass(1);
    // Collects the result of each action in order of completion. The list at the end expects one
    // refusal followed by four successes.
    std::vector<bool> answers;
    const auto go = [&](BingoActions wheel) {
        Game::GetService<IActionService>()->RunAction(
            wheel, {}, [&](const Result<>& result) { answers.push_back(result.Success()); });
    };
    const auto stands = [&](bool isHigh) {
        // Without a wheel view this gives false, so a check that the wheel is not open must first
        // wait for the room.
        const auto* const wheel = stage::Get<stage::Scene>().Root().FindInChildren<RoomWheelView>();
        return wheel && wheel->GetObject().IsActiveInHierarchy() && wheel->Toggle()->IsOn() == isHigh;
    };
    const auto rooms = Game::GetFeature<RoomFeature>();

    // If the player can't join the room, the wheel must not open the next time they enter one.
    game.server.RefuseNext("join_room", 1);
    go(BingoActions::GoToWheelOfFortuneHigh);
    game.WaitUntil([&] { return !answers.empty(); }, "the refusal");
    game.Pass(2);
    game.Press("Close");
    game.Press("Play");
    game.WaitFor("WheelTab");
    game.Pass(1);
    EXPECT_FALSE(stands(true));

    // Choose another room than the game would.
    rooms->ForceJoinRoom(2);
    game.WaitFor("Lemon Steps");
    game.Pass(1);

    // Go from the room's chat to the wheel, and from one wheel to the other.
    go(BingoActions::GoToWheelOfFortuneHigh);
    game.Pass(0.5);
    EXPECT_TRUE(stands(true));
    go(BingoActions::GoToWheelOfFortuneLow);
    game.Pass(0.5);
    EXPECT_TRUE(stands(false));

    // Return from the lobby to the same room.
    const int room = rooms->Data()->RoomId;
    game.Press("Leave");
    game.WaitFor("WorldTour");
    game.Pass(1);
    go(BingoActions::GoToWheelOfFortuneHigh);
    game.WaitFor("WheelTab");
    game.Pass(1);
    EXPECT_TRUE(stands(true));
    EXPECT_EQ(rooms->Data()->RoomId, room);
    game.Press("Leave");
    game.WaitFor("WorldTour");
    game.Pass(1);
    game.Press("Play");
    game.WaitFor("WheelTab");
    game.Pass(1);
    EXPECT_FALSE(stands(true)) << "the offer opens the wheel only once";

    // After a restart, the game doesn't know the player's last room, so it chooses one.
    game.StartAgain();
    game.WaitFor("WorldTour");
    game.Pass(1);
    go(BingoActions::GoToWheelOfFortuneHigh);
    game.WaitFor("WheelTab");
    game.Pass(1);
    EXPECT_TRUE(stands(true));
    EXPECT_EQ(answers, (std::vector<bool>{false, true, true, true, true}));
}

TEST(WheelRotorTest, TicksAtEachEdgeWithAMinimumInterval) {
    WheelRotor rotor;
    rotor.Start(0, 45, 0.04f, 0);
    // Edges lie 45 degrees apart: 44 is short of the first one, 46 is past it, and going back to
    // -1 crosses edges again, so direction doesn't matter.
    EXPECT_FALSE(rotor.TurnTo(44, 0.1));
    EXPECT_TRUE(rotor.TurnTo(46, 0.2));
    EXPECT_TRUE(rotor.TurnTo(-1, 0.3));
    // If the wheel passes four edges in the same frame, it ticks only once. If the last tick was too recent, the new
    // one is delayed.
    EXPECT_FALSE(rotor.TurnTo(200, 0.31));
    // At 0.31 only 0.01 had passed since the tick at 0.3, less than the minimum of 0.04. By 0.35
    // the delayed tick is due, although the angle hasn't changed, and afterwards none is left.
    EXPECT_TRUE(rotor.TurnTo(200, 0.35));
    EXPECT_FALSE(rotor.TurnTo(200, 0.5));
}

}  // namespace
}  // namespace Engine
