// Whom players have invited. A guest takes a seat in his inviter's front row, and brings him presents by playing on.
#pragma once

#include <string>

#include "practice/company.h"

namespace practice {

class Player;

// His name, picture, level or social network has changed.
void TellInviter(Player& guest);
// When two accounts become one.
void TakeOverGuests(Player& from, Player& to);

// Newcomers learn with the player who has invited them. All other regulars stay as they are.
int LevelOfRegular(Player& player, int userId);

// The Messenger is told something. With the player's invitation he fetches a newcomer, one a day; when presents are
// asked for, he brings the next one of that kind at once. Gives what he answers; nothing when there was no link in it.
const Lines* GiveToMessenger(Player& player, const std::string& line);

}  // namespace practice
