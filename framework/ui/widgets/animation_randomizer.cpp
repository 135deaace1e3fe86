/*
 * Applies a random speed, starting point and clip or trigger to an animation when Randomize runs,
 * by default on waking. The base class fixes the order of the steps, and the two subclasses carry
 * them out on a clip player or an animator. Nothing happens if no target is set or found.
 */
#include "framework/ui/widgets/animation_randomizer.h"

#include "framework/core/utilities.h"

namespace Foundation {

STAGE_REGISTER(AnimationRandomizer);
STAGE_REGISTER(AnimatorRandomizer);

void BaseRandomizer::Randomize() {
    if (!FindTarget()) return;
    auto& random = stage::Get<stage::Random>();
    // A clip player keeps speed and time per clip state, so its clip has to be playing before they
    // are set. An animator gets its trigger last, after its current state has been restarted.
    if (ChoosesFirst()) Choose();
    if (_randomizeSpeed) SetSpeed(random.Range(_minSpeed, _maxSpeed));
    if (_randomizeStartPoint) SetStartPoint(random.Range(_minNormalizedTime, _maxNormalizedTime));
    if (!ChoosesFirst()) Choose();
}

std::string BaseRandomizer::OneOf(const std::vector<std::string>& names) {
    return names.empty() ? "" : GetRandom(names);
}

bool AnimationRandomizer::FindTarget() {
    if (!_animation) _animation = Find<stage::ClipPlayer>();
    return static_cast<bool>(_animation);
}

void AnimationRandomizer::Choose() {
    const std::string clip = _randomizeClip ? OneOf(_clipNames) : "";
    if (!clip.empty()) _animation->Play(clip);
}

// Prefers a state that is playing, then the one of the player's own clip. Null if neither exists.
stage::ClipState* AnimationRandomizer::GetActiveState() const {
    for (stage::ClipState& state : _animation->States())
        if (state.IsPlaying()) return &state;
    for (stage::ClipState& state : _animation->States())
        if (state.Clip() == _animation->Clip()) return &state;
    return nullptr;
}

void AnimationRandomizer::SetSpeed(float speed) {
    if (stage::ClipState* state = GetActiveState()) return state->SetSpeed(speed);
    // With no active state, every state gets the speed, so whichever plays later has it.
    for (stage::ClipState& state : _animation->States()) state.SetSpeed(speed);
}

void AnimationRandomizer::SetStartPoint(float normalizedTime) {
    stage::ClipState* state = GetActiveState();
    if (!state) return;
    state->SetNormalizedTime(normalizedTime);
    if (!_animation->IsPlaying()) _animation->Play(state->Name());
}

bool AnimatorRandomizer::FindTarget() {
    if (!_animator) _animator = Find<stage::Animator>();
    return static_cast<bool>(_animator);
}

void AnimatorRandomizer::SetStartPoint(float normalizedTime) {
    _animator->Play(_animator->CurrentState(_startPointLayer).Name, normalizedTime, _startPointLayer);
}

void AnimatorRandomizer::Choose() {
    const std::string trigger = _randomizeTrigger ? OneOf(_triggers) : "";
    if (!trigger.empty()) _animator->SetTrigger(trigger);
}

}  // namespace Foundation
