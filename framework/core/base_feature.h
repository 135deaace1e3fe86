// The base of features.
//
//     class InboxFeature final : public BaseFeature {
//         void Initialize() override;     // subscribe to pushes, read the configuration, find other features
//         void OnDispose() override;
//     };
#pragma once

#include "framework/core/config_resolver.h"
#include "framework/core/feature_resolver.h"

namespace Foundation {

class IAssetBundlesService;
class IControllerFactory;
class IHttpService;
class IPopupService;
class ISocketService;
class ITimerService;

class BaseFeature : public IFeatureService {
public:
    void Init(ServiceResolver& serviceResolver, FeatureResolver& featureResolver, ConfigResolver& configResolver) final;

    // Kept until the feature is gone, so that late callbacks find them.
    const std::shared_ptr<ServiceResolver>& GetServiceResolver() const { return _serviceResolver; }
    const std::shared_ptr<FeatureResolver>& GetFeatureResolver() const { return _featureResolver; }
    const std::shared_ptr<ConfigResolver>& GetConfigResolver() const { return _configResolver; }

protected:
    virtual void Initialize() {}

    template <class T>
    std::shared_ptr<T> GetService() const {
        return _serviceResolver ? _serviceResolver->Resolve<T>() : nullptr;
    }
    template <class T>
    std::shared_ptr<T> GetFeature() const {
        return _featureResolver ? _featureResolver->Resolve<T>() : nullptr;
    }
    template <class T>
    std::shared_ptr<const T> GetConfig() const {
        return _configResolver ? _configResolver->GetConfig<T>() : nullptr;
    }

    // Templates, so that only their callers include what they return.
    template <class T = IAssetBundlesService>
    std::shared_ptr<T> GetAssetBundlesService() const { return GetService<T>(); }
    template <class T = ISocketService>
    std::shared_ptr<T> GetSocketService() const { return GetService<T>(); }
    template <class T = IHttpService>
    std::shared_ptr<T> GetHTTPService() const { return GetService<T>(); }
    template <class T = ITimerService>
    std::shared_ptr<T> GetTimerService() const { return GetService<T>(); }
    template <class T = IPopupService>
    std::shared_ptr<T> GetPopupService() const { return GetService<T>(); }
    template <class T = IControllerFactory>
    std::shared_ptr<T> GetControllerFactory() const { return GetService<T>(); }

private:
    std::shared_ptr<ServiceResolver> _serviceResolver;
    std::shared_ptr<FeatureResolver> _featureResolver;
    std::shared_ptr<ConfigResolver> _configResolver;
};

}  // namespace Foundation
