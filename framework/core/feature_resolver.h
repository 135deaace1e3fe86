// The registry of features. Each feature is an object that runs one part of the game. Features are found by their
// class.
#pragma once

#include <concepts>
#include <memory>
#include <typeindex>
#include <vector>

#include "framework/core/feature_service.h"
#include "framework/core/service_resolver.h"

namespace Foundation {

class FeatureResolver final : public IService {
public:
    // Only stores the registries. InitFeatures starts the features, once all of them are registered.
    void Init(ServiceResolver& serviceResolver, ConfigResolver& configResolver) override;

    // Creates and registers features. They start in this order, and are disposed in the same order.
    template <std::derived_from<IFeatureService>... TFeatures>
    void Add() {
        (Inject(std::make_shared<TFeatures>()), ...);
    }
    template <std::derived_from<IFeatureService> T>
    void Inject(std::shared_ptr<T> feature) {
        Register(typeid(T), {feature, feature});
    }

    void InitFeatures();

    // Returns the feature that was registered as exactly T, whether it has started or not. Returns null and logs an
    // error if there is none.
    template <class T>
    std::shared_ptr<T> Resolve() const {
        return std::static_pointer_cast<T>(Find(typeid(T)));
    }
    template <class T>
    std::shared_ptr<T> Require() const {
        if (auto feature = Resolve<T>()) return feature;
        ThrowMissing(typeid(T));
    }

    void DisposeAllFeatures();

    // Keeps the data in memory as long as this registry exists. Use this if a feature passes on plain pointers to the
    // data.
    void Hold(std::shared_ptr<const void> data) { _held.push_back(std::move(data)); }

private:
    friend std::shared_ptr<void> FindFeature(const FeatureResolver& features, const std::type_info& type);

    struct Entry {
        std::shared_ptr<IFeatureService> Feature;
        std::shared_ptr<void> Registered;
    };

    void OnDispose() override { DisposeAllFeatures(); }
    void Register(std::type_index type, Entry entry);
    std::shared_ptr<void> Find(std::type_index type) const;
    [[noreturn]] static void ThrowMissing(std::type_index type);

    stage::OrderedMap<std::type_index, Entry> _features;
    std::vector<std::shared_ptr<const void>> _held;
    std::shared_ptr<ServiceResolver> _serviceResolver;
    std::shared_ptr<ConfigResolver> _configResolver;
};

}  // namespace Foundation
