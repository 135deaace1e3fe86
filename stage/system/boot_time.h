#pragma once

#include <ctime>

namespace stage {

// Returns the seconds since the machine was started, including those in which it was asleep. Setting its clock doesn't
// change them.
inline double SecondsSinceBoot() {
    timespec now{};
    ::clock_gettime(CLOCK_BOOTTIME, &now);
    return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
}

}  // namespace stage
