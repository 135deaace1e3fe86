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
    : _clock(stage.Get<Clock>()),
      _subscription(stage.Get<Loop>().At(Phase::Animation).Subscribe([this] { Step(); })) {}

void Animations::Enter(AnimatedComponent& component) {
    component._slot = _components.size();
    _components.push_back(&component);
}

void Animations::Leave(AnimatedComponent& component) { _components[component._slot] = nullptr; }

void Animations::Step() {
    std::size_t kept = 0;
    for (AnimatedComponent* component : _components) {
        if (!component) continue;
        component->_slot = kept;
        _components[kept++] = component;
    }
    _components.resize(kept);
    // What a clip calls may enable and disable others.
    for (std::size_t i = 0; i < kept; ++i) {
        AnimatedComponent* component = _components[i];
        if (!component) continue;
        try {
            component->Step(_clock.DeltaTime());
        } catch (...) {
            LogCurrentException("animation of " + component->GetObject().Path());
        }
    }
}

}  // namespace stage
