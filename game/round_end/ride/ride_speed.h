// The speed of the ride. Pauses and movements of the ride depend on it:
//
//     Tween::MoveAnchoredX(_gate, 0, RideSpeed::Of(*this).Seconds(1.6f));
#pragma once

#include <algorithm>

#include "framework/core/base_engine_behaviour.h"
#include "framework/engine.h"

namespace Engine {

// A component on the root of the ride's screen.
class RideSpeed final : public BaseEngineBehaviour {
public:
    // The speed of the ride that `part` belongs to. Outside of a ride, it is the usual speed.
    static const RideSpeed& Of(const stage::Component& part) {
        static const RideSpeed usual;
        const RideSpeed* const speed = part.GetObject().FindInParents<RideSpeed>();
        return speed ? *speed : usual;
    }

    float Factor() const { return _factor; }
    // Returns how long something takes at this speed. `usually` is its length at the usual speed.
    float Seconds(float usually) const { return usually / _factor; }
    void SetFactor(float factor) { _factor = std::max(factor, Slowest); }

private:
    static constexpr float Slowest = 0.1f;

    float _factor = 1;

    STAGE_DESCRIBE(RideSpeed, (BaseEngineBehaviour), SetFactor, _factor)
};

}  // namespace Engine
