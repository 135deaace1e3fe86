// One text file of logs for each run, in the folder "Logs" beside the preferences.
#pragma once

#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

#include "framework/core/base_service.h"

namespace Foundation {

struct LogMessage;

class FileLoggerConfig final : public BaseServiceConfig {
public:
    int LogFilesListCount() const { return _logFilesListCount; }

private:
    int _logFilesListCount = 50;
    STAGE_DESCRIBE(FileLoggerConfig, (BaseServiceConfig), _logFilesListCount)
};

class FileLoggerService final : public BaseService<FileLoggerConfig> {
public:
    // The most recent ones, newest first.
    std::vector<std::filesystem::path> GetLogFiles() const;
    // Also of the run that still writes.
    static std::string GetLogFileData(const std::filesystem::path& file);

private:
    void Initialize() override;
    void OnDispose() override { _writer.close(); }
    bool CreateFile();
    void WriteLog(const LogMessage& log);

    std::ofstream _writer;
    int _logId = 0;
};

}  // namespace Foundation
