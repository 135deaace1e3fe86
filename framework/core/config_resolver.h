// The registry of configurations. It finds each by its class, in a folder that depends on the kind of configuration and
// on the environment.
#pragma once

#include <concepts>
#include <memory>
#include <string>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "framework/core/base_config.h"
#include "framework/core/client_config.h"
#include "framework/core/environment_config.h"

namespace Foundation {

// Must be held by a std::shared_ptr.
class ConfigResolver final : public std::enable_shared_from_this<ConfigResolver> {
public:
    using Environment = EnvironmentConfig::Environment;

    // Throws if there is no EnvironmentConfig: the client wouldn't know which server to use.
    ConfigResolver();

    // Reads the configuration on the first call, and shares it from then on. Null if its file is missing or damaged. T
    // needs STAGE_REGISTER in its source file.
    template <std::derived_from<BaseConfig> T>
    std::shared_ptr<const T> GetConfig() {
        return std::static_pointer_cast<const T>(Find(T::Kind, typeid(T)));
    }

    // Replaces the configuration that comes with the game. Tests use this to change single values.
    template <std::derived_from<BaseConfig> T>
    void SetConfig(T config) {
        _configs[typeid(T)] = std::make_shared<const T>(std::move(config));
    }

    Environment GetEnvironment() const { return _environment; }
    // The server environment, such as "staging".
    const std::string& EnvironmentName() const { return _environmentName; }
    // Whether this is a debug build, or a build for any environment except production. If main() has set
    // `ChosenEnvironment`, only that environment counts: true unless it is production.
    bool IsDebug() const { return _isDebug; }

    const EnvironmentConfig& GetEnvironmentConfig() const { return *_environmentConfig; }
    const ClientConfig& GetClientConfig() const { return *_clientConfig; }

private:
    std::shared_ptr<const stage::Asset> Find(ConfigKind kind, std::type_index type);
    // Returns the folders to search, in order.
    std::vector<std::string> FoldersOf(ConfigKind kind) const;

    std::unordered_map<std::type_index, std::shared_ptr<const stage::Asset>> _configs;
    std::shared_ptr<const EnvironmentConfig> _environmentConfig;
    std::shared_ptr<const ClientConfig> _clientConfig;
    Environment _environment = Environment::development;
    std::string _environmentName;
    bool _isDebug = false;
};

}  // namespace Foundation
