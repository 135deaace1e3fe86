/*
 * Sends each log line through WriteLog, which redacts it, writes it out and passes it to
 * listeners; the shorter logging functions only build a line for it. Lines from the main thread
 * reach listeners at once, while the others wait in the hub until DeliverThreadedLogs runs. The
 * mutex guards the queue and the settings, but the event and the nesting depth belong to the main
 * thread.
 */
#include "stage/core/log.h"

#include <cstdio>
#include <exception>
#include <mutex>

#include <cxxabi.h>

#include "stage/core/main_thread.h"

namespace stage {

namespace {

struct Hub {
    std::mutex mutex;
    std::vector<LogLine> waiting;
    std::function<std::string(std::string)> redactor;
    bool console = true;
    // Null stands for the console.
    std::FILE* file = nullptr;

    Event<const LogLine&> onLine;
    int depth = 0;
};

Hub& TheHub() {
    static Hub hub;
    return hub;
}

// The maximum depth of calls to listeners that log something themselves. Without a limit, a listener that logs its own
// failure would call itself forever.
constexpr int MaxNesting = 3;

void RaiseOnMain(Hub& hub, const LogLine& line) {
    // If a listener logs on every line, the depth goes 0, 1, 2, and the fourth line stops here at
    // 3. WriteLog has already written that line out by then.
    if (hub.depth >= MaxNesting) return;
    ++hub.depth;
    hub.onLine.Raise(line);
    --hub.depth;
}

const char* Prefix(LogType type) {
    switch (type) {
        case LogType::Error: return "error: ";
        case LogType::Assert: return "assertion: ";
        case LogType::Warning: return "warning: ";
        case LogType::Exception: return "exception: ";
        case LogType::Log: break;
    }
    return "";
}

}  // namespace

void WriteLog(LogLine line) {
    Hub& hub = TheHub();
    const bool isOnMain = IsMainThread();
    {
        std::lock_guard lock(hub.mutex);
        // Redaction comes first, so the queue holds only redacted text too. The redactor runs with
        // the mutex held, so it must not log or change log settings.
        if (hub.redactor) {
            line.text = hub.redactor(std::move(line.text));
            line.stack = hub.redactor(std::move(line.stack));
        }
        if (hub.console) {
            std::FILE* const output = hub.file ? hub.file : stderr;
            std::fprintf(output, "%s%s\n", Prefix(line.type), line.text.c_str());
            if (!line.stack.empty()) std::fprintf(output, "%s\n", line.stack.c_str());
        }
        if (!isOnMain) hub.waiting.push_back(line);
    }
    // Raised after the lock is released, because a listener that logs will lock the same mutex
    // again.
    if (isOnMain) RaiseOnMain(hub, line);
}

void Log(std::string_view text) { WriteLog({LogType::Log, std::string(text), {}}); }
void LogWarning(std::string_view text) { WriteLog({LogType::Warning, std::string(text), {}}); }
void LogError(std::string_view text) { WriteLog({LogType::Error, std::string(text), {}}); }
void LogException(std::string_view text, std::string_view stack) {
    WriteLog({LogType::Exception, std::string(text), std::string(stack)});
}

std::string DescribeCurrentException() noexcept {
    try {
        // Rethrows the exception being handled to find its type. Without one, this ends the
        // program, so call it only while an exception is handled.
        throw;
    } catch (const std::exception& error) {
        return error.what();
    } catch (const std::string& text) {
        return text;
    } catch (const char* text) {
        return text;
    } catch (...) {
        // The name stays mangled: a thrown int is reported as "i" with GCC or Clang.
        const std::type_info* type = abi::__cxa_current_exception_type();
        return type ? std::string("unknown exception of type ") + type->name() : "unknown exception";
    }
}

void LogCurrentException(std::string_view where) noexcept {
    try {
        LogException(std::string(where) + ": " + DescribeCurrentException());
    } catch (...) {
        // Building the line can itself throw, for instance when memory runs out. Letting that
        // escape a noexcept function would end the program.
        std::fputs("exception: its description could not be logged\n", stderr);
    }
}

Event<const LogLine&>& OnLogLine() {
    ExpectMainThread("OnLogLine");
    return TheHub().onLine;
}

void SetLogRedactor(std::function<std::string(std::string)> redactor) {
    std::lock_guard lock(TheHub().mutex);
    TheHub().redactor = std::move(redactor);
}

void SetConsoleLog(bool enabled) {
    std::lock_guard lock(TheHub().mutex);
    TheHub().console = enabled;
}

void SetLogFile(std::FILE* file) {
    std::lock_guard lock(TheHub().mutex);
    TheHub().file = file;
}

void DeliverThreadedLogs() {
    Hub& hub = TheHub();
    std::vector<LogLine> lines;
    {
        std::lock_guard lock(hub.mutex);
        // Swapping keeps the lock short and lets listeners log. Lines queued during delivery wait
        // for the next call.
        lines.swap(hub.waiting);
    }
    for (const LogLine& line : lines) RaiseOnMain(hub, line);
}

}  // namespace stage
