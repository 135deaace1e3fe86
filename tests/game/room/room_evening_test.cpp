// Plays rounds with the practice server while many things go wrong. The simulated player reads the numbers from the
// screen, and taps what can be seen.
#include <algorithm>
#include <cstdlib>
#include <functional>
#include <map>

#include "framework/core/mono_service.h"
#include "game/player/user_state_feature.h"
#include "game/room/board/card_view.h"
#include "game/round/balls_line_feature.h"
#include "game/round/bingo_feature.h"
#include "game/round/board_feature.h"
#include "game/round/room_feature.h"
#include "practice/player.h"
#include "practice/rooms.pb.h"
#include "practice/rooms/rooms.h"
#include "practice/wallet.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/motion/clip_player.h"
#include "stage/scene/scene.h"
#include "stage/screen/surface.h"
#include "tests/game/reading.h"
#include "tests/game/room_player.h"

namespace Engine {
namespace {

// Whole rounds are played here by RoomPlayer against the practice server, and each test then
// checks that the game, the screen and the server still agree. A test enters a room, arms some
// trouble or a hook on the server or the network, and lets the player buy cards and play. The
// hooks write to local variables of the test, which are checked at the end. An empty string of
// faults or differences means success. An environment variable can replace the usual number of
// rounds.
int WantedRounds(int usually) {
    const char* const wanted = std::getenv("PELLAVO_ROUNDS");
    return wanted ? std::atoi(wanted) : usually;
}

void GoToRoom(Game& game) {
    game.EnterLobby(1);
    game.Press("Play");
}

// Lists squares that are daubed only in the game or only on the server. Leaves out cards with a bingo.
std::string Differences(const practice::Hand& hand) {
    // Each entry is the card and the number on the square, so "2:47 " means that 47 on the second
    // card differs.
    std::string differences;
    for (const auto& [cardPosition, card] : Game::GetFeature<BoardFeature>()->Data()->Cards()) {
        if (Game::GetFeature<BingoFeature>()->CheckBingo(cardPosition)) continue;
        // The game counts cards from 1 and the server's hand from 0, so card 1 is compared with
        // cards[0].
        const practice::PlayedCard& played = hand.cards.at(static_cast<std::size_t>(cardPosition - 1));
        // The server is asked by the key of the square, not by its number. A free square counts as
        // covered in the game, so the server must report it as covered too.
        for (const auto& [dealt, square] : card->Squares())
            if (square->IsDaubOrFree() != played.IsCovered(dealt))
                differences += std::to_string(cardPosition) + ":" + std::to_string(square->Number) + " ";
    }
    return differences;
}

TEST(RoomEvening, ScreenMatchesTheServerAfterEachBall) {
    constexpr struct {
        int width, height;
    } Screens[] = {{2400, 1080}, {2048, 1536}, {1920, 1080}, {1440, 900}};
    // Four rounds go through all screen sizes once, with 1, 2, 3 and 4 cards. Further rounds
    // repeat the same pairs, since both depend on round % 4.
    const int rounds = WantedRounds(4);
    Game game;
    GoToRoom(game);
    // The faults start only after the lobby has been left, so they don't disturb the way into the
    // room.
    game.network->SetFaults({.shortestDelay = 0.05, .longestDelay = 0.7});
    // On this slow network, it isn't clear which button has caused a command.
    game.onBrokenPromise = [](const std::string&) {};
    std::string differences;
    // Each call appends, so a mismatch in an early round isn't lost when later balls agree again.
    game.server.Part<practice::Rooms>().rigging.played = [&](const practice::Hand& hand) {
        differences += Differences(hand);
    };
    RoomPlayer player(game, 1);
    for (int round = 0; round < rounds; ++round) {
        const auto& screen = Screens[round % 4];
        stage::Get<stage::Surface>().Resize(screen.width, screen.height);
        player.Buy(round % 4 + 1);
        player.PlayRound();
    }
    player.ClaimRewards();
    EXPECT_EQ(player.Faults(), "");
    EXPECT_EQ(differences, "");
    // A player who does nothing would also leave both strings empty. A bingo proves that numbers
    // were really read and daubed.
    EXPECT_GT(player.Bingos(), 0);
}

// A player who uses each power-up that is ready must have tried every kind after five rounds.
TEST(RoomEvening, FiveRoundsIntroduceAllPowerUps) {
    Game game;
    GoToRoom(game);
    const auto used = [&] { return game.OnServer().Recall<practice::UsedPowerUps>(); };
    RoomPlayer player(game, 3);
    // Keeps the count after every round, so that a failure shows in which round no new kind was
    // added.
    std::string rounds;
    for (int round = 0; round < 5; ++round) {
        player.Buy(2);
        player.PlayRound();
        rounds += std::to_string(used().kinds_size()) + " ";
    }
    constexpr int Kinds = 11;
    EXPECT_EQ(used().kinds_size(), Kinds) << "after each round: " << rounds;
}

TEST(RoomEvening, FullInventoryOffersEachPowerUpRepeatedly) {
    Game game;
    GoToRoom(game);
    for (int kind = 1; kind <= practice::KindsOfPowerUps; ++kind)
        practice::Grant(game.OnServer(), {{"powerups/" + std::to_string(kind), 50}});
    std::map<std::string, int> uses;
    // Counts by the name of the command. Only requests count, or the answers would be added as
    // well.
    game.server.onTraffic = [&](const practice::Traffic& traffic) {
        if (traffic.kind == practice::Traffic::Request && traffic.name.starts_with("UsePowerup")) ++uses[traffic.name];
    };
    RoomPlayer player(game, 3);
    for (int round = 0; round < 6; ++round) {
        player.Buy(4);
        player.PlayRound();
    }
    // A command that was never sent has no entry, so the loop below can't notice it. The size must
    // be checked too.
    EXPECT_EQ(uses.size(), 11U);
    for (const auto& [name, count] : uses) EXPECT_GE(count, 2) << name;
}

// Only two cards are in view at a time.
TEST(RoomEvening, SixCardsArePlayedBySwipe) {
    Game game({}, "assets", {.seed = 1, .level = 60});
    game.EnterLobby(1);
    Game::GetFeature<RoomFeature>()->JoinRoom(2);
    RoomPlayer player(game, 2);
    player.Buy(6);
    player.PlayRound();
    EXPECT_EQ(player.Faults(), "");
    // A bingo closes its card, so three bingos need at least three cards, more than are in view
    // without a swipe.
    EXPECT_GT(player.Bingos(), 2);
}

TEST(RoomEvening, CardsCanCostCredits) {
    constexpr int CaravanCourt = 4;
    Game game({}, "assets", {.seed = 1, .level = 60});
    game.EnterLobby(1);
    Game::GetFeature<RoomFeature>()->JoinRoom(CaravanCourt);
    game.WaitFor("Buy 2");
    game.Pass(0.5);
    EXPECT_EQ(
        CompareWithScreen({{"Object/CreditPrice", "2|4|6|8"}, {"Price/Coins/CoinPrice", ""}, {"Price/Free", ""}}), "");
    RoomPlayer player(game, 1);
    player.Buy(2);
    EXPECT_EQ(player.Faults(), "");
}

// Each of these rooms has its own kind of cards. The game and the server must agree on their squares.
TEST(RoomEvening, EveryKindOfCardCanBePlayed) {
    Game game({}, "assets", {.seed = 1, .level = 60});
    game.EnterLobby(1);
    // The text isn't empty, so a room in which the hook never runs fails instead of passing
    // unnoticed. The text is put back after each room.
    std::string differences = "never played";
    game.server.Part<practice::Rooms>().rigging.played = [&](const practice::Hand& hand) {
        differences = Differences(hand);
    };
    for (int room = 8; room <= 15; ++room) {
        SCOPED_TRACE(room);
        Game::GetFeature<RoomFeature>()->ForceJoinRoom(room);
        // The rules of the room are shown first.
        game.WaitFor("Got it");
        RoomPlayer player(game, static_cast<std::uint32_t>(room));
        // Rooms 8 to 11 get 1, 2, 3 and 4 cards, and rooms 12 to 15 the same again.
        player.Buy(room % 4 + 1);
        player.PlayRound();
        EXPECT_EQ(player.Faults(), "");
        player.ClaimRewards();
        game.WaitFor("Buy 1");
        EXPECT_EQ(std::exchange(differences, "never played"), "");
    }
}

// Even if the purchase is refused, late or lost, the player gets the cards in the end, and pays for them once.
TEST(RoomEvening, FailedPurchasesAreRecovered) {
    Game game;
    practice::Server& server = game.server;
    // The mishaps are functions because each affects only the next purchase. It has to be armed
    // just before the button is pressed.
    const std::pair<const char*, std::function<void()>> mishaps[] = {
        {"It is refused", [&] { server.RefuseNext("purchase_cards", 1); }},
        {"It takes its time", [&] { server.DelayNext("purchase_cards", 8); }},
        {"The answer is lost", [&] { server.DropNextAnswer("purchase_cards"); }},
    };
    GoToRoom(game);
    game.WaitFor("Buy 2");
    for (const auto& [what, happen] : mishaps) {
        SCOPED_TRACE(what);
        game.Pass(1);
        happen();
        game.Press("Buy 2");
        // This is longer than the delay of 8, so even the late answer has arrived before the
        // screen is read.
        game.Pass(15);
        if (game.Shows("DefaultSystemAlert")) game.Press("Close");
        RoomPlayer roomPlayer(game, 1);
        // If the button is still there, the purchase has failed and is tried again. Otherwise the
        // cards have already been bought, and the round can simply be played.
        if (game.Shows("Buy 2")) roomPlayer.Buy(2);
        roomPlayer.PlayRound();
        EXPECT_EQ(roomPlayer.Faults(), "");
        roomPlayer.ClaimRewards();
        game.WaitFor("Buy 2");
        practice::Player& player = *server.FindPlayer(Game::GetFeature<UserStateFeature>()->GetUserId());
        // Waits until the game's own count of coins equals that of the server, whichever way the
        // purchase went.
        game.WaitUntil([&] { return Game::Held(ItemType::Coins) == practice::Held(player, "coins"); },
            "the same balance on the server");
    }
}

// Balls are called while a claim is open. The player must still be able to daub their numbers afterwards.
TEST(RoomEvening, SlowOrRefusedClaimsDontBlockTheRound) {
    Game game;
    GoToRoom(game);
    const auto square = [](int card, int position) {
        return Game::GetFeature<BoardFeature>()->FindCard(card)->FindSquare(position);
    };
    // Call the first column of the first card, then the second column of the second card.
    game.server.Part<practice::Rooms>().rigging.draw = [&](std::vector<int>& balls) {
        // Each number is moved to the front, so the last one moved is called first. Counting down
        // from 9 to 0 therefore gives positions 1 to 5 of card 1, then 6 to 10 of card 2. For i =
        // 7, the square is position 8 on card 2.
        for (int i = 9; i >= 0; --i) {
            const int number = square(i / 5 + 1, i + 1)->Number;
            // Rotating moves one ball to the front and shifts those before it by one place, so no
            // ball is lost or doubled.
            std::rotate(balls.begin(), std::ranges::find(balls, number), std::ranges::find(balls, number) + 1);
        }
    };
    const auto daub = [&](int card, int position) {
        game.Press(std::to_string(card) + ":" + std::to_string(square(card, position)->Number));
        EXPECT_TRUE(square(card, position)->IsDaub);
    };
    const auto isCalled = [&](int card, int position) {
        return Game::GetFeature<BallsLineFeature>()->IsAppearedNumber(square(card, position)->Number);
    };
    RoomPlayer(game, 1).Buy(2);
    // Position 5 is the fifth ball, so the other four numbers of the column have been called
    // before it.
    game.WaitUntil([&] { return isCalled(1, 5); }, "a full column");
    for (int position = 1; position <= 5; ++position) daub(1, position);
    const auto shines = [] {
        const auto card = stage::Get<stage::Scene>().Find("Bingo 1")->FindInParents<CardBaseView>();
        return card->BingoButtonAlertAnim()->IsPlaying();
    };
    game.server.RefuseNext("bingo", 7);
    game.Press("Bingo 1");
    game.Pass(0.5);
    EXPECT_TRUE(shines()) << "the bingo can be claimed again after an error";
    game.server.Part<practice::Rooms>().rigging.falseClaims = 1;
    game.Press("Bingo 1");
    // After a wrong claim the button counts down for some seconds, so the wait is longer than
    // after a refusal.
    game.Pass(4);
    EXPECT_TRUE(shines()) << "the bingo can be claimed again after a wrong answer";
    game.server.DelayNext("bingo", 8);
    game.Press("Bingo 1");
    game.Pass(0.5);
    EXPECT_FALSE(shines()) << "the button must not light up while a claim is pending";
    // Together with the half second above, this is more than the delay of 8, so the claim has been
    // answered.
    game.Pass(8);
    EXPECT_FALSE(RoomPlayer::Look().BingoButtons.contains(1));
    // Position 7 is the seventh ball. Once it has been called, position 6 has been called too, and
    // both can be daubed.
    ASSERT_TRUE(isCalled(2, 7));
    daub(2, 6);
    daub(2, 7);
}

// After each interruption, the round must go on. At the end, cards must be for sale again.
TEST(RoomEvening, RoundContinuesAfterInterruptions) {
    Game game;
    const auto hide = [](bool isHidden) { Game::GetService<MonoService>()->OnApplicationPauseEvent.Raise(isHidden); };
    const std::pair<const char*, std::function<void()>> interruptions[] = {
        {"The connection is lost and comes back",
            [&] {
                game.network->SetReachable(false);
                game.Pass(5);
                game.network->SetReachable(true);
            }},
        {"The window is hidden for a minute",
            [&] {
                hide(true);
                // The whole minute goes by in a single step, while Pass is used for the other
                // waits.
                stage::Get<stage::Loop>().Step(60);
                hide(false);
            }},
    };
    GoToRoom(game);
    RoomPlayer player(game, 1);
    for (const auto& [what, interrupt] : interruptions) {
        SCOPED_TRACE(what);
        player.Buy(2);
        game.WaitUntil([&] { return RoomPlayer::Look().NewestBall > 0; }, "the first ball");
        // Plays for 20 times 0.3, about 6 seconds, so that the interruption comes in the middle of
        // a round and not before it.
        for (int look = 0; look < 20; ++look) {
            game.Pass(0.3);
            player.PlayOn();
        }
        interrupt();
        player.PlayRound();
        EXPECT_EQ(player.Faults(), "");
    }
    player.ClaimRewards();
    game.WaitFor("Buy 1");
}

}  // namespace
}  // namespace Engine
