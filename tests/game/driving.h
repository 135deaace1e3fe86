#pragma once

#include <string>

#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/scene/transform.h"
#include "tests/game/game.h"
#include "tests/game/reading.h"

namespace Engine {

// Whether the visible wheels of a car turn forwards. `place` is an object that contains the car.
inline bool IsDriving(Game& game, const std::string& place) {
    const auto turned = [&place] {
        float degrees = 0;
        stage::Get<stage::Scene>().Find(place)->ForEach([&](const stage::Object& part) {
            if (part.Name() == "Rear" && IsSeen(part)) degrees += part.GetTransform().LocalRotation().z;
        });
        return degrees;
    };
    const float before = turned();
    game.Pass(0.05);
    return turned() < before;
}

}  // namespace Engine
