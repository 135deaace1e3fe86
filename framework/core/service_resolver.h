// The registry of services: every long-lived piece of the client, found by the type it was registered under.
#pragma once

#include <concepts>
#include <memory>
#include <set>
#include <typeindex>

#include "framework/engine.h"
#include "stage/core/disposable.h"
#include "stage/core/ordered_map.h"

namespace Foundation {

class ConfigResolver;
class ServiceResolver;

class IService : public stage::Disposable {
public:
    virtual void Init(ServiceResolver& serviceResolver, ConfigResolver& configResolver) = 0;
};

// Logs what it throws: whatever ends after it must end as well.
void DisposeAndLog(stage::Disposable& owned);

// In a list of services: found as the first, made as the second.
template <class TInterface, class TService>
struct As {};

// Held by std::shared_ptr; DisposeAllServices breaks the circle between it and its services.
//
// Before InitializeServices, Inject only registers, and Resolve finds only what may be resolved early. From then on
// Inject starts a service at once, and Resolve finds every registered one, started or not.
class ServiceResolver final : public std::enable_shared_from_this<ServiceResolver> {
public:
    explicit ServiceResolver(std::shared_ptr<ConfigResolver> configResolver);

    // Makes and registers them, in this order: Add<As<ITimerService, TimerService>, MonoService>().
    template <class... TServices>
    void Add() {
        (InjectNew(std::type_identity<TServices>()), ...);
    }
    // Under exactly T, usually an interface. The first one registered under a type stays.
    template <class T, std::derived_from<IService> S>
        requires std::derived_from<S, T>
    std::shared_ptr<S> Inject(std::shared_ptr<S> service) {
        Register(typeid(T), {service, std::static_pointer_cast<T>(service)});
        return service;
    }

    template <class T>
    void AllowEarlyResolve() {
        _allowEarlyResolve.insert(typeid(T));
    }

    // Nothing, and an error in the log, when there is none.
    template <class T>
    std::shared_ptr<T> Resolve() const {
        return std::static_pointer_cast<T>(Find(typeid(T)));
    }

    template <class T>
    bool Has() const {
        return _services.Contains(typeid(T));
    }

    // For code that cannot go on without it: throws when there is none.
    template <class T>
    std::shared_ptr<T> Require() const {
        if (auto service = Resolve<T>()) return service;
        ThrowMissing(typeid(T));
    }

    // In order of registration, each once. One that fails is logged and the rest follow.
    void InitializeServices();

    template <class T>
    void DisposeService() {
        Dispose(typeid(T));
    }
    void DisposeAllServices();

private:
    struct Entry {
        std::shared_ptr<IService> Service;
        // The same object as the type it is registered under.
        std::shared_ptr<void> Registered;
    };

    template <class T, class S>
    void InjectNew(std::type_identity<As<T, S>>) {
        Inject<T>(std::make_shared<S>());
    }
    template <class T>
    void InjectNew(std::type_identity<T>) {
        Inject<T>(std::make_shared<T>());
    }

    void Register(std::type_index type, Entry entry);
    std::shared_ptr<void> Find(std::type_index type) const;
    [[noreturn]] static void ThrowMissing(std::type_index type);
    void Dispose(std::type_index type);

    stage::OrderedMap<std::type_index, Entry> _services;
    std::shared_ptr<ConfigResolver> _configResolver;
    bool _servicesInitialized = false;
    std::set<std::type_index> _allowEarlyResolve;
};

}  // namespace Foundation
