// A step on the way from one main state of the game to the next. shell/steps.cpp lists all of them.
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "framework/core/feature_resolver.h"
#include "framework/core/result.h"
#include "framework/engine.h"

namespace Foundation {
class OperationsQueue;
}

namespace Engine {

struct Step {
    std::string Name;
    std::function<void(const ServiceResolver& services, ResultCallback done)> Run;
    // Whether the step starts together with the one before it.
    bool IsParallel = false;
    // Whether the next steps run even if this one fails. The failure is logged.
    bool IsOptional = false;
};
using Steps = std::vector<Step>;

// The list must outlive the queue.
void AddSteps(OperationsQueue queue, const Steps& steps, const std::shared_ptr<ServiceResolver>& services);

// Returns the service or feature that carries out a step.
template <class T>
std::shared_ptr<T> OwnerOfStep(const ServiceResolver& services) {
    if constexpr (std::derived_from<T, IFeatureService>) return services.Require<FeatureResolver>()->Require<T>();
    else return services.Require<T>();
}

// Makes an operation run in the background: its step ends immediately.
template <class T, class... Args>
auto Unawaited(void (T::*operation)(Args...)) {
    return [operation](const ServiceResolver& services, const ResultCallback& done) {
        (OwnerOfStep<T>(services).get()->*operation)(std::decay_t<Args>()...);
        done({});
    };
}

// Creates a step that starts when all steps before it have ended.
template <class Run>
    requires std::invocable<Run, const ServiceResolver&, ResultCallback>
Step Then(std::string name, Run run) {
    return {.Name = std::move(name), .Run = std::move(run)};
}
template <class T, class Callback>
Step Then(std::string name, void (T::*operation)(Callback)) {
    return Then(std::move(name), [operation](const ServiceResolver& services, ResultCallback done) {
        (OwnerOfStep<T>(services).get()->*operation)(std::move(done));
    });
}
template <class Run>
Step And(std::string name, Run run) {
    Step step = Then(std::move(name), std::move(run));
    step.IsParallel = true;
    return step;
}
template <class Run>
Step ThenOptional(std::string name, Run run) {
    Step step = Then(std::move(name), std::move(run));
    step.IsOptional = true;
    return step;
}
template <class Run>
Step AndOptional(std::string name, Run run) {
    Step step = And(std::move(name), std::move(run));
    step.IsOptional = true;
    return step;
}

}  // namespace Engine
