/*
 * Plays the steps of a marker from empty to burst and finds the look of squares that would charge
 * it. _triggerIndex is the next step to play: Trigger advances it, Reappear replays the step
 * before it, and Spawn sets it back to 0. A step can drive the animator, a sound and a flying
 * spark, and it ends when a timer of its length runs out.
 */
#include "game/room/board/burst_point_view.h"

#include <algorithm>

#include "framework/core/timer_service.h"
#include "framework/ui/sound_service.h"
#include "stage/motion/tween.h"

namespace Engine {

const SquareTriggeringBpConfig* BurstPointView::GetTriggeringSquareConfig(float value) const {
    // Both ends of a range count, so where two ranges meet, the config listed first wins. The
    // result points into this view's list and must not outlive it.
    const auto found = std::ranges::find_if(_squareTriggeringBpConfigs,
        [value](const auto& config) { return config.MinValue <= value && value <= config.MaxValue; });
    return found == _squareTriggeringBpConfigs.end() ? nullptr : &*found;
}

void BurstPointView::Spawn() {
    _triggerIndex = 0;
    if (!_animator) return;
    // Trigger leaves its parameters set to true, so they are cleared before the entrance plays.
    for (const BurstPointState& state : _states) _animator->SetBool(state.InBool, false);
    _animator->SetTrigger(_spawnTrigger);
}

void BurstPointView::Reappear() {
    if (!_animator || _triggerIndex >= _states.size()) return;
    _animator->SetTrigger(_triggerIndex == 0 ? _spawnTrigger : _states[_triggerIndex - 1].InBool);
}

void BurstPointView::Trigger(
    bool bursts, const std::function<stage::Vector3()>& from, std::function<void()> onComplete) {
    // With 4 states, a burst plays index 3 however few steps came before, and leaves the index at
    // 4, where Reappear does nothing.
    if (bursts && !_states.empty()) _triggerIndex = _states.size() - 1;
    if (_triggerIndex >= _states.size()) return onComplete();
    const BurstPointState& state = _states[_triggerIndex++];
    const float length = LengthOf(state);
    if (_animator) _animator->SetBool(state.InBool, true);
    if (state.AudioClip) GetSoundService()->PlaySoundClip(state.AudioClip);
    if (state.AppearedGO && from) Absorb(state, from(), length);
    GetTimerService()->StartTimer(length, std::move(onComplete), TimeMode::RealTime);
}

float BurstPointView::LengthOf(const BurstPointState& state) const {
    if (state.Duration > 0 || !_animator || !_animator->Controller()) return state.Duration;
    for (const auto& layer : _animator->Controller()->Layers)
        for (const auto& step : layer.States)
            if (step.ReactsTo(state.InBool, true)) return step.Length();
    return 0;
}

void BurstPointView::Absorb(const BurstPointState& state, stage::Vector3 from, float length) {
    const auto& spark = state.AppearedGO;
    spark->Show();
    spark->GetTransform().SetPosition(from);
    // With a length of 1 second and a delay of 0.25, the spark waits 0.25 seconds and flies for
    // 0.75, so it arrives as the step ends.
    Tweens().Register(stage::Tween::MoveLocal(spark, {}, length * (1 - state.AppearDelay))
                          .SetDelay(length * state.AppearDelay)
                          .SetEase(stage::Ease::InSine)
                          .OnComplete([spark] { spark->Hide(); }));
}

}  // namespace Engine
