// The game of a room, for which its cards bring tokens.
#pragma once

#include "protocol/cmdDataRoomInfo.pb.h"

namespace practice {

class Player;
struct RoomRules;

// For a new start of the client: what he has begun ends now. He gets what he would have got, or his tokens back.
void EndOpenMinigames(Player& player);

// Then it is played before the next round.
bool CanPlayMinigame(Player& player, int roomId);

// What the cards of a room can bring.
void TellTokens(const RoomRules& room, pellavo::RoomInfoResponse_RoomData& data);

}  // namespace practice
