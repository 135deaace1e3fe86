#include "tests/game/logged_exceptions.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <exception>
#include <set>
#include <sstream>
#include <vector>

#include <dlfcn.h>
#include <execinfo.h>

#include <gtest/gtest.h>

#include "stage/core/log.h"

namespace {

// The calls that led to this thread's latest exception.
thread_local std::array<void*, 60> throwingCalls;
thread_local int throwingCallCount = 0;

}  // namespace

// Every `throw` calls this function, by the name in `asm`. It remembers the calls, and passes the exception on to the
// standard library.
[[noreturn]] void RememberThrow(void* exception, void* type, void (*destroy)(void*)) asm("__cxa_throw");
void RememberThrow(void* exception, void* type, void (*destroy)(void*)) {
    throwingCallCount = ::backtrace(throwingCalls.data(), throwingCalls.size());
    static const auto original = reinterpret_cast<decltype(&RememberThrow)>(::dlsym(RTLD_NEXT, "__cxa_throw"));
    original(exception, type, destroy);
    __builtin_unreachable();
}

namespace Engine {

namespace {

// Returns where the current exception was thrown: the lines in the project's sources that led to it, the innermost
// first.
std::string DescribeThrow() {
    Dl_info program{};
    // An exception in another thread is logged later, when it is no longer the current one.
    if (!std::current_exception() || !::dladdr(reinterpret_cast<void*>(&DescribeThrow), &program)) return {};
    std::ostringstream command;
    command << "addr2line -ie '" << program.dli_fname << "'" << std::hex;
    // Leave out RememberThrow itself. The other addresses are those after each call, so subtract 1.
    for (int i = 1; i < throwingCallCount; ++i)
        command << " 0x" << static_cast<char*>(throwingCalls[i]) - static_cast<char*>(program.dli_fbase) - 1;
    command << R"( | sed -nE 's#^(build/\w+/)?(\.\./\.\./)?(\w+/[^ ]+).*#  \3#p' | head -8)";
    std::string lines;
    if (std::FILE* const output = ::popen(command.str().c_str(), "r")) {
        for (int letter; (letter = std::fgetc(output)) != EOF;) lines += static_cast<char>(letter);
        ::pclose(output);
    }
    return lines;
}

class LoggedExceptions final : public testing::EmptyTestEventListener {
public:
    std::vector<std::string> allowed;

private:
    void OnTestStart(const testing::TestInfo&) override {
        // A test that withholds a file expects this exception.
        allowed = {"DebugDelivery withholds"};
        _reported.clear();
        _listening = stage::OnLogLine().Subscribe([this](const stage::LogLine& line) {
            const auto isMeant = [&](const std::string& text) { return line.text.find(text) != std::string::npos; };
            if (line.type != stage::LogType::Exception || std::ranges::any_of(allowed, isMeant)) return;
            // An exception may occur again in each frame.
            if (_reported.insert(line.text).second)
                ADD_FAILURE() << "the game logged an exception: " << line.text << '\n' << DescribeThrow();
        });
    }

    std::set<std::string> _reported;
    stage::Subscription _listening;
};

LoggedExceptions& exceptions = []() -> LoggedExceptions& {
    auto* const listener = new LoggedExceptions;
    testing::UnitTest::GetInstance()->listeners().Append(listener);
    return *listener;
}();

}  // namespace

void AllowLoggedException(std::string text) { exceptions.allowed.push_back(std::move(text)); }

}  // namespace Engine
