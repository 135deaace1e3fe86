/*
 * Starts a service at most once and drops its registries when it ends.
 */
#include "framework/core/base_service.h"

#include "framework/logs/type_name.h"
#include "stage/core/log.h"

namespace Foundation {

void ServiceBase::Init(ServiceResolver& serviceResolver, ConfigResolver& configResolver) {
    if (_isInitialized) return;
    _configResolver = configResolver.shared_from_this();
    // IsEnabled may read the configuration, so its resolver is set first. A disabled service stays
    // uninitialized, and a later Init checks again.
    if (!IsEnabled()) return;
    _serviceResolver = serviceResolver.shared_from_this();
    Initialize();
    _isInitialized = true;
}

void ServiceBase::DisposeOwned() {
    _serviceResolver.reset();
    _configResolver.reset();
}

void ServiceBase::LogMissingConfig(const std::type_info& type) {
    stage::LogError("[Service][Base] Failed getting config for: " + SimpleName(type));
}

}  // namespace Foundation
