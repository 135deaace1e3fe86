#pragma once

#include "stage/core/enum.h"

namespace Engine {

// The direction in which the cards move: `Right` brings the card on the left to the middle.
enum class Direction { None = 0, Left = -1, Right = 1 };
BOOST_DESCRIBE_ENUM(Direction, None, Left, Right)

}  // namespace Engine
