#pragma once

#include "game/room/empty_controller.h"

namespace Engine {

// Who has won how much in this room.
class LeaderBoardController final : public EmptyController {};

}  // namespace Engine
