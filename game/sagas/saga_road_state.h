// The player is on the road of a saga, until he plays or goes back to the lobby.
#pragma once

#include "framework/engine.h"
#include "framework/states/fsm_state.h"

namespace Engine {

class SagaRoadState final : public FSMState {
    void OnStateEnter(ResultCallback onComplete) override;
};

}  // namespace Engine
