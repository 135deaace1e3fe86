// Runs an action once, late in the frame, however often it was requested.
#pragma once

#include <functional>

#include "framework/core/mono_service.h"
#include "framework/ui/controller.h"

namespace Foundation {

class ActionUpdateSyncController final : public BaseController<> {
public:
    // Runs the action at the next LateUpdate. Replaces an earlier action that hasn't run yet.
    void Sync(std::function<void()> action) { _action = std::move(action); }

private:
    void OnInitialize(ResultCallback operationComplete) override {
        Keep(GetMonoService()->OnLateUpdate.Subscribe([this](double) {
            if (const auto action = std::exchange(_action, {})) action();
        }));
        if (operationComplete) operationComplete({});
    }

    std::function<void()> _action;
};

}  // namespace Foundation
