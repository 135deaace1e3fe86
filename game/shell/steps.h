// What is prepared between sign-in and lobby, step by step. A feature that needs something fetched adds its line to a
// list in steps.cpp:
//
//     And("FetchSagas", &SagaFeature::FetchSagas),
#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "framework/core/result.h"
#include "framework/engine.h"

namespace Foundation {
class OperationsQueue;
class ServiceResolver;
}  // namespace Foundation

namespace Engine {

struct Step {
    std::string Name;
    // Starts together with the step before it.
    bool IsParallel = false;
    std::function<void(const ServiceResolver& services, ResultCallback done)> Run;
};
using Steps = std::vector<Step>;

// The player's state needs the connection, his level the state, and most features both.
extern const Steps LoadContent;
extern const Steps SocketInitialization;
extern const Steps InitializePreFeatures;
extern const Steps FetchFeatures;

void AddSteps(OperationsQueue queue, const Steps& steps, const std::shared_ptr<ServiceResolver>& services);

}  // namespace Engine
