// The tutorial: a new player's first rounds, in a room of their own. The balls are in the player's favour. It ends when
// the player has all souvenirs of the room.
#pragma once

#include <vector>

#include "practice/rooms/cards.h"

namespace practice {

class Player;

void BeginTutorial(Player& player);
bool IsTutorialRoom(int roomId);

// Reorders the balls, so that the first one is on a card, and each card has a complete row before the bots claim a
// bingo.
void Rehearse(std::vector<int>& balls, const std::vector<Card>& cards);

// Adds a souvenir to each card: one that the player doesn't have yet.
void AddSouvenirs(Player& player, std::vector<Card>& cards);
// Call this after each round of the tutorial. Players can buy only one card until their first bingo, and two after
// that.
void EndRehearsal(Player& player, bool hasWon);

// Grants the reward for all souvenirs, if it is due and was not granted before.
void PayForTutorial(Player& player);

}  // namespace practice
