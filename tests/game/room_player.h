// Simulates a player in a round. The player reads the new ball from the screen, taps squares and bingo buttons
// (sometimes the wrong ones), swipes to the cards that are out of sight, and resizes the window.
//
//     RoomPlayer player(game, seed);
//     player.Buy(4);
//     player.PlayRound();
//     EXPECT_EQ(player.Faults(), "");
#pragma once

#include <functional>
#include <map>
#include <random>
#include <set>
#include <string>
#include <utility>

#include "game/session/state_ids.h"
#include "stage/core/geometry.h"
#include "stage/scene/object.h"
#include "tests/game/game.h"

namespace Engine {

class RoomPlayer {
public:
    // What the screen shows of a round.
    struct Screen {
        struct Square {
            std::string Number;
            bool IsCovered = false;
            // False if the player has to swipe to see the card.
            bool IsInSight = true;
            const stage::Object* Object = nullptr;
        };
        struct BingoButton {
            bool CanBePressed = false;
            const stage::Object* Object = nullptr;
        };
        // The squares, by the number of the card and the position of the square on it. Both are numbered as in the
        // game.
        std::map<std::pair<int, int>, Square> Squares;
        // The bingo buttons, by the number of the card.
        std::map<int, BingoButton> BingoButtons;
        // 0 before the first ball.
        int NewestBall = 0;
        std::string BingosLeft;
        // The called balls, the newest first, such as "B 7".
        std::map<std::size_t, std::string> Balls;
        // The colours behind the numbers on the board. Empty while the player looks at another page.
        std::map<int, stage::Color> Board;
    };

    RoomPlayer(Game& game, std::uint32_t seed);

    // Reads the screen in one pass: hundreds of searches by name would take longer than the round.
    static Screen Look();

    // Buys cards, and waits until they are dealt. Waits for the next round if necessary.
    void Buy(int cards);
    // Plays until the round is over, and the screen with its prizes opens.
    void PlayRound();
    // Claims the prizes of the last round, until the screen with them has closed. The room may still be opening then.
    void ClaimRewards();
    // Looks at the running round once. If a new ball was called, plays it and returns true.
    bool PlayOn();

    int Bingos() const { return _bingos; }
    // Everything that went wrong, such as a difference between the screen and the game's data. Empty if all went well.
    const std::string& Faults() const { return _faults; }
    std::string TakeFaults() { return std::exchange(_faults, {}); }

private:
    bool IsServerPlaying();
    void PlayBall();
    void PlayCardsInSight(const Screen& screen);
    void SwipeToOtherCards(const Screen& screen);
    void ResizeWindow();
    void UsePowerUp();
    void BuyExtras();
    void Compare(const Screen& screen);
    void CompareBalls(const Screen& screen);
    bool Sometimes(double probability) { return std::bernoulli_distribution(probability)(_chance); }
    void Fault(const std::string& what);

    Game& _game;
    std::mt19937 _chance;
    // The numbers that were called in this round, as far as the player has seen them.
    std::set<int> _called{0};
    int _bingos = 0;
    stage::Subscription _wins;
    std::string _faults;
};

}  // namespace Engine
