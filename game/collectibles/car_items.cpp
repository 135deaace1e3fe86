/*
 * Registers CarAvatarItemConfig, whose members are all defined in the header.
 */
#include "game/collectibles/car_items.h"

namespace Engine {

STAGE_REGISTER(CarAvatarItemConfig);

}  // namespace Engine
