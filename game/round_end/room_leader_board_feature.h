// Who plays in the room, and who has won. So far nobody shows it.
#pragma once

#include "framework/core/base_feature.h"

namespace pellavo {
class JoinRoomResponse;
}

namespace Engine {

class RoomLeaderBoardFeature final : public BaseFeature {
public:
    void OnJoinedRoom(const pellavo::JoinRoomResponse&) {}
};

}  // namespace Engine
