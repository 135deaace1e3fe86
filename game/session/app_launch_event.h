// The first thing that is heard of a run, also when it ends a moment later.
#pragma once

#include <memory>
#include <string>

#include "framework/core/base_config.h"
#include "framework/engine.h"

namespace Foundation {
class ConfigResolver;
class ServiceResolver;
}  // namespace Foundation
namespace stage {
class WebRequest;
}

namespace Engine {

class AnalyticAppLaunchEventConfig final : public BaseServiceConfig {
public:
    // On this run's server. Nothing when nobody wants to know.
    std::string ServerUrl() const;

private:
    std::string _serverUrl;

    STAGE_DESCRIBE(AnalyticAppLaunchEventConfig, (BaseServiceConfig), _serverUrl)
};

// Whoever keeps the request lets it arrive. Nobody waits for the answer; nothing when nobody wants to know.
std::unique_ptr<stage::WebRequest> SendAppLaunched(const ServiceResolver& services, ConfigResolver& configs);

}  // namespace Engine
