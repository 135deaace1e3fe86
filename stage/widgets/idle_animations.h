// Pauses decorative animations when the player hasn't touched the screen for a few seconds. While nothing moves,
// nothing is drawn, and a phone stays cool.
#pragma once

#include <vector>

#include "stage/core/event.h"
#include "stage/motion/tween.h"

namespace stage {

class Stage;

class IdleAnimations {
public:
    explicit IdleAnimations(Stage& stage);

    bool ArePaused() const;
    // Lets the animations pause as if the player had been idle for a few seconds. Call this when the window loses the
    // focus.
    void PauseNow();
    // Adds an endless tween. When the player hasn't touched the screen for a while, the tween is paused at the end of a
    // loop. Replaces the tween's OnLoop callback.
    void Add(const Tween& tween);

private:
    void OnInput();

    Stage& _stage;
    double _lastTouch = 0;
    Vector2 _mouse;
    std::vector<Tween> _paused;
    Subscription _inputs;
};

// Marks an endless animation as decoration: PauseWhenIdle(Tween::Rotate(…).SetLoops(Tween::Endless)).
const Tween& PauseWhenIdle(const Tween& tween);

}  // namespace stage
