// The loyalty button in the lobby, to which status points fly. Null while the player is elsewhere.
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
