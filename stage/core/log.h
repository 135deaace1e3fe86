// The log. Every line goes through here, from any thread.
#pragma once

#include <cstdio>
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

// Logs the current exception. Call this in a catch block. `where` says what has failed, such as "event handler".
void LogCurrentException(std::string_view where) noexcept;
std::string DescribeCurrentException() noexcept;

// Raised on the main thread. Lines from other threads arrive at the start of the next frame.
Event<const LogLine&>& OnLogLine();

// Sets a function that hides private data. It rewrites every line before the line is written to the console or passed
// to a listener.
void SetLogRedactor(std::function<std::string(std::string)> redactor);

void SetConsoleLog(bool enabled);
// Writes to this file what would be written to the console. Null returns to the console.
void SetLogFile(std::FILE* file);

// Raises OnLogLine for lines from other threads. Called by the frame loop.
void DeliverThreadedLogs();

}  // namespace stage
