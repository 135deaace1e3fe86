/*
 * Brings messages from the engine's log, the Debugger events and the terminate handler together in
 * ProcessLog. There, texts that didn't come from the engine are redacted, and a message that
 * repeats the one directly before it from another source is dropped. Publish then raises at most
 * one of the three events, and afterwards the message joins the history. The flag _isPublishing
 * spans the event, so logs written by subscribers are ignored instead of recursing.
 */
#include "framework/logs/logger_service.h"

#include <array>
#include <exception>

#include "framework/core/ab_testing_service.h"
#include "framework/logs/debugger.h"
#include "framework/logs/log_redactor.h"

namespace Foundation {

STAGE_REGISTER(LoggerConfig);
STAGE_REGISTER(CommonLoggerConfig);

namespace {

// Indexed by the numeric value of stage::LogType, so the order here must follow that enum.
constexpr std::array<std::string_view, 5> LogTypeNames{"Error", "Assert", "Warning", "Log", "Exception"};

// The service that logs an unhandled exception before the program ends.
LoggerService* crashLogger = nullptr;
std::terminate_handler handlerBefore = nullptr;

}  // namespace

std::string_view LoggerService::GetLogTypeName(stage::LogType type) {
    const auto index = static_cast<std::size_t>(type);
    return index < LogTypeNames.size() ? LogTypeNames[index] : "Unknown";
}

void LoggerService::Initialize() {
    const auto flags = GetService<ABTestingService>();
    // Without the flag service this is false, and Publish chooses the event by the type of the
    // message.
    _sendAllLogs = flags && flags->FlagEnabled("send_all_logs", true);
    Debugger::SetEnableLogs(GetConfig().EnablesLogs);
    if (const auto common = GetConfigResolver()->GetConfig<CommonLoggerConfig>())
        _autoSplitErrorLogMeta = common->AutoSplitErrorLogMeta;

    using stage::LogType;
    Keep(stage::OnLogLine().Subscribe([this](const stage::LogLine& line) { OnEngineLog(line); }));
    Keep(Debugger::OnLogReceived.Subscribe([this](std::string_view message, std::string_view metaData) {
        ProcessLog({SourceType::Debugger, LogType::Log, std::string(message), std::string(metaData), {}, {}});
    }));
    const auto onError = [this](std::string_view message, std::string_view metaData, std::string_view category) {
        ProcessLog({SourceType::Debugger, LogType::Error, std::string(message), std::string(metaData), {},
            std::string(category)});
    };
    Keep(Debugger::OnErrorReceived.Subscribe(onError));
    Keep(Debugger::OnExceptionReceived.Subscribe(onError));

    crashLogger = this;
    // Set the handler only once, even if the client restarts. If it replaced itself, it would call itself forever.
    if (!handlerBefore) handlerBefore = std::set_terminate(&LoggerService::OnUnhandledException);
}

void LoggerService::OnUnhandledException() {
    // The program can also be terminated without an exception, for example by destroying a
    // joinable thread. Then there is nothing to describe.
    if (crashLogger && std::current_exception()) {
        // The exception may have come out of a subscriber while the flag was set. ProcessLog would
        // then return without logging it.
        crashLogger->_isPublishing = false;
        crashLogger->ProcessLog({SourceType::AppDomain, stage::LogType::Exception,
            "Un-handled exception - is fatal: True message: " + stage::DescribeCurrentException(), {}, {}, {}});
    }
    handlerBefore();
    // This function must not return, so end the program even if the earlier handler does.
    std::abort();
}

void LoggerService::OnEngineLog(const stage::LogLine& line) {
    const bool isError = line.type == stage::LogType::Error || line.type == stage::LogType::Exception;
    if (isError || GetConfig().TrackAllLogs) ProcessLog({SourceType::Engine, line.type, line.text, {}, line.stack, {}});
}

bool LoggerService::Block::IsEcho(const Block& other) const {
    // An empty value agrees with any other, because the sources know different details: the engine
    // supplies a stack but no metadata, and Debugger the reverse. Two equal messages from the same
    // source are not echoes.
    const auto agree = [](const std::string& a, const std::string& b) { return a.empty() || b.empty() || a == b; };
    return Source != other.Source && Type == other.Type && Message == other.Message &&
           agree(MetaData, other.MetaData) && agree(Stack, other.Stack) && agree(Category, other.Category);
}

void LoggerService::ProcessLog(Block log) {
    if (_isPublishing) return;
    // The engine's lines have been redacted already.
    if (log.Source != SourceType::Engine) {
        log.Message = RedactLog(std::move(log.Message));
        log.MetaData = RedactLog(std::move(log.MetaData));
    }
    const bool isEcho = _hasPrevious && log.IsEcho(_previous);
    _previous = log;
    _hasPrevious = true;
    if (isEcho) return;

    _isPublishing = true;
    Publish(log);
    _isPublishing = false;
    // Added only after publishing, so that History holds the messages before the current one and
    // not the message itself.
    AddLogHistory(log.Message);
}

void LoggerService::Publish(const Block& log) {
    using stage::LogType;
    // Work on copies: SplitError changes them, while the history keeps the whole message.
    // LogMessage only views these strings, so a subscriber must copy what it needs after the
    // event.
    std::string text = log.Message, metaData = log.MetaData;
    if (log.Type == LogType::Error || log.Type == LogType::Exception) SplitError(text, metaData);
    const LogMessage message{text, log.Type, log.Stack, metaData, log.Category, _logHistory};

    if (_sendAllLogs || log.Type == LogType::Error) OnLogErrorReceivedEvent.Raise(message);
    else if (log.Type == LogType::Exception) OnLogExceptionReceivedEvent.Raise(message);
    else if (log.Type != LogType::Assert) OnLogReceivedEvent.Raise(message);
}

void LoggerService::SplitError(std::string& text, std::string& metaData) const {
    // The first match wins, so a longer beginning must be listed before a shorter one that it
    // starts with. With "Timeout: ", the error "Timeout: room 7" keeps "Timeout: " as its text and
    // "room 7" goes to the metadata.
    for (const std::string& beginning : _autoSplitErrorLogMeta) {
        if (!text.starts_with(beginning)) continue;
        metaData += text.substr(beginning.size());
        text = beginning;
        return;
    }
}

void LoggerService::AddLogHistory(const std::string& message) {
    if (!GetConfig().IncludeLogHistory) return;
    _logHistory.push_front(message);
    const auto limit = static_cast<std::size_t>(std::max(GetConfig().LogHistoryRecordsCount, 1));
    // With a limit of 20, the twentieth entry cuts the list back to 19, dropping the oldest at the
    // back. The minimum of 1 keeps the subtraction from wrapping around; with it, the history
    // stays empty.
    if (_logHistory.size() >= limit) _logHistory.resize(limit - 1);
}

void LoggerService::OnDispose() {
    // After a restart a newer service may already be registered here, so clear only this service's
    // own pointer.
    if (crashLogger == this) crashLogger = nullptr;
    OnLogReceivedEvent.Clear();
    OnLogErrorReceivedEvent.Clear();
    OnLogExceptionReceivedEvent.Clear();
}

}  // namespace Foundation
