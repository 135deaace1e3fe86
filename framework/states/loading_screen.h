// Covers the screen while something slow happens. Whoever makes one owns it, and it ends with him at the latest.
#pragma once

#include <functional>

#include "framework/core/base_service.h"
#include "framework/ui/view_controller.h"
#include "stage/assets/template.h"

namespace Foundation {

class LoadingScreenView;

class LoadingScreenServiceConfig final : public BaseCommonServiceConfig {
public:
    std::shared_ptr<const stage::Template> LoadingScreen;
    STAGE_DESCRIBE(LoadingScreenServiceConfig, (BaseCommonServiceConfig), LoadingScreen)
};

class LoadingScreenController final : public BaseViewController<LoadingScreenView> {
public:
    bool ShowBlockerBg = true;
    bool ShowLoadingImg = true;

    ~LoadingScreenController() override;

    // Keeps touches away at once, and is seen when it takes longer. With a callback there is a button to cancel.
    void ShowLoadingScreen(std::function<void()> onCancelLoading = {});
    // The callback runs at once, also when nothing was shown.
    void HideLoadingScreen(ResultCallback onComplete = {}, bool destroyAfter = false);

private:
    void OnViewLoaded() override;
    void OnChildrenDisposed() override { _isShowing = false; }

    bool _isShowing = false;
};

class LoadingScreenService final : public BaseService<LoadingScreenServiceConfig> {
public:
    // `dontDestroyOnLoad`: stays when another scene is loaded. `look`: another template than the usual one.
    std::shared_ptr<LoadingScreenController> CreateLoadingScreen(
        bool dontDestroyOnLoad = false, const std::shared_ptr<const stage::Template>& look = {});
};

}  // namespace Foundation
