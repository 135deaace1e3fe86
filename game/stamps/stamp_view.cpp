#include "game/stamps/stamp_view.h"

namespace Engine {

STAGE_REGISTER(StampView);

}  // namespace Engine
