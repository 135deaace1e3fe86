#pragma once

#include "game/room/empty_controller.h"

namespace Engine {

// What the players in the room say.
class RoomChatController final : public EmptyController {};

}  // namespace Engine
