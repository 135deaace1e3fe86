/*
 * Reads files piece by piece up to their end, and replaces a file by writing a temporary one
 * beside it and renaming that over the old one. ReadFile and WriteFile take no lock themselves, so
 * a caller that reads, changes and writes the same file holds a FileLock during all three steps.
 */
#include "stage/system/files.h"

#include <cerrno>
#include <cstdlib>
#include <system_error>

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include "stage/core/log.h"

namespace stage {

namespace {

class Descriptor {
public:
    explicit Descriptor(int number) : _number(number) {}
    Descriptor(const Descriptor&) = delete;
    ~Descriptor() { Close(); }

    int Number() const { return _number; }
    explicit operator bool() const { return _number >= 0; }
    // Gives up the number before closing, so that the destructor doesn't close it again. WriteFile
    // needs the result, because some file systems report a failed write only here.
    bool Close() { return _number < 0 || ::close(std::exchange(_number, -1)) == 0; }

private:
    int _number;
};

void LogFailure(const char* what, const std::filesystem::path& path) {
    // Read errno first, because building the message may change it.
    const std::string reason = std::generic_category().message(errno);
    LogError("[Stage][Files] could not " + std::string(what) + " " + path.string() + ": " + reason);
}

bool WriteAll(int file, std::string_view content) {
    // A call may write only a part: after 4096 of 10000 bytes, the loop goes on with the other
    // 5904.
    while (!content.empty()) {
        const ssize_t written = ::write(file, content.data(), content.size());
        if (written < 0 && errno != EINTR) return false;
        if (written > 0) content.remove_prefix(static_cast<std::size_t>(written));
    }
    return true;
}

// Makes sure that a new file name is stored on the disk. Otherwise, a power cut may bring back the old file of this
// name.
void StoreName(const std::filesystem::path& path) {
    // The dot makes a bare file name work: its parent path is empty, so the current folder is
    // opened.
    const Descriptor folder(::open((path.parent_path() / ".").c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC));
    ::fsync(folder.Number());
}

}  // namespace

std::optional<std::string> ReadFile(const std::filesystem::path& path) {
    const Descriptor file(::open(path.c_str(), O_RDONLY | O_CLOEXEC));
    if (!file) {
        // ENOTDIR means that a part of the path isn't a folder, so the file can't exist either.
        if (errno != ENOENT && errno != ENOTDIR) LogFailure("open", path);
        return std::nullopt;
    }
    struct stat facts {};
    std::string content;
    if (::fstat(file.Number(), &facts) == 0 && facts.st_size > 0)
        content.reserve(static_cast<std::size_t>(facts.st_size));
    // Read to the end, not just as many bytes as the file had: a log may grow in the meantime.
    char buffer[65536];
    while (true) {
        const ssize_t count = ::read(file.Number(), buffer, sizeof buffer);
        if (count == 0) return content;
        if (count > 0) content.append(buffer, static_cast<std::size_t>(count));
        else if (errno != EINTR) break;
    }
    LogFailure("read", path);
    return std::nullopt;
}

bool IsUnreadable(const std::filesystem::path& path) {
    std::error_code ignored;
    // If the status can't be determined, the type isn't not_found. The answer is then true, and
    // the caller keeps its hands off the file.
    return std::filesystem::status(path, ignored).type() != std::filesystem::file_type::not_found;
}

bool WriteFile(const std::filesystem::path& path, std::string_view content, WriteOptions options) {
    std::error_code ignored;
    if (path.has_parent_path()) std::filesystem::create_directories(path.parent_path(), ignored);

    // Use a unique name, so that two writers can't mix their content.
    std::string aside = path.string() + ".XXXXXX";
    Descriptor file(::mkostemp(aside.data(), O_CLOEXEC));
    if (!file) {
        LogFailure("write", path);
        return false;
    }
    // The order matters: the content and the permissions must be complete, and on the disk if
    // asked for, before the rename shows them under the real name. The first failure skips all
    // later steps.
    const bool isWritten = WriteAll(file.Number(), content) &&
                           (options.isPrivate || ::fchmod(file.Number(), 0644) == 0) &&
                           (!options.isDurable || ::fsync(file.Number()) == 0) && file.Close() &&
                           ::rename(aside.c_str(), path.c_str()) == 0;
    if (!isWritten) {
        // Log before unlink, which may change errno.
        LogFailure("write", path);
        ::unlink(aside.c_str());
    } else if (options.isDurable) {
        StoreName(path);
    }
    return isWritten;
}

namespace {

int OpenLock(const std::filesystem::path& path) {
    std::error_code ignored;
    std::filesystem::create_directories(path.parent_path(), ignored);
    // The lock has a file of its own, because WriteFile replaces the real one, and a lock on the
    // old file wouldn't stop anyone who opens the new one.
    const int file = ::open((path.string() + ".lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
    if (file < 0) LogFailure("lock", path);
    return file;
}

}  // namespace

FileLock::FileLock(const std::filesystem::path& path) : _file(OpenLock(path)) {
    // A signal can interrupt the wait. A second FileLock for the same path waits even in the same
    // thread, so don't nest them.
    while (_file >= 0 && ::flock(_file, LOCK_EX) != 0 && errno == EINTR) {
    }
}

FileLock::~FileLock() {
    if (_file >= 0) ::close(_file);
}

void SetAside(const std::filesystem::path& damaged) {
    std::error_code error;
    std::filesystem::path kept = damaged.string() + ".damaged";
    // Don't overwrite a damaged file that was renamed earlier: it may be all that is left of a player's account.
    for (int next = 2; std::filesystem::exists(kept, error); ++next)
        kept = damaged.string() + ".damaged" + std::to_string(next);
    std::filesystem::rename(damaged, kept, error);
    LogError("[Stage][Files] " + damaged.string() + " is damaged" +
             (error ? " and stays in place: " + error.message() : ", it is kept as " + kept.string()));
}

}  // namespace stage
