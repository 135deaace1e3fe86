#pragma once

#include "game/round/power_ups_feature.h"

namespace Engine {

class UsePowerUpController;

// The kinds that need no choice.
void UseAtOnce(PowerUpType type, UsePowerUpController& use);

}  // namespace Engine
