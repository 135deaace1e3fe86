#pragma once

namespace stage {

// For figures: how many seconds the main thread has worked since the program's start, however busy the machine is. What
// it did for other threads, as it does when clocks are driven, does not count.
double SecondsAtWork();
// From then on other threads do that all the same, so that one can see what a player waits.
void LeaveWorkToThreads(bool isLeft);

}  // namespace stage
