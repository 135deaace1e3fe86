// The rooms' minigames, which are paid for with tokens from bingo cards.
#pragma once

#include "protocol/cmdDataRoomInfo.pb.h"

namespace practice {

class Player;
struct RoomRules;

// Call this when the client starts. Ends minigames that are still open: the player gets what was won so far, or the
// tokens back.
void EndOpenMinigames(Player& player);

// Whether the player has enough tokens for the room's minigame, which is then played before the next round.
bool CanPlayMinigame(Player& player, int roomId);

// Fills in how many tokens can be won with the room's bingo cards.
void DescribeTokens(const RoomRules& room, pellavo::RoomInfoResponse_RoomData& data);

}  // namespace practice
