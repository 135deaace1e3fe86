// Error codes of RoomFeature::JoinRoom that callers need to tell apart.
#pragma once

namespace Engine {

// The player is already in a room, or is joining one. That needs no error message.
constexpr int AlreadyInRoom = -1;

}  // namespace Engine
