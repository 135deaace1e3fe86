// Which game server this build talks to.
#pragma once

#include <optional>

#include "framework/core/base_config.h"

namespace Foundation {

class EnvironmentConfig final : public DomainConfig {
public:
    // The names are folder names and preference values.
    enum class Environment { development, integration, qa, staging, production };

    // The build's own choice, unless the preference "environment" names another one. Nothing when that is no name.
    std::optional<Environment> GetEnvironment() const;
    Environment GetInitialEnvironment() const { return _environment; }
    // Takes effect at the next start.
    static void SetEnvironment(Environment environment);

private:
    Environment _environment = Environment::development;

    STAGE_DESCRIBE(EnvironmentConfig, (DomainConfig), _environment)
    BOOST_DESCRIBE_NESTED_ENUM(Environment, development, integration, qa, staging, production)
};

}  // namespace Foundation
