// Fails a test if another thread has called a function that only the main thread may use.
#include <gtest/gtest.h>

#include "stage/core/log.h"

#ifdef __SANITIZE_THREAD__
// SDL has locks that the thread sanitizer doesn't see. So ignore the memory that it allocates and frees.
extern "C" const char* __tsan_default_suppressions() { return "called_from_lib:libSDL2-2.0\n"; }
#endif
#ifdef __SANITIZE_ADDRESS__
// SDL connects to D-Bus, which doesn't free all its memory at the end.
extern "C" const char* __lsan_default_suppressions() { return "leak:libdbus-1\n"; }
#endif

namespace {

class ThreadFaults final : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override {
        _listening = stage::OnLogLine().Subscribe([](const stage::LogLine& line) {
            if (line.type == stage::LogType::Assert) ADD_FAILURE() << line.text;
        });
    }
    // Delivers log lines from other threads now. They usually wait for the next frame, but the test may end before
    // that.
    void OnTestEnd(const testing::TestInfo&) override { stage::DeliverThreadedLogs(); }

    stage::Subscription _listening;
};

[[maybe_unused]] const bool isListening = [] {
    testing::UnitTest::GetInstance()->listeners().Append(new ThreadFaults);
    return true;
}();

}  // namespace
