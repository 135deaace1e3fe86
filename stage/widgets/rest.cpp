/*
 * Pauses added tweens once no input has come for a while, and plays them again on the next input.
 * Each tween checks this itself when a loop ends, and OnInput renews the time that these checks
 * read.
 */
#include "stage/widgets/rest.h"

#include <utility>

#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/widgets/input.h"

namespace stage {

namespace {

constexpr double Patience = 6;  // seconds

}  // namespace

Rest::Rest(Stage& stage) : _stage(stage), _lastTouch(stage.Get<Clock>().RealTime()) {
    _inputs = stage.Get<Input>().OnRead.Subscribe([this] { OnInput(); });
}

bool Rest::IsResting() const { return _stage.Get<Clock>().RealTime() > _lastTouch + Patience; }

// Puts the last touch just beyond the limit: at time 100 it becomes 93, and 100 > 93 + 6.
void Rest::Begin() { _lastTouch = _stage.Get<Clock>().RealTime() - Patience - 1; }

void Rest::Add(const Tween& tween) {
    // Two loops are one round: there, and back.
    tween.OnLoop([this, tween, isBack = false]() mutable {
        isBack = !isBack;
        // The flag is true after odd loops, so a tween pauses only after an even one.
        if (isBack || !IsResting()) return;
        tween.Pause();
        _resting.push_back(tween);
    });
}

void Rest::OnInput() {
    const Input& input = _stage.Get<Input>();
    const bool isMoved = std::exchange(_mouse, input.MousePosition()) != input.MousePosition();
    const bool isTouched = isMoved || !input.PointerChanges().empty() || !input.Touches().empty() ||
                           input.AnyKeyHeld() || input.Wheel() != Vector2() || !input.Strokes().empty();
    if (!isTouched) return;
    _lastTouch = _stage.Get<Clock>().RealTime();
    for (const Tween& tween : std::exchange(_resting, {})) tween.Play();
}

const Tween& Decorate(const Tween& tween) {
    Get<Rest>().Add(tween);
    return tween;
}

}  // namespace stage
