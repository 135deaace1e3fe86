// Sagas: railways that tell a story. Each track is played in rooms of its own, which take turns.
#pragma once

namespace practice {

class Player;

// Whether the player may enter this room. For a saga's room, the saga must be running, and the player must have the
// level of the track. All other rooms are open to everybody.
bool HasTicket(Player& player, int roomId);

bool IsSagaRoom(int roomId);
// Whether chests come in pairs in this room, as in a happy hour.
bool HasTwinChests(int roomId);

}  // namespace practice
