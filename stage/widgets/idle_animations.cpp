/*
 * Remembers when input last arrived, and pauses registered tweens at a loop end once that is more
 * than six seconds ago. The next input renews the time and plays the paused tweens again.
 */
#include "stage/widgets/idle_animations.h"

#include <utility>

#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/widgets/input.h"

namespace stage {

namespace {

constexpr double SecondsUntilIdle = 6;

}  // namespace

IdleAnimations::IdleAnimations(Stage& stage) : _stage(stage), _lastTouch(stage.Get<Clock>().RealTime()) {
    _inputs = stage.Get<Input>().OnRead.Subscribe([this] { OnInput(); });
}

bool IdleAnimations::ArePaused() const { return _stage.Get<Clock>().RealTime() > _lastTouch + SecondsUntilIdle; }

// Goes one second beyond the limit, because ArePaused compares with >: at time 100, the last touch
// becomes 93, and 100 > 99.
void IdleAnimations::PauseNow() { _lastTouch = _stage.Get<Clock>().RealTime() - SecondsUntilIdle - 1; }

void IdleAnimations::Add(const Tween& tween) {
    // Pause only after every second loop: if the tween moves back and forth, the object is then where it began.
    tween.OnLoop([this, tween, isBack = false]() mutable {
        isBack = !isBack;
        if (isBack || !ArePaused()) return;
        tween.Pause();
        _paused.push_back(tween);
    });
}

void IdleAnimations::OnInput() {
    const Input& input = _stage.Get<Input>();
    // Stores the new position and compares the old one with it, so a resting mouse doesn't count
    // as input.
    const bool isMoved = std::exchange(_mouse, input.MousePosition()) != input.MousePosition();
    const bool isTouched = isMoved || !input.PointerChanges().empty() || !input.Touches().empty() ||
                           input.AnyKeyHeld() || input.Wheel() != Vector2() || !input.Strokes().empty();
    if (!isTouched) return;
    _lastTouch = _stage.Get<Clock>().RealTime();
    // The list is emptied first, so a tween isn't played again by the next input.
    for (const Tween& tween : std::exchange(_paused, {})) tween.Play();
}

const Tween& PauseWhenIdle(const Tween& tween) {
    Get<IdleAnimations>().Add(tween);
    return tween;
}

}  // namespace stage
