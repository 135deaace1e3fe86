// Class names as logs show them.
#pragma once

#include <string>
#include <typeindex>

#include "framework/engine.h"

namespace Foundation {

// "Foundation::ITimerService"
std::string FullName(std::type_index type);
// "ITimerService"
std::string SimpleName(std::type_index type);

}  // namespace Foundation
