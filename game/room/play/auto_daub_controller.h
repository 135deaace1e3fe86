#pragma once

#include "game/room/empty_controller.h"

namespace Engine {

// Daubs what is called, for players who bought that.
class AutoDaubController final : public EmptyController {};

}  // namespace Engine
