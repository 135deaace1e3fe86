// Takes the player from the road to the lobby when the saga is over.
#pragma once

#include "framework/engine.h"
#include "framework/ui/controller.h"

namespace Engine {

class SagaLifetimeController final : public BaseController<> {
    void OnInitialize(ResultCallback operationComplete) override;
};

}  // namespace Engine
