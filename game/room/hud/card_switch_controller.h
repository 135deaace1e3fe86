#pragma once

#include "game/room/empty_controller.h"

namespace Engine {

// Shows the cards that are out of sight in small.
class CardSwitchController final : public EmptyController {};

}  // namespace Engine
