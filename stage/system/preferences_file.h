// The file of the preferences. Several runs of the game may share it, and any thread may write it.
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
    // New values by name. Nullopt for deleted values.
    using Changes = std::map<std::string, std::optional<Value>, std::less<>>;

    // `isDurable` says whether Write waits until the content is safely on the disk, which takes a few milliseconds.
    PreferencesFile(std::filesystem::path path, bool isDurable) : _path(std::move(path)), _isDurable(isDurable) {}

    Values Read();

    void Add(Changes changes);
    // Writes all changes that were added. If that fails, the next call tries again.
    void Write();

private:
    // Reads the file. Nullopt if it exists but can't be read.
    std::optional<Values> ReadStored();
    bool WriteStored(const Changes& changes);

    const std::filesystem::path _path;
    const bool _isDurable;

    // Protects the file. Code that needs both mutexes has to lock this one before `_addedMutex`.
    std::mutex _fileMutex;
    // The values that were last read or written. If the file is damaged, these values are used instead. Only what other
    // runs of the game have saved since then is lost.
    Values _known;

    std::mutex _addedMutex;
    Changes _added;
};

}  // namespace stage
