// Creates controllers without a parent, such as those of popups, and gives them access to services and features.
// Features use the factory through their own Create function. Application states and controllers create their children
// themselves.
#pragma once

#include "framework/ui/controller.h"

namespace Foundation {

class IControllerFactory {
public:
    virtual ~IControllerFactory() = default;

    // Creates a controller. The caller has to initialize it, and to dispose it when it is no longer needed.
    // PopupService does both for popups.
    template <IsController T>
    std::shared_ptr<T> Create() {
        return Create(std::make_shared<T>());
    }
    template <IsController T>
    std::shared_ptr<T> Create(std::shared_ptr<T> controller) {
        InjectDependencies(*controller);
        return controller;
    }
    template <IsController T, class TData>
        requires(!std::convertible_to<TData, std::shared_ptr<ControllerBase>>)
    std::shared_ptr<T> Create(TData&& data) {
        auto controller = Create<T>();
        controller->InjectData(ShareData<typename T::DataType>(std::forward<TData>(data)));
        return controller;
    }

    virtual void InjectDependencies(ControllerBase& controller) = 0;
};

class ControllerFactory final : public IService, public IControllerFactory {
public:
    void Init(ServiceResolver& serviceResolver, ConfigResolver& configResolver) override;
    void InjectDependencies(ControllerBase& controller) override;

private:
    void OnDispose() override;

    std::shared_ptr<ServiceResolver> _serviceResolver;
    std::shared_ptr<FeatureResolver> _featureResolver;
    bool _initialized = false;
};

}  // namespace Foundation
