#pragma once

#include "game/round/power_ups_feature.h"

namespace Engine {

class UsePowerUpController;

// Uses a power-up that needs no choice by the player.
void UseImmediately(PowerUpType type, UsePowerUpController& use);

}  // namespace Engine
