/*
 * Turns a log message into the fields of an analytics report, or rejects it. Plain logs only have
 * a limit on their number. Errors are checked against known beginnings and then identified by a
 * hash of their text and shortened stack, which serves both the limit per error and the test for
 * direct repeats. ForgetLast ends a run of repeats but leaves the counters as they are.
 */
#include "framework/platform/analytics/error_reports.h"

#include <algorithm>

#include "framework/logs/logger_service.h"
#include "framework/platform/analytics/analytic_service.h"
#include "stage/system/digest.h"
#include "stage/system/regex.h"

namespace Foundation {

ClientErrorReports::ClientErrorReports(const AnalyticsServiceConfig& config, std::vector<std::string> knownIssues)
    : _config(config), _knownIssues(std::move(knownIssues)) {}

std::optional<AnalyticsFields> ClientErrorReports::Report(const LogMessage& log) {
    AnalyticsFields fields{{"error_message", std::string(log.Text)}, {"error_stack", std::string(log.Stack)},
        {"log_type", std::string(LoggerService::GetLogTypeName(log.Type))}, {"meta_data", std::string(log.MetaData)},
        {"category", std::string(log.Category)}};
    if (log.Type == stage::LogType::Log) {
        // The counter is raised before the comparison, so a limit of 5000 lets 4999 logs through.
        if (++_reportedLogsCount >= _config.MaxLogsReporting) return std::nullopt;
        ForgetLast();
        return fields;
    }
    for (const std::string& beginning : _knownIssues)
        if (log.Text.starts_with(beginning)) return std::nullopt;

    const std::string shortStack = GenerateShortStack(log.Stack);
    const std::string hash = GenerateErrorHashCode(log.Text, shortStack);
    // Errors whose text is different each time never reach their own limit. Limit all errors together, so that
    // `_errorsHashCounter` doesn't grow forever.
    if (_reportedErrorsCount >= _config.MaxLogsReporting) return std::nullopt;
    // Repeats that are rejected below count as well. With a limit of 100, the hundredth occurrence
    // is dropped, while a first occurrence passes even if the limit is 0 or 1.
    if (int& count = _errorsHashCounter[hash]; ++count > 1 && count >= _config.MaxUniqueErrorReporting)
        return std::nullopt;
    if (hash == _lastErrorHash) return std::nullopt;
    _lastErrorHash = hash;
    ++_reportedErrorsCount;

    std::string history;
    for (const std::string& message : log.History) history += message;
    fields.insert({{"error_short_hash_key", hash}, {"error_short_stack", shortStack}, {"log_history", history}});
    return fields;
}

std::string ClientErrorReports::GenerateShortStack(std::string_view stackTrace) const {
    // Remove anonymous functions, whose numbers change with every build.
    static const stage::Regex anonymous(R"(<(.)*>c__(.)*b__([0-9a-zA-Z])*\((.)*?\))");
    // The stack is cut before the names are removed, so the result can be shorter than
    // ShortStackCharCount.
    return anonymous.Replace(stackTrace.substr(0, static_cast<std::size_t>(_config.ShortStackCharCount)), "");
}

std::string ClientErrorReports::GenerateErrorHashCode(std::string_view message, std::string_view shortStack) {
    std::string text(message);
    text += shortStack;
    std::replace_if(
        text.begin(), text.end(), [](char c) { return static_cast<unsigned char>(c) >= 128; }, '?');
    return stage::Md5(text);
}

}  // namespace Foundation
