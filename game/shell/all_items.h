// Everything that a player can own.
#pragma once

#include "framework/engine.h"

namespace Foundation {
class ServiceResolver;
}

namespace Engine {

// Before the features are started.
void AddAllItems(const ServiceResolver& services);

}  // namespace Engine
