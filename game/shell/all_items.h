// All types of items that a player can own.
#pragma once

#include "framework/engine.h"

namespace Foundation {
class ServiceResolver;
}

namespace Engine {

// Adds the features of all kinds of items to the inventory. Call this before the features start.
void AddAllItems(const ServiceResolver& services);

}  // namespace Engine
