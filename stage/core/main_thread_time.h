#pragma once

namespace stage {

// Returns the CPU time that the main thread has used since the program started, in seconds. Leaves out work that it did
// in place of other threads, as with driven clocks. Benchmarks use this, and code that decides how much more work fits
// into a frame.
double MainThreadCpuSeconds();

}  // namespace stage
