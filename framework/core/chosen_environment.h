#pragma once

#include "framework/core/environment_config.h"

namespace Foundation {

// The environment that main() has chosen, if any. It overrides the build's environment and the saved one, and is set
// before the first client starts.
inline std::optional<EnvironmentConfig::Environment> ChosenEnvironment;

}  // namespace Foundation
