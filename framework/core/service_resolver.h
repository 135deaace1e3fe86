// The registry of services. Each service lives as long as the client, and is found by the type it was registered as.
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

// Disposes an object. If that throws an exception, only logs it, so that the caller can dispose the remaining objects.
void DisposeAndLog(stage::Disposable& owned);

// Makes ServiceResolver::Add create a TService and register it as a TInterface.
template <class TInterface, class TService>
struct As {};

// Must be held by a std::shared_ptr. The registry and its services keep each other alive until DisposeAllServices is
// called.
//
// Before InitializeServices, Inject only registers services, and Resolve finds only types that were passed to
// AllowEarlyResolve. After that, Inject also starts a service immediately, and Resolve finds all of them, even those
// that haven't started yet.
class ServiceResolver final : public std::enable_shared_from_this<ServiceResolver> {
public:
    explicit ServiceResolver(std::shared_ptr<ConfigResolver> configResolver);

    // Creates and registers services, in the given order: Add<As<ITimerService, TimerService>, MonoService>().
    template <class... TServices>
    void Add() {
        (InjectNew(std::type_identity<TServices>()), ...);
    }
    // Registers a service as exactly T, usually an interface. If T already has a service, logs an error and keeps that
    // service.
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

    // Returns the service that was registered as exactly T. Returns null and logs an error if there is none.
    template <class T>
    std::shared_ptr<T> Resolve() const {
        return std::static_pointer_cast<T>(Find(typeid(T)));
    }

    template <class T>
    bool Has() const {
        return _services.Contains(typeid(T));
    }

    // Returns the service, or throws an exception if there is none. Use this in code that can't work without the
    // service.
    template <class T>
    std::shared_ptr<T> Require() const {
        if (auto service = Resolve<T>()) return service;
        ThrowMissing(typeid(T));
    }

    // Starts all services in the order of registration. Further calls do nothing. If a service throws, that is logged,
    // and the others still start.
    void InitializeServices();

    template <class T>
    void DisposeService() {
        Dispose(typeid(T));
    }
    void DisposeAllServices();

private:
    struct Entry {
        std::shared_ptr<IService> Service;
        // Points to the service as the type that it is registered as.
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
