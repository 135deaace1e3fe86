// Nobody stays on the road of a saga that is over.
#pragma once

#include "framework/engine.h"
#include "framework/ui/controller.h"

namespace Engine {

class SagaLifetimeController final : public BaseController<> {
    void OnInitialize(ResultCallback operationComplete) override;
};

}  // namespace Engine
