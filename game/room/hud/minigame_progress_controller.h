#pragma once

#include "game/room/empty_controller.h"

namespace Engine {

// How far the room's minigame is.
class MiniGameProgressController final : public EmptyController {};

}  // namespace Engine
