/*
 * Keeps the chosen environment in the preferences under one key, which the reader and the writer
 * share. ConfigResolver reads it in its constructor and falls back to the build's own environment
 * on nullopt.
 */
#include "framework/core/environment_config.h"

#include "stage/core/log.h"
#include "stage/core/stage.h"
#include "stage/system/preferences.h"

namespace Foundation {

// Without this, ConfigResolver can't find the type, and its constructor throws.
STAGE_REGISTER(EnvironmentConfig);

namespace {
constexpr std::string_view ENVIRONMENT = "environment";
}

std::optional<EnvironmentConfig::Environment> EnvironmentConfig::GetEnvironment() const {
    const std::string name = stage::Get<stage::Preferences>().GetString(ENVIRONMENT);
    if (name.empty()) return _environment;
    if (name == "dev") return Environment::development;
    // ParseEnum also accepts numbers, even those that belong to no environment.
    const auto environment = stage::ParseEnum<Environment>(name);
    // Relies on development being the first enumerator and production the last: "3" gives staging,
    // while "7" is refused.
    if (environment && *environment >= Environment::development && *environment <= Environment::production)
        return environment;
    stage::LogError("[Config][Environment] Failed to parse environmentName " + name);
    return std::nullopt;
}

void EnvironmentConfig::SetEnvironment(Environment environment) {
    auto& preferences = stage::Get<stage::Preferences>();
    preferences.SetString(ENVIRONMENT, stage::EnumName(environment));
    preferences.Save();
}

}  // namespace Foundation
