/*
 * Steps the enabled animated components in the loop's Animation phase. They enter the list when
 * enabled and leave it when disabled.
 */
#include "stage/motion/animations.h"

#include "stage/core/clock.h"
#include "stage/core/log.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/scene/object.h"

namespace stage {

void AnimatedComponent::OnEnable() { Get<Animations>().Enter(*this); }
void AnimatedComponent::OnDisable() { Get<Animations>().Leave(*this); }

Animations::Animations(Stage& stage)
    : _clock(stage.Get<Clock>()), _subscription(stage.Get<Loop>().At(Phase::Animation).Subscribe([this] { Step(); })) {}

void Animations::Step() {
    _components.ForEach([this](AnimatedComponent& component) {
        // Caught for each component, so that one failure is logged and the others still move.
        try {
            component.Step(_clock.DeltaTime());
        } catch (...) {
            LogCurrentException("animation of " + component.GetObject().Path());
        }
    });
}

}  // namespace stage
