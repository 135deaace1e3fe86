// Animators and clip players, and their part in the frame.
#pragma once

#include "stage/core/event.h"
#include "stage/core/slot_list.h"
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

    STAGE_DESCRIBE(AnimatedComponent, (Component))
};

class Animations {
public:
    explicit Animations(Stage& stage);

    void Enter(AnimatedComponent& component) { _components.Add(component); }
    void Leave(AnimatedComponent& component) { _components.Remove(component); }

private:
    void Step();

    const Clock& _clock;
    SlotList<AnimatedComponent, &AnimatedComponent::_slot> _components;
    Subscription _subscription;
};

}  // namespace stage
