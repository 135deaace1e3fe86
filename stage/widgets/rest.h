// Movement that only decorates stops a few seconds after the last touch, and goes on with the next one. While nothing
// moves, nothing is drawn, and a phone stays cool.
#pragma once

#include <vector>

#include "stage/core/event.h"
#include "stage/motion/tween.h"

namespace stage {

class Stage;

class Rest {
public:
    explicit Rest(Stage& stage);

    bool IsResting() const;
    // Nobody looks: the player has turned to another window.
    void Begin();
    // An endless tween, which rests where a turn ends.
    void Add(const Tween& tween);

private:
    void OnInput();

    Stage& _stage;
    double _lastTouch = 0;
    Vector2 _mouse;
    std::vector<Tween> _resting;
    Subscription _inputs;
};

// For whatever swings, shines or turns only to be nice: Decorate(Tween::Rotate(…).SetLoops(Tween::Endless)).
const Tween& Decorate(const Tween& tween);

}  // namespace stage
