// The base class of services.
//
//     class FileLoggerService final : public BaseService<FileLoggerConfig> {
//         void Initialize() override;     // subscribe, read the configuration, find other services
//     };
#pragma once

#include "framework/core/config_resolver.h"
#include "framework/core/service_access.h"

namespace Foundation {

class ServiceBase : public IService, public ServiceAccess<ServiceBase> {
public:
    // Starts the service, once. If it is disabled, Initialize isn't called.
    void Init(ServiceResolver& serviceResolver, ConfigResolver& configResolver) override;

    virtual bool IsEnabled() const { return true; }

    // Both registries are null before the service starts and after it has ended. The registry of services is also null
    // if the service is disabled.
    const std::shared_ptr<ServiceResolver>& GetServiceResolver() const { return _serviceResolver; }
    const std::shared_ptr<ConfigResolver>& GetConfigResolver() const { return _configResolver; }

protected:
    virtual void Initialize() {}
    void DisposeOwned() override;
    static void LogMissingConfig(const std::type_info& type);

private:
    std::shared_ptr<ServiceResolver> _serviceResolver;
    std::shared_ptr<ConfigResolver> _configResolver;
    bool _isInitialized = false;
};

// `BaseService<>` has no configuration. A service with a configuration is disabled if the file is missing, or if it
// sets `IsEnabled` to false or `KillSwitch` to true.
template <class TConfig = void>
class BaseService : public ServiceBase {
public:
    bool IsEnabled() const override {
        const BaseConfig* config = LoadConfig();
        if (!config) LogMissingConfig(typeid(TConfig));
        return config && config->IsEnabled && !config->KillSwitch;
    }

protected:
    // Returns the configuration, or default values if there is none.
    const TConfig& GetConfig() const {
        static const TConfig defaults{};
        const TConfig* config = LoadConfig();
        return config ? *config : defaults;
    }

private:
    const TConfig* LoadConfig() const {
        if (!_config && GetConfigResolver()) _config = GetConfigResolver()->template GetConfig<TConfig>();
        return _config.get();
    }

    mutable std::shared_ptr<const TConfig> _config;
};

template <>
class BaseService<void> : public ServiceBase {};

}  // namespace Foundation
