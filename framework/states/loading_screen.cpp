/*
 * Shows a screen that blocks presses while something loads, and becomes visible only if that takes
 * a while. LoadingScreenService creates the controller from a template, the controller passes its
 * settings to the view and tracks whether it is showing, and the view runs the fades, the turning
 * image and the cancel button. Show and Hide both begin by killing the view's tweens, so that an
 * earlier animation can't interfere with the later call.
 */
#include "framework/states/loading_screen.h"

#include "framework/states/scene_transition_service.h"
#include "framework/ui/resource_view.h"
#include "stage/screen/image.h"
#include "stage/widgets/button.h"

namespace Foundation {

class LoadingScreenView final : public SceneTransition {
public:
    bool ShowBlockerBg = true;
    bool ShowLoadingImg = true;

    void Show(std::function<void()> onCancelButton);
    void Hide();

    // Reports at once instead of waiting for the delayed fade. There is no cancel button in this
    // use.
    void StartEnterTransition(ResultCallback onComplete) override {
        Show({});
        onComplete({});
    }
    void StartExitTransition(ResultCallback onComplete) override {
        Hide();
        onComplete({});
    }

    // Ends the click subscription and hides the button however the object gets disabled.
    void OnDisable() override { HandleCancelButton({}); }

private:
    void HandleCancelButton(std::function<void()> onCancelButton);
    void TurnImage();

    stage::Ref<stage::CanvasGroup> _canvasGroup;
    stage::Ref<stage::Button> _cancel;
    stage::Ref<stage::RectTransform> _loadingImg;
    // Seconds for a full turn.
    float _rotatingSpeed = 1.5f;
    float _animationDuration = 0.3f;
    // Seconds. If loading is faster than this, the screen stays invisible, so that it doesn't flicker.
    float _showDelay = 1;
    stage::Ref<stage::Image> _blockerImage;
    stage::Color _blockerColor;
    stage::Color _emptyBlockerColor{0, 0, 0, 0};
    stage::Subscription _cancelClick;

    STAGE_DESCRIBE(LoadingScreenView, (SceneTransition), _canvasGroup, _cancel, _loadingImg, _rotatingSpeed,
        _animationDuration, _showDelay, _blockerImage, _blockerColor, _emptyBlockerColor)
};

REGISTER_SCREEN(LoadingScreenView, LoadingScreenController);
STAGE_REGISTER(LoadingScreenServiceConfig);

void LoadingScreenView::Show(std::function<void()> onCancelButton) {
    // A fade-out from an earlier Hide may still be running, and its OnComplete would hide the
    // screen that is being shown now.
    Tweens().KillAllTweens();
    if (_canvasGroup) {
        // Presses are caught from the start, although nothing is visible yet. With the default
        // times, the fade starts after 1 second and ends after 1.3.
        _canvasGroup->SetAlpha(0);
        _canvasGroup->SetCatchesPointer(true);
    }
    GetObject().Show();
    HandleCancelButton(std::move(onCancelButton));
    // Fade in only after the delay. If loading ends before that, the tween is killed, and the player never sees this
    // screen.
    Tweens().Register(stage::Tween::Fade(_canvasGroup, 1, _animationDuration)).SetDelay(_showDelay);
    if (_blockerImage) _blockerImage->SetColor(ShowBlockerBg ? _blockerColor : _emptyBlockerColor);
    TurnImage();
}

void LoadingScreenView::Hide() {
    // Ended before the fade, so that a late press can't cancel something that has finished.
    _cancelClick.End();
    Tweens().KillAllTweens();
    // A screen that hasn't become visible doesn't have to fade out.
    if (!_canvasGroup || _canvasGroup->Alpha() == 0) return GetObject().Hide();
    // Let presses through while the screen fades out, because everything has been loaded.
    _canvasGroup->SetCatchesPointer(false);
    Tweens()
        .Register(stage::Tween::Fade(_canvasGroup, 0, _animationDuration), true)
        .OnComplete([self = stage::Ref<LoadingScreenView>(this)] {
            if (self) self->GetObject().Hide();
        });
}

// Ends the previous subscription first, so that one handler at most is connected. The button is
// shown only if there is a handler.
void LoadingScreenView::HandleCancelButton(std::function<void()> onCancelButton) {
    _cancelClick.End();
    if (!_cancel) return;
    _cancel->GetObject().SetActive(onCancelButton != nullptr);
    if (onCancelButton) _cancelClick = _cancel->OnClick.Subscribe(std::move(onCancelButton));
}

void LoadingScreenView::TurnImage() {
    if (!_loadingImg) return;
    _loadingImg->GetObject().SetActive(ShowLoadingImg);
    if (!ShowLoadingImg) return;
    // Each loop turns by -360 degrees from where the last one ended: from 0 to -360, then to -720.
    // Linear easing keeps the speed even, without a pause between turns.
    Tweens()
        .Register(stage::Tween::Rotate(
            _loadingImg, _loadingImg->LocalRotation().z - 360, _rotatingSpeed, stage::Turn::WholeTurns))
        .SetEase(stage::Ease::Linear)
        .SetLoops(stage::Tween::Endless, stage::LoopType::Incremental);
}

// Covers a controller that is released without having been disposed.
LoadingScreenController::~LoadingScreenController() {
    if (!IsDisposed() && View()) View()->DestroyView();
}

void LoadingScreenController::OnViewLoaded() { View()->GetObject().Hide(); }

// While the screen is showing, another call is ignored, along with its cancel handler. The two
// settings are copied here, so changing them later takes effect the next time the screen is shown.
void LoadingScreenController::ShowLoadingScreen(std::function<void()> onCancelLoading) {
    if (_isShowing || !View()) return;
    _isShowing = true;
    View()->ShowBlockerBg = ShowBlockerBg;
    View()->ShowLoadingImg = ShowLoadingImg;
    View()->Show(std::move(onCancelLoading));
}

// `onComplete` is called even if the screen wasn't showing, and doesn't wait for the fade-out.
void LoadingScreenController::HideLoadingScreen(ResultCallback onComplete, bool destroyAfter) {
    if (std::exchange(_isShowing, false) && View()) View()->Hide();
    if (onComplete) onComplete({});
    if (destroyAfter) Dispose();
}

// Uses the configured template if `look` is null. Throws rather than returning null, so callers
// can use the result and its view directly.
std::shared_ptr<LoadingScreenController> LoadingScreenService::CreateLoadingScreen(
    bool dontDestroyOnLoad, const std::shared_ptr<const stage::Template>& look) {
    const auto factory = GetControllerFactory();
    auto controller =
        factory ? CreateFromResource<LoadingScreenController>(*factory, look ? look : GetConfig().LoadingScreen)
                : nullptr;
    if (!controller) throw std::runtime_error("the loading screen's template is missing, or has no LoadingScreenView");
    controller->View()->GetObject().Root().SetPersistent(dontDestroyOnLoad);
    return controller;
}

}  // namespace Foundation
