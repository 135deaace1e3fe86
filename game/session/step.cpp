#include "game/session/step.h"

#include "framework/core/operations_queue.h"

namespace Engine {

void AddSteps(OperationsQueue queue, const Steps& steps, const std::shared_ptr<ServiceResolver>& services) {
    // Make each step a branch of its own, so that the log shows its name.
    for (const Step& step : steps)
        queue.Branch(step.Name, step.IsParallel)
            .Add([&step, services](ResultCallback done) { step.Run(*services, std::move(done)); }, false,
                step.IsOptional)
            .Finally();
}

}  // namespace Engine
