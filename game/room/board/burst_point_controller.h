#pragma once

#include <functional>

#include "game/room/empty_controller.h"

namespace pellavo {
class SharedBonus_BurstPoint;
}

namespace Engine {

// The marker of a burst point on its square.
class BurstPointController final : public EmptyController {
public:
    // Charges it to what the server reports, for a daub on that place. Calls back when it has done its part.
    void Trigger(const std::function<stage::Vector3()>& /*from*/, const pellavo::SharedBonus_BurstPoint&,
                 const std::function<void()>& onComplete) {
        onComplete();
    }
};

}  // namespace Engine
