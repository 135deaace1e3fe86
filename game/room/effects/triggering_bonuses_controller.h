#pragma once

#include "game/room/empty_controller.h"

namespace Engine {

// Plays out the bonuses that daubs have set off.
class TriggeringBonusesController final : public EmptyController {};

}  // namespace Engine
