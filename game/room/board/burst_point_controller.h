#pragma once

#include "game/room/empty_controller.h"

namespace Engine {

// The marker of a burst point on its square.
class BurstPointController final : public EmptyController {};

}  // namespace Engine
