// Which game server this build talks to.
#pragma once

#include <optional>

#include "framework/core/base_config.h"

namespace Foundation {

class EnvironmentConfig final : public DomainConfig {
public:
    // The names are used as folder names and as values of the preference "environment".
    enum class Environment { development, integration, qa, staging, production };

    // Returns the environment that is saved in the preference "environment". If none is saved, returns the build's own.
    // Nullopt if the saved name is unknown.
    std::optional<Environment> GetEnvironment() const;
    Environment GetInitialEnvironment() const { return _environment; }
    // Saves the environment to use. It takes effect at the next start.
    static void SetEnvironment(Environment environment);

private:
    Environment _environment = Environment::development;

    STAGE_DESCRIBE(EnvironmentConfig, (DomainConfig), _environment)
    BOOST_DESCRIBE_NESTED_ENUM(Environment, development, integration, qa, staging, production)
};

}  // namespace Foundation
