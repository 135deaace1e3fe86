// Where the preferences lie. Several runs of the game may share the file, and any thread may write it.
#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <mutex>
#include <optional>
#include <string>
#include <variant>

namespace stage {

class PreferencesFile {
public:
    using Value = std::variant<std::int32_t, float, std::string>;
    using Values = std::map<std::string, Value, std::less<>>;
    // Nothing for what has been deleted.
    using Changes = std::map<std::string, std::optional<Value>, std::less<>>;

    // A durable one waits for the device, which takes some milliseconds.
    PreferencesFile(std::filesystem::path path, bool isDurable) : _path(std::move(path)), _isDurable(isDurable) {}

    Values Read();

    void Add(Changes changes);
    // Writes what has been added. What the disk refuses waits for the next time.
    void Write();

private:
    // Nothing while the file is out of reach.
    std::optional<Values> ReadStored();
    bool WriteStored(const Changes& changes);

    const std::filesystem::path _path;
    const bool _isDurable;

    // Held while the file is used, and before the other one.
    std::mutex _fileMutex;
    // As it was read or written last: a damaged file costs no more than what others have written since.
    Values _known;

    std::mutex _addedMutex;
    Changes _added;
};

}  // namespace stage
