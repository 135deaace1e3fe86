// The base of controllers that other parts of a round look for, and that have nothing to show yet.
#pragma once

#include "framework/engine.h"
#include "framework/ui/controller.h"

namespace Engine {

class EmptyController : public BaseController<> {
    void OnInitialize(ResultCallback operationComplete) override {
        if (operationComplete) operationComplete({});
    }
};

}  // namespace Engine
