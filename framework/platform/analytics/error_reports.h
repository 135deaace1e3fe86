// Decides which errors of the client are reported. Limits the number of reports, and never reports the same error twice
// in a row.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "framework/core/analytics_service.h"

namespace Foundation {

class AnalyticsServiceConfig;
struct LogMessage;

class ClientErrorReports {
public:
    // `knownIssues` are the beginnings of messages that are never reported.
    ClientErrorReports(const AnalyticsServiceConfig& config, std::vector<std::string> knownIssues);

    // Returns the fields of the report, or nullopt if the message isn't reported.
    std::optional<AnalyticsFields> Report(const LogMessage& log);
    // Allows the last error to be reported again.
    void ForgetLast() { _lastErrorHash.clear(); }

    std::string GenerateShortStack(std::string_view stackTrace) const;
    static std::string GenerateErrorHashCode(std::string_view message, std::string_view shortStack);

private:
    const AnalyticsServiceConfig& _config;
    const std::vector<std::string> _knownIssues;
    int _reportedLogsCount = 0;
    int _reportedErrorsCount = 0;
    std::map<std::string, int> _errorsHashCounter;
    std::string _lastErrorHash;
};

}  // namespace Foundation
