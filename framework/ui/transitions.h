// The transitions that templates can use.
#pragma once

#include "framework/ui/transition.h"
#include "stage/motion/animator.h"
#include "stage/motion/clip_player.h"
#include "stage/scene/transform.h"
#include "stage/screen/canvas.h"
#include "stage/screen/image.h"
#include "stage/sound/audio_clip.h"

namespace Foundation {

class ImmediateTransition final : public Transition {
    STAGE_DESCRIBE(ImmediateTransition, (Transition))
};

// Plays a sound together with the view's other transitions. The view doesn't wait until the sound ends.
class SoundTransition final : public Transition {
    void In() override { PlaySound(_inSound, _inSoundDelay); }
    void Out() override { PlaySound(_outSound, _outSoundDelay); }
    void PlaySound(const std::shared_ptr<const stage::AudioClip>& sound, float delay) const;

    std::shared_ptr<const stage::AudioClip> _inSound;
    // Seconds.
    float _inSoundDelay = 0;
    std::shared_ptr<const stage::AudioClip> _outSound;
    float _outSoundDelay = 0;

    STAGE_DESCRIBE(SoundTransition, (Transition), _inSound, _inSoundDelay, _outSound, _outSoundDelay)
};

class FadeTransition : public Transition {
protected:
    void SetDuration(float seconds) { _animateTime = seconds; }
    void In() override;
    void Out() override;
    void OnFinished(TransitionType type) override;

    // Seconds.
    float _animateTime = 1;
    // Whether the view can be pressed while it fades.
    bool _isActiveInTransition = false;
    bool _useCurve = false;
    stage::Curve _curveIn;
    stage::Curve _curveOut;
    stage::Ref<stage::CanvasGroup> _canvasGroup;

private:
    void Fade(float to, const stage::Curve& curve);

    STAGE_DESCRIBE(
        FadeTransition, (Transition), _animateTime, _isActiveInTransition, _useCurve, _curveIn, _curveOut, _canvasGroup)
};

class ImageColorTransition final : public Transition {
    void In() override { Tint(_fromColor, _toColor); }
    void Out() override { Tint(_toColor, _fromColor); }
    void Tint(stage::Color from, stage::Color to);

    stage::Ref<stage::Image> _image;
    stage::Color _fromColor{1, 1, 1, 1};
    stage::Color _toColor{1, 1, 1, 1};
    float _duration = 0.5f;
    stage::Ease _ease = stage::Ease::Linear;

    STAGE_DESCRIBE(ImageColorTransition, (Transition), _image, _fromColor, _toColor, _duration, _ease)
};

class ScaleTransition : public Transition {
protected:
    void In() override;
    void Out() override;

    stage::Ref<stage::RectTransform> _target;
    // The scale at the beginning. It is multiplied by the scale that the target has before its first transition.
    stage::Vector3 _startScale{0, 0, 0};
    stage::Vector3 _targetScale{1, 1, 1};
    stage::Ease _easeIn = stage::Ease::OutBack;
    stage::Ease _easeOut = stage::Ease::InBack;
    bool _useCurve = false;
    stage::Curve _curveIn;
    stage::Curve _curveOut;
    float _animateTime = 0.35f;

private:
    void Init();
    void Begin(const char* sound);

    bool _isInited = false;
    stage::Vector3 _startRelativeScale;
    stage::Vector3 _targetRelativeScale;

    STAGE_DESCRIBE(ScaleTransition, (Transition), _target, _startScale, _targetScale, _easeIn, _easeOut, _useCurve,
        _curveIn, _curveOut, _animateTime)
};

// Sets "In" or "Out" in an animator, which then plays the animation.
class AnimatorTransition : public Transition {
public:
    // What is set in the animator: a trigger, or a bool that stays true.
    enum class AnimatorTriggerType { Trigger, BoolTrigger };

protected:
    void In() override { EnterState("In"); }
    void Out() override { EnterState("Out"); }
    bool IsPlaying() override;
    void OnFinished(TransitionType type) override;

private:
    void EnterState(stage::AnimatorKey state);

    AnimatorTriggerType _triggerType = AnimatorTriggerType::Trigger;
    stage::Ref<stage::Animator> _animator;
    // Enables the animator only while a transition is running.
    bool _autoEnableAnimator = true;

    STAGE_DESCRIBE(AnimatorTransition, (Transition), _triggerType, _animator, _autoEnableAnimator)
    BOOST_DESCRIBE_NESTED_ENUM(AnimatorTriggerType, Trigger, BoolTrigger)
};

// Plays one clip when the view appears and another when it disappears.
class LegacyAnimationTransition final : public Transition {
public:
    void OnWake() override;

protected:
    void In() override;
    void Out() override { Play("Out"); }
    bool IsPlaying() override { return _animation && _animation->IsPlaying(); }

private:
    void Play(std::string_view clip);

    stage::Ref<stage::ClipPlayer> _animation;
    std::shared_ptr<const stage::AnimationClip> _transitionIn;
    std::shared_ptr<const stage::AnimationClip> _transitionOut;
    // Keeps the view invisible until the clip has moved everything to its starting position.
    bool _fadeCanvasOnAwake = false;
    stage::Ref<stage::CanvasGroup> _canvasGroup;

    STAGE_DESCRIBE(LegacyAnimationTransition, (Transition), _animation, _transitionIn, _transitionOut,
        _fadeCanvasOnAwake, _canvasGroup)
};

}  // namespace Foundation
