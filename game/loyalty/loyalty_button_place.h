// The place of the lobby's loyalty button, to which status points fly. Null while the lobby isn't open.
#pragma once

#include "stage/core/ref.h"
#include "stage/scene/transform.h"

namespace stage {
class Stage;
}

namespace Engine {

struct LoyaltyButtonPlace {
    explicit LoyaltyButtonPlace(stage::Stage&) {}

    stage::Ref<stage::Transform> Lobby;
};

}  // namespace Engine
