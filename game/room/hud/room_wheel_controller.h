#pragma once

#include "game/room/empty_controller.h"

namespace Engine {

// The paid wheel of fortune.
class RoomWheelController final : public EmptyController {};

}  // namespace Engine
