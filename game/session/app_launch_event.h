// Reports to analytics that the program has started, before the player signs in. This also counts runs that end during
// loading.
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
    // The address to which the event is sent, on the server of the current environment. Empty if no address is
    // configured.
    std::string ServerUrl() const;

private:
    std::string _serverUrl;

    STAGE_DESCRIBE(AnalyticAppLaunchEventConfig, (BaseServiceConfig), _serverUrl)
};

// Sends the event. Keep the returned request until it has been sent; its answer doesn't matter. Returns null if the
// event is switched off or has no address.
std::unique_ptr<stage::WebRequest> SendAppLaunched(const ServiceResolver& services, ConfigResolver& configs);

}  // namespace Engine
