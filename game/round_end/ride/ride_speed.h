// How fast the ride goes. Whoever starts a pause or a movement asks it:
//
//     Tween::MoveAnchoredX(_gate, 0, RideSpeed::Of(*this).Seconds(1.6f));
#pragma once

#include <algorithm>

#include "framework/core/base_engine_behaviour.h"
#include "framework/engine.h"

namespace Engine {

// Stands on the ride's own screen.
class RideSpeed final : public BaseEngineBehaviour {
public:
    // Of the ride that this is a part of. Elsewhere everything takes its usual time.
    static const RideSpeed& Of(const stage::Component& part) {
        static const RideSpeed usual;
        const RideSpeed* const speed = part.GetObject().FindInParents<RideSpeed>();
        return speed ? *speed : usual;
    }

    float Factor() const { return _factor; }
    // What usually takes so long takes this long now.
    float Seconds(float usually) const { return usually / _factor; }
    void SetFactor(float factor) { _factor = std::max(factor, Slowest); }

private:
    static constexpr float Slowest = 0.1f;

    float _factor = 1;

    STAGE_DESCRIBE(RideSpeed, (BaseEngineBehaviour), SetFactor, _factor)
};

}  // namespace Engine
