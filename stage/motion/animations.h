// Animators and clip players, and their part in the frame.
#pragma once

#include <vector>

#include "stage/core/event.h"
#include "stage/scene/component.h"

namespace stage {

class Clock;
class Stage;

// Steps with the animations of each frame for as long as it is enabled.
class AnimatedComponent : public Component {
public:
    void OnEnable() override;
    void OnDisable() override;

    // Seconds of game time.
    virtual void Step(float seconds) = 0;

private:
    friend class Animations;

    std::size_t _slot = 0;

    BOOST_DESCRIBE_CLASS(AnimatedComponent, (Component), (), (), ())
};

class Animations {
public:
    explicit Animations(Stage& stage);

    void Enter(AnimatedComponent& component);
    void Leave(AnimatedComponent& component);

private:
    void Step();

    const Clock& _clock;
    // Left components leave an empty slot until the next step.
    std::vector<AnimatedComponent*> _components;
    Subscription _subscription;
};

}  // namespace stage
