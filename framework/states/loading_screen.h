// Covers the screen while the player has to wait for something slow. The caller owns the controller of the loading
// screen. When the controller is destroyed, the loading screen disappears.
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

    // Blocks presses immediately, but becomes visible only after a short delay. With `onCancelLoading`, there is a
    // button to cancel.
    void ShowLoadingScreen(std::function<void()> onCancelLoading = {});
    // Hides the loading screen. Calls back immediately, even if the screen wasn't shown.
    void HideLoadingScreen(ResultCallback onComplete = {}, bool destroyAfter = false);

private:
    void OnViewLoaded() override;
    void OnChildrenDisposed() override { _isShowing = false; }

    bool _isShowing = false;
};

class LoadingScreenService final : public BaseService<LoadingScreenServiceConfig> {
public:
    // Creates a loading screen without showing it. With `dontDestroyOnLoad`, it stays when another scene is loaded.
    // `look` replaces the usual template.
    std::shared_ptr<LoadingScreenController> CreateLoadingScreen(
        bool dontDestroyOnLoad = false, const std::shared_ptr<const stage::Template>& look = {});
};

}  // namespace Foundation
