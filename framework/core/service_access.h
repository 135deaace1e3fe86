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

// Owner has a public GetServiceResolver(). The short forms are templates, so that only their callers include what they
// return.
template <class Owner>
class ServiceAccess {
protected:
    // Nothing when there is none, or no registry.
    template <class T>
    Found<T> GetService() const {
        const auto& services = static_cast<const Owner&>(*this).GetServiceResolver();
        return services ? services->template Resolve<T>() : nullptr;
    }
    template <class T>
    Found<T> GetFeature() const {
        const auto& features = static_cast<const Owner&>(*this).GetFeatureResolver();
        return features ? features->template Resolve<T>() : nullptr;
    }
    // For owners that keep none themselves.
    template <class T = FeatureResolver>
    Found<T> GetFeatureResolver() const {
        return GetService<T>();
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
