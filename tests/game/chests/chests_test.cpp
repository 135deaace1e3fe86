// The player gets what is in a chest, however it is opened, and whatever goes wrong.
#include <cmath>
#include <map>
#include <random>
#include <ranges>
#include <set>

#include "content/gcMain.pb.h"
#include "framework/assets/asset_folder_service.h"
#include "framework/texts/currency_utils.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_service.h"
#include "game/album/chest_cards.h"
#include "game/album/collectible_card.h"
#include "game/album/global_collection_feature.h"
#include "game/boosters/timed_booster_feature.h"
#include "game/cars/garage_feature.h"
#include "game/catalogue/chest.h"
#include "game/catalogue/game_content_feature.h"
#include "game/chests/chest_assets.h"
#include "game/chests/chest_feature.h"
#include "game/chests/chest_rewards.h"
#include "game/chests/chest_rewards_view.h"
#include "game/chests/scroll_rect_snap.h"
#include "game/guide/tooltip_feature.h"
#include "game/inventory/flights/currency_effect_view.h"
#include "game/inventory/flights/currency_targets.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/inventory/pending_reward.h"
#include "game/round/room_feature.h"
#include "practice/features/mail.h"
#include "practice/player.h"
#include "practice/wallet.h"
#include "practice/wallet.pb.h"
#include "protocol/cmdDataChestUnlock.pb.h"
#include "protocol/cmdDataPlayerStateChange.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/scene/scene.h"
#include "stage/screen/canvas.h"
#include "stage/screen/surface.h"
#include "stage/widgets/input.h"
#include "tests/game/reading.h"
#include "tests/game/room_player.h"
#include "tests/game/sound_recorder.h"
#include "tests/practice/ask.h"

namespace Engine {
namespace {

// Each test gets a game of its own, since googletest builds a new fixture for every test, so what
// one test opens or spends doesn't reach the next. Most tests act as the player does, by pressing
// what is on the screen, and then compare two counts: `Game::Held` is what the client believes,
// and `practice::Held` is what the server has stored. A reward that is lost or paid twice shows up
// as a difference between them.
class ChestsTest : public testing::Test {
protected:
    // Waits a second in the lobby, so that every test begins when the screen has had time to
    // settle.
    ChestsTest() {
        _game.EnterLobby();
        _game.Pass(1);
    }
    // Lets four seconds pass first, because answers may still be on their way and flying prizes
    // may not have been counted yet. Checking earlier would report differences that are about to
    // vanish. `when` only labels a failure, which matters to tests that call this in a loop.
    void ExpectItemsMatchServer(const std::string& when) {
        _game.Pass(4);
        const std::pair<ItemType, const char*> currencies[] = {
            {ItemType::Coins, "coins"}, {ItemType::BingoCredits, "bingoCredits"}, {ItemType::Gems, "gems"}};
        for (const auto& [type, name] : currencies)
            EXPECT_EQ(Game::Held(type), practice::Held(_game.OnServer(), name)) << when;
        // Chests are compared one kind at a time. A sum would stay the same if the game took away
        // the wrong kind of chest. A kind that isn't in this list isn't compared.
        for (const char* chest : {"oak", "copper", "silver", "golden", "velvet"})
            EXPECT_EQ(Game::GetFeature<ChestFeature>()->GetAmount(chest),
                practice::Held(_game.OnServer(), std::string("chests/") + chest))
                << when;
    }
    // Returns when the list of chests can be used: the button must be there, and half a second
    // more lets the popup finish appearing. It opens no chest. A test that calls `CloseAll`
    // afterwards has to let time pass itself.
    void OpenPopup() {
        Game::GetFeature<ChestFeature>()->ShowMyChests();
        _game.WaitFor("OpenButton");
        _game.Pass(0.5);
    }
    // Taps whenever the game asks for a tap, and ends as soon as `isOnTheWay` returns false. The
    // condition is evaluated after the tap in each round, so it may have side effects: some tests
    // use it to press a button or to collect what is on the screen while the opening goes on.
    void TapWhile(const std::function<bool()>& isOnTheWay) {
        _game.WaitUntil(
            [&] {
                if (_game.Shows("TapText")) _game.Press("Tap");
                return !isOnTheWay();
            },
            "the opening to finish");
    }
    // Taps these rewards, which the test shows without the chest popup, until `isOver` returns true.
    void TapUntil(const ChestRewardsController& rewards, const std::function<bool()>& isOver) {
        // The button's event is raised directly instead of pressing it on the screen. An inactive
        // button is left alone, because the rewards accept a tap only while it is active.
        const auto& tap = *rewards.GetView()->GetObject().Child("Tap")->Find<stage::Button>();
        _game.WaitUntil(
            [&] {
                if (tap.GetObject().IsActive()) tap.OnClick.Raise();
                return isOver();
            },
            "the rewards to be closed");
    }
    // Brings the game back to a state without popups, whatever an interrupted opening has left
    // behind. The first two seconds give a popup that is about to come the time to do so. The
    // popup service is looked up for every check rather than kept, because a restart may lie
    // between the checks.
    void ClaimAndCloseEverything() {
        const auto popups = [] { return Game::GetService<IPopupService>(); };
        _game.Pass(2);
        _game.WaitUntil(
            [&] {
                // One round tries every button by which a popup can be left. After each successful
                // press half a second passes, so that the next name is tried on the screen that
                // the press led to.
                for (const char* const way : {"Tap", "Claim", "Ok", "Close", "PutAway"})
                    if (_game.TryPress(way)) _game.Pass(0.5);
                // Loading popups count too. Between two popups in a row none is active for a
                // moment, and without this the wait would end just before the second one appears.
                return !popups()->IsActiveAnyPopup() && !popups()->IsLoadingAnyPopup();
            },
            "all popups to close");
    }
    // Only gives the command. Popups may need some frames to disappear, so callers let time pass
    // before they check that nothing is open.
    static void CloseAll() { Game::GetService<IPopupService>()->CloseAllPopups(PopupCloseCommand::Close); }
    bool IsPopupOpen() const { return Game::GetFeature<ChestFeature>()->IsChestsInventoryPopupOpen(); }

    // The fixed seed and level give every test the same player to start from. Some expectations
    // depend on it, such as the number of chests that the player has at the beginning.
    Game _game{{}, "assets", {.seed = 1, .level = 3}};
};

// Opens chests until none are left. The popup stays open between two chests, and returns to the
// list each time. The player begins with two chests of one kind and wins a copper one, so the loop
// sees 3, 2 and 1 chests.
TEST_F(ChestsTest, ChestsOpenOneAfterTheOther) {
    // Give the player a chest that is no longer in the catalogue.
    practice::Grant(_game.OnServer(), practice::MakeItems({{"chests/forgotten", 1}}));
    // The grant above changed only the server. The client learns about the unknown chest when it
    // starts again and loads the player's state.
    _game.StartAgain();
    _game.WaitFor("WorldTour");
    _game.Pass(1);
    const auto won = practice::MakeItems({{"chests/copper", 1}});
    // The copper chest is given to both sides, first on the server and then in the client. With
    // only one of these, the comparison at the end would fail, or the server would have no such
    // chest to open.
    practice::Grant(_game.OnServer(), won);
    Game::GetService<InventoryBingoService>()->Deposit(won);
    const int kinds = static_cast<int>(Game::GetFeature<ChestFeature>()->GetChestsAssetGrouping().size());
    // The two kinds are the one from the start and copper. The chest that isn't in the catalogue
    // must be left out, because the list couldn't show it.
    EXPECT_EQ(kinds, 2);
    // Ends only when the client counts no chests at all, so the unknown chest must not be part of
    // that count either: it can't be opened, and the loop would never finish.
    while (Game::Held(ItemType::Chest) > 0) {
        const std::int64_t chests = Game::Held(ItemType::Chest);
        if (!IsPopupOpen()) OpenPopup();
        _game.CheckScreen("chests-" + std::to_string(chests));
        _game.Press("OpenButton");
        _game.Pass(0.1);
        EXPECT_FALSE(IsSeen(*stage::Get<stage::Scene>().Find("Chest(Clone)"))) << "the opening chest has left the list";
        _game.Pass(0.9);
        EXPECT_EQ(stage::GroupStateOf(*stage::Get<stage::Scene>().Find("OpeningChest")).alpha, 1);
        EXPECT_EQ(CompareWithScreen({{"OpeningChest/Body/Closed", ""}, {"ChestsPopupView/Rays/Object", "glow"}}), "");
        // Runs only if the environment variable PICTURES is set, and takes up to 24 pictures, 0.2
        // seconds apart. The number in each file name counts tenths of a second. The loop stops at
        // the first tap text, and the wait below ends there too, so the checks that follow see the
        // same state with and without pictures.
        for (int i = 0; i < 24 && std::getenv("PICTURES") && !_game.Shows("TapText"); ++i) {
            _game.Pass(0.2);
            _game.TakePicture("chest-opens-" + std::to_string(chests) + "-" + std::to_string(i * 2));
        }
        _game.WaitFor("TapText");
        EXPECT_EQ(stage::Get<stage::Scene>().Find("OpeningPlace")->GetTransform().LocalRotation().z, 0)
            << "the chest must stop shaking when it opens";
        _game.CheckScreen("chest-cards-" + std::to_string(chests));
        // An opening can end in two ways: the popup returns to the list if there is something left
        // to open, or it closes. Waiting for the button alone would never end in the second case.
        TapWhile([&] { return IsPopupOpen() && !_game.Shows("OpenButton"); });
        // The count has to fall in every round, since the loop depends on it to end.
        EXPECT_LT(Game::Held(ItemType::Chest), chests);
        _game.Pass(1);
        // After the last chest the popup may be gone, and with it the objects that are looked up
        // here. With 3 chests before the opening, one of each kind is left, so two counts of 1 are
        // expected. With 2 before it, a single count is left.
        if (IsPopupOpen()) {
            EXPECT_EQ(CompareWithScreen({{"Chest(Clone)/Count/Amount", chests == 3 ? "×1|×1" : "×1"}}), "");
            EXPECT_LT(stage::GroupStateOf(*stage::Get<stage::Scene>().Find("OpeningChest")).alpha, 0.01f)
                << "the opened chest must not cover the others";
        }
        EXPECT_FALSE(_game.Shows("Pocket Roadster")) << "the won car must not cover the other chests any more";
    }
    ExpectItemsMatchServer("all opened");
    EXPECT_EQ(practice::Held(_game.OnServer(), "carAvatars/" + std::string("tin_runabout")), 1);
    // An unknown chest in the inventory must not only be ignored, it must not cause an error
    // message anywhere on the way.
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
}

// After opening their first chest, the player is shown once how to leave and keep the other chests for later.
TEST_F(ChestsTest, FirstVisitEndsWithLeaveGuide) {
    // The server decides which guides a player has yet to see. The push adds this one, and the
    // short wait lets it reach the client before the popup is opened.
    pellavo::PlayerStateChange push;
    push.mutable_guides()->add_guides("gc_claim_end");
    _game.OnServer().Push(push);
    _game.Pass(0.2);
    const auto chests = Game::GetFeature<ChestFeature>();
    // A copy of the list as it was, so that the deposit below can't change it. The old kinds must
    // keep their places, so the new list is compared with it only as far as the old one went.
    const std::vector<std::string> before = chests->GetChestsAssetGrouping();
    Game::GetService<InventoryBingoService>()->Deposit(practice::MakeItems({{"chests/silver", 1}}));
    ASSERT_EQ(chests->GetChestsAssetGrouping().size(), before.size() + 1);
    EXPECT_TRUE(std::ranges::equal(before, chests->GetChestsAssetGrouping() | std::views::take(before.size())))
        << "a new kind of chest must be added at the end";
    OpenPopup();
    // The way out isn't offered before the first chest has been opened. It comes together with the
    // guide.
    EXPECT_FALSE(_game.Shows("PutAway"));
    _game.Press("OpenButton");
    TapWhile([&] { return !_game.Shows("guide.gc_claim_end"); });
    _game.Pass(0.5);
    _game.CheckScreen("chests-way-out");
    // Measures the distance between the tip of the guide's bubble and a button. Comparing two
    // distances instead of testing for an exact place keeps the test valid when the layout changes
    // a little.
    const auto fromTail = [](const char* button) {
        auto& scene = stage::Get<stage::Scene>();
        return (scene.Find("Tail")->GetTransform().Position() - scene.Find(button)->GetTransform().Position()).Length();
    };
    EXPECT_LT(fromTail("PutAway"), fromTail("OpenButton")) << "the bubble must point at the way out";
    // The player can also ignore the guide, and open the next chest.
    const std::int64_t held = Game::Held(ItemType::Chest);
    // One chest is opened next and another has to remain, as there is nothing to put away
    // otherwise. The steps below make no sense without this, so the test stops here instead of
    // going on.
    ASSERT_GT(held, 1);
    ASSERT_TRUE(_game.TryPress("OpenButton"));
    // The condition does the work here: it presses the button as soon as that is possible, and
    // this successful press ends the loop.
    TapWhile([&] { return !_game.TryPress("PutAway"); });
    EXPECT_LT(Game::Held(ItemType::Chest), held);
    _game.Pass(1);
    EXPECT_FALSE(IsPopupOpen());
    EXPECT_FALSE(Game::GetFeature<TooltipFeature>()->CheckShowTooltip("gc_claim_end"));
}

// Only the server's answer says what was in the chest, so the game can't go on without it.
TEST_F(ChestsTest, UnansweredChestRestartsGame) {
    // The answer is held back for far longer than the game is willing to wait. The test follows
    // what the player sees meanwhile: after 1 second the chest just shakes, after 5 seconds the
    // loading screen covers it, and then the game leaves the lobby and starts again.
    _game.server.DelayNext("ChestUnlock", 100);
    OpenPopup();
    _game.Press("OpenButton");
    _game.Pass(1);
    EXPECT_FALSE(_game.Shows("LoadingScreen(Clone)"))
        << "the chest must shake for a while before the loading screen appears";
    _game.Pass(4);
    EXPECT_TRUE(_game.Shows("LoadingScreen(Clone)"));
    _game.WaitUntil([] { return !IsIn(StateId::Lobby); }, "the game to restart");
    _game.WaitFor("WorldTour");
    // After the restart the client has loaded its state from the server, so both must agree
    // whether or not the chest was opened there.
    ExpectItemsMatchServer("an unanswered chest");
}

// The caller is called back exactly once, even if the chest is closed early. By then, the player must own the contents.
TEST_F(ChestsTest, EachOpeningCallsBackOnce) {
    // Each round shows a popup with contents and asks for the list right after it, then closes
    // everything at another moment. Both callbacks write one word and a space into `calls`, so
    // three rounds give six spaces if nobody is called twice or forgotten.
    const auto chests = Game::GetFeature<ChestFeature>();
    const std::int64_t coins = Game::Held(ItemType::Coins);
    std::string calls;
    // The moments cover closing before the popup had any time to appear, closing early in the
    // opening, and closing when it is well under way.
    for (const double moment : {0.0, 0.5, 2.5}) {
        const auto loot = Game::GetService<InventoryBingoService>()->Grant(practice::MakeItems({{"coins", 1}}));
        chests->ShowPopup("chest3", loot, [&] { calls += std::to_string(Game::Held(ItemType::Coins) - coins) + " "; });
        chests->ShowPopup(ChestPopupDisplayMode::Inventory, {}, {}, [&](const Result<>&) { calls += "list "; });
        _game.Pass(moment);
        CloseAll();
        _game.Pass(2);
    }
    EXPECT_EQ(std::ranges::count(calls, ' '), 6) << calls;
    // The number written is how many coins the player has gained when the callback runs. One coin
    // is added per round, so the numbers are 1, 2 and 3. If the callbacks came before the
    // deposits, they would be 0, 1 and 2, and the 3 would be missing.
    for (const char* const count : {"1 ", "2 ", "3 "}) EXPECT_NE(calls.find(count), calls.npos) << calls;
}

// While coins fly, the counter in the top bar rises step by step. Closing the chest in the middle
// must neither add the remaining coins twice nor drop them.
TEST_F(ChestsTest, FlyingCoinsAreCountedOnceIfChestCloses) {
    const std::int64_t won = Game::Held(ItemType::Coins) + 4000;
    Game::GetFeature<ChestFeature>()->ShowPopup(
        "chest4", Game::GetService<InventoryBingoService>()->Grant(practice::MakeItems({{"coins", 4000}})), [] {});
    _game.WaitFor("TapText");
    _game.Press("Tap");
    const std::string before = TextAt("Coins/Amount");
    // A changed text means that the first coins have landed. This is the moment to interrupt,
    // since part of the prize has been counted and part hasn't.
    _game.WaitUntil([&] { return TextAt("Coins/Amount") != before; }, "the coins to be counted");
    // Makes sure that the counter hasn't reached its final value yet. If it had, closing the popup
    // would interrupt nothing and the checks below would prove little.
    EXPECT_NE(TextAt("Coins/Amount"), CurrencyUtils::FormatCurrencyDefault(won, 10'000));
    CloseAll();
    _game.Pass(4);
    // The amount owned and the text of the counter are checked separately, because each could be
    // wrong while the other is right.
    EXPECT_EQ(Game::Held(ItemType::Coins), won);
    EXPECT_TRUE(_game.Shows(CurrencyUtils::FormatCurrencyDefault(won, 10'000))) << _game.ReadScreen();
}

// The player gets a bought chest when its icon reaches the counter in the top bar, but a free one from the shop
// immediately. The counter must be right even if both icons arrive at the same time.
TEST_F(ChestsTest, CounterIsCorrectWhenTwoChestsLandTogether) {
    // The loop plays the same two landings twice. At first only the bought chest is new. The
    // second time the free one is added as well, between the two animations. With two chests at
    // the start, the counter must end at 3 after the first round and at 5 after the second.
    const auto counter = Game::GetFeature<CurrencyAnimationEffectFeature>()->TryGetCurrencyTarget(ItemType::Chest);
    const auto inventory = Game::GetService<InventoryBingoService>();
    const pellavo::Items chest = practice::MakeItems({{"chests/oak", 1}});
    for (const bool isFreeOneNew : {false, true}) {
        // `Grant` returns a reward that is still pending. The chest belongs to the player only
        // when `Deposit` is called on it, which happens here in the callback of the animation,
        // while the other icon is already on its way.
        const auto bought = inventory->Grant(chest);
        counter->CurrencyCountingAnimation(1, 1, [bought] { bought->Deposit(); });
        _game.Pass(0.1);
        if (isFreeOneNew) inventory->Deposit(chest);
        counter->CurrencyCountingAnimation(1, 1, [] {});
        _game.Pass(2);
        const auto* const count = stage::Get<stage::Scene>().Find("Chests")->Descendant("Count")->Find<stage::Text>();
        // The expected text is what the player holds, not what the two animations were told to
        // add. A counter that merely sums up the icons would be wrong in the first round, where
        // the second icon brings nothing new.
        EXPECT_EQ(count->GetText(), std::to_string(Game::Held(ItemType::Chest)));
    }
}

// 400 days are 34,560,000,000 milliseconds, while a signed 32-bit integer ends at 2,147,483,647,
// which is less than 25 days. Timers that work with smaller numbers would overflow here.
TEST_F(ChestsTest, FreeChestCooldownMayLastMonths) {
    const auto now = _game.server.UtcNow().time_since_epoch();
    _game.OnServer().Change<practice::OpenedChests>().set_nextfreechestat((now + std::chrono::days(400)).count());
    // The time was changed on the server only, so the game has to start again to read it.
    _game.StartAgain();
    _game.WaitFor("WorldTour");
    _game.Pass(2);
    OpenPopup();
    EXPECT_EQ(_game.TakeErrors(), std::vector<std::string>());
    const stage::Object& chest = *stage::Get<stage::Scene>().Find("Chest(Clone)")->Child("Body");
    // The popup opened without errors, but its animations have to run too. A chest that moves up
    // by more than 10 units or turns at all is proof enough, whichever of the two comes first.
    _game.WaitUntil(
        [&] { return chest.GetRect()->AnchoredPosition().y > 10 || chest.GetTransform().LocalRotation().z != 0; },
        "the chest to hop or wobble");
}

// Opens chests in several ways. Each opening is interrupted at a random moment, for example because the popup closes or
// the server restarts.
TEST_F(ChestsTest, InterruptedOpeningLosesNoRewards) {
    // Gives an item to the player on the server and returns it for the client, which has to be
    // told separately. Every way of opening below goes through this, so both sides start with the
    // same items and any later difference comes from the interruption.
    const auto win = [this](const std::string& item) {
        auto items = practice::MakeItems({{item, 1}});
        practice::Grant(_game.OnServer(), items);
        return items;
    };
    // The features and services are looked up at each use. One of the interruptions starts the
    // game again, after which a pointer taken earlier would belong to the previous run.
    const auto chests = [] { return Game::GetFeature<ChestFeature>(); };
    const auto inventory = [] { return Game::GetService<InventoryBingoService>(); };
    const struct {
        const char* name;
        std::function<void()> open;
    } ways[] = {
        {"one of the player's",
            [&] { inventory()->Deposit(win("chests/silver")), OpenPopup(), _game.Press("OpenButton"); }},
        {"one that was won",
            [&] {
                // Unlike the first way, this one doesn't go through the list. It asks for one
                // silver chest to be opened directly.
                inventory()->Deposit(win("chests/silver"));
                chests()->ShowPopup(ChestPopupDisplayMode::ChestUnlock, "silver");
            }},
        {"what looks like a chest",
            [&] { chests()->ShowPopup("chest5", inventory()->Grant(win("chests/oak")), [] {}); }},
        {"a mystery chest",
            [&] {
                // A mystery chest arrives already unlocked: the package lists its contents, and
                // granting it in the client makes the popup appear. The server receives just the
                // contents, a copper chest, as that is what the player ends up with.
                pellavo::Items won;
                auto& package = *won.mutable_container()->mutable_unlockedrandompackages()->add_data();
                package.set_hri("mysteryChest");
                *package.mutable_items() = win("chests/copper");
                inventory()->Grant(won);
            }},
    };
    // Refusals and lost connections concern the command that opens a chest, closing concerns the
    // popup, and the restarts concern everything the client keeps in memory. With four ways to
    // open, there are 20 combinations.
    const struct {
        const char* name;
        std::function<void()> cut;
    } ends[] = {
        {"refused", [this] { _game.server.RefuseNext("ChestUnlock", 1); }},
        {"closed", [] { CloseAll(); }},
        {"the game closed", [this] { _game.StartAgain(), _game.WaitFor("WorldTour"); }},
        {"no connection",
            [this] { _game.network->SetReachable(false), _game.Pass(8), _game.network->SetReachable(true); }},
        {"the server restarts", [this] { _game.network->Restart(); }},
    };
    _game.skipsIdleFrames = true;
    // The fixed seed repeats the same moments in each run, so a failure can be reproduced. The
    // standard doesn't fix how the distribution turns random bits into numbers, so another
    // standard library may produce other moments. The trace below therefore includes the moment
    // itself.
    std::mt19937 chance(1);
    for (const auto& way : ways)
        for (const auto& end : ends) {
            const double moment = std::uniform_real_distribution(0.0, 4.0)(chance);
            const std::string when =
                std::string(way.name) + ", " + end.name + " after " + std::to_string(moment) + " s";
            SCOPED_TRACE(when);
            // A refusal has to be set up before the command is sent.
            if (end.name == std::string("refused")) end.cut();
            way.open();
            _game.Pass(moment);
            if (end.name != std::string("refused")) end.cut();
            ClaimAndCloseEverything();
            ExpectItemsMatchServer(when);
            // Matching counts aren't enough: the popup must also work again after the
            // interruption. It has to open, show its button and close.
            OpenPopup();
            CloseAll();
            _game.Pass(1);
            EXPECT_FALSE(IsPopupOpen());
        }
}

// One file of the chest popup is missing. The player must get the contents of the chest anyway.
TEST_F(ChestsTest, RewardsArriveDespiteMissingFiles) {
    // The hook used below belongs to the concrete service that reads files from a folder, not to
    // its interface, so the cast is needed.
    const auto files = std::dynamic_pointer_cast<AssetFolderService>(Game::GetService<IAssetBundlesService>());
    for (const char* const missing :
        {"ChestsPopup", "chests/chest-states", "ChestAssetsConfig", "chests/ChestReward"}) {
        SCOPED_TRACE(missing);
        // The hook answers for each file how long its delivery takes. A name that contains
        // `missing` gets no value, which means that the file doesn't arrive. Every other file
        // comes without delay. The pointer is captured by value, so the hook doesn't depend on the
        // loop variable.
        files->DebugDelivery = [missing](const std::string& file) {
            return file.find(missing) == std::string::npos ? std::optional(0.0) : std::nullopt;
        };
        const auto won = practice::MakeItems({{"coins", 40}});
        practice::Grant(_game.OnServer(), won);
        Game::GetFeature<ChestFeature>()->ShowPopup(
            "chest5", Game::GetService<InventoryBingoService>()->Grant(won), [] {});
        ClaimAndCloseEverything();
        ExpectItemsMatchServer(missing);
        // Removes the hook again, so that in each round exactly one of the four names is missing.
        files->DebugDelivery = {};
    }
}

// Follows the coins through three kinds of opening: 40 from a chest with known contents, 500 from
// an ordinary package and 500 from a mystery chest. The server hears nothing of these until they
// are added there in one go, and then chests that the server opens itself can be compared.
TEST_F(ChestsTest, EveryWayToOpenChestsGivesRewards) {
    const auto chests = Game::GetFeature<ChestFeature>();
    const auto inventory = Game::GetService<InventoryBingoService>();
    const std::int64_t coins = Game::Held(ItemType::Coins);
    // Waits for the popup before it taps. Otherwise the tapping would end at once, as its
    // condition is that the popup is open.
    const auto openAndTake = [&] {
        _game.WaitUntil([&] { return IsPopupOpen(); }, "the chest to open");
        TapWhile([&] { return IsPopupOpen(); });
        _game.Pass(1);
    };
    bool isComplete = false;
    chests->ShowPopup("chest5", inventory->Grant(practice::MakeItems({{"coins", 40}})), [&] { isComplete = true; });
    openAndTake();
    EXPECT_TRUE(isComplete);
    EXPECT_EQ(Game::Held(ItemType::Coins), coins + 40);

    // A mystery chest opens in a popup when it is won. Other packages are replaced by their contents.
    pellavo::Items won;
    for (const char* hri : {"mysteryChest", "surprise"}) {
        auto& package = *won.mutable_container()->mutable_unlockedrandompackages()->add_data();
        package.set_hri(hri);
        *package.mutable_items() = practice::MakeItems({{"coins", 500}});
    }
    inventory->Grant(won);
    // Only the 500 coins of the ordinary package have been added so far: 40 + 500 = 540. Those of
    // the mystery chest follow when its popup has been tapped through, which makes 1040.
    EXPECT_EQ(Game::Held(ItemType::Coins), coins + 540);
    openAndTake();
    EXPECT_EQ(Game::Held(ItemType::Coins), coins + 1040);

    // The server is told about 40 + 500 + 500 coins, which only the client has received so far.
    // Without this, the comparison below would be off by 1040.
    practice::Grant(_game.OnServer(), practice::MakeItems({{"coins", 1040}}));
    chests->ShowPopup(ChestPopupDisplayMode::ChestUnlock, "oak");
    openAndTake();
    ExpectItemsMatchServer("one that was won a moment ago");

    // Scroll to the end of the list, where the free chest is.
    OpenPopup();
    // Three presses are the limit, but the loop stops as soon as there is nothing further to the
    // right. The half second lets the list come to rest before the next press.
    for (int i = 0; i < 3 && _game.Shows("Right"); ++i) _game.Press("Right"), _game.Pass(0.5);
    EXPECT_TRUE(_game.Shows(Game::GetFeature<ChestFeature>()->FindLook(ChestFeature::MysteryAsset)->Title));
    _game.Press("OpenButton");
    _game.WaitFor("TapText");
    // The server has paid out when it answers, while the client adds the coins as the rewards are
    // tapped away. Tapping goes on until the client has caught up.
    TapWhile([&] { return Game::Held(ItemType::Coins) != practice::Held(_game.OnServer(), "coins"); });
    ExpectItemsMatchServer("the free chest");
    // Opening the free chest must have started the wait for the next one.
    EXPECT_GT(*Game::GetFeature<GlobalCollectionFeature>()->TimedClaimCooldown(), 0);
}

TEST_F(ChestsTest, FreeShopChestIsAddedUnopened) {
    // A player without chests sees in the top bar that the shop has a free one, and the button opens the shop.
    const auto isTold = [] { return stage::Get<stage::Scene>().Find("Chests")->Descendant("Mystery")->IsActive(); };
    EXPECT_FALSE(isTold());
    const std::int64_t had = Game::Held(ItemType::Chest);
    Game::GetService<InventoryBingoService>()->Deposit(practice::Charge(_game.OnServer(), {{"chests/oak", -had}}));
    EXPECT_TRUE(isTold());
    _game.Press("Chests");
    _game.WaitFor("Free chest");
    _game.Pass(1);
    _game.CheckScreen("shop-free-chest");
    EXPECT_EQ(CompareWithScreen({{"ChestsCounter/Amount", "0"}, {"ShopMysteryChest(Clone)/Open", "button"},
                  {"Currencies/Chests/Mystery", "icons/mystery-chest"}, {"Currencies/Chests/Count", ""},
                  {"Currencies/Chests/Plus", "+"}}),
        "");
    SoundRecorder sounds(_game);
    _game.Press("Open");
    const Sights mystery{{"ShopMysteryChest(Clone)/Object/Chest", "icons/mystery-chest"}};
    // Has to be remembered across the loop: the picture of the won chest is shown only for a
    // while, and the check after the loop expects the mystery chest to be back in its place.
    bool isRevealed = false;
    // Samples the screen every 0.1 seconds for 3 seconds in total. The countdown expected below
    // follows from this: 30 minutes less 3 seconds are 29m 57s. Another number of rounds needs
    // another text there.
    for (int i = 0; i < 30; ++i) {
        _game.Pass(0.1);
        isRevealed |= !CompareWithScreen(mystery).empty();
        if (std::getenv("PICTURES")) _game.TakePicture("shop-free-chest-" + std::to_string(10 + i));
    }
    EXPECT_TRUE(isRevealed) << "the player must see which chest it is";
    EXPECT_TRUE(sounds.Heard("sfx_dp_chestMore"));
    EXPECT_EQ(Game::Held(ItemType::Chest), 1);
    EXPECT_EQ(CompareWithScreen({{"ChestsCounter/Amount", "1"}, {"ShopMysteryChest(Clone)/Open", ""},
                  {"ShopMysteryChest(Clone)/Object/Chest", "icons/mystery-chest"}, {"Wait/Time/Time", "29m 57s"},
                  {"Currencies/Chests/Mystery", ""}, {"Currencies/Chests/Count", "1"}, {"Currencies/Chests/Plus", ""}}),
        "");
    // A chest from the shop goes to the inventory, where the player opens it later. No popup may
    // appear by itself.
    EXPECT_FALSE(IsPopupOpen());
    ExpectItemsMatchServer("the shop's free chest");
    for (const std::string kind : {"oak", "copper", "silver", "golden", "velvet"})
        Game::GetService<InventoryBingoService>()->Deposit(practice::Charge(
            _game.OnServer(), {{"chests/" + kind, practice::Held(_game.OnServer(), "chests/" + kind)}}));
    EXPECT_FALSE(isTold());
    // Moves the clock ahead by the whole half hour in one step, and then gives the game a second
    // to notice that the next chest is ready.
    stage::Get<stage::Clock>().Pass(30 * 60);
    _game.Pass(1);
    EXPECT_TRUE(isTold());
    EXPECT_EQ(CompareWithScreen({{"ShopMysteryChest(Clone)/Open", "button"}}), "") << "the next free chest is ready";
    // With a chest in the inventory the same button in the top bar must lead to the player's
    // chests again and no longer to the shop.
    Game::GetService<InventoryBingoService>()->Deposit(practice::Grant(_game.OnServer(), {{"chests/oak", 1}}));
    _game.Press("Close");
    _game.Press("Chests");
    _game.WaitFor("OpenButton");
}

TEST_F(ChestsTest, FreeChestOpensAfterCooldown) {
    // The free chest becomes available 12 seconds from now by the server's clock. The steps up to
    // the first check use up about three of them, so the countdown reads 09s there. Adding a wait
    // in between changes that text.
    const auto due = _game.OnServer().GetServer().UtcNow() + std::chrono::seconds(12);
    _game.OnServer().Change<practice::OpenedChests>().set_nextfreechestat(due.time_since_epoch().count());
    _game.StartAgain();
    _game.WaitFor("WorldTour");
    _game.Pass(1);
    OpenPopup();
    const auto goToTheLast = [&] {
        for (int i = 0; i < 3 && _game.Shows("Right"); ++i) _game.Press("Right"), _game.Pass(0.5);
    };
    goToTheLast();
    EXPECT_EQ(CompareWithScreen({{"Inventory/Title", "Free chest"},
                  {"Inventory/OpenButton", "button-disabled disabled"}, {"Cooldown/Time/Time", "09s"}}),
        "");
    // The player wins another chest during the last second of the countdown.
    const auto timeLeft = [&] { return due - _game.OnServer().GetServer().UtcNow(); };
    // If the last second had already begun, the wait below would end immediately, and the new
    // chest could arrive after the countdown instead of just before its end.
    ASSERT_GT(timeLeft(), std::chrono::seconds(1));
    _game.WaitUntil([&] { return timeLeft() < std::chrono::milliseconds(600); }, "the countdown's last second");
    Game::GetService<InventoryBingoService>()->Deposit(practice::MakeItems({{"chests/copper", 1}}));
    // The countdown runs out during these two seconds, shortly after the list got a new chest. The
    // button must become usable even though the list has changed under the countdown.
    _game.Pass(2);
    EXPECT_FALSE(_game.Shows("Left")) << "a new chest must scroll the list back to its start";
    goToTheLast();
    EXPECT_EQ(CompareWithScreen({{"Inventory/Cooldown", ""}, {"Inventory/OpenButton", "button"}}), "");
    // The player opens a free chest without knowing its kind. The server's answer names it, and
    // within half a second the chest on the screen must have taken on that look.
    _game.Press("OpenButton");
    _game.Pass(0.5);
    EXPECT_EQ(CompareWithScreen({{"OpeningChest/Body/Closed", "chests/common-closed"}}), "")
        << "the free chest must turn into the chest that was in it";
    _game.WaitFor("TapText");
}

// Asks the server directly and draws nothing, which makes 5 × 60 = 300 openings affordable.
// Contents are random, so a single chest of each kind would leave many types of reward untested.
TEST_F(ChestsTest, EveryChestRewardIsShown) {
    // Album cards, wildcards and cars are shown separately, after the reward cards.
    constexpr ItemType Later[] = {
        ItemType::CarAvatar, ItemType::UnlockedGlobalCollectible, ItemType::Wildcard, ItemType::ActivatedWildcard};
    for (const char* const chest : {"oak", "copper", "silver", "golden", "velvet"}) {
        practice::Grant(_game.OnServer(), practice::MakeItems({{std::string("chests/") + chest, 60}}));
        for (int i = 0; i < 60; ++i) {
            pellavo::ChestUnlockRequest request;
            request.set_chest(chest);
            const auto answer = practice::Ask<pellavo::ChestUnlockResponse>(_game.OnServer(), "ChestUnlock", request);
            // Each request opens one chest, so the first entry holds everything that was in it.
            const pellavo::Items& loot = answer.receiveditems().container().unlockedchests().data(0).items();
            std::set<ItemType> kinds;
            for (const auto& card : RewardCardsOf(loot)) kinds.insert(card.Type);
            // Goes through the types by their numbers, from 1 up to and including the one named
            // here. A type with a higher number isn't checked unless this limit is moved.
            for (int type = 1; type <= static_cast<int>(ItemType::TreasureIslandBonusChestBoostToken); ++type) {
                const auto kind = static_cast<ItemType>(type);
                const bool isToShow =
                    ItemsTypeFinder::ContainsType(loot, kind) && std::ranges::find(Later, kind) == std::end(Later);
                // Checks in one direction only: whatever is in the loot and isn't shown later
                // needs a card. A card for something that isn't in the loot wouldn't be noticed
                // here.
                EXPECT_TRUE(!isToShow || kinds.contains(kind)) << chest << ": " << stage::EnumName(kind);
            }
        }
    }
}

TEST_F(ChestsTest, MysteryChestShowsSpinsPowerUpsAndBoosters) {
    pellavo::Items inside = practice::MakeItems({{"wheels/low", 2}, {"powerupRanks/1", 3}});
    const auto end = _game.server.UtcNow() + std::chrono::hours(1);
    auto& booster = *inside.mutable_container()->mutable_timedboosters()->add_data();
    booster.set_id("double_xp");
    booster.set_amount(60);
    // The message stores the end as whole milliseconds, so the time is rounded down to them first.
    booster.set_expiresat(std::chrono::floor<std::chrono::milliseconds>(end.time_since_epoch()).count());
    // Add a token for which the game has no icon.
    inside.MergeFrom(practice::MakeItems({{"minigameTokens/unheard_of", 4}}));
    // The package itself may be listed among its contents. It must not be shown.
    inside.MergeFrom(practice::MakeItems({{"randomPackages/another_mystery", 1}}));
    pellavo::Items won;
    // This refers to the package inside `won`. What is put into it later is therefore part of the
    // next call to `open`, which the last part of the test uses to add a souvenir.
    auto& package = *won.mutable_container()->mutable_unlockedrandompackages()->add_data();
    // Several packages look like a mystery chest.
    const auto catalogue = Game::GetFeature<GameContentFeature>();
    // The catalogue is changed by way of a copy. The added row takes effect only with `Install`,
    // which has to come before the package is granted, as the look of the popup depends on it.
    pellavo::GameContent content = catalogue->GameContent();
    auto& row = *content.add_randompackages();
    row.set_hri("another_mystery");
    row.mutable_asset()->set_name(ChestFeature::MysteryAsset);
    catalogue->Install(content);
    package.set_hri("another_mystery");
    *package.mutable_items() = inside;

    const stage::Object& scene = stage::Get<stage::Scene>().Root();
    // Grants the package and returns once its cards are visible. The player gets the same contents
    // again with every call, so the totals expected further down grow by 2 spins and 3 power-ups
    // each time.
    const auto open = [&] {
        Game::GetService<InventoryBingoService>()->Grant(won);
        const std::multiset<std::string> expected{"+2", "+3", "60<size=70%> min</size>"};
        const auto shows = [&] {
            std::multiset<std::string> cards;
            for (const auto* const card : scene.FindAllInChildren<ChestRewardView>())
                if (card->GetObject().IsActiveInHierarchy())
                    cards.insert(card->GetObject().FindInChildren<stage::Text>()->GetText());
            // `includes` needs both ranges in order, which multisets are. It accepts additional
            // cards, such as the one for the unknown token or the souvenir, but a missing or
            // incomplete card keeps the wait going.
            return std::ranges::includes(cards, expected);
        };
        _game.WaitUntil(shows, "the reward cards");
    };
    const auto held = [] { return std::pair(Game::Held(ItemType::Wheel), Game::Held(ItemType::PowerUpRank)); };
    const auto [spins, powerUps] = held();
    open();
    // Wait until the cards are in their slots.
    _game.Pass(0.5);
    _game.CheckScreen("mystery-chest");
    EXPECT_EQ(CompareWithScreen(
                  {{"Card/Icon", "icons/power-ups|icons/double-xp|icons/spin-low"}, {"Card/Value", "+3|60 min|+2"}}),
        "");
    // The prizes fly at different times, so the names are collected over the whole opening. The
    // set keeps one of each, however many icons of a type fly.
    std::set<std::string> flights;
    bool isLifted = false, showsSpins = false;
    // A mystery chest shows its next reward by itself, without a tap.
    TapWhile([&] {
        EXPECT_FALSE(_game.Shows("TapText"));
        for (const auto* const flight : scene.FindAllInChildren<CurrencyAnimationEffectView>())
            flights.insert(flight->GetObject().Name());
        // A raised button is recognised by its own canvas, which lets it be drawn above the popup.
        // It needs this only while prizes fly to it, hence the flag that stays true once it has
        // been seen.
        for (const auto* const canvas : scene.FindAllInChildren<stage::Canvas>())
            isLifted |= canvas->GetObject().Name().starts_with("HappyHour");
        showsSpins |= CompareWithScreen({{"Icon/Low", "icons/spin-low"}, {"Icon/High", ""}}).empty();
        return IsPopupOpen();
    });
    EXPECT_EQ(flights, (std::set<std::string>{"CustomSpriteAnimationEffect(Clone)", "PowerUpAnimationEffect(Clone)",
                           "SpinAnimationEffectLow(Clone)"}));
    EXPECT_TRUE(isLifted) << "the lobby's button must be raised above the popup";
    EXPECT_TRUE(showsSpins) << "the spins need a place to fly to";
    EXPECT_EQ(held(), std::pair(spins + 2, powerUps + 3));
    EXPECT_TRUE(Game::GetFeature<TimedBoosterFeature>()->GameSummery().TryGetByName("DoubleXp"));

    // Close the popup while the prizes are flying.
    open();
    // At least one icon is in the air now, so the closing hits prizes that have left their cards
    // but haven't arrived.
    _game.WaitUntil([&] { return !scene.FindAllInChildren<CurrencyAnimationEffectView>().empty(); }, "a prize to fly");
    CloseAll();
    _game.Pass(3);
    // Twice the contents: 2 × 2 spins and 2 × 3 power-ups. A prize that was lost in flight or paid
    // twice would change these sums.
    EXPECT_EQ(held(), std::pair(spins + 4, powerUps + 6));

    // An icon that never finishes loading doesn't hold up the chest, and the player still gets the prize.
    const std::int64_t souvenirs = Game::Held(ItemType::Collectible);
    package.mutable_items()->MergeFrom(practice::MakeItems({{"collectibles/101101", 1}}));
    // Files under this path take 3600 seconds, which is longer than the test lasts. All others
    // arrive at once.
    std::dynamic_pointer_cast<AssetFolderService>(Game::GetService<IAssetBundlesService>())->DebugDelivery =
        [](const std::string& path) { return path.starts_with("collections/") ? 3600 : 0; };
    open();
    TapWhile([&] { return IsPopupOpen(); });
    EXPECT_EQ(Game::Held(ItemType::Collectible), souvenirs + 1);
}

// Two packages are added to the catalogue, each with the name of its picture. The letter then
// contains them and some chests, and the popup has to show each with its own picture and number.
TEST_F(ChestsTest, PackagesHaveTheirOwnPictures) {
    const auto catalogue = Game::GetFeature<GameContentFeature>();
    pellavo::GameContent content = catalogue->GameContent();
    for (const auto& [package, picture] : {std::pair("hamper", "surprise"), {"mystery", ChestFeature::MysteryAsset}}) {
        auto& row = *content.add_randompackages();
        row.set_hri(package);
        row.mutable_asset()->set_name(picture);
    }
    catalogue->Install(content);
    pellavo::MailboxMessage letter;
    letter.set_type("deposit");
    *letter.mutable_package()->mutable_items() =
        practice::MakeItems({{"randomPackages/hamper", 1}, {"randomPackages/mystery", 2}, {"chests/oak", 3}});
    practice::SendMail(_game.OnServer(), letter);
    _game.WaitFor("DepositPopup");
    _game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Items", "x3 common-closed, x1 surprise, x2 mystery-chest"}}), "");
}

// Checks on the server, not on the screen, which chest was used up. The list shows one chest in
// the middle, and exactly that one must be sent to the server, also after an earlier attempt was
// refused.
TEST_F(ChestsTest, OpensTheChosenChest) {
    const char* const kinds[] = {"oak", "copper", "silver", "golden", "velvet"};
    for (const char* const kind : kinds)
        Game::GetService<InventoryBingoService>()->Deposit(
            practice::Grant(_game.OnServer(), {{std::string("chests/") + kind, 1}}));
    const auto chests = Game::GetFeature<ChestFeature>();
    // The first opening fails on purpose. The player confirms the message and is back at the list,
    // and nothing of the refused attempt may influence which chest is opened later.
    _game.server.RefuseNext("ChestUnlock", 1);
    OpenPopup();
    _game.Press("OpenButton");
    _game.Press("Ok");
    _game.WaitFor("OpenButton");
    CloseAll();
    _game.Pass(1);
    // The number of steps to the right from the start of the list. The first chest comes last, so
    // a choice remembered from the round before would be noticed.
    for (const int place : {1, 3, 0}) {
        OpenPopup();
        for (int i = 0; i < place; ++i) _game.Press("Right"), _game.Pass(0.5);
        const std::string chosen = TextAt("Inventory/Title");
        std::map<std::string, std::int64_t> before;
        for (const char* const kind : kinds)
            before[kind] = practice::Held(_game.OnServer(), std::string("chests/") + kind);
        _game.Press("OpenButton");
        _game.WaitFor("TapText");
        TapWhile([&] { return IsPopupOpen() && !_game.Shows("OpenButton"); });
        for (const char* const kind : kinds) {
            const auto* const chest = Game::GetFeature<GameContentFeature>()->TryGetChestByHri(kind);
            // The server is asked for all five kinds, before and after. For the chosen one the
            // count must have fallen. For the other four it must not, so both a wrong chest and an
            // additional one are found.
            const bool isOpened = practice::Held(_game.OnServer(), std::string("chests/") + kind) < before[kind];
            EXPECT_EQ(isOpened, chests->FindLook(chest->Asset)->Title == chosen) << kind << ", not " << chosen;
        }
        ClaimAndCloseEverything();
    }
}

// Three things can be opened here, so the list may rest at the positions 0, 0.5 and 1. The steps
// build on one another: each begins where the one before has left the list.
TEST_F(ChestsTest, ChestListSnapsToAChest) {
    Game::GetService<InventoryBingoService>()->Deposit(practice::MakeItems({{"chests/copper", 1}}));
    OpenPopup();
    auto& list = *stage::Get<stage::Scene>().Root().FindInChildren<ScrollRectSnap>();
    list.SlideRight();
    // After 0.05 seconds the list is still sliding. The swipe interrupts it there, and it must not
    // remain between two chests.
    _game.Pass(0.05);
    _game.Swipe(stage::Get<stage::Surface>().Size() * 0.5f, 60);
    _game.Pass(1);
    EXPECT_NEAR(list.NormalizedPosition().x, 0.5, 0.001) << "the list must stop at the second of three chests";
    auto& input = stage::Get<stage::Input>();
    const stage::Vector2 middle = stage::Get<stage::Surface>().Size() * 0.5f;
    input.FeedMouseMove(middle);
    input.FeedMouseButton(stage::MouseButton::Left, true);
    // Drags the mouse to the left in five steps of 30 pixels, 150 in all, within a tenth of a
    // second. Frames have to pass between the steps, so that the list sees a movement and not a
    // single jump.
    for (int i = 1; i <= 5; ++i) _game.Pass(0.02), input.FeedMouseMove(middle - stage::Vector2{30.f * i, 0});
    _game.Pass(0.02);
    input.FeedMouseButton(stage::MouseButton::Left, false);
    _game.Pass(1);
    EXPECT_NEAR(list.NormalizedPosition().x, 1, 0.001) << "a swipe to the left must show the next chest";
    // One notch back leads from the last chest to the middle one, and one notch forward returns to
    // the end.
    for (const float notches : {-1.f, 1.f}) {
        input.FeedWheel({0, notches});
        _game.Pass(1);
        EXPECT_NEAR(list.NormalizedPosition().x, notches < 0 ? 0.5 : 1, 0.001);
    }
}

// Covers both orders: a chest that is already open when the round begins has to go away, and one
// that is won during the round has to wait until the player has claimed the results.
TEST_F(ChestsTest, MysteryChestWaitsForEndOfRound) {
    _game.Press("Play");
    RoomPlayer player(_game, 1);
    player.Buy(1);
    Game::GetFeature<ChestFeature>()->ShowPopup(
        "chest5", Game::GetService<InventoryBingoService>()->Grant(practice::MakeItems({{"coins", 1}})), [] {});
    _game.WaitFor("TapText");
    const auto isPlayed = [] { return Game::GetFeature<RoomFeature>()->CurrentGameSubState() == GameSubState::Round; };
    _game.WaitUntil(isPlayed, "the round to begin");
    _game.Pass(0.5);
    EXPECT_FALSE(_game.Shows("TapText")) << "an open chest must not cover the round";
    pellavo::Items won;
    auto& package = *won.mutable_container()->mutable_unlockedrandompackages()->add_data();
    package.set_hri("mysteryChest");
    *package.mutable_items() = practice::MakeItems({{"coins", 500}});
    Game::GetService<InventoryBingoService>()->Grant(won);
    // Plays until the round is over and looks every 0.2 seconds whether a popup has opened. The
    // assertion ends the test at the first one, because it would cover the cards that are being
    // played.
    for (; isPlayed(); _game.Pass(0.2)) {
        ASSERT_FALSE(IsPopupOpen());
        player.PlayOn();
    }
    _game.WaitFor("ClaimButton");
    _game.Press("ClaimButton");
    _game.WaitUntil([&] { return IsPopupOpen(); }, "the chest to open");
}

TEST_F(ChestsTest, ManyChestsAndRewardsFitAllScreens) {
    for (const char* const chest : {"oak", "copper", "silver", "golden", "velvet"})
        Game::GetService<InventoryBingoService>()->Deposit(practice::MakeItems({{std::string("chests/") + chest, 1}}));
    OpenPopup();
    // Collects the areas of the list that can be pressed, leaving out inactive ones. `at` throws
    // if there are fewer than two, so the test can't press something that doesn't exist.
    std::vector<const stage::Object*> presses;
    stage::Get<stage::Scene>().Find("Inventory/List")->ForEach([&](const stage::Object& part) {
        if (part.Name() == "Press" && part.IsActiveInHierarchy()) presses.push_back(&part);
    });
    // A press on another chest brings it to the middle.
    _game.Press(*presses.at(1));
    _game.Pass(0.7);
    _game.CheckScreen("chests-all");
    // The five deposits add one of each kind to the two chests from the start: 3 + 1 + 1 + 1 + 1 =
    // 7, which is also what the top bar must show.
    EXPECT_EQ(CompareWithScreen({{"Chest(Clone)/Count/Amount", "×3|×1|×1|×1|×1"},
                  {"Chest(Clone)/Body/Closed", "chests/mythical-closed"}, {"Inventory/Title", "Sailor's chest"},
                  {"Currencies/Chests/Count", "7"}}),
        "");
    _game.Press("Left");
    _game.Pass(0.7);
    EXPECT_FALSE(_game.Shows("Left")) << "the list must be back at its first chest";
    CloseAll();
    _game.Pass(1);
    // Every entry becomes a card of its own here, nine in total, since the two chests are of
    // different kinds. The large amount of coins tests the width of a card, and 250 voucher cents
    // must read as $2.50.
    pellavo::Items many = practice::MakeItems({{"coins", 12'000'000}, {"bingoCredits", 40}, {"gems", 6}, {"aces", 1}});
    many.MergeFrom(practice::MakeItems(
        {{"xp", 500}, {"powerups/2", 3}, {"chests/oak", 1}, {"chests/velvet", 2}, {"voucherCents", 250}}));
    const pellavo::Items rare = practice::MakeItems({{"coins", 40}, {"carAddons/tin_runabout_skin2", 1},
        {"carAddons/wheels_whitewall", 1}, {"goldenSpinTokens", 1}});
    // The loot is held by reference, so `many` and `rare` have to outlive this table.
    const struct {
        const char* cards;
        const pellavo::Items& loot;
        Sights shows;
    } chests[] = {{"4", rare,
                      {{"Card/Value", "+40|For your car|For your car|+1"},
                          {"Card/Icon",
                              "icons/coins|garage/icons/TinRunaboutSkin2_Icon|"
                              "garage/icons/WheelsWhitewall_Icon|icons/free-spin"}}},
        {"9", many, {{"Card/Value", "+40|+12,000,000|+3|+500|+1|$2.50|+1|+2|+6"}}}};
    for (const auto& [cards, loot, shows] : chests) {
        Game::GetFeature<ChestFeature>()->ShowPopup(
            "chest4", Game::GetService<InventoryBingoService>()->Grant(loot), [] {});
        _game.WaitFor("TapText");
        _game.CheckScreen(std::string("chest-with-") + cards);
        EXPECT_EQ(CompareWithScreen(shows), "");
        EXPECT_EQ(CompareWithScreen({{"OpeningChest/Body/Opened", ""}}), "") << "the empty chest must make room";
        _game.Press("Tap");
        for (int i = 0; i < 14 && std::getenv("PICTURES"); ++i) {
            _game.Pass(0.1);
            _game.TakePicture(std::string("cards-fly-") + cards + "-" + std::to_string(i));
        }
        ClaimAndCloseEverything();
    }
}

// The car has its own scene after the reward cards. While the cards are shown, nothing may give
// away that a car follows.
TEST_F(ChestsTest, CarInChestAppearsAfterOtherRewards) {
    SoundRecorder sounds(_game);
    Game::GetFeature<ChestFeature>()->ShowPopup("chest4",
        Game::GetService<InventoryBingoService>()->Grant(
            practice::MakeItems({{"coins", 40}, {"carAvatars/velvet_comet", 1}})),
        [] {});
    _game.WaitFor("TapText");
    EXPECT_EQ(
        CompareWithScreen({{"Card/Value", "+40"}, {"Car/Title/Name", ""}, {"Body/Opened", "chests/legendary-open"}}),
        "");
    // Takes the sounds up to now out of the recorder. Each of the two must have been played once,
    // although several objects take part in the opening.
    const auto heard = sounds.Take();
    for (const char* const sound : {"sfx_dp_chestMore", "sfx_Generic_card_flip"})
        EXPECT_EQ(std::ranges::count(heard, sound, &SoundRecorder::Effect::name), 1) << sound;
    _game.Press("Tap");
    _game.WaitFor("Velvet Comet");
    _game.Pass(0.1);
    EXPECT_TRUE(sounds.Heard("sfx_congratulations_popups"));
    _game.WaitFor("TapText");
    EXPECT_EQ(
        CompareWithScreen({{"Car/Title/Badge", "icons/car-epic"}, {"Skin/VelvetCometSkin1(Clone)", "cars/epic"}}), "");
    ClaimAndCloseEverything();
    // Checked after everything is closed, since the car must be in the garage by then and not just
    // on the screen.
    EXPECT_TRUE(Game::GetFeature<GarageFeature>()->HasCar("velvet_comet"));
}

// Album cards appear after all other rewards: the chest opens a second time for them. If there are no other rewards, it
// doesn't open again.
TEST_F(ChestsTest, AlbumCardsAppearLast) {
    // Stands in for the chest and writes down what the rewards ask of it. It shares one string
    // with the cards, so the text gives the order of all calls across the three objects.
    struct Chest final : IRevealChest {
        std::string& story;
        explicit Chest(std::string& s) : story(s) {}
        void Open(std::function<void()> onComplete) override {
            story += "opens, ";
            // Reports at once that the chest is open, as there is no animation to wait for.
            // Without this call, the rewards wouldn't learn that they can go on.
            onComplete();
        }
        void SetVisibility(bool isVisible) override { story += isVisible ? "shows, " : "goes, "; }
    };
    // Writes down the calls in the same way as the chest. Both cards write the same words, so
    // their number shows that each of them was treated once.
    struct Card final : IChestRewardCard {
        std::string& story;
        explicit Card(std::string& s) : story(s) {}
        void SetParent(stage::RectTransform&) override { story += "card, "; }
        void PlayChestFlipAnimation(stage::Vector3, float) override { story += "flips, "; }
        void PlayChestFadeoutAnimation(float) override { story += "fades, "; }
    };
    const std::pair<pellavo::Items, const char*> cases[] = {
        {{}, "card, flips, card, flips, goes, fades, fades, over"},
        {practice::MakeItems({{"coins", 5}}), "opens, card, flips, card, flips, goes, fades, fades, over"},
    };
    for (const auto& [loot, expected] : cases) {
        std::string story;
        Chest chest(story);
        const auto rewards = Game::GetService<IControllerFactory>()->Create<ChestRewardsController>();
        // The order is fixed: the name of the asset has to be known before the controller is
        // initialised, and `Prepare` comes only when the view has been loaded, because the cards
        // are put into it.
        rewards->SetDefaultAssetName("ChestRewards");
        rewards->Initialize();
        _game.WaitUntil([&] { return rewards->ViewLoaded(); }, "the view of the rewards to load");
        rewards->Prepare(loot, {std::make_shared<Card>(story), std::make_shared<Card>(story)});
        rewards->Play(chest, [&] { story += "over"; });
        // A whole minute passes without a tap, and the rewards must still be there.
        _game.Pass(60);
        EXPECT_FALSE(story.ends_with("over")) << "the rewards must stay until they are tapped";
        TapUntil(*rewards, [&] { return story.ends_with("over"); });
        EXPECT_EQ(story, expected);
        // The test has created the controller without a popup around it, so it also has to clean
        // up.
        rewards->Dispose();
    }
}

// Returns the place of each visible view of this type, as fractions of the screen.
template <class TView>
std::vector<stage::Rect> PlacesOf() {
    // Bounds are measured in the space of the canvas above the view and divided by its size, which
    // makes them comparable between resolutions. If the canvas goes from -1200 to 1200 and a view
    // begins at -600 with a width of 480, its x is (-600 + 1200) / 2400 = 0.25 and its width 480 /
    // 2400 = 0.2. Every visible view of this type must have a canvas above it.
    std::vector<stage::Rect> places;
    stage::Get<stage::Scene>().Root().ForEach([&](stage::Object& object) {
        if (!object.IsActiveInHierarchy() || !object.Find<TView>()) return;
        const stage::RectTransform& canvas = *object.FindInParents<stage::Canvas>()->GetRect();
        const stage::Rect screen = canvas.LocalRect(), view = object.GetRect()->BoundsIn(canvas);
        places.push_back({(view.x - screen.x) / screen.width, (view.y - screen.y) / screen.height,
            view.width / screen.width, view.height / screen.height});
    });
    return places;
}

// The restart may happen in any frame while the cards appear.
TEST_F(ChestsTest, GameCanRestartWhileCardsFlip) {
    // Restarts after 0 to 7 thirtieths of a second from the first visible card, so each round cuts
    // the animation at another frame.
    for (int frame = 0; frame < 8; ++frame) {
        pellavo::Items loot;
        // Fetched inside the loop, because the restart at the end of each round may replace the
        // features and their data.
        const auto album = Game::GetFeature<GlobalCollectionFeature>()->Albums().front();
        for (const auto& card : album->Collections.front().Collectibles)
            loot.mutable_container()->mutable_unlockedglobalcollectibles()->add_data()->set_hri(card.Hri);
        Game::GetFeature<ChestFeature>()->ShowPopup(
            "chest4", Game::GetService<InventoryBingoService>()->Grant(loot), [] {});
        _game.WaitUntil([] { return !PlacesOf<GlobalCollectionCollectibleView>().empty(); }, "the first album card");
        _game.Pass(frame / 30.0);
        Client::RestartApplication("a new day");
        _game.WaitFor("WorldTour");
        _game.Pass(1);
    }
}

// Three chests are opened one after the other, and the album keeps the cards between them. Of the
// 3 cards in the second chest 1 is already known, which leaves 2 new ones. Of the 8 in the third,
// 3 are known and 5 are new. The order of the cases therefore matters.
TEST_F(ChestsTest, AlbumCardsAreCenteredAndLargerThanPrizes) {
    const auto album = Game::GetFeature<GlobalCollectionFeature>()->Albums().front();
    SoundRecorder sounds(_game);
    auto& surface = stage::Get<stage::Surface>();
    const int width = surface.Width(), height = surface.Height();
    const struct {
        std::size_t cards, rows;
        // The marks on the new cards. The player already has the others, from the previous chest.
        const char* marks;
    } cases[] = {{1, 1, "New"}, {3, 1, "New|New"}, {8, 2, "New|New|New|New|New"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.cards);
        pellavo::Items loot = practice::MakeItems({{"coins", 500}, {"bingoCredits", 5}});
        for (std::size_t i = 0; i < c.cards; ++i)
            loot.mutable_container()->mutable_unlockedglobalcollectibles()->add_data()->set_hri(
                album->Collections.front().Collectibles[i].Hri);
        // The last case has three copies of its first card, which are shown as one.
        const bool hasDoubles = c.rows > 1;
        // Adds two more copies of the first card, which makes three. They are merged into one card
        // with the number ×3, so eight cards are expected on the screen and not ten.
        for (int i = 0; i < 2 && hasDoubles; ++i)
            loot.mutable_container()->mutable_unlockedglobalcollectibles()->add_data()->set_hri(
                album->Collections.front().Collectibles.front().Hri);
        Game::GetFeature<ChestFeature>()->ShowPopup(
            "chest4", Game::GetService<InventoryBingoService>()->Grant(loot), [] {});
        _game.WaitFor("TapText");
        // Noted before the tap, as the prizes make room for the album cards afterwards.
        const auto prizes = PlacesOf<ChestRewardView>();
        EXPECT_EQ(CompareWithScreen({{"Card/Icon", "icons/albums"}}), "") << "a prize must say that there are cards";
        _game.Press("Tap");
        for (int i = 0; i < 40 && std::getenv("PICTURES"); ++i) {
            _game.Pass(0.1);
            _game.TakePicture("album-cards-" + std::to_string(c.cards) + "-" + std::to_string(10 + i));
        }
        const auto places = [] { return PlacesOf<GlobalCollectionCollectibleView>(); };
        _game.WaitUntil([&] { return places().size() == c.cards; }, "the album cards");
        _game.WaitFor("TapText");
        // Wait until the cards have grown to fill the space where the chest was.
        _game.Pass(1);
        EXPECT_EQ(CompareWithScreen({{"Card(Clone)/New/Object", c.marks}}), "");
        EXPECT_EQ(CompareWithScreen({{"OpeningChest/Body/Opened", ""}, {"Doubles/Number", hasDoubles ? "×3" : ""},
                      {"Rewards/TapText", "Tap to continue"}, {"Card(Clone)/Title", "Teapot"},
                      {"Card(Clone)/Picture", "collectibles/the_good_teapot"}, {"Card(Clone)/New/Object", "New"}}),
            "");
        // Only a single row is compared. Two rows have to share the height, so their cards may be
        // smaller than the prizes.
        if (c.rows == 1) {
            EXPECT_GT(places()[0].height, prizes[0].height);
        }
        for (const auto& [screenWidth, screenHeight] :
            {std::pair(2400, 1080), {1080, 2400}, {2048, 1536}, {1920, 1080}}) {
            SCOPED_TRACE(screenWidth);
            surface.Resize(screenWidth, screenHeight);
            _game.Pass(0.2);
            std::map<long, std::vector<stage::Rect>> rows;
            // Cards belong to the same row if their y is equal when rounded to a hundredth of the
            // screen's height. This absorbs tiny differences between the cards.
            for (const stage::Rect& card : places()) rows[std::lround(card.y * 100)].push_back(card);
            EXPECT_EQ(rows.size(), c.rows);
            for (const auto& [y, row] : rows) {
                EXPECT_EQ(row.size(), c.cards / c.rows);
                EXPECT_GT(row.front().x, 0);
                // The space on the left must equal the space on the right. If a row begins at 0.2
                // and ends at 0.8, the sum is 1. A sum of 1.1 would mean that the row is too far
                // to the right.
                EXPECT_NEAR(row.front().x + row.back().Max().x, 1, 0.01);
            }
            if (std::getenv("PICTURES"))
                _game.TakePicture("album-cards-" + std::to_string(c.cards) + "-of-" + std::to_string(screenWidth));
        }
        surface.Resize(width, height);
        // Throws away the sounds recorded so far, so that the sound checked below must have been
        // played while the cards were put away.
        sounds.Take();
        ClaimAndCloseEverything();
        EXPECT_TRUE(sounds.Heard("sfx_album_page"));
    }
}

// In a single row, the cards would be tiny. There must also be two rows if the phone is turned while the cards appear.
TEST_F(ChestsTest, FivePrizesUseTwoRowsInPortrait) {
    // The size is kept to restore it after each round, since the second round has to begin with
    // the original one and turn the screen later.
    auto& surface = stage::Get<stage::Surface>();
    const int width = surface.Width(), height = surface.Height();
    const auto loot = practice::MakeItems({{"coins", 160}, {"bingoCredits", 2}, {"gems", 6}, {"aces", 1}, {"xp", 50}});
    for (const bool isTurned : {false, true}) {
        SCOPED_TRACE(isTurned);
        if (!isTurned) surface.Resize(1080, 2400);
        Game::GetFeature<ChestFeature>()->ShowPopup(
            "chest4", Game::GetService<InventoryBingoService>()->Grant(loot), [] {});
        _game.WaitUntil([] { return PlacesOf<ChestRewardView>().size() == 5; }, "five prizes to appear");
        // In the second round the screen is turned 0.8 seconds after the prizes have appeared,
        // while they are still moving. In the first it was upright from the start, and the resize
        // below changes nothing.
        _game.Pass(isTurned ? 0.8 : 0);
        surface.Resize(1080, 2400);
        _game.WaitFor("TapText");
        if (std::getenv("PICTURES")) _game.TakePicture(isTurned ? "chest-with-5-turned" : "chest-with-5-upright");
        std::map<long, int> rows;
        for (const stage::Rect& prize : PlacesOf<ChestRewardView>()) {
            ++rows[std::lround(prize.y * 100)];
            // Five prizes in one row could each have a fifth of the width at most, which is 0.2.
            // More than a quarter is possible only with several rows.
            EXPECT_GT(prize.width, 0.25);
        }
        EXPECT_EQ(rows.size(), 2U);
        ClaimAndCloseEverything();
        _game.Pass(1);
        EXPECT_EQ(CompareWithScreen({{"Aces/Look/Amount", ""}}), "")
            << "this counter is shown only while aces fly to it";
        surface.Resize(width, height);
    }
}

// The wildcard's card vanishes with its chest. The player chooses later what the wildcard becomes.
TEST_F(ChestsTest, WildcardDisappearsWithItsChest) {
    // The chest is of no interest here, so it opens immediately and ignores whether it should be
    // visible.
    struct Chest final : IRevealChest {
        void Open(std::function<void()> onComplete) override { onComplete(); }
        void SetVisibility(bool) override {}
    } chest;
    const auto rewards = Game::GetService<IControllerFactory>()->Create<ChestRewardsController>();
    rewards->SetDefaultAssetName("ChestRewards");
    rewards->Initialize();
    _game.WaitUntil([&] { return rewards->ViewLoaded(); }, "the view of the rewards to load");
    // Outside the popup the view has no canvas above it, so the test provides one.
    stage::Object& screen = stage::Object::Create("Screen");
    screen.Add<stage::Canvas>();
    rewards->GetView()->GetObject().SetParent(&screen, stage::Reparent::KeepLocal);
    const pellavo::Items loot = practice::MakeItems({{"wildcards/any_rare", 1}});
    rewards->Prepare(loot, MakeAlbumCards(loot));
    _game.Pass(1);
    bool isOver = false;
    rewards->Play(chest, [&] { isOver = true; });
    // The pointer is used until the end of the test. The card must be hidden by shrinking it to
    // nothing, and still exist when its scale is read.
    const auto* const card = stage::Get<stage::Scene>().Root().Descendant("WildcardRareCard(Clone)");
    ASSERT_TRUE(card);
    float largest = 0;
    // The card is large for a few frames only, so its scale is recorded after each frame rather
    // than at the end.
    _game.afterFrame = [&] { largest = std::max(largest, card->GetTransform().LocalScale().x); };
    TapUntil(*rewards, [&] { return isOver; });
    _game.Pass(1);
    // The hook refers to local variables and to the card. It has to be removed before the card is
    // destroyed and the test returns.
    _game.afterFrame = {};
    EXPECT_GT(largest, 1.2) << "the card must come forward first";
    EXPECT_EQ(card->GetTransform().LocalScale().x, 0);
    rewards->Dispose();
    screen.Destroy();
}

// Coins become one card with 100 + 50 = 150, and power-ups are added up across their kinds, 2 + 1
// = 3. Chests stay separate, as each kind has its own picture. The vectors are compared with their
// order, which is that of the cards and not of the loot: gems come first in the loot, but near the
// end here.
TEST(ChestRewardsTest, RewardsOfOneKindAreAddedUp) {
    pellavo::Items loot = practice::MakeItems({{"gems", 3}, {"coins", 100}, {"coins", 50}, {"powerups/1", 2}});
    loot.MergeFrom(practice::MakeItems({{"powerups/4", 1}, {"chests/oak", 1}, {"chests/velvet", 2}, {"aces", 1}}));
    loot.MergeFrom(practice::MakeItems({{"goldenSpinTokens", 1}}));
    const std::vector<ChestRewardData> expected{{ItemType::Coins, 150, ""}, {ItemType::PowerUp, 3, ""},
        {ItemType::Ace, 1, ""}, {ItemType::Chest, 1, "oak"}, {ItemType::Chest, 2, "velvet"}, {ItemType::Gems, 3, ""},
        {ItemType::GoldenSpinToken, 1, ""}};
    EXPECT_EQ(RewardCardsOf(loot), expected);
}

TEST(ScrollRectSnapTest, ScrollStopsAtNextItem) {
    const struct {
        float from;
        int direction, count;
        float to;
    } cases[] = {{0.25f, 1, 5, 0.5f}, {0.25f, -1, 5, 0}, {0.255f, 1, 5, 0.5f}, {0.3f, 1, 5, 0.5f}, {1, 1, 5, 1},
        {0, -1, 5, 0}, {0.4f, 1, 1, 0.4f}};
    for (const auto& c : cases)
        EXPECT_FLOAT_EQ(ScrollRectSnap::NextStop(c.from, c.direction, c.count), c.to) << c.from << " " << c.direction;
    // Both positions lie exactly between two items: 0.375 × 4 = 1.5 and 0.625 × 4 = 2.5. Each
    // gives 2, so a half goes to the even neighbour. A single item has the index 0 wherever the
    // list is.
    EXPECT_EQ(ScrollRectSnap::IndexAt(0.375f, 5), 2);
    EXPECT_EQ(ScrollRectSnap::IndexAt(0.625f, 5), 2);
    EXPECT_EQ(ScrollRectSnap::IndexAt(0.7f, 1), 0);
}

// Every callback adds a word, so the final text shows the order as well as the number of calls.
// The second `PopRewards` adds nothing, because the first one has already released the rewards.
// Only another `Open` provides something to release, and it also runs the callback for opening
// again. Making the chest visible adds no word, whereas hiding it does.
TEST(ChestOpenBaseLogicTest, EachOpeningReleasesRewardsOnce) {
    std::string story;
    ChestOpenBaseLogic chest([&] { story += "again "; }, [&] { story += "begin "; }, [&] { story += "hide "; });
    chest.NotifyRewardsLoaded([&] { story += "first "; });
    chest.PopRewards();
    chest.PopRewards();
    chest.Open([&] { story += "second "; });
    chest.PopRewards();
    chest.SetVisibility(true);
    chest.SetVisibility(false);
    EXPECT_EQ(story, "begin first again second hide ");
}

}  // namespace
}  // namespace Engine
