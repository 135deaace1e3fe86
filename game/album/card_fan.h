// The positions of cards that are spread out like a fan.
#pragma once

#include <cstdlib>

namespace Engine {

struct FanPlace {
    // The angle in degrees, counterclockwise, and how far the card is below the middle one.
    float Angle = 0, Drop = 0;

    bool operator==(const FanPlace&) const = default;
};

// If there is an even number of cards, the two in the middle are upright.
inline FanPlace PlaceInFan(int index, int count, float angleStep, float heightStep) {
    int steps = count / 2 - index;
    if (count % 2 == 0 && steps > 0) --steps;
    const float away = static_cast<float>(std::abs(steps));
    return {index * 2 < count ? away * angleStep : -away * angleStep, away * heightStep};
}

}  // namespace Engine
