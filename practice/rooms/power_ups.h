// What power-ups do to a player's cards. The source file answers the commands for using them.
#pragma once

#include <string>
#include <vector>

#include "practice/rooms/hand.h"

namespace practice {

class Player;

// The balls of a running game.
struct Draw {
    std::set<int> called;
    // Balls that are still to come, in order.
    std::vector<int> coming;
};

// Makes power-ups from the player's stock ready for this game until there are six, and returns the ids of the new ones.
// Chooses as many kinds as possible, beginning with those that the player hasn't used for the longest time. Skips
// power-ups that would have no effect: a second one that doubles the same thing, a second nitro, or a nitro with
// nothing to charge.
std::vector<std::string> PackPowerUps(Player& player, Hand& hand);

// Squares that are still open. Squares whose numbers will be called soon are at the beginning, and squares whose
// numbers were already called are at the end.
std::vector<int> OpenSquares(const PlayedCard& card, const Draw& draw, Chance& chance);

// Tries many ways of moving the columns, and returns the one that brings the card closest to a bingo. If the card will
// have a bingo as soon as all called numbers are daubed, the columns stay as they are.
std::map<int, int> BestShifts(const PlayedCard& card, const std::set<int>& called, Chance& chance);

}  // namespace practice
