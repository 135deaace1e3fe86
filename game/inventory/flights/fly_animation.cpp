/*
 * Plays two animations: an image that jumps to a target and punches there, and a pulse that scales
 * an object up and back. For the image, InitAnimation stores its arguments and loads the view,
 * OnViewLoaded attaches it hidden and schedules the rest, Launch starts the movement, and Land
 * shows the particles, calls back and disposes of the controller. The pulse needs no view and can
 * be started again while it is running.
 */
#include "game/inventory/flights/fly_animation.h"

#include "stage/motion/ease.h"
#include "stage/screen/image.h"

namespace Engine {

// The view of the flying image. Its curves map elapsed time to progress.
class FlyFromToAnimationView final : public BaseView<> {
public:
    // Icon and shadow share one sprite, so that their outlines match. Without a sprite, both keep
    // the template's images.
    void InitIcon(const std::shared_ptr<const stage::Sprite>& sprite) {
        for (const auto& image : {Icon, IconShadow}) {
            if (!image || !sprite) continue;
            image->SetSprite(sprite);
            if (_setNativeSize) image->SetNativeSize();
        }
    }
    void HideParticles() {
        for (const auto& particles : LandParticles) particles->Hide();
    }
    // Reads the icon's position at the moment of the call, so the icon must already be at its end
    // point; Land sees to that.
    void ShowParticles() {
        for (const auto& particles : LandParticles) {
            particles->GetTransform().SetPosition(Icon->GetTransform().Position());
            particles->Show();
        }
    }

    stage::Ref<stage::Image> Icon, IconShadow;
    // Seconds in the air. Jump, scaling, turning and the shadow's fading all use it, so they end
    // together.
    float Duration = 1;
    float JumpHeight = 1;
    stage::Curve ScaleCurve, JumpCurve, ShadowAlphaCurve, RotateCurve, PunchCurve;
    // Degrees.
    float RotateTarget = 0;
    float PunchDuration = 1;
    float PunchTarget = 1;
    std::vector<stage::Ref<stage::Object>> LandParticles;
    // The end value of the scale tween. If ScaleCurve rises to 1 and falls back to 0, the image
    // has this scale in mid-flight and its old one on landing.
    float MidScale = 1;

private:
    bool _setNativeSize = false;

    STAGE_DESCRIBE(FlyFromToAnimationView, (BaseView<>), Icon, IconShadow, Duration, JumpHeight, ScaleCurve, JumpCurve,
        ShadowAlphaCurve, RotateCurve, PunchCurve, RotateTarget, PunchDuration, PunchTarget, LandParticles, MidScale,
        _setNativeSize)
};
REGISTER_SCREEN(FlyFromToAnimationView, FlyFromToAnimationController);

void FlyFromToAnimationController::InitAnimation(stage::Vector3 flyFrom, stage::Ref<stage::Transform> flyTo,
    stage::Object& container, std::shared_ptr<const stage::Sprite> sprite, std::function<void()> onComplete,
    float delay) {
    _flyFrom = flyFrom;
    _flyTo = std::move(flyTo);
    _container = &container;
    _sprite = std::move(sprite);
    _onComplete = std::move(onComplete);
    _delay = delay;
    // Everything is stored before this call, because OnViewLoaded and Land read it and must not
    // find it empty.
    Initialize(WhileAlive([this](const Result<>& result) {
        // If the template can't be loaded, call back immediately.
        if (result.Failed()) Land();
    }));
}

void FlyFromToAnimationController::OnViewLoaded() {
    const auto view = View();
    if (!_container || !_flyTo) return Dispose();
    view->GetObject().SetParent(&*_container, stage::Reparent::KeepLocal);
    view->InitIcon(_sprite);
    view->HideParticles();
    view->GetObject().Hide();
    // This sequence only keeps the time; the movement runs in tweens of its own. With a delay of
    // 0.5 and a duration of 1, Launch comes after 0.5 seconds and Land after 1.5.
    const auto flight = stage::Tween::Sequence();
    flight.Wait(_delay).Call([this] { Launch(); }).Wait(view->Duration).Call([this] { Land(); });
    Tweens().Register(flight);
}

void FlyFromToAnimationController::Launch() {
    const auto view = View();
    if (!_flyTo) return Dispose();
    view->GetObject().Show();
    const auto fly = [&](const stage::Ref<stage::Image>& image, float height, float depth) {
        image->GetTransform().SetPosition(_flyFrom);
        // The target is read now instead of in InitAnimation, so the flight still aims correctly
        // if the target has moved during the delay.
        const stage::Vector3 end{_flyTo->Position().x, _flyTo->Position().y, depth};
        Tweens().Register(stage::Tween::Scale(image, view->MidScale, view->Duration).SetEase(view->ScaleCurve));
        Tweens().Register(stage::Tween::Rotate(image, view->RotateTarget, view->Duration, stage::Turn::WholeTurns)
                              .SetEase(view->RotateCurve));
        Tweens().Register(stage::Tween::Jump(image, end, height, 1, view->Duration).SetEase(view->JumpCurve));
    };
    // The shadow is optional and slides along with a jump height of 0 while the icon rises above
    // it.
    if (view->IconShadow) {
        fly(view->IconShadow, 0, -1);
        Tweens().Register(stage::Tween::Fade(view->IconShadow, 0, view->Duration).SetEase(view->ShadowAlphaCurve));
    }
    fly(view->Icon, view->JumpHeight, 0);
}

void FlyFromToAnimationController::Land() {
    // Taking the callback out first ensures that it is called only once. Dispose comes last, when
    // nothing here needs the controller any more.
    const auto land = [this] {
        if (const auto onComplete = std::exchange(_onComplete, {})) onComplete();
        Dispose();
    };
    const auto view = View();
    // Without a view, after a failed load, there is nothing to punch, so the callback comes
    // immediately.
    if (!view) return land();
    // The last step of the jump comes only after this. Without it, the particles would appear beside the target.
    if (_flyTo) view->Icon->GetTransform().SetPosition({_flyTo->Position().x, _flyTo->Position().y, 0});
    view->ShowParticles();
    // The callback waits for the punch as well: with a delay of 0.5 and the default durations of 1
    // each, it comes after 0.5 + 1 + 1 = 2.5 seconds.
    const auto punch = stage::Tween::Scale(view->Icon, view->PunchTarget, view->PunchDuration);
    punch.SetEase(view->PunchCurve).OnComplete(land);
    Tweens().Register(punch);
}

ScaleUpDownAnimationController::ScaleUpDownAnimationController(
    stage::Ref<stage::Transform> target, float duration, float scaleFactor)
    : _target(std::move(target)), _duration(duration), _scaleFactor(scaleFactor) {
    // Measured once, before any pulse. If Animate measured it, a pulse that interrupts another
    // would take the enlarged size for the original, and the target would keep growing.
    if (_target) _originalTargetScale = _target->LocalScale();
}

void ScaleUpDownAnimationController::Animate(const std::function<void()>& onComplete) {
    if (!_target) return;
    // If the previous animation is still running, stop it. The new one begins with the size that the target has now.
    if (_running) _running.Kill();
    const auto pulse = stage::Tween::Sequence();
    // With a duration of 0.4 and a factor of 1.5, the target grows to 1.5 times its original scale
    // in 0.2 seconds and returns in another 0.2.
    pulse
        .Append(stage::Tween::Scale(_target, _originalTargetScale * _scaleFactor, _duration / 2)
                    .SetEase(stage::Ease::InSine))
        .Append(stage::Tween::Scale(_target, _originalTargetScale, _duration / 2).SetEase(stage::Ease::OutSine));
    if (onComplete) pulse.OnComplete(onComplete);
    _running = pulse;
}

}  // namespace Engine
