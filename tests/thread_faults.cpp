// Fails a test if another thread has called a function that only the main thread may use.
#include <gtest/gtest.h>

#include "stage/core/log.h"

namespace {

class ThreadFaults final : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override {
        _listening = stage::OnLogLine().Subscribe([](const stage::LogLine& line) {
            if (line.type == stage::LogType::Assert) ADD_FAILURE() << line.text;
        });
    }
    // No frame may have followed that delivers the latest lines.
    void OnTestEnd(const testing::TestInfo&) override { stage::DeliverThreadedLogs(); }

    stage::Subscription _listening;
};

[[maybe_unused]] const bool isListening = [] {
    testing::UnitTest::GetInstance()->listeners().Append(new ThreadFaults);
    return true;
}();

}  // namespace
