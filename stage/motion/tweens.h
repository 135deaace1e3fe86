// Runs all tweens in each frame. Game code uses only Tween.
#pragma once

#include <memory>
#include <vector>

#include "stage/core/event.h"
#include "stage/motion/tween.h"

namespace stage {

class Clock;
class Stage;

class Tweens {
public:
    explicit Tweens(Stage& stage);
    ~Tweens();

    void Add(std::shared_ptr<detail::TweenNode> node);
    void KillAll(const Entity& target, TweenEnd end);
    std::size_t Count() const { return _running.size(); }
    // Whether any tween is running that will end by itself.
    bool HasEndingTween() const;

private:
    void Step();
    void Sweep();

    const Clock& _clock;
    std::vector<std::shared_ptr<detail::TweenNode>> _running;
    // Game time of the last step.
    double _time;
    Subscription _subscription;
};

}  // namespace stage
