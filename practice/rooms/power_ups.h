// What power-ups do to somebody's cards. Each of the player's commands is answered here.
#pragma once

#include <string>
#include <vector>

#include "practice/rooms/hand.h"

namespace practice {

class Player;

// What is known of the balls while a game runs.
struct Draw {
    std::set<int> called;
    // In the order in which they will come.
    std::vector<int> coming;
};

// The next ones that a player takes into a game, by their ids: six of his stock, kinds that he has never used first.
std::vector<std::string> PackPowerUps(Player& player);

// Squares that can still be won, the first ones soonest. What was called already comes last, and only if there is
// nothing else.
std::vector<int> OpenSquares(const PlayedCard& card, const Draw& draw, Chance& chance);

// The turn of the columns that brings a card closest to a bingo, out of many.
std::map<int, int> BestShifts(const PlayedCard& card, Chance& chance);

}  // namespace practice
