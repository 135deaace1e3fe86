/*
 * Registers services by type, starts them, hands them out and disposes them. Register and
 * InitializeServices share one flag that decides which of them calls Init, so a service is started
 * whether it is added before or after the general start. Exceptions from Init and Dispose are
 * logged and don't stop the remaining services.
 */
#include "framework/core/service_resolver.h"

#include <stdexcept>

#include "framework/core/config_resolver.h"
#include "framework/logs/debugger.h"
#include "framework/logs/type_name.h"
#include "stage/core/log.h"

namespace Foundation {

namespace {

std::string ClassName(const IService* service) { return service ? SimpleName(typeid(*service)) : "nothing"; }

}  // namespace

void DisposeAndLog(stage::Disposable& owned) {
    try {
        owned.Dispose();
    } catch (...) {
        Debugger::LogException();
    }
}

ServiceResolver::ServiceResolver(std::shared_ptr<ConfigResolver> configResolver)
    : _configResolver(std::move(configResolver)) {}

void ServiceResolver::Register(std::type_index type, Entry entry) {
    // Copied first, because the entry is moved into the map before Init and the log message need
    // the service.
    const auto service = entry.Service;
    try {
        if (!service) throw std::invalid_argument("the service to add is null");
        if (!_services.Add(type, std::move(entry)))
            throw std::logic_error("another service is already registered as " + FullName(type));
        // If Init throws, the service stays registered.
        if (_servicesInitialized) service->Init(*this, *_configResolver);
    } catch (...) {
        Debugger::LogError("Exception trying to add service: " + ClassName(service.get()) +
                           "\nMessage: " + stage::DescribeCurrentException());
    }
}

std::shared_ptr<void> ServiceResolver::Find(std::type_index type) const {
    if (!_servicesInitialized && !_allowEarlyResolve.contains(type)) {
        Debugger::LogError("[Service][Resolver] _servicesInitialized == false", FullName(type));
        return nullptr;
    }
    // Inject converted this pointer to the registered type before the type was erased, so Resolve
    // can cast it straight back.
    if (const Entry* entry = _services.Find(type)) return entry->Registered;
    Debugger::LogError("[Service][Resolver] service doesn't exist", FullName(type));
    return nullptr;
}

void ServiceResolver::ThrowMissing(std::type_index type) {
    throw std::runtime_error("the service " + FullName(type) + " is required, but was never registered, or has ended");
}

void ServiceResolver::InitializeServices() {
    if (_servicesInitialized) return;
    // Set before the loop, so that services can find each other from within Init.
    _servicesInitialized = true;
    // Loop over a copy: services may register others as they start, and Inject starts those.
    const auto services = _services;
    for (const auto& [type, entry] : services) {
        try {
            entry.Service->Init(*this, *_configResolver);
        } catch (...) {
            Debugger::LogError("Exception trying to initialize service: " + ClassName(entry.Service.get()) +
                               "\nMessage: " + stage::DescribeCurrentException());
        }
    }
}

void ServiceResolver::Dispose(std::type_index type) {
    if (!Find(type)) return;
    // Keeps the service alive until its entry has been removed.
    const auto service = _services.Find(type)->Service;
    DisposeAndLog(*service);
    _services.Remove(type);
}

void ServiceResolver::DisposeAllServices() {
    // The loop uses a copy because a service may change the registry while it is disposed. Until
    // Clear, the services can still be found.
    const auto services = _services;
    for (const auto& [type, entry] : services) DisposeAndLog(*entry.Service);
    _services.Clear();
}

}  // namespace Foundation
