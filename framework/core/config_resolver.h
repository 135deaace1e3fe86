// The registry of configurations: finds each by its class, in the folder that its kind and the environment select.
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

// Held by std::shared_ptr.
class ConfigResolver final : public std::enable_shared_from_this<ConfigResolver> {
public:
    using Environment = EnvironmentConfig::Environment;

    // Throws without an EnvironmentConfig: the client would not know where to play.
    ConfigResolver();

    // Read once, then shared. Nothing when there is no such file. T is registered in its source, with STAGE_REGISTER.
    template <std::derived_from<BaseConfig> T>
    std::shared_ptr<const T> GetConfig() {
        return std::static_pointer_cast<const T>(Find(T::Kind, typeid(T)));
    }

    // Puts a configuration in place of the shipped one: for tests, which change one value and leave the rest.
    template <std::derived_from<BaseConfig> T>
    void SetConfig(T config) {
        _configs[typeid(T)] = std::make_shared<const T>(std::move(config));
    }

    Environment GetEnvironment() const { return _environment; }
    // "staging"
    const std::string& EnvironmentName() const { return _environmentName; }
    // The program was made for another environment than production, or for development. What is chosen in the game
    // later does not count.
    bool IsDebug() const { return _isDebug; }

    const EnvironmentConfig& GetEnvironmentConfig() const { return *_environmentConfig; }
    const ClientConfig& GetClientConfig() const { return *_clientConfig; }

private:
    std::shared_ptr<const stage::Asset> Find(ConfigKind kind, std::type_index type);
    // Where to look for one, best place first.
    std::vector<std::string> FoldersOf(ConfigKind kind) const;

    std::unordered_map<std::type_index, std::shared_ptr<const stage::Asset>> _configs;
    std::shared_ptr<const EnvironmentConfig> _environmentConfig;
    std::shared_ptr<const ClientConfig> _clientConfig;
    Environment _environment = Environment::development;
    std::string _environmentName;
    bool _isDebug = false;
};

}  // namespace Foundation
