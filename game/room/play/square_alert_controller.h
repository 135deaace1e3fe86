#pragma once

#include "game/room/empty_controller.h"

namespace Engine {

// Lets squares blink that should have been daubed.
class SquareAlertController final : public EmptyController {};

}  // namespace Engine
