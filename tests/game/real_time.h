// For figures: while this is set, games play in a window and in real time, with the practice server that runs on this
// machine.
#pragma once

#include <functional>

namespace Engine {

struct RealTime {
    // Runs frames for so many seconds.
    static inline std::function<void(double seconds)> Run;
};

}  // namespace Engine
