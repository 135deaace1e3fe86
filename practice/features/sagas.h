// Lines that tell a story. Each track plays in rooms of its own, which take turns.
#pragma once

namespace practice {

class Player;

// Not for whoever isn't far enough for the track that plays there, and for nobody while its saga doesn't run. Other
// rooms need none.
bool HasTicket(Player& player, int roomId);

bool IsSagaRoom(int roomId);
// Chests are found in pairs there, as in a happy hour.
bool HasTwinChests(int roomId);

}  // namespace practice
