/*
 * Shows and hides a covering screen, even when the calls come before its view is loaded. Both
 * calls record the state in a flag and touch only a loaded view; OnViewLoaded() applies the flag
 * later.
 */
#include "framework/ui/loading_screen.h"

#include "framework/ui/controller_factory.h"

namespace Foundation {

class LoadingScreenView final : public BaseView<> {
    BOOST_DESCRIBE_CLASS(LoadingScreenView, (BaseView<>), (), (), ())
};

REGISTER_SCREEN(LoadingScreenView, LoadingScreenController);

void LoadingScreenController::OnViewLoaded() { View()->GetObject().SetActive(_isShowing); }

void LoadingScreenController::ShowLoadingScreen(std::function<void()>) {
    _isShowing = true;
    if (ViewLoaded()) View()->GetObject().Show();
}

void LoadingScreenController::HideLoadingScreen(ResultCallback onComplete, bool destroyAfter) {
    // When nothing is showing, the call ends here: onComplete isn't called, and destroyAfter has
    // no effect.
    if (!std::exchange(_isShowing, false)) return;
    if (ViewLoaded()) View()->GetObject().Hide();
    if (onComplete) onComplete({});
    // Comes last, so the callback runs before the controller is disposed.
    if (destroyAfter) Dispose();
}

std::shared_ptr<LoadingScreenController> LoadingScreenService::CreateLoadingScreen(bool dontDestroyOnLoad) {
    stage::Object& screen = stage::Object::Create("LoadingScreen");
    screen.SetPersistent(dontDestroyOnLoad);
    auto controller = GetControllerFactory()->Create<LoadingScreenController>();
    controller->Initialize(screen.Add<LoadingScreenView>());
    return controller;
}

}  // namespace Foundation
