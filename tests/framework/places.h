// Two application states without screens.
#pragma once

#include "framework/states/fsm_state.h"
#include "stage/core/enum.h"

namespace Foundation {

enum class Place { Lobby, Room };
// A new place must be added here too, or code that reads the description won't find it.
BOOST_DESCRIBE_ENUM(Place, Lobby, Room)
enum class Way { ToLobby, ToRoom };
BOOST_DESCRIBE_ENUM(Way, ToLobby, ToRoom)

class PlaceState final : public FSMState {
    // Completes within the call, so entering takes no time.
    void OnStateEnter(ResultCallback onComplete) override { onComplete({}); }
};

}  // namespace Foundation
