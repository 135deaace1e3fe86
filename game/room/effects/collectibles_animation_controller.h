#pragma once

#include "game/room/empty_controller.h"

namespace Engine {

// Collectibles fly to their cards.
class CollectiblesAnimationController final : public EmptyController {};

}  // namespace Engine
