#include "framework/logs/debugger.h"

#include <thread>

#include "stage/core/log.h"

namespace Foundation {

namespace {

const std::thread::id mainThread = std::this_thread::get_id();

bool IsMainThread() { return std::this_thread::get_id() == mainThread; }

}  // namespace

void Debugger::Log(std::string_view message, std::string_view metaData) {
    const bool isMain = IsMainThread();
    if (_isEnableLogs || !isMain) stage::Log(CombineLogMeta(message, metaData));
    if (isMain) OnLogReceived.Raise(message, metaData);
}

void Debugger::LogError(std::string_view message, std::string_view metaData, std::string_view category) {
    if (_isEnableLogs || !IsMainThread()) return stage::LogError(CombineLogMeta(message, metaData));
    OnErrorReceived.Raise(message, metaData, category);
}

void Debugger::LogException(std::string_view metaData, std::string_view category) {
    const std::string exception = stage::DescribeCurrentException();
    if (!_isEnableLogs && IsMainThread()) return OnExceptionReceived.Raise(exception, metaData, category);
    stage::LogException(exception);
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
