#include "game/offers/stamp_view.h"

namespace Engine {

STAGE_REGISTER(StampView);

}  // namespace Engine
