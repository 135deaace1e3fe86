#pragma once

#include "framework/core/environment_config.h"

namespace Foundation {

// What the program asks for before the first client starts, in place of the build's own environment.
inline std::optional<EnvironmentConfig::Environment> ChosenEnvironment;

}  // namespace Foundation
