// Cards as a hand holds them.
#pragma once

#include <cstdlib>

namespace Engine {

struct FanPlace {
    // Degrees, counterclockwise, and how far it stands above the middle one.
    float Angle = 0, Height = 0;

    bool operator==(const FanPlace&) const = default;
};

// Of an even number, the two in the middle stand upright.
inline FanPlace PlaceInFan(int index, int count, float angleStep, float heightStep) {
    int steps = count / 2 - index;
    if (count % 2 == 0 && steps > 0) --steps;
    const float away = static_cast<float>(std::abs(steps));
    return {index * 2 < count ? away * angleStep : -away * angleStep, away * heightStep};
}

}  // namespace Engine
