#pragma once

namespace stage {

// Seconds since the program's start that the main thread spent on work for other threads, as it does when clocks are
// driven. Figures leave them out.
double SecondsInPlace();
// Other threads do it all the same: for figures of what a player waits.
void LeaveWorkToThreads(bool isLeft);

}  // namespace stage
