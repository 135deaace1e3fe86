// The state in which the player is on the treasure island.
#pragma once

#include "framework/engine.h"
#include "framework/states/fsm_state.h"

namespace Engine {

class TreasureIslandState final : public FSMState {
    void OnStateEnter(ResultCallback onComplete) override;
};

}  // namespace Engine
