// Names of classes, for logs.
#pragma once

#include <string>
#include <typeindex>

#include "framework/engine.h"

namespace Foundation {

// Returns "Foundation::ITimerService", for example.
std::string FullName(std::type_index type);
// Returns "ITimerService", for example.
std::string SimpleName(std::type_index type);

}  // namespace Foundation
