// If several tests run, shows the game's log only for those that fail. Repeats all failures at the end, where they are
// easy to find.
#include <cstdio>
#include <cstdlib>
#include <sstream>

#include <gtest/gtest.h>

#include "stage/core/log.h"

namespace {

class QuietLog final : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override {
        // A test that runs alone shows its log immediately, so that nothing is lost if the test crashes.
        const bool isAlone = testing::UnitTest::GetInstance()->test_to_run_count() == 1;
        const bool isWanted = std::getenv("PELLAVO_LOG") || std::getenv("PELLAVO_EVENING");
        if (!isAlone && !isWanted) _file = ::open_memstream(&_text, &_size);
        stage::SetLogFile(_file);
    }
    // Shows in the log when the failure happened. gtest has locked its data here, so don't ask it for anything.
    void OnTestPartResult(const testing::TestPartResult& result) override {
        if (_file && result.failed()) std::fprintf(_file, "\n%s\n", ToText(result).c_str());
    }
    void OnTestEnd(const testing::TestInfo& test) override {
        // A line from another thread may make the test fail.
        stage::DeliverThreadedLogs();
        stage::SetLogFile(nullptr);
        const testing::TestResult& result = *test.result();
        if (result.Failed()) _failures += std::string("\n") + test.test_suite_name() + '.' + test.name() + '\n';
        for (int i = 0; i < result.total_part_count(); ++i)
            if (result.GetTestPartResult(i).failed()) _failures += ToText(result.GetTestPartResult(i));
        if (!_file) return;
        std::fclose(std::exchange(_file, nullptr));
        if (result.Failed()) std::fwrite(_text, 1, _size, stderr);
        std::free(_text);
    }
    void OnTestProgramEnd(const testing::UnitTest&) override {
        if (!_failures.empty()) std::printf("\nAll failures again:\n%s", _failures.c_str());
    }

    static std::string ToText(const testing::TestPartResult& result) {
        std::ostringstream text;
        text << result;
        return text.str();
    }

    std::FILE* _file = nullptr;
    char* _text = nullptr;
    std::size_t _size = 0;
    std::string _failures;
};

[[maybe_unused]] const bool isQuiet = [] {
    testing::UnitTest::GetInstance()->listeners().Append(new QuietLog);
    return true;
}();

}  // namespace
