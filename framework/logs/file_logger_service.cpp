/*
 * Appends what LoggerService publishes to a text file named after the session's start time in UTC.
 * Initialize opens the file first and subscribes to the three events only if that worked, so
 * WriteLog runs with an open stream. GetLogFiles finds the files again by parsing the dates in
 * their names, and GetLogFileData reads one of them.
 */
#include "framework/logs/file_logger_service.h"

#include "framework/logs/debugger.h"
#include "framework/logs/logger_service.h"
#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/system/dates.h"
#include "stage/system/device.h"
#include "stage/system/files.h"
#include "stage/system/folders.h"

namespace Foundation {

STAGE_REGISTER(FileLoggerConfig);

namespace {

// Used both to write and to parse file names. After a change, DateOf can no longer read the names
// of existing files, and they sort as the oldest. Hyphens separate the time because Windows
// forbids colons in names.
constexpr std::string_view NamePattern = "dd.MM.yyyy HH-mm-ss";
constexpr std::string_view NameEnding = "_logs.txt";

std::filesystem::path Folder() { return stage::Get<stage::Folders>().Logs(); }

// Returns the date in the name of a log file. A file without a date counts as the oldest.
stage::UtcTime DateOf(const std::filesystem::path& file) {
    std::string name = file.filename().string();
    if (!name.ends_with(NameEnding)) return stage::YearOne;
    name.resize(name.size() - NameEnding.size());
    return stage::ParseDate(name, NamePattern).value_or(stage::YearOne);
}

}  // namespace

void FileLoggerService::Initialize() {
    const auto logger = GetService<LoggerService>();
    if (!logger || !CreateFile()) return;
    const auto write = [this](const LogMessage& log) { WriteLog(log); };
    Keep(logger->OnLogReceivedEvent.Subscribe(write));
    Keep(logger->OnLogErrorReceivedEvent.Subscribe(write));
    Keep(logger->OnLogExceptionReceivedEvent.Subscribe(write));
}

bool FileLoggerService::CreateFile() {
    const stage::UtcTime now = stage::Get<stage::Clock>().UtcNow();
    const auto path = Folder() / (stage::DateText(now, NamePattern) + std::string(NameEnding));
    // The error is ignored here because a missing folder also makes the opening of the file fail,
    // which the check of the stream below reports.
    std::error_code none;
    std::filesystem::create_directories(Folder(), none);
    // Append to the file if it exists: two sessions may start within one second.
    _writer.open(path, std::ios::app);
    _writer << "======§=== Log for com.pellavo.bingo(" << stage::Device::Version()
            << ") Date: " << stage::DateText(now, "MM/dd/yyyy") << " started: " << stage::DateText(now, "HH:mm")
            << " =========\n\n\n"
            << std::flush;
    // The header was flushed, so a failed write shows up here too and not only a failed opening.
    // Nothing is subscribed yet, so this error doesn't come back to WriteLog.
    if (!_writer)
        Debugger::LogError(
            "[Service][FileLogger] The log file can't be written; this session is not logged", path.string());
    return _writer.good();
}

void FileLoggerService::WriteLog(const LogMessage& log) {
    std::string entry = "[" + std::to_string(++_logId) + "]  [" +
                        stage::DateText(stage::Get<stage::Clock>().UtcNow(), "HH:mm:ss") + "]  [";
    entry.append(LoggerService::GetLogTypeName(log.Type)).append("]\n");
    for (const std::string_view part : {log.Text, log.MetaData, log.Stack})
        if (!part.empty()) entry.append(part).append("\n");
    entry += '\n';
    // Flushing each entry keeps the last lines before a crash and lets GetLogFileData see them
    // while the session is running.
    _writer << entry << std::flush;
    // If the disk is full, stop writing logs. The game itself continues.
    if (!_writer) EndSubscriptions();
}

std::vector<std::filesystem::path> FileLoggerService::GetLogFiles() const {
    std::vector<std::pair<stage::UtcTime, std::filesystem::path>> files;
    std::error_code none;
    for (const auto& entry : std::filesystem::directory_iterator(Folder(), none))
        if (entry.is_regular_file(none)) files.emplace_back(DateOf(entry.path()), entry.path());
    std::ranges::sort(files, std::greater());

    std::vector<std::filesystem::path> newest;
    // With a limit of 50 and 60 files, the 10 oldest are left out of the list but stay on the
    // disk.
    for (auto& [date, path] : files)
        if (newest.size() < static_cast<std::size_t>(GetConfig().LogFilesListCount()))
            newest.push_back(std::move(path));
    return newest;
}

std::string FileLoggerService::GetLogFileData(const std::filesystem::path& file) {
    return stage::ReadFile(file).value_or("");
}

}  // namespace Foundation
