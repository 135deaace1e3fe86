/*
 * Registers SquareSpritesPerNeighboursConfig, the asset type, with the stage library.
 */
#include "game/round/square_sides.h"

#include "stage/screen/texture.h"

namespace Engine {

STAGE_REGISTER(SquareSpritesPerNeighboursConfig);

}  // namespace Engine
