// Sagas: railways that tell a story. Each track is played in rooms of its own, which take turns.
#pragma once

namespace practice {

class Player;

// Whether the player may enter this room. For a saga's room, the player must have reached the level of its track, and
// the saga must be running. Staff may enter even if it isn't running. Always true for other rooms: only the client
// checks their levels.
bool HasTicket(Player& player, int roomId);

bool IsSagaRoom(int roomId);
// Whether chests are doubled in this room, as in a happy hour.
bool HasTwinChests(int roomId);

}  // namespace practice
