// Covered squares are drawn as connected areas: how a square looks follows from which of its neighbours are covered.
#pragma once

#include "game/round/square_sides.h"

namespace Engine {

// Shows the object that goes with these sides. Where a template has none for exactly them, it is the one that covers
// most of them.
void ActivateGOPerNeighbours(SquareGOPerNeighbours& objects, SquareSidesPerNeighbours sides);

// Of exactly these sides. It may be missing.
const std::shared_ptr<const stage::Sprite>& GetSpritePerNeighbours(
    const SquareSpritesPerNeighbours& sprites, SquareSidesPerNeighbours sides);

}  // namespace Engine
