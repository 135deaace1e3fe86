// The first minutes of a new player, who presses only what a guide explains or points at, and the buttons in popups.
#include "framework/assets/asset_folder_service.h"
#include "framework/texts/currency_utils.h"
#include "framework/ui/popups/popup_service.h"
#include "game/collections/collection_feature.h"
#include "game/daily/reward_calendar_feature.h"
#include "game/guide/tooltip_feature.h"
#include "game/guide/tutorial_feature.h"
#include "game/inventory/flights/currency_effect_view.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/item_kinds.h"
#include "game/inventory/pending_reward.h"
#include "game/player/user_level_feature.h"
#include "game/round/bingo_feature.h"
#include "game/round/room_feature.h"
#include "game/session/preloader_feature.h"
#include "practice/deeds.h"
#include "practice/features/lost_rounds.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/rooms.pb.h"
#include "practice/wallet.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/core/clock.h"
#include "stage/scene/scene.h"
#include "stage/screen/canvas.h"
#include "stage/screen/surface.h"
#include "tests/game/reading.h"
#include "tests/game/room_player.h"
#include "tests/game/sound_recorder.h"

namespace Engine {
namespace {

// The fixed seed gives each test the same server. The flags switch on variants of the tutorial,
// such as "skip_lobby_tutorial".
practice::Options ForNewcomers(std::set<std::string> flags = {}) {
    return {.seed = 1, .hasTutorial = true, .flags = std::move(flags)};
}

// A scripted player that knows no more than what is on the screen. Tests call PlayUntil with the
// sight they want to reach. It then either plays the round or presses whichever of a few known
// buttons is shown, with human pauses that count towards the time limits.
class Newcomer {
public:
    explicit Newcomer(Game& game) : _game(game) {}

    void SignIn() { _game.Press("Guest"); }
    // Looks at the screen twice a second, and waits a moment before each press, as a person does.
    void PlayUntil(const std::function<bool()>& isDone, const std::string& what) {
        const double start = Now();
        while (!isDone()) {
            // Gives up after 400 seconds of the game's clock, and puts the screen's content into
            // the message so that one can see where the player got stuck.
            if (Now() - start > 400)
                throw std::runtime_error(
                    "timed out waiting for: " + what + ". The screen shows: " + _game.ReadScreen());
            _game.Pass(0.5);
            if (isDone()) return;
            // A called ball means that a round is running, so only squares and Bingo matter.
            // Otherwise the buttons are tried in turn, with isDone asked before each: a press on
            // "GoOn" may bring up the very sight that the test waits for, and the next press would
            // take it away again.
            if (RoomPlayer::Look().NewestBall > 0) PlayOn();
            else
                for (const char* const button : Buttons)
                    if (!isDone()) Press(button);
        }
    }
    // Seconds since the game's latest start.
    static double Now() { return stage::Get<stage::Clock>().RealTime(); }

private:
    // Tried in this order on each look. Guides and popups come before the purchase and "Play", and
    // "Buy 2" comes before "Buy 1", so the player takes two cards as soon as that is allowed.
    static constexpr const char* Buttons[] = {"GoOn", "GotIt", "Ok", "ClaimButton", "Claim", "Buy 2", "Buy 1", "Play"};
    // Seconds.
    static constexpr double ToRead = 2, ToFindASquare = 1;
    // Daubs the number that was called last, or presses Bingo. Slow, but never misses anything.
    void PlayOn() {
        _game.Pass(ToFindASquare);
        // Looks again after the pause, because another ball may have been called in the meantime.
        const RoomPlayer::Screen screen = RoomPlayer::Look();
        for (const auto& [place, square] : screen.Squares)
            if (!square.IsCovered && square.Number == std::to_string(screen.NewestBall)) {
                _game.TryPress(*square.Object);
                return;
            }

        // Reached only if the newest number has no open square left. The feature is asked as well
        // as the button, so Bingo is pressed only for a card that has a pattern to claim.
        for (const auto& [card, sign] : screen.BingoButtons)
            if (sign.CanBePressed && Game::GetFeature<BingoFeature>()->AvailablePatterns(card).Successful) {
                _game.TryPress(*sign.Object);
                return;
            }
    }
    void Press(const std::string& name) {
        // A button that isn't there costs no reading time. One that is there gets two seconds, and
        // may vanish during them, so the press is allowed to fail.
        if (!_game.Shows(name)) return;
        _game.Pass(ToRead);
        _game.TryPress(name);
    }

    Game& _game;
};

practice::Player& PlayerOnServer(Game& game) { return game.OnServer(); }

// Plays the whole tutorial in one game, from the greeting to the unlocked lobby, and compares
// locks, coins, level and timing on the way. Each part relies on the state that the one before has
// left, so the order of the steps matters.
TEST(TutorialTest, TutorialEndsInUnlockedLobby) {
    practice::Options options = ForNewcomers();
    options.more = {"--day 1", "--no-train"};
    Game game({}, "assets", options);
    Newcomer newcomer(game);
    newcomer.SignIn();
    game.WaitFor("guide.newlobby_welcome");
    EXPECT_FALSE(Game::GetFeature<PreLoaderFeature>()->CoversGame())
        << "the loading screen must close before the guide appears";
    game.Pass(1);
    game.CheckScreen("tutorial-welcome");
    EXPECT_EQ(Game::Held(ItemType::Coins), 0) << "the coins must come with the welcome gift";
    // The limits of 60 and 90 seconds further down count from here, with the newcomer's pauses
    // included. Lengthening those pauses or adding waits in between uses up the same time.
    const double start = Newcomer::Now();
    game.Press("GoOn");
    game.WaitFor("guide.newlobby_welcome_gift");
    game.Pass(1);
    game.CheckScreen("tutorial-gift");
    game.Press("GoOn");
    const auto isFlying = [] {
        return stage::Get<stage::Scene>().Root().FindInChildren<CurrencyAnimationEffectView>();
    };
    // The flight is awaited before the coins, because it is over soon after they arrive. Only then
    // are the game's coins compared with the server's.
    game.WaitUntil(isFlying, "the coins to fly to their counter");
    game.WaitUntil([] { return Game::Held(ItemType::Coins) > 0; }, "the welcome coins");
    EXPECT_EQ(Game::Held(ItemType::Coins), practice::Held(PlayerOnServer(game), "coins"));
    game.Pass(1);
    game.TakePicture("tutorial-lobby");
    EXPECT_FALSE(game.Shows("Lemon Steps")) << "the tutorial must show only one room";
    game.Press("Tours");
    game.Pass(0.5);
    EXPECT_FALSE(game.Shows("CloseCategory")) << "the category must be locked during the tutorial";

    game.Press("Play");
    game.WaitFor("guide.buy_card");
    game.Pass(0.5);
    game.CheckScreen("tutorial-cards");
    // The tab can be pressed even while the wheel is locked, so a lock shows only in what a press
    // does. The same check therefore serves twice: it must return false here and true once the
    // second card is unlocked.
    const auto opensWheel = [&] {
        const stage::Object& tab = *stage::Get<stage::Scene>().Find("WheelTab");
        game.WaitUntil([&] { return game.CanPress(tab); }, "the wheel's tab to be enabled");
        game.Press(tab);
        game.Pass(0.5);
        return game.Shows("WheelPage");
    };
    EXPECT_FALSE(opensWheel()) << "the wheel must be locked during the tutorial";
    const auto tutorial = Game::GetFeature<TutorialFeature>();
    newcomer.PlayUntil([&] { return game.Shows("guide.daub"); }, "the pointer at the square");
    game.TakePicture("tutorial-daub");
    newcomer.PlayUntil([&] { return game.Shows("TutorialFirstCarPopup"); }, "the first car");
    EXPECT_LT(Newcomer::Now() - start, 60) << "seconds until the first bingo";
    game.Pass(1);
    game.CheckScreen("tutorial-car");
    // Both conditions are needed. The "Buy 2" button is on the screen with a padlock before it is
    // unlocked, so its presence alone would end the wait too early.
    newcomer.PlayUntil([&] { return game.Shows("Buy 2") && tutorial->EnableCards() == 2; }, "the next cards");
    EXPECT_LT(Newcomer::Now() - start, 90) << "seconds until the player can buy more cards";
    EXPECT_EQ(Game::GetFeature<UserLevelFeature>()->Userlevel(), 1) << "a level-up would interrupt the tutorial";
    EXPECT_FALSE(tutorial->ShowOnlyTutorialRooms()) << "all rooms must be unlocked by now";
    game.WaitFor("guide.buy_card");
    game.Pass(0.5);
    game.CheckScreen("tutorial-two-cards");
    auto& surface = stage::Get<stage::Surface>();
    // The size is remembered and set back below, since the later steps and pictures expect the
    // original shape.
    const int width = surface.Width(), height = surface.Height();
    surface.Resize(1080, 2400);
    game.Pass(0.1);
    const auto find = [](const char* name) { return stage::Get<stage::Scene>().Find(name)->GetRect(); };
    // Measured in the coordinates of "Buy 2": the note's lower edge must be at or above the
    // button's upper edge.
    EXPECT_GE(find("Note")->BoundsIn(*find("Buy 2")).y, find("Buy 2")->LocalRect().Max().y)
        << "below the cards, the text would cover the panel's tabs";
    surface.Resize(width, height);
    game.Pass(0.1);
    EXPECT_TRUE(opensWheel());

    // Starts to listen only now, after the popup for the first car, so that its fanfare can't be
    // mistaken for the one expected at the end.
    SoundRecorder sounds(game);
    // Also stops at the popup for the first car, which must not come back. Otherwise the newcomer
    // would press it away and the mistake would go unnoticed.
    newcomer.PlayUntil([&] { return game.Shows("TutorialCompletePopup") || game.Shows("TutorialFirstCarPopup"); },
        "the end of the tutorial");
    ASSERT_FALSE(game.Shows("TutorialFirstCarPopup")) << "the first car is presented only once";
    const auto heard = sounds.Take();
    // Searches backwards for the latest fanfare. It must be less than three seconds old: with the
    // clock at 100, one from 98 belongs to this popup, and one from 90 does not.
    const auto fanfare =
        std::ranges::find(heard.rbegin(), heard.rend(), "sfx_congratulations_popups", &SoundRecorder::Effect::name);
    ASSERT_TRUE(fanfare != heard.rend());
    EXPECT_GT(fanfare->time, stage::Get<stage::Clock>().Time() - 3) << "this popup must have a fanfare, too";
    game.Pass(1);
    game.CheckScreen("tutorial-end");
    bool haveFlown = false;
    // Takes over the hook that is already set and keeps calling it from the new one, so the
    // recorder goes on hearing. The flight is looked for after each frame because PlayUntil looks
    // only twice a second and could miss it.
    const auto listen = std::exchange(game.afterFrame, {});
    game.afterFrame = [&] {
        listen();
        haveFlown |= isFlying() != nullptr;
    };
    newcomer.PlayUntil(
        [&] { return !game.Shows("TutorialCompletePopup") && IsIn(StateId::Lobby); }, "the lobby to open");
    // The earlier hook must be put back before the test ends, because the lambda refers to local
    // variables.
    game.afterFrame = listen;
    EXPECT_TRUE(haveFlown) << "the prizes must fly to their counters";
    EXPECT_TRUE(sounds.Heard("sfx_Claim_click"));
    EXPECT_TRUE(tutorial->IsTutorialCompleted());
    EXPECT_EQ(Game::GetFeature<UserLevelFeature>()->Userlevel(), 3);
    EXPECT_EQ(Game::Held(ItemType::Coins), practice::Held(PlayerOnServer(game), "coins"));
    EXPECT_EQ(practice::TimesDone(PlayerOnServer(game), "sets"), 1) << "the tutorial's set must count as completed";
    newcomer.PlayUntil([&] { return game.Shows("guide.gc_chest_icon"); }, "the guide to the chests");
    game.Pass(1);
    EXPECT_EQ(LitByGuide(), "Chests");
    EXPECT_EQ(TextAt("Hint"), "") << "a tap beside the chests does nothing";
    pellavo::GameSummaryResponse summary;
    // The experience is given directly on the server, without a round, to lift the player far
    // beyond the level reached so far.
    practice::GainXp(PlayerOnServer(game), 20'000, summary);
    game.Pass(1);
    EXPECT_FALSE(Game::GetFeature<RewardCalendarFeature>()->IsAvailable())
        << "the calendar must stay closed until the next start, even if the player reaches its level";
}

// If the connection breaks while the lobby opens, the guide about the gift is requested twice. The gift must still
// count once.
TEST(TutorialTest, WelcomeGiftIsCountedOnce) {
    Game game({}, "assets", ForNewcomers());
    Newcomer newcomer(game);
    newcomer.SignIn();
    game.WaitFor("guide.newlobby_welcome");
    const auto inventory = Game::GetService<InventoryBingoService>();
    pellavo::Items before, after;
    AddEntry(before, ItemType::Coins, 320);
    AddEntry(after, ItemType::Coins, -320);
    // Prepares a gift that has already been paid. Its 320 coins are deposited and then taken away
    // again with -320, so the balance is as before, but the gift itself has been used. Showing its
    // guide must not pay it a second time.
    const auto gift = inventory->Grant(before);
    gift->Deposit();
    inventory->Deposit(after);
    Game::GetFeature<TooltipFeature>()->ShowTooltip(
        {.TooltipId = "newlobby_welcome_gift", .Type = TooltipType::CurrencyTooltip, .Priority = 9, .Gift = gift});
    game.Press("GoOn");
    game.WaitFor("guide.newlobby_welcome_gift");
    game.Press("GoOn");
    game.Pass(5);
    const std::int64_t coins = practice::Held(PlayerOnServer(game), "coins");
    EXPECT_EQ(Game::Held(ItemType::Coins), coins);
    // Checks the written counter too, since the inventory could be right while the screen shows
    // another sum.
    EXPECT_TRUE(game.Shows(CurrencyUtils::FormatCurrencyDefault(coins, 10'000))) << game.ReadScreen();
}

TEST(TutorialTest, WelcomeWaitsUntilRideIsOver) {
    Game game({}, "assets", ForNewcomers());
    Newcomer newcomer(game);
    newcomer.SignIn();
    game.WaitFor("guide.newlobby_welcome");
    // Leaves the summary of a round in room 1 on the server. After the restart, the game finds it
    // and offers the lost round before it does anything else.
    practice::MailSummary(game.OnServer(), 1, {});
    game.StartAgain();
    game.WaitFor("LostGamePopup");
    game.Press("GotIt");
    game.WaitUntil([] { return IsIn(StateId::EndGame); }, "the ride home to begin");
    newcomer.PlayUntil([&] { return game.Shows("guide.newlobby_welcome"); }, "the greeting");
    // The greeting must wait for the lobby and must not appear during the ride home.
    EXPECT_TRUE(IsIn(StateId::Lobby));
    EXPECT_FALSE(game.Shows("Lemon Steps")) << "without a bingo, only the tutorial's room stays open";
    game.Press("GoOn");
    game.WaitFor("guide.newlobby_welcome_gift");
}

TEST(TutorialTest, WelcomeGiftArrivesIfItsGuideLoadsLate) {
    Game game({}, "assets", ForNewcomers());
    Newcomer newcomer(game);
    // Delays a single file, the gift's guide, by ten seconds, and lets all others arrive at once.
    // It is set before signing in so that it applies to the first request for that file. The cast
    // works only because the test's bundle service is an AssetFolderService.
    std::dynamic_pointer_cast<AssetFolderService>(Game::GetService<IAssetBundlesService>())->DebugDelivery =
        [](const std::string& file) { return file == "guide/GuideGift" ? 10.0 : 0.0; };
    newcomer.SignIn();
    game.WaitFor("guide.newlobby_welcome");
    game.Press("GoOn");
    // Five seconds are less than the ten that the guide needs, so the coins must arrive while it
    // is still loading.
    game.Pass(5);
    EXPECT_GT(Game::Held(ItemType::Coins), 0);
    EXPECT_EQ(Game::Held(ItemType::Coins), practice::Held(PlayerOnServer(game), "coins"));
}

// Wherever new players close the game, they lose nothing. They don't see the welcome guides again after they have
// finished them.
TEST(TutorialTest, TutorialContinuesAfterRestart) {
    Game game({}, "assets", ForNewcomers());
    Newcomer newcomer(game);
    newcomer.SignIn();
    game.WaitFor("guide.newlobby_welcome");
    // The greeting was shown but not finished, so it must return. The same holds for the gift's
    // guide below, which must then come without the greeting before it.
    game.StartAgain();
    game.WaitFor("guide.newlobby_welcome");
    game.Press("GoOn");
    game.WaitFor("guide.newlobby_welcome_gift");
    game.StartAgain();
    game.WaitFor("guide.newlobby_welcome_gift");
    game.Press("GoOn");
    // Restart before the coins have landed.
    game.Pass(0.2);
    game.StartAgain();
    game.WaitFor("The Rehearsal");
    game.Pass(3);
    EXPECT_FALSE(Game::GetFeature<TooltipFeature>()->IsTooltipPlaying()) << game.ReadScreen();
    EXPECT_EQ(Game::Held(ItemType::Coins), practice::Held(PlayerOnServer(game), "coins"));
    EXPECT_GT(Game::Held(ItemType::Coins), 0);

    // The sights are listed in the order in which a player meets them, because the tutorial goes
    // on from where the last restart left it. A sight that is already past would let PlayUntil run
    // into its time limit.
    for (const char* const sight : {"guide.buy_card", "Tip", "guide.daub", "guide.bingo", "TutorialFirstCarPopup",
             "Buy 2", "BingosLeft", "Claim"}) {
        SCOPED_TRACE(sight);
        newcomer.PlayUntil([&] { return game.Shows(sight); }, sight);
        game.StartAgain();
        game.WaitUntil([] { return IsIn(StateId::Lobby); }, "the lobby to open");
        game.Pass(2);
        // Restarts fall before, during and after purchases and rewards. If the game and the server
        // disagreed about any of them, the balances would differ here.
        EXPECT_EQ(Game::Held(ItemType::Coins), practice::Held(PlayerOnServer(game), "coins"));
        EXPECT_FALSE(game.Shows("guide.newlobby_welcome"));
        EXPECT_FALSE(game.Shows("guide.newlobby_welcome_gift"));
    }
    // The player has received the reward of the tutorial, without having claimed it.
    EXPECT_TRUE(Game::GetFeature<TutorialFeature>()->IsTutorialCompleted());
    EXPECT_TRUE(PlayerOnServer(game).Recall<practice::Tutorial>().ispaid());
}

TEST(TutorialTest, CompletingSetWithAceUnlocksLobby) {
    Game game({}, "assets", ForNewcomers());
    Newcomer newcomer(game);
    newcomer.SignIn();
    for (const char* const guide : {"guide.newlobby_welcome", "guide.newlobby_welcome_gift"}) {
        game.WaitFor(guide);
        game.Press("GoOn");
    }
    // Puts two cards of set 116 into the player's data on the server. The restart lets the game
    // begin with them, so that the ace can supply the last one.
    practice::Grant(PlayerOnServer(game), {{"collectibles/116101", 1}, {"collectibles/116102", 1}});
    game.StartAgain();
    game.WaitFor("The Rehearsal");
    game.Pass(3);
    game.Press("Inbox");
    game.Pass(2);
    EXPECT_FALSE(Game::GetService<IPopupService>()->IsActiveAnyPopup())
        << "the inbox must stay closed during the tutorial";

    Game::GetFeature<CollectionFeature>()->ShowCollectionPopup(116, {}, 1);
    // Chooses the missing card, then the ace, then confirms. Each button appears as a result of
    // the press before, so each is waited for.
    for (const char* const button : {"Nervous Ball", "Ace", "Use"}) {
        game.WaitFor(button);
        game.Pass(1);
        game.Press(button);
    }
    // The comma discards the result of TryPress: each look closes a popup if there is one, and the
    // wait ends only when the second room can be seen.
    game.WaitUntil([&] { return game.TryPress("Close"), game.Shows("Lemon Steps"); }, "the other rooms to be unlocked");
    game.Pass(3);
    game.Press("Inbox");
    game.WaitUntil([] { return Game::GetService<IPopupService>()->IsActiveAnyPopup(); }, "the inbox to open");
}

TEST(TutorialTest, TutorialCanStartInTheRoom) {
    Game game({}, "assets", ForNewcomers({"skip_lobby_tutorial"}));
    // Must be set before signing in, because the first card is bought without a press. The delay
    // of two seconds keeps that purchase pending while the screen is checked after 1.5 seconds.
    game.server.DelayNext("purchase_cards", 2);
    Newcomer newcomer(game);
    newcomer.SignIn();
    game.WaitUntil([] { return IsIn(StateId::Room); }, "the room to open");
    game.Pass(1.5);
    EXPECT_FALSE(game.Shows("guide.buy_card")) << "the first card is already being bought";
    // CompareWithScreen describes the differences. While the purchase is pending, the first button
    // names one card and the second has a padlock.
    EXPECT_EQ(CompareWithScreen({{"Buy 1/Body/Count", "1 card"}, {"Buy 1/Body/Lock", ""}, {"Buy 2/Body/Count", ""},
                  {"Buy 2/Body/Lock", "padlock"}, {"Stake/Plus", ""}}),
        "");
    game.WaitUntil([] { return Game::GetFeature<RoomFeature>()->CurrentRoomSubState() == RoomSubState::Game; },
        "the round to begin without a press");
    game.Pass(1);
    EXPECT_EQ(CompareWithScreen({{"Safe/Back", ""}}), "") << "the first round can't be left by accident";
    EXPECT_EQ(Game::Held(ItemType::Coins), practice::Held(PlayerOnServer(game), "coins"));
    EXPECT_FALSE(Game::GetFeature<TooltipFeature>()->SkipLobbyTutorial()) << "only the first start may skip the lobby";
    game.WaitFor("guide.daub");
    game.StartAgain();
    // The flag is still set on the server, but this start must lead to the lobby and not into the
    // room.
    game.WaitFor("The Rehearsal");
    game.Pass(1);
    EXPECT_FALSE(Game::GetFeature<TooltipFeature>()->IsTooltipPlaying()) << "the player needs no welcome any more";
}

TEST(TutorialTest, GuideAppearsIfFirstPurchaseIsRefused) {
    Game game({}, "assets", ForNewcomers({"skip_lobby_tutorial"}));
    // With equal bounds, each delay is 0.3 seconds, so the refusal arrives a moment after the
    // purchase was sent and not immediately.
    game.network->SetFaults({.shortestDelay = 0.3, .longestDelay = 0.3});
    game.server.RefuseNext("purchase_cards", 1);
    Newcomer newcomer(game);
    newcomer.SignIn();
    // This pointer is left out while the automatic purchase is pending. Once that is refused, the
    // player has to buy the card and needs to be shown how.
    game.WaitFor("guide.buy_card");
    newcomer.PlayUntil([&] { return game.Shows("guide.daub"); }, "the pointer at the square");
}

TEST(TutorialTest, TutorialStartsInLobbyIfRoomIsClosed) {
    Game game({}, "assets", ForNewcomers({"skip_lobby_tutorial"}));
    game.server.RefuseNext("join_room", 1);
    Newcomer newcomer(game);
    newcomer.SignIn();
    game.WaitFor("DefaultSystemAlert");
    game.Press("Close");
    game.WaitFor("The Rehearsal");
    EXPECT_EQ(CompareWithScreen({{"LeftArrow/Disc", ""}, {"RightArrow/Disc", ""}}), "") << "there is only one room";
    // From here the newcomer enters through "Play", as if the lobby had not been skipped.
    newcomer.PlayUntil([] { return IsIn(StateId::Room); }, "the room to open");
}

}  // namespace
}  // namespace Engine
