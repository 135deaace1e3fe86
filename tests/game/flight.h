#pragma once

#include <string>

#include "stage/core/stage.h"
#include "stage/scene/scene.h"
#include "stage/scene/transform.h"
#include "tests/game/game.h"
#include "tests/game/reading.h"

namespace Engine {

// Waits for something that flies, such as a bought power-up, and follows it until it disappears. `flying` is its name,
// or the end of its path. Returns what is wrong, or an empty string if it has flown from one object to the other.
inline std::string CompareFlight(
    Game& game, const std::string& flying, const stage::Object& from, const stage::Object& to) {
    stage::Ref<stage::Object> object;
    const auto find = [&] {
        stage::Get<stage::Scene>().Root().ForEach([&](stage::Object& part) {
            if (!object && flying.ends_with(part.Name()) && part.Path().ends_with(flying) && IsSeen(part))
                object = &part;
        });
        return static_cast<bool>(object);
    };
    const auto isIn = [](const stage::Object& place, const stage::Object& part) {
        const stage::Vector3 there = place.GetTransform().PointToLocal(part.GetTransform().Position());
        return place.GetRect()->LocalRect().Contains(there.XY());
    };
    const auto isAt = [&](const stage::Object& place) { return isIn(place, *object); };
    game.WaitUntil(find, flying);
    std::string faults;
    if (!isAt(from) || isAt(to)) faults += flying + " doesn't start at " + from.Name() + '\n';
    bool hasArrived = false;
    while (object && IsSeen(*object)) {
        hasArrived = isAt(to);
        // If the icon lands with sparks, they must be in the same place.
        const stage::Object* const sparks = object->Name() == "Icon" ? object->Parent()->Child("Sparks") : nullptr;
        if (sparks && IsSeen(*sparks)) hasArrived = hasArrived && isIn(to, *sparks);
        game.Pass(0.02);
    }
    if (!hasArrived) faults += flying + " doesn't end at " + to.Name() + '\n';
    return faults;
}

}  // namespace Engine
