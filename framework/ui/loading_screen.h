// Covers the screen while something slow happens. Whoever makes one owns it.
#pragma once

#include "framework/core/base_service.h"
#include "framework/ui/view_controller.h"

namespace Foundation {

class LoadingScreenView;

class LoadingScreenController final : public BaseViewController<LoadingScreenView> {
public:
    bool ShowBlockerBg = true;
    bool ShowLoadingImg = true;

    // With a callback there is a button to cancel.
    void ShowLoadingScreen(std::function<void()> onCancelLoading = {});
    void HideLoadingScreen(ResultCallback onComplete = {}, bool destroyAfter = false);

private:
    void OnViewLoaded() override;

    bool _isShowing = false;
};

class LoadingScreenService final : public BaseService<> {
public:
    // `dontDestroyOnLoad`: stays when another scene is loaded.
    std::shared_ptr<LoadingScreenController> CreateLoadingScreen(bool dontDestroyOnLoad = false);
};

}  // namespace Foundation
