// Reads and replaces whole files. A crash leaves either the old content or the new one.
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace stage {

struct WriteOptions {
    // Whether only the user who runs the game may read the file.
    bool isPrivate = false;
    // Whether to wait until the content is safely on the disk, which takes a few milliseconds. Needed for everything
    // that must survive a power cut.
    bool isDurable = false;
};

// Reads a whole file. Nullopt if there is no such file, or if it can't be read. Logs an error only if the file exists.
std::optional<std::string> ReadFile(const std::filesystem::path& path);

// Call this when ReadFile has returned nullopt, to find out whether the file exists. If it does, don't overwrite it: it
// may be readable again later.
bool IsUnreadable(const std::filesystem::path& path);

// Writes a whole file, and creates missing folders. If that fails, logs an error, returns false, and leaves the old
// file as it is.
bool WriteFile(const std::filesystem::path& path, std::string_view content, WriteOptions options = {});

// A lock that several runs of the game share. Only one of them holds it at a time, and can then read, change and write
// a file without interruption.
class FileLock {
public:
    // Waits for the lock of this file. The file itself needn't exist. If the lock can't be created, logs an error and
    // continues without it.
    explicit FileLock(const std::filesystem::path& path);
    ~FileLock();
    FileLock(const FileLock&) = delete;

private:
    const int _file;
};

// Renames a damaged file instead of deleting it. The game can then create a new one, and a person can still examine the
// old one.
void SetAside(const std::filesystem::path& damaged);

}  // namespace stage
