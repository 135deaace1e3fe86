#include "game/boosters/timed_booster_feature.h"

namespace Engine {

STAGE_REGISTER(TimedBoosterConfig);

}  // namespace Engine
