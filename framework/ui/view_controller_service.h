// Helps to find screens that appear or disappear too slowly.
#pragma once

#include "framework/core/base_service.h"

namespace Foundation {

class ViewControllerServiceConfig final : public BaseCommonServiceConfig {
public:
    // Logs each controller whose transition takes longer than its state allows.
    bool DebugTransitionTimeout = false;
    STAGE_DESCRIBE(ViewControllerServiceConfig, (BaseCommonServiceConfig), DebugTransitionTimeout)
};

class IViewControllerService {
public:
    virtual ~IViewControllerService() = default;
    virtual bool DebugTransitionTimeout() const = 0;
};

class ViewControllerService final : public BaseService<ViewControllerServiceConfig>, public IViewControllerService {
public:
    bool DebugTransitionTimeout() const override { return GetConfig().DebugTransitionTimeout; }
};

}  // namespace Foundation
