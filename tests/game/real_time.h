// While `Run` is set, games run in a window and in real time, with the practice server that runs on this machine.
// Measurements use this.
#pragma once

#include <functional>

namespace Engine {

struct RealTime {
    // Runs frames for this many seconds.
    static inline std::function<void(double seconds)> Run;
};

}  // namespace Engine
