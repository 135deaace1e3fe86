// The player is on the island, until he goes back to his room or the lobby.
#pragma once

#include "framework/engine.h"
#include "framework/states/fsm_state.h"

namespace Engine {

class TreasureIslandState final : public FSMState {
    void OnStateEnter(ResultCallback onComplete) override;
};

}  // namespace Engine
