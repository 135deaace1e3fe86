// Where the player's curtain hangs in the lobby: status points fly there. Nothing while he is elsewhere.
#pragma once

#include "stage/core/ref.h"
#include "stage/scene/transform.h"

namespace stage {
class Stage;
}

namespace Engine {

struct CurtainPlace {
    explicit CurtainPlace(stage::Stage&) {}

    stage::Ref<stage::Transform> Lobby;
};

}  // namespace Engine
