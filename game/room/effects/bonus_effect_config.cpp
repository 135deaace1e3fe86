/*
 * Registers the bonus config asset type with the stage engine.
 */
#include "game/room/effects/bonus_effect_config.h"

namespace Engine {

STAGE_REGISTER(BonusEffectConfig);

}  // namespace Engine
