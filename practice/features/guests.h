// Guests: players who have accepted another player's invitation. A guest takes a seat in the inviter's front row, and
// earns gifts for the inviter by playing.
#pragma once

#include <string>

#include "practice/company.h"

namespace practice {

class Player;

// Call this when a guest's name, picture, level or social network has changed. Tells the inviter's client.
void NotifyInviter(Player& guest);
// Moves the guests when two accounts are merged.
void TakeOverGuests(Player& from, Player& to);

// The level of a bot, as this player sees it. Newcomers whom the player has invited gain XP with each round that the
// player plays. All other bots keep their level.
int LevelOfRegular(Player& player, int userId);

// Call this when a player writes to the Messenger. If the line has the player's invitation link, a newcomer arrives
// soon, but only one a day. If it has a link that asks for gifts, the next gift of that kind is sent immediately.
// Returns what the Messenger can answer, or null if there is no link.
const Lines* GiveToMessenger(Player& player, const std::string& line);

}  // namespace practice
