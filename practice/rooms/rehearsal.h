// The first rounds of a new player, in a room of his own. They go well, and end when he has all its souvenirs.
#pragma once

#include <vector>

#include "practice/rooms/cards.h"

namespace practice {

class Player;

void BeginTutorial(Player& player);
bool IsTutorialRoom(int roomId);

// Reorders the balls, so that the first is his and each card has its row in time.
void Rehearse(std::vector<int>& balls, const std::vector<Card>& cards);

// Each card carries one that he does not have yet.
void AddSouvenirs(Player& player, std::vector<Card>& cards);
// With a bingo he is ready for more cards.
void EndRehearsal(Player& player, bool hasWon);

// What he was promised for the last one, unless he has it already.
void PayForTutorial(Player& player);

}  // namespace practice
