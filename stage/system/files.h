// Whole files: read in one go, and replaced in one go, so that a crash leaves either the old content or the new.
#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

namespace stage {

struct WriteOptions {
    // Nobody but the user who runs the game may read it.
    bool isPrivate = false;
    // Waits until the device holds it, which takes some milliseconds. For what must outlive a power cut.
    bool isDurable = false;
};

// Nothing when there is no such file; also when it cannot be read, which is logged.
std::optional<std::string> ReadFile(const std::filesystem::path& path);

// When ReadFile has given nothing: whether something lies there all the same. It may be readable tomorrow, so nobody
// should write over it.
bool IsOutOfReach(const std::filesystem::path& path);

// Makes missing folders. False, with a line in the log, when the file could not be written; the old one then stays.
bool WriteFile(const std::filesystem::path& path, std::string_view content, WriteOptions options = {});

// While it lives, other runs of the game that want the same lock wait: each reads, changes and writes in one go.
class FileLock {
public:
    // Beside this file, which need not exist.
    explicit FileLock(const std::filesystem::path& path);
    ~FileLock();
    FileLock(const FileLock&) = delete;

private:
    const int _file;
};

// Moves a file that makes no sense out of the way, so that the game goes on and a person can still look at it.
void SetAside(const std::filesystem::path& damaged);

}  // namespace stage
