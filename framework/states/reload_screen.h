// Covers the screen while the client restarts. The next scene replaces it.
#pragma once

#include "framework/core/base_service.h"
#include "framework/ui/view_controller.h"
#include "stage/assets/template.h"

namespace Foundation {

class ReloadScreenView;

class ReloadScreenServiceConfig final : public BaseCommonServiceConfig {
public:
    std::shared_ptr<const stage::Template> reloadScreen;
    STAGE_DESCRIBE(ReloadScreenServiceConfig, (BaseCommonServiceConfig), reloadScreen)
};

class ReloadScreenController final : public BaseViewController<ReloadScreenView> {
public:
    void Show();

private:
    void OnViewLoaded() override;
};

class IReloadScreenService {
public:
    virtual ~IReloadScreenService() = default;
    // Creates the screen without showing it. Null if its template is missing.
    virtual std::shared_ptr<ReloadScreenController> GetReloadScreenController() = 0;
};

class ReloadScreenService final : public BaseService<ReloadScreenServiceConfig>, public IReloadScreenService {
public:
    std::shared_ptr<ReloadScreenController> GetReloadScreenController() override;
};

}  // namespace Foundation
