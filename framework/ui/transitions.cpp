/*
 * Provides the concrete animations behind Transition: sounds, fades, tints, scaling, animator
 * states and clips. In and Out start the effect, and the base class then asks IsPlaying until it
 * ends. The tween-based ones register their tweens through Play and rely on the base check, while
 * the animator and clip ones answer IsPlaying themselves. A missing target leaves nothing to wait
 * for, so such a transition finishes at once.
 */
#include "framework/ui/transitions.h"

#include "framework/core/mono_service.h"
#include "framework/ui/sound_service.h"

namespace Foundation {

STAGE_REGISTER(ImmediateTransition);
STAGE_REGISTER(SoundTransition);
STAGE_REGISTER(FadeTransition);
STAGE_REGISTER(ImageColorTransition);
STAGE_REGISTER(ScaleTransition);
STAGE_REGISTER(AnimatorTransition);
STAGE_REGISTER(LegacyAnimationTransition);

namespace {

// Not 0: the view has to be drawn, so that its texts and images are ready when it appears.
constexpr float Invisible = 0.001f;

}  // namespace

void SoundTransition::PlaySound(const std::shared_ptr<const stage::AudioClip>& sound, float delay) const {
    if (const auto sounds = sound ? GetSoundService() : nullptr) sounds->PlaySoundClip(sound, {}, delay);
}

void FadeTransition::In() {
    GetObject().Show();
    // Fade starts from the current alpha, so fading in has to reset it first. Out doesn't: a view
    // interrupted at 0.4 fades from 0.4 to 0.
    if (_canvasGroup) _canvasGroup->SetAlpha(0);
    Fade(1, _curveIn);
}

void FadeTransition::Out() { Fade(0, _curveOut); }

void FadeTransition::Fade(float to, const stage::Curve& curve) {
    // Stops the previous fade, so that two tweens don't set the same alpha in opposite directions.
    Tweens().KillTweensForTarget(_canvasGroup);
    if (!_canvasGroup) return;
    _canvasGroup->SetInteractable(_isActiveInTransition);
    // Start slightly transparent, so that buttons keep their normal colours: in an opaque group, they would look
    // disabled because they can't be pressed.
    _canvasGroup->SetAlpha(std::min(_canvasGroup->Alpha(), 0.99f));
    const stage::Tween fade = Play(stage::Tween::Fade(_canvasGroup, to, _animateTime));
    if (_useCurve) fade.SetEase(curve);
}

void FadeTransition::OnFinished(TransitionType type) {
    // After fading out, the group keeps the interactable value that Fade gave it; the end of the
    // next fade in turns it on again.
    if (type == TransitionType::Out) GetObject().Hide();
    else if (_canvasGroup) _canvasGroup->SetInteractable(true);
}

void ImageColorTransition::Tint(stage::Color from, stage::Color to) {
    Tweens().KillTweensForTarget(_image);
    if (!_image) return;
    _image->SetColor(from);
    Play(stage::Tween::Tint(_image, to, _duration)).SetEase(_ease);
}

// Computes both scales once, from the target's scale before its first animation. Reading it again
// later would use an animated value: after shrinking to 0, each product would be 0. With a target
// scale of 2 and the default settings, the results are 0 and 2. The callers have already checked
// _target.
void ScaleTransition::Init() {
    if (std::exchange(_isInited, true)) return;
    const auto scaled = [scale = _target->LocalScale()](stage::Vector3 by) {
        return stage::Vector3{scale.x * by.x, scale.y * by.y, scale.z * by.z};
    };
    _startRelativeScale = scaled(_startScale);
    _targetRelativeScale = scaled(_targetScale);
}

void ScaleTransition::Begin(const char* sound) {
    Init();
    const auto services = GetServiceResolver();
    // Ask the resolver first, so that the scaling also works where no SoundService is registered.
    if (services && services->Has<SoundService>()) GetSoundService()->LoadAndPlaySound(sound);
}

void ScaleTransition::In() {
    if (!_target) return;
    Begin("sfx_Popup_In");
    _target->SetLocalScale(_startRelativeScale);
    const stage::Tween grow = Play(stage::Tween::Scale(_target, _targetRelativeScale, _animateTime));
    _useCurve ? grow.SetEase(_curveIn) : grow.SetEase(_easeIn);
}

void ScaleTransition::Out() {
    if (!_target) return;
    Begin("sfx_Popup_Out");
    // Shrinks from whatever scale the target has now, so interrupting In causes no jump.
    const stage::Tween shrink = Play(stage::Tween::Scale(_target, _startRelativeScale, _animateTime));
    _useCurve ? shrink.SetEase(_curveOut) : shrink.SetEase(_easeOut);
}

void AnimatorTransition::EnterState(stage::AnimatorKey state) {
    if (!_animator) return;
    if (_autoEnableAnimator) _animator->SetEnabled(true);
    if (_triggerType == AnimatorTriggerType::Trigger) _animator->SetTrigger(state);
    else _animator->SetBool(state, true);
}

// The first layer that has settled in a state and played it to the end finishes the whole
// transition. With layer 0 at 0.5 and layer 1 at 1.2, this returns false. A layer that is blending
// between states doesn't count as finished.
bool AnimatorTransition::IsPlaying() {
    if (!_animator || !_animator->IsEnabledAndActive()) return false;
    for (int layer = 0; layer < _animator->LayerCount(); ++layer)
        if (!_animator->IsInTransition(layer) && _animator->CurrentState(layer).NormalizedTime >= 1) return false;
    return _animator->LayerCount() > 0;
}

void AnimatorTransition::OnFinished(TransitionType) {
    if (_animator && _autoEnableAnimator) _animator->SetEnabled(false);
}

void LegacyAnimationTransition::OnWake() {
    if (_animation) {
        _animation->RemoveAllClips();
        if (_transitionIn) _animation->AddClip(_transitionIn, "In");
        if (_transitionOut) _animation->AddClip(_transitionOut, "Out");
    }
    if (_fadeCanvasOnAwake && _canvasGroup) _canvasGroup->SetAlpha(Invisible);
}

void LegacyAnimationTransition::In() {
    Play("In");
    if (!_fadeCanvasOnAwake || !_canvasGroup) return;
    // No clip is playing, so there is no starting position to wait for.
    if (!IsPlaying()) return _canvasGroup->SetAlpha(1);
    if (const auto mono = GetMonoService())
        mono->WaitForUpdateFrames(1, stage::InAnyCase([group = _canvasGroup] {
            // The view may have been destroyed during the frame that was waited for.
            if (group) group->SetAlpha(1);
        }));
}

void LegacyAnimationTransition::Play(std::string_view clip) {
    if (!_animation) return;
    _animation->Stop();
    // Show the beginning of the clip now, so that nothing is visible at its old position.
    if (_animation->Play(clip)) _animation->Sample();
}

}  // namespace Foundation
