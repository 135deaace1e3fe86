// Runs animators and clip players in each frame.
#pragma once

#include "stage/core/event.h"
#include "stage/core/slot_list.h"
#include "stage/scene/component.h"

namespace stage {

class Clock;
class Stage;

// A component whose Step is called in each frame while it is enabled.
class AnimatedComponent : public Component {
public:
    void OnEnable() override;
    void OnDisable() override;

    // Called in each frame with the seconds of game time that have passed.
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
