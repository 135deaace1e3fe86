#pragma once

#include <ctime>

namespace stage {

// They go on while the device sleeps, whatever time somebody sets on it.
inline double SecondsSinceBoot() {
    timespec now{};
    ::clock_gettime(CLOCK_BOOTTIME, &now);
    return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
}

}  // namespace stage
