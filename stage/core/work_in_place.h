#pragma once

namespace stage {

// For figures, and for what a frame may still take on: how many seconds the main thread has worked since the program's
// start, however busy the machine is. What it did for other threads, as it does when clocks are driven, does not count.
double SecondsAtWork();

}  // namespace stage
