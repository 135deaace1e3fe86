// Writes the logs of each session to a text file, in the folder "Logs" next to the preferences.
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
    // Returns the most recent log files, the newest first.
    std::vector<std::filesystem::path> GetLogFiles() const;
    // Returns the content of a log file, even if it is still being written.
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
