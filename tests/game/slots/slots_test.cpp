/*
 * Plays the slot machine that players can use while they wait for a bingo round, against a
 * practice server in the same process. The fixture enters a room and buys a card, and then its
 * tests press buttons, let game time pass and compare the screen, the sounds or the balances with
 * what they expect. A test that needs a certain result hands the server a prepared answer before
 * it presses "Spin"; otherwise the server decides. Tests that need another level or a changed
 * server message create a game of their own. Several tests leave the room and enter again to get a
 * fresh wait.
 */
#include <set>

#include "game/inventory/inventory_bingo_service.h"
#include "game/round/room_feature.h"
#include "game/slots/reel.h"
#include "game/slots/slot_machine_feature.h"
#include "game/slots/slot_machine_view.h"
#include "practice/levels.h"
#include "practice/wallet.h"
#include "protocol/cmdDataPregameSlotsFetch.pb.h"
#include "protocol/cmdDataSlotMachineSpin.pb.h"
#include "stage/motion/clip_player.h"
#include "stage/scene/scene.h"
#include "stage/screen/image.h"
#include "stage/screen/surface.h"
#include "tests/game/game.h"
#include "tests/game/reading.h"
#include "tests/game/sound_recorder.h"

namespace Engine {
namespace {

class SlotsTest : public testing::Test {
protected:
    SlotsTest() {
        _game.EnterLobby();
        _game.Pass(1);
        // Counts the answers to spins, not the requests, so a test can tell that the server has
        // really replied. Other traffic is ignored.
        _game.server.onTraffic = [this](const practice::Traffic& traffic) {
            if (traffic.kind == practice::Traffic::Response && traffic.name == "SlotMachineSpin") ++_answers;
        };
        WaitForRound();
    }

    // Enters a room and buys a card, so that there is time to spin.
    void WaitForRound() {
        _game.Press("Play");
        _game.Press("Buy 1");
        _game.WaitFor("PayTable");
        _game.Pass(1);
    }
    // Leaves through the feature instead of a button, so it works whichever page is open. It ends
    // in the lobby, where WaitForRound can start again.
    void LeaveRoom() {
        Game::GetFeature<RoomFeature>()->LeaveRoom();
        _game.WaitFor("WorldTour");
        _game.Pass(1);
        // If the player has left before the round, a popup gives back the price of the card. Claim it.
        if (_game.TryPress("Claim")) _game.Pass(2);
    }
    // Compares both currencies that a spin can cost. Call it when no spin is under way any more,
    // because the game and the server may differ until the answer has arrived and been applied.
    void ExpectSameAsServer() {
        const auto held = [](ItemType type) { return Game::Held(type); };
        EXPECT_EQ(held(ItemType::Coins), practice::Held(_game.OnServer(), "coins"));
        EXPECT_EQ(held(ItemType::BingoCredits), practice::Held(_game.OnServer(), "bingoCredits"));
    }
    // The result is dereferenced without a check, so a machine must be in the scene: call this
    // after WaitForRound.
    static SlotMachineView& Machine() { return *stage::Get<stage::Scene>().Root().FindInChildren<SlotMachineView>(); }
    // Builds an answer with one reel for each name in row. The names are the middle symbols, with
    // a lemon above and a gem below each. Without a prize the spin is lost, and no items change
    // hands unless the caller adds them.
    static pellavo::SlotMachineSpinResponse Answer(const std::vector<std::string>& row, const std::string& prize = {}) {
        pellavo::SlotMachineSpinResponse answer;
        for (const std::string& symbol : row) {
            auto& reel = *answer.add_reels();
            reel.set_topsymbol("lemon");
            reel.set_centersymbol(symbol);
            reel.set_bottomsymbol("gem");
        }
        answer.set_winningpayoutid(prize);
        return answer;
    }

    // Makes the next spin win so much that the prize flies for a while.
    void Win() {
        // The price and the prize are also booked on the server's player, so ExpectSameAsServer
        // still holds after this prepared answer. The coins change by -100 + 1200 = +1100.
        auto win = Answer({"bell", "bell", "bell"}, "bell");
        *win.mutable_removeditems() = practice::Charge(_game.OnServer(), {{"coins", 100}});
        *win.mutable_receiveditems() = practice::Grant(_game.OnServer(), {{"coins", 1200}});
        _game.server.AnswerNext("SlotMachineSpin", win);
    }

    // Level 8 is the first with a slot machine, as the test of the newcomers below shows.
    Game _game{{}, "assets", {.seed = 1, .level = 8}};
    int _answers = 0;
};

// Newcomers have enough to discover in their first rounds.
TEST(NewcomersSlotsTest, SlotMachineUnlocksAtLevelEight) {
    Game game({}, "assets", {.seed = 1, .level = 7});
    game.EnterLobby();
    const auto waitForRound = [&] {
        game.Press("Play");
        // The page of the balls is chosen last, so it is in front when the card is bought. At
        // level 8 the slot machine must then take its place.
        for (const char* const button : {"RanksTab", "BallsTab", "Buy 1"}) game.Press(button);
        game.Pass(3);
    };
    waitForRound();
    EXPECT_FALSE(game.Shows("SlotsTab"));
    EXPECT_TRUE(game.Shows("BallsTab"));
    practice::LiftToLevel(game.OnServer(), 8);
    Game::GetFeature<RoomFeature>()->LeaveRoom();
    // The player left before the round, so the price of the card must come back. Unlike LeaveRoom,
    // this insists on the popup.
    game.Press("Claim");
    game.Pass(2);
    waitForRound();
    game.WaitFor("PayTable");
    EXPECT_FALSE(game.Shows("BallBoard")) << "the slot machine replaces the ball board";
    // The table is left open on purpose. Nothing closes it before the round begins, so the game
    // has to do that itself.
    game.Press("PayTable");
    game.WaitFor("Row(Clone)");
    game.WaitUntil([] { return Game::GetFeature<RoomFeature>()->CurrentRoomSubState() == RoomSubState::Game; },
        "the round to begin");
    game.Pass(1);
    EXPECT_FALSE(game.Shows("Row(Clone)")) << "the table would cover the cards";
    EXPECT_TRUE(game.Shows("BallBoard")) << "the ball board is back for the round";
    EXPECT_FALSE(game.Shows("SlotsTab") || game.Shows("PayTable"));
}

// Another server may leave out the number of reels, and may pay for three different symbols.
TEST(OtherSlotsTest, SlotMachineFollowsItsServer) {
    Game game({}, "assets", {.seed = 1, .level = 8});
    // Sees messages of all types; the cast picks out the one that describes the machines and
    // leaves the others as they are.
    game.server.quirks.change = [](google::protobuf::Message& message) {
        if (auto* const slots = dynamic_cast<pellavo::PregameSlotsFetchResponse*>(&message)) {
            auto& machine = *slots->mutable_slotmachinecoins();
            machine.clear_numreels();
            // Only the second and third symbols of the first payout change, so its row becomes
            // lemon, bell, gem. The other rows keep three equal symbols.
            machine.mutable_payouts(0)->set_combination(1, "bell");
            machine.mutable_payouts(0)->set_combination(2, "gem");
        }
    };
    game.EnterLobby();
    game.Press("Play");
    // Choosing this page before buying the card matters: the slot machine may replace the balls,
    // but not a page that the player has picked.
    game.Press("RanksTab");
    game.Press("Buy 1");
    game.WaitFor("SlotsTab");
    game.Pass(0.1);
    EXPECT_FALSE(game.Shows("PayTable")) << "the player has chosen another page";
    game.Press("SlotsTab");
    game.Press("PayTable");
    game.Pass(1);
    // Values of objects with the same path are joined with "|", one for each row of the table. The
    // three columns differ in the first row only, so they share the other four.
    const std::string others = "|icons/coins|collectibles/little_bell|collectibles/lucky_coaster|icons/gems";
    EXPECT_EQ(
        CompareWithScreen({{"Row(Clone)/First", "collectibles/lemon_with_a_leaf" + others},
            {"Row(Clone)/Second", "collectibles/little_bell" + others}, {"Row(Clone)/Third", "icons/gems" + others}}),
        "");
    game.Press("Close");
    game.Press("Spin");
    // Gives the first spin, paid in coins, time to end before the next one is paid in credits.
    game.Pass(4);
    game.Press("Credits");
    const auto credits = practice::Held(game.OnServer(), "bingoCredits");
    game.Press("Spin");
    game.WaitUntil([&] { return practice::Held(game.OnServer(), "bingoCredits") != credits; }, "the price in credits");
}

// Drives the machine by hand instead of through the game's clock, with four sets of methods and
// four frame lengths. The reels must stop at the same symbols whether a frame is short or very
// long.
TEST_F(SlotsTest, ReelsStopAtTheServersSymbols) {
    const auto Delay = AnticipationMethods::Delay, Slow = AnticipationMethods::Slow;
    for (const auto methods : {AnticipationMethods::None, Slow, Delay | Slow | AnticipationMethods::WinSnap,
             Delay | AnticipationMethods::LoseSnap})
        for (const float frame : {1 / 240.0f, 1 / 60.0f, 0.11f, 0.7f}) {
            SCOPED_TRACE(frame);
            // Each inner list is one reel from the bottom to the top, so the second name belongs
            // in the middle row.
            const std::vector<SlotMachineView::Symbols> wanted{
                {"lemon", "bell", "gem"}, {"gem", "gem", "coins"}, {"clover", "bell", "lemon"}};
            SlotMachineView& machine = Machine();
            machine.BeginSpin();
            machine.StopSpin(wanted, methods);
            float seconds = 0;
            // Ten seconds end the loop if the reels don't stop, and the next check then fails.
            // Long frames make the limits coarse: without methods, frames of 0.7 seconds must end
            // the spin after exactly three, at 2.1, since 1.4 is too short and 2.8 too long.
            for (; !machine.CanBeginSpin() && seconds < 10; seconds += frame) machine.Advance(frame);
            EXPECT_LT(seconds, methods == AnticipationMethods::None ? 2.2f : 6);
            EXPECT_GT(seconds, Has(methods, Delay) ? 3 : 1.6f) << "the reels must turn for a while in each spin";
            for (std::size_t reel = 0; reel < wanted.size(); ++reel) {
                std::vector<SpritesConfig::Picture> pictures;
                for (const std::string& name : wanted[reel])
                    pictures.push_back(machine.Sprites().TryGetSymbolSprite(name));
                EXPECT_EQ(machine.Reels()[reel]->Shown(), pictures) << reel;
                // Shown is the reel's own account of its symbols. This also looks at the images
                // themselves: one with the right picture must lie within one unit of the centre.
                const auto symbols = machine.Reels()[reel]->GetObject().FindAllInChildren<stage::Image>();
                EXPECT_TRUE(std::ranges::any_of(symbols, [&](const auto* symbol) {
                    return std::abs(symbol->GetRect()->AnchoredPosition().y) < 1 && symbol->GetSprite() == pictures[1];
                })) << "the second symbol must stop in the middle";
            }
        }
    Machine().BeginSpin();
    std::set<SpritesConfig::Picture> passing;
    // Without StopSpin the reel keeps turning for this whole second. The set keeps each picture
    // once, so its size is the number of different symbols seen at the top.
    for (int frame = 0; frame < 60; ++frame) {
        Machine().Advance(1 / 60.0f);
        passing.insert(Machine().Reels()[0]->Shown().back());
    }
    EXPECT_GT(passing.size(), 2u) << "all kinds of symbols pass by";
}

TEST_F(SlotsTest, InterruptedSpinKeepsBalancesInSync) {
    auto& server = _game.server;
    // One way to disturb a spin: before runs ahead of the press on "Spin", seconds is the time
    // that passes after it, and after runs just before the player leaves the room. An empty
    // function is skipped.
    const struct {
        const char* what;
        std::function<void()> before;
        double seconds;
        std::function<void()> after;
    } Cuts[] = {
        {"not at all", {}, 12, {}},
        {"the player leaves before the answer", [&] { server.DelayNext("SlotMachineSpin", 1.5); }, 0.1, {}},
        {"the player leaves while the reels turn", {}, 1, {}},
        {"the player leaves while the prize flies", [&] { Win(); }, 3.2, {}},
        {"the player spins again", [&] { Win(); }, 3.2, [&] { _game.Press("Spin"); }},
        {"the player opens another page", [&] { Win(); }, 1,
            [&] {
                _game.Press("ChatTab");
                _game.Pass(3);
            }},
        {"the server refuses", [&] { server.RefuseNext("SlotMachineSpin", 3); }, 3,
            [&] { EXPECT_FALSE(_game.Shows("SlotsTab")) << "an empty page needs no tab"; }},
        {"the answer is lost", [&] { server.DropNextAnswer("SlotMachineSpin"); }, 3, {}},
        {"the connection is lost", {}, 0.01,
            [&] {
                // The connection breaks just after the press and comes back four seconds later,
                // before the player leaves.
                _game.network->SetReachable(false);
                _game.Pass(4);
                _game.network->SetReachable(true);
            }},
    };
    for (const auto& cut : Cuts) {
        SCOPED_TRACE(cut.what);
        if (cut.before) cut.before();
        _game.Press("Spin");
        _game.Pass(cut.seconds);
        if (cut.after) cut.after();
        LeaveRoom();
        // Late answers and repeated requests need time to arrive before the balances are compared.
        _game.Pass(20);
        ExpectSameAsServer();
        // Resets the count for the next case, which would otherwise pass on the answers of this
        // one. A case may spin twice, so more than one answer is fine.
        EXPECT_GT(std::exchange(_answers, 0), 0);
        WaitForRound();
        // The next case presses "Spin", so the machine's page must be in front, even if this case
        // ended on another one.
        if (!_game.Shows("PayTable")) _game.Press("SlotsTab");
    }
}

TEST_F(SlotsTest, TheBetMultipliesPriceAndPrizes) {
    _game.WaitFor("×1");
    _game.Press("Bet");
    _game.WaitFor("×5");
    _game.Press("PayTable");
    _game.WaitFor("50K");
    _game.Press("Close");
    // Taken from the server before the spin, so the difference below is the price less the prize.
    const auto coins = practice::Held(_game.OnServer(), "coins");
    _game.Press("Spin");
    _game.WaitUntil([&] { return _answers > 0; }, "the server's answer");
    // At ×5 a spin costs 500. A lost spin gives 100,500 and a prize of 1000 gives 99,500, both
    // with the remainder 500. The 100,000 keeps the sum positive when the prize exceeds the price,
    // because % would otherwise give a negative remainder.
    EXPECT_EQ((coins - practice::Held(_game.OnServer(), "coins") + 100'000) % 1000, 500)
        << "a prize must be at least twice the price";
    LeaveRoom();
    ExpectSameAsServer();

    // The game remembers the bet of each machine.
    _game.StartAgain();
    _game.WaitFor("WorldTour");
    WaitForRound();
    _game.WaitFor("×5");
    _game.Press("Bet");
    _game.WaitFor("×20");
    // Credits have a bet of their own, so the ×20 just chosen for coins must not carry over.
    _game.Press("Credits");
    _game.WaitFor("×1");
    _game.Pass(0.2);
    EXPECT_EQ(CompareWithScreen({{"Price/InventoryItemPair/InventoryItemPair icon", "icons/credits"},
                  {"Price/InventoryItemPair/InventoryItemPair text", "1"}, {"Coins/CoinsChosen", ""},
                  {"Credits/CreditsChosen", "button-gold"}}),
        "");
    // The player has 20 credits left.
    Game::GetService<InventoryBingoService>()->Deposit(practice::MakeItems({{"bingoCredits", -10}}));
    SoundRecorder sounds(_game);
    // Goes once through the bets for credits and back to ×1. The balance covers 5 credits but not
    // 25, so "Spin" must be disabled at ×25 and work again afterwards.
    for (const char* const bet : {"×5", "×25", "×1"}) {
        _game.Press("Bet");
        _game.Pass(0.1);
        // Heard also forgets what it has recorded, so each press has to make its own sound.
        EXPECT_TRUE(sounds.Heard("sfx_SlotsBet"));
        // The string_view makes this compare the text; two plain pointers would be compared by
        // address.
        const bool isTooMuch = bet == std::string_view("×25");
        EXPECT_EQ(CompareWithScreen(
                      {{"Bet/BetValue", bet}, {"Whole/Spin", isTooMuch ? "button-disabled disabled" : "button"}}),
            "");
    }
    // Coins still have their bet of ×20, so the price is 20 × 100 = 2000.
    _game.Press(*stage::Get<stage::Scene>().Find("Currency/Coins"));
    _game.Pass(0.5);
    EXPECT_EQ(CompareWithScreen({{"Price/InventoryItemPair/InventoryItemPair icon", "icons/coins"},
                  {"Price/InventoryItemPair/InventoryItemPair text", "2000"}, {"Bet/BetValue", "×20"}}),
        "");
    for (const char* const button : {"Credits", "PayTable"}) _game.Press(button);
    _game.Pass(0.5);
    EXPECT_EQ(CompareWithScreen({{"Prize/InventoryItemPair/InventoryItemPair text", "2|5|12|30|100"}}), "")
        << "the prizes in coins must be gone";
}

TEST_F(SlotsTest, OnlyBigWinsAreCelebrated) {
    SoundRecorder sounds(_game);
    for (const bool isWon : {false, true}) {
        if (isWon) {
            LeaveRoom();
            WaitForRound();
        }
        auto answer = isWon ? Answer({"lemon", "lemon", "lemon"}, "lemon") : Answer({"bell", "bell", "gem"});
        // Twice the price of 100, so this is a win, but too small for the lights.
        if (isWon) *answer.mutable_receiveditems() = practice::MakeItems({{"coins", 200}});
        _game.server.AnswerNext("SlotMachineSpin", answer);
        _game.Press("Spin");
        // Looks ten times a second for three seconds, so that lights which run only briefly are
        // noticed too.
        for (int look = 0; look < 30; ++look) {
            _game.Pass(0.1);
            EXPECT_FALSE(_game.Shows("Even"));
        }
        // The small win plays the sound of a big one as well; only the lights tell them apart.
        // Missing also empties the recorder for the second pass.
        EXPECT_EQ(sounds.Missing({"sfx_SlotsStartSequence", isWon ? "sfx_SlotsBigWin" : "sfx_SlotsNoWin"}),
            std::vector<std::string>());
    }
    // A win is big if it is at least 12 times the price, here one credit. Then the lights run.
    LeaveRoom();
    WaitForRound();
    auto win = Answer({"bell", "bell", "bell"}, "bell");
    *win.mutable_receiveditems() = practice::MakeItems({{"bingoCredits", 12}});
    _game.server.AnswerNext("SlotMachineSpin", win);
    _game.Press("Credits");
    _game.Press("Spin");
    _game.WaitFor("Even");
}

TEST_F(SlotsTest, LooksRightOnEveryScreen) {
    const auto look = [this](const std::string& name) { _game.CheckScreen(name); };
    look("slots");
    EXPECT_EQ(CompareWithScreen({{"Price/InventoryItemPair/InventoryItemPair icon", "icons/coins"},
                  {"Price/InventoryItemPair/InventoryItemPair text", "100"}, {"Coins/CoinsChosen", "button-gold"},
                  {"Credits/CreditsChosen", ""}, {"Bet/LargestBet", "max ×100"}, {"Windows/SpinsLocked", ""}}),
        "");
    // On this wider, less flat screen the prizes must be readable beside the machine without
    // opening the table.
    stage::Get<stage::Surface>().Resize(2048, 1536);
    _game.Pass(0.1);
    EXPECT_EQ(CompareWithScreen({{"Prize/InventoryItemPair/InventoryItemPair text", "200|500|1200|3000|10K"}}), "")
        << "a tablet has room for the prizes";
    stage::Get<stage::Surface>().Resize(1600, 720);
    auto win = Answer({"bell", "bell", "bell"}, "bell");
    *win.mutable_receiveditems() = practice::MakeItems({{"coins", 1200}});
    win.add_anticipationmethods("slow");
    win.add_anticipationmethods("snap");
    _game.server.AnswerNext("SlotMachineSpin", win);
    SoundRecorder sounds(_game);
    _game.Press("Spin");
    // Checked before any time passes: the press itself must start the lever.
    EXPECT_TRUE(stage::Get<stage::Scene>().Find("Lever")->Find<stage::ClipPlayer>()->IsPlaying());
    _game.Pass(0.1);
    EXPECT_EQ(CompareWithScreen({{"Whole/Spin", "button-disabled disabled"}}), "") << "the reels are still turning";
    bool isCelebrated = false, isPrizeSeen = false;
    // Watches the next four seconds in steps of 0.1. The lights and the flying prize may show at
    // different moments, so each flag stays set once its sight has appeared.
    for (int i = 0; i < 40; ++i) {
        _game.Pass(0.1);
        isCelebrated |= _game.Shows("Even");
        isPrizeSeen |= TextAt("Win(Clone)") == "1200";
        // Starting at 10 gives each picture a number of two digits, 10 to 49, so the files sort in
        // the order of the spin.
        if (std::getenv("PICTURES")) _game.TakePicture("slots-spin-" + std::to_string(10 + i));
    }
    EXPECT_TRUE(isCelebrated) << "the lights must run after a big win";
    EXPECT_TRUE(isPrizeSeen);
    EXPECT_TRUE(sounds.Heard("sfx_SlotsBigWin"));
    // From the bottom to the top. The middle row must have won.
    std::vector<SpritesConfig::Picture> stopped;
    for (const char* const symbol : {"gem", "bell", "lemon"})
        stopped.push_back(Machine().Sprites().TryGetSymbolSprite(symbol));
    for (const auto& reel : Machine().Reels()) EXPECT_EQ(reel->Shown(), stopped);
    _game.Press("PayTable");
    _game.Pass(1);
    look("slots-table");
    EXPECT_EQ(
        CompareWithScreen(
            {{"Row(Clone)/Second",
                 "collectibles/lemon_with_a_leaf|icons/coins|collectibles/little_bell|collectibles/lucky_coaster|icons/gems"},
                {"Prize/InventoryItemPair/InventoryItemPair text", "200|500|1200|3000|10K"}}),
        "");
    _game.Press("Close");
    _game.WaitFor("SpinsLocked");
    EXPECT_EQ(
        CompareWithScreen({{"Whole/Spin", "button-disabled disabled"}, {"Spin/Price", ""}, {"Windows/Win(Clone)", ""}}),
        "");
    // The note needs a moment to settle, and the middle symbol behind it must have become fully
    // transparent by then.
    _game.Pass(1);
    const auto* const symbol = stage::Get<stage::Scene>().Find("Reel1")->Descendant("Middle")->Find<stage::Image>();
    EXPECT_EQ(symbol->GetColor().a, 0) << "the note is in its place";
    look("slots-locked");
}

}  // namespace
}  // namespace Engine
