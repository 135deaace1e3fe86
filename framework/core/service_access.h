// How services, features, controllers, states and components find services and features.
#pragma once

#include <memory>

#include "framework/core/found.h"
#include "framework/core/service_resolver.h"

namespace Foundation {

class FeatureResolver;
class IAnalyticsService;
class IAssetBundlesService;
class IControllerFactory;
class IHttpService;
class IPopupService;
class ISocketService;
class ITimerService;
class MonoService;
class SoundService;

// These functions let the templates below find features without the registry's header.
std::shared_ptr<void> FindFeature(const FeatureResolver& features, const std::type_info& type);
std::shared_ptr<FeatureResolver> FeaturesOf(const ServiceResolver& services);

// Gives `Owner` access to services and features. `Owner` needs a public GetServiceResolver(). The short forms, such as
// GetPopupService(), are templates, so that only their callers have to include the service's header.
template <class Owner>
class ServiceAccess {
protected:
    // Returns an empty result if there is no such service or feature, or no registry.
    template <class T>
    Found<T> GetService() const {
        const auto& services = static_cast<const Owner&>(*this).GetServiceResolver();
        return services ? services->template Resolve<T>() : nullptr;
    }
    template <class T>
    Found<T> GetFeature() const {
        const auto& features = static_cast<const Owner&>(*this).GetFeatureResolver();
        return features ? std::static_pointer_cast<T>(FindFeature(*features, typeid(T))) : nullptr;
    }
    // Returns the registry of features. `Owner` can define its own version of this function.
    std::shared_ptr<FeatureResolver> GetFeatureResolver() const {
        const auto& services = static_cast<const Owner&>(*this).GetServiceResolver();
        return services ? FeaturesOf(*services) : nullptr;
    }

    template <class T = IAnalyticsService>
    Found<T> GetAnalyticsService() const {
        return GetService<T>();
    }
    template <class T = IAssetBundlesService>
    Found<T> GetAssetBundlesService() const {
        return GetService<T>();
    }
    template <class T = IControllerFactory>
    Found<T> GetControllerFactory() const {
        return GetService<T>();
    }
    template <class T = IHttpService>
    Found<T> GetHTTPService() const {
        return GetService<T>();
    }
    template <class T = IPopupService>
    Found<T> GetPopupService() const {
        return GetService<T>();
    }
    template <class T = ISocketService>
    Found<T> GetSocketService() const {
        return GetService<T>();
    }
    template <class T = ITimerService>
    Found<T> GetTimerService() const {
        return GetService<T>();
    }
    template <class T = MonoService>
    Found<T> GetMonoService() const {
        return GetService<T>();
    }
    template <class T = SoundService>
    Found<T> GetSoundService() const {
        return GetService<T>();
    }
};

}  // namespace Foundation
