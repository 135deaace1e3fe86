/*
 * Collects changes from any thread and merges them into the file on the disk. Write takes what was
 * collected, reads the file again under a FileLock, applies the changes to what it finds there and
 * replaces the file, so values that another run has saved in the meantime survive. If that fails,
 * the changes go back to the collection.
 */
#include "stage/system/preferences_file.h"

#include <nlohmann/json.hpp>

#include "stage/system/files.h"

namespace stage {

PreferencesFile::Values PreferencesFile::Read() {
    const std::lock_guard lock(_fileMutex);
    if (auto stored = ReadStored()) _known = std::move(*stored);
    return _known;
}

void PreferencesFile::Add(Changes changes) {
    const std::lock_guard lock(_addedMutex);
    // merge doesn't replace entries that are already there, so the newer value of a name wins over
    // one that still waits.
    changes.merge(_added);
    _added = std::move(changes);
}

void PreferencesFile::Write() {
    const std::lock_guard lock(_fileMutex);
    Changes changes;
    {
        // This mutex is held only for the swap, so that Add never waits for the disk.
        const std::lock_guard taking(_addedMutex);
        changes.swap(_added);
    }
    if (changes.empty() || WriteStored(changes)) return;
    const std::lock_guard givingBack(_addedMutex);
    // Changes that were added during the failed write are newer. merge keeps them and gives back
    // only the other names.
    _added.merge(changes);
}

std::optional<PreferencesFile::Values> PreferencesFile::ReadStored() {
    Values values;
    const auto text = ReadFile(_path);
    // A missing file counts as empty. An unreadable one gives nullopt, which stops WriteStored
    // before it replaces the file.
    if (!text) return IsUnreadable(_path) ? std::nullopt : std::optional(values);
    const auto json = nlohmann::json::parse(*text, nullptr, false);
    if (!json.is_object()) {
        SetAside(_path);
        return _known;
    }
    for (const auto& [name, value] : json.items()) {
        if (value.is_string()) values.emplace(name, value.get<std::string>());
        else if (value.is_number_float()) values.emplace(name, value.get<float>());
        else if (value.is_number_integer()) values.emplace(name, value.get<std::int32_t>());
    }
    return values;
}

bool PreferencesFile::WriteStored(const Changes& changes) {
    const FileLock lock(_path);
    auto stored = ReadStored();
    if (!stored) return false;
    for (const auto& [name, value] : changes) {
        if (value) stored->insert_or_assign(name, *value);
        else stored->erase(name);
    }
    nlohmann::json json = nlohmann::json::object();
    for (const auto& [name, value] : *stored) std::visit([&](const auto& plain) { json[name] = plain; }, value);
    // Replace invalid UTF-8 in a text, so that all other values can still be saved.
    const std::string text = json.dump(2, ' ', false, nlohmann::json::error_handler_t::replace);
    if (!WriteFile(_path, text, {.isPrivate = true, .isDurable = _isDurable})) return false;
    _known = std::move(*stored);
    return true;
}

}  // namespace stage
