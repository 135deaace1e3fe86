#pragma once

namespace stage {

// Seconds since the program's start that the main thread spent on work for other threads, as it does when clocks are
// driven. Figures leave them out.
double SecondsInPlace();

}  // namespace stage
