/*
 * Registers and compiles the asset that holds the tier icons.
 */
#include "game/loyalty/loyalty_feature_assets.h"

#include "stage/screen/texture.h"

namespace Engine {

STAGE_REGISTER(LoyaltyFeatureAssets);

}  // namespace Engine

namespace stage {
STAGE_COMPILE(Engine::LoyaltyFeatureAssets);
}
