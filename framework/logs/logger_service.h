// Collects the program's logs and passes them on to the log file, crash reports, analytics and the developer tools.
#pragma once

#include <deque>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/base_service.h"
#include "stage/core/log.h"

namespace Foundation {

class LoggerConfig final : public BaseServiceConfig {
public:
    // Counts the current message too: with 20, `LogMessage::History` has the 19 messages before it.
    int LogHistoryRecordsCount = 20;
    bool IncludeLogHistory = false;
    bool EnablesLogs = true;
    // If false, only errors and exceptions are taken from the engine's log.
    bool TrackAllLogs = true;
    STAGE_DESCRIBE(
        LoggerConfig, (BaseServiceConfig), LogHistoryRecordsCount, IncludeLogHistory, EnablesLogs, TrackAllLogs)
};

class CommonLoggerConfig final : public BaseCommonServiceConfig {
public:
    // Common beginnings of errors. If an error starts with one of them, the rest of its text is moved to the metadata,
    // so that similar errors count as the same one.
    std::vector<std::string> AutoSplitErrorLogMeta;
    STAGE_DESCRIBE(CommonLoggerConfig, (BaseCommonServiceConfig), AutoSplitErrorLogMeta)
};

struct LogMessage {
    std::string_view Text;
    stage::LogType Type;
    std::string_view Stack;
    std::string_view MetaData;
    std::string_view Category;
    // The messages before this one, newest first. Empty unless `IncludeLogHistory` is set.
    const std::deque<std::string>& History;
};

class LoggerService final : public BaseService<LoggerConfig> {
public:
    // Raised on the main thread, except for an exception that ends the program. Logs that a subscriber writes during
    // the event don't raise it again.
    stage::Event<const LogMessage&> OnLogReceivedEvent;
    stage::Event<const LogMessage&> OnLogErrorReceivedEvent;
    stage::Event<const LogMessage&> OnLogExceptionReceivedEvent;

    static std::string_view GetLogTypeName(stage::LogType type);

private:
    enum class SourceType { Engine, Debugger, AppDomain };
    struct Block {
        SourceType Source;
        stage::LogType Type;
        std::string Message, MetaData, Stack, Category;

        // Whether the other log is the same message, received from another source.
        bool IsEcho(const Block& other) const;
    };

    void Initialize() override;
    void OnDispose() override;

    void OnEngineLog(const stage::LogLine& line);
    [[noreturn]] static void OnUnhandledException();
    void ProcessLog(Block log);
    void Publish(const Block& log);
    void SplitError(std::string& text, std::string& metaData) const;
    void AddLogHistory(const std::string& message);

    Block _previous{};
    bool _hasPrevious = false;
    std::deque<std::string> _logHistory;
    bool _sendAllLogs = false;
    bool _isPublishing = false;
    std::vector<std::string> _autoSplitErrorLogMeta;
};

}  // namespace Foundation
