// The base class of features.
//
//     class InboxFeature final : public BaseFeature {
//         void Initialize() override;     // subscribe to pushes, read the configuration, find other features
//         void OnDispose() override;
//     };
#pragma once

#include "framework/core/config_resolver.h"
#include "framework/core/feature_service.h"
#include "framework/core/service_access.h"

namespace Foundation {

class BaseFeature : public IFeatureService, public ServiceAccess<BaseFeature> {
public:
    void Init(ServiceResolver& serviceResolver, FeatureResolver& featureResolver, ConfigResolver& configResolver) final;

    // The registries are available until the feature is destroyed, so that callbacks can use them even after it was
    // disposed.
    const std::shared_ptr<ServiceResolver>& GetServiceResolver() const { return _serviceResolver; }
    const std::shared_ptr<FeatureResolver>& GetFeatureResolver() const { return _featureResolver; }
    const std::shared_ptr<ConfigResolver>& GetConfigResolver() const { return _configResolver; }

protected:
    virtual void Initialize() {}

    // Returns the feature's configuration. If its file is missing, all values are defaults and `IsEnabled` is false.
    template <class T>
    std::shared_ptr<const T> GetConfig() const {
        if (auto config = _configResolver ? _configResolver->GetConfig<T>() : nullptr) return config;
        T missing;
        missing.IsEnabled = false;
        return std::make_shared<const T>(std::move(missing));
    }

    // Creates a controller without a parent, such as that of a popup.
    template <class T, class TFactory = IControllerFactory>
    std::shared_ptr<T> Create() const {
        return GetControllerFactory<TFactory>()->template Create<T>();
    }
    template <class T, class TFactory = IControllerFactory, class TData>
    std::shared_ptr<T> Create(TData&& data) const {
        return GetControllerFactory<TFactory>()->template Create<T>(std::forward<TData>(data));
    }

private:
    std::shared_ptr<ServiceResolver> _serviceResolver;
    std::shared_ptr<FeatureResolver> _featureResolver;
    std::shared_ptr<ConfigResolver> _configResolver;
};

}  // namespace Foundation
