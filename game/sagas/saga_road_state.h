// The state in which the player is on the road of a saga.
#pragma once

#include "framework/engine.h"
#include "framework/states/fsm_state.h"

namespace Engine {

class SagaRoadState final : public FSMState {
    void OnStateEnter(ResultCallback onComplete) override;
};

}  // namespace Engine
