// The engine's log: every line of the program passes here, from any thread.
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "stage/core/event.h"

namespace stage {

enum class LogType { Error, Assert, Warning, Log, Exception };

struct LogLine {
    LogType type = LogType::Log;
    std::string text;
    std::string stack;
};

void Log(std::string_view text);
void LogWarning(std::string_view text);
void LogError(std::string_view text);
void LogException(std::string_view text, std::string_view stack = {});
void WriteLog(LogLine line);

// For catch blocks: logs what was thrown. `where` names the border that stopped it.
void LogCurrentException(std::string_view where) noexcept;
std::string DescribeCurrentException() noexcept;

// Raised on the main thread. Lines of other threads arrive with the next frame.
Event<const LogLine&>& OnLogLine();

// Stands in front of every sink, the console included, and hides what must not leave the device.
void SetLogRedactor(std::function<std::string(std::string)> redactor);

void SetConsoleLog(bool enabled);

// Hands lines that other threads left to the main thread's listeners. The frame loop calls it.
void DeliverThreadedLogs();

}  // namespace stage
