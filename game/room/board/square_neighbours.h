// Daubed squares are drawn as connected areas: the look of a square depends on which of its neighbours are daubed.
#pragma once

#include "game/round/square_sides.h"

namespace Engine {

// Shows the object for exactly these sides or, if the template has none, the object that covers most of them.
void ActivateGOPerNeighbours(SquareGOPerNeighbours& objects, SquareSidesPerNeighbours sides);

// Returns the image for exactly these sides. It may be null.
const std::shared_ptr<const stage::Sprite>& GetSpritePerNeighbours(
    const SquareSpritesPerNeighbours& sprites, SquareSidesPerNeighbours sides);

}  // namespace Engine
