#pragma once

#include <ctime>

namespace stage {

// Returns the seconds since the machine was started, including the time when it was asleep. Changing the machine's
// clock makes no difference.
inline double SecondsSinceBoot() {
    timespec now{};
    ::clock_gettime(CLOCK_BOOTTIME, &now);
    return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
}

}  // namespace stage
