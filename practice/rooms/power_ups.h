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

// Fills up what a player has at hand, and tells what is new there, by their ids. Up to six of his stock, as many kinds
// as there are, those first that he has never used, then those that he has not used for the longest time. What would
// double something twice, or bring nitro twice or with nothing to charge, waits for the next round.
std::vector<std::string> PackPowerUps(Player& player, Hand& hand);

// Squares that can still be won, the first ones soonest. What was called already comes last, and only if there is
// nothing else.
std::vector<int> OpenSquares(const PlayedCard& card, const Draw& draw, Chance& chance);

// The turn of the columns that brings a card closest to a bingo, out of many. None for one that has it as soon as all
// that is called is daubed.
std::map<int, int> BestShifts(const PlayedCard& card, const std::set<int>& called, Chance& chance);

}  // namespace practice
