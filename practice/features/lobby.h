#pragma once

namespace practice {

class Player;

// Remembers the room that the player has entered. The lobby opens there at the next start.
void RememberVisit(Player& player, int roomId);

}  // namespace practice
