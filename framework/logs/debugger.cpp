/*
 * Routes a message to the engine's log, to the subscribers of the events, or to both. Plain logs
 * on the main thread raise the event in any case and also reach the engine when logs are enabled,
 * while errors and exceptions take just one of the two routes. Calls from other threads go to the
 * engine whatever the setting is.
 */
#include "framework/logs/debugger.h"

#include "stage/core/log.h"
#include "stage/core/main_thread.h"

namespace Foundation {

void Debugger::Log(std::string_view message, std::string_view metaData) {
    const bool isMain = stage::IsMainThread();
    if (_isEnableLogs || !isMain) stage::Log(CombineLogMeta(message, metaData));
    if (isMain) OnLogReceived.Raise(message, metaData);
}

void Debugger::LogError(std::string_view message, std::string_view metaData, std::string_view category) {
    if (_isEnableLogs || !stage::IsMainThread()) return stage::LogError(CombineLogMeta(message, metaData));
    OnErrorReceived.Raise(message, metaData, category);
}

void Debugger::LogException(std::string_view metaData, std::string_view category) {
    const std::string exception = stage::DescribeCurrentException();
    if (!_isEnableLogs && stage::IsMainThread()) return OnExceptionReceived.Raise(exception, metaData, category);
    stage::LogException(exception);
    // The engine gets the metadata as a separate error after the exception. The category is not
    // passed on this route.
    if (!metaData.empty()) stage::LogError(metaData);
}

void Debugger::Assert(std::string_view message, bool condition, std::string_view metaData, std::string_view category) {
    if (condition) return;
    LogError("[Condition: False]: " + std::string(message), metaData, category);
}

std::string Debugger::CombineLogMeta(std::string_view message, std::string_view metaData) {
    std::string text(message);
    if (!metaData.empty()) text.append("\n").append(metaData);
    return text;
}

void Debugger::Reset() {
    _isEnableLogs = false;
    OnLogReceived.Clear();
    OnErrorReceived.Clear();
    OnExceptionReceived.Clear();
}

}  // namespace Foundation
