// Somebody who plays by what the screen shows: reads the new ball, taps squares and bingo buttons, sometimes wrongly,
// swipes to the cards that are out of sight, and changes the size of his window.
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
#include "stage/scene/object.h"
#include "tests/game/game.h"

namespace Engine {

class RoomPlayer {
public:
    // What can be seen of a round.
    struct Screen {
        struct Square {
            std::string Number;
            bool IsCovered = false;
            // The others come by swipe.
            bool IsInSight = true;
            const stage::Object* Object = nullptr;
        };
        struct Sign {
            bool CanBePressed = false;
            const stage::Object* Object = nullptr;
        };
        // By card and place, counted as the game does.
        std::map<std::pair<int, int>, Square> Squares;
        // By card.
        std::map<int, Sign> BingoButtons;
        // 0 before the first one.
        int NewestBall = 0;
        std::string BingosLeft;
    };

    RoomPlayer(Game& game, std::uint32_t seed);

    // In one pass: hundreds of looks by name would take longer than the round.
    static Screen Look();

    // Until the cards are there. Waits for the next round if need be.
    void Buy(int cards);
    // Until it is over, and the ride has begun.
    void PlayRound();
    // All that the last round has brought, up to the next cards.
    void ClaimRewards();
    // One look at a round that runs: plays the newest ball, if there is one.
    bool PlayOn();

    int Bingos() const { return _bingos; }
    // Where the screen did not show what the game knows, and anything else that went wrong.
    const std::string& Faults() const { return _faults; }
    std::string TakeFaults() { return std::exchange(_faults, {}); }

private:
    void PlayBall();
    void PlayCardsInSight(const Screen& screen);
    void SwipeToOtherCards(const Screen& screen);
    void ResizeWindow();
    void UsePowerUp();
    void BuyExtras();
    void Compare(const Screen& screen);
    bool Sometimes(double probability) { return std::bernoulli_distribution(probability)(_chance); }
    void Fault(const std::string& what);

    Game& _game;
    std::mt19937 _chance;
    // In this round, as far as he has seen it.
    std::set<int> _called{0};
    int _bingos = 0;
    stage::Subscription _wins;
    std::string _faults;
};

}  // namespace Engine
