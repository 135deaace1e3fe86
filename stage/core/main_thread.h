// The main thread, which runs the game. Other threads may prepare data for it, but must not use the scene or the stage.
#pragma once

#include <functional>

namespace stage {

namespace detail {

enum class ThreadKind : char { Unknown, Main, Other };
inline constinit thread_local ThreadKind thisThread = ThreadKind::Unknown;

bool IsMainThread();
void CheckThread(const char* function);

}  // namespace detail

// Whether this is the main thread. In tests with driven clocks, the main thread does background work itself. This
// function returns false during such work.
inline bool IsMainThread() { return detail::thisThread == detail::ThreadKind::Main || detail::IsMainThread(); }

// Call this at the beginning of a function that only the main thread may use. On another thread, it logs the names of
// the function and of the thread, and the test that is running fails. Does nothing in a release build.
inline void ExpectMainThread([[maybe_unused]] const char* function) {
#ifndef NDEBUG
    if (detail::thisThread != detail::ThreadKind::Main) [[unlikely]]
        detail::CheckThread(function);
#endif
}

// Names this thread for debuggers and error messages. Linux ignores names of more than 15 letters.
void NameThread(const char* name);

// Does background work on the main thread, for tests with driven clocks. During the work, IsMainThread returns false
// and ExpectMainThread reports an error, as on another thread.
void WorkInPlace(const std::function<void()>& work);

// Returns the CPU time that the main thread has used since the program started, in seconds. Background work isn't
// counted, even in tests where the main thread does it. Benchmarks use this function, and so does code that decides how
// much more work fits into a frame.
double MainThreadCpuSeconds();

}  // namespace stage
