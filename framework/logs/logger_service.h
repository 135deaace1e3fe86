// Gathers every log of the program and hands it to the sinks: the log file, crash reports, analytics, developer tools.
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
    // Errors and exceptions carry the texts of the last messages before them, one less than this.
    int LogHistoryRecordsCount = 20;
    bool IncludeLogHistory = false;
    bool EnablesLogs = true;
    // Off: of what only the engine logs, errors and exceptions alone count.
    bool TrackAllLogs = true;
    STAGE_DESCRIBE(
        LoggerConfig, (BaseServiceConfig), LogHistoryRecordsCount, IncludeLogHistory, EnablesLogs, TrackAllLogs)
};

class CommonLoggerConfig final : public BaseCommonServiceConfig {
public:
    // Errors that begin like this keep only the beginning as their text, so that equal errors count as one. The rest
    // becomes metadata.
    std::vector<std::string> AutoSplitErrorLogMeta;
    STAGE_DESCRIBE(CommonLoggerConfig, (BaseCommonServiceConfig), AutoSplitErrorLogMeta)
};

struct LogMessage {
    std::string_view Text;
    stage::LogType Type;
    std::string_view Stack;
    std::string_view MetaData;
    std::string_view Category;
    // Of errors and exceptions: the messages before this one, newest first.
    const std::deque<std::string>& History;
};

class LoggerService final : public BaseService<LoggerConfig> {
public:
    // On the main thread. What a subscriber logs meanwhile reaches the console only, so that none can feed itself.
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

        // The same log, whoever brought it.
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
