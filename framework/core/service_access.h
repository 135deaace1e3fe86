// How services, features, controllers and components find services.
#pragma once

#include <memory>

#include "framework/core/service_resolver.h"

namespace Foundation {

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
    // Nothing when there is no such service, or no registry.
    template <class T>
    std::shared_ptr<T> GetService() const {
        const auto& resolver = static_cast<const Owner&>(*this).GetServiceResolver();
        return resolver ? resolver->template Resolve<T>() : nullptr;
    }

    template <class T = IAnalyticsService>
    std::shared_ptr<T> GetAnalyticsService() const {
        return GetService<T>();
    }
    template <class T = IAssetBundlesService>
    std::shared_ptr<T> GetAssetBundlesService() const {
        return GetService<T>();
    }
    template <class T = IControllerFactory>
    std::shared_ptr<T> GetControllerFactory() const {
        return GetService<T>();
    }
    template <class T = IHttpService>
    std::shared_ptr<T> GetHTTPService() const {
        return GetService<T>();
    }
    template <class T = IPopupService>
    std::shared_ptr<T> GetPopupService() const {
        return GetService<T>();
    }
    template <class T = ISocketService>
    std::shared_ptr<T> GetSocketService() const {
        return GetService<T>();
    }
    template <class T = ITimerService>
    std::shared_ptr<T> GetTimerService() const {
        return GetService<T>();
    }
    template <class T = MonoService>
    std::shared_ptr<T> GetMonoService() const {
        return GetService<T>();
    }
    template <class T = SoundService>
    std::shared_ptr<T> GetSoundService() const {
        return GetService<T>();
    }
};

}  // namespace Foundation
