#include "stage/system/preferences.h"

#include <nlohmann/json.hpp>

#include "stage/core/stage.h"
#include "stage/system/files.h"
#include "stage/system/folders.h"

namespace stage {

Preferences::Preferences(Stage& stage)
    : _path(stage.Get<Folders>().Data() / "preferences.json"), _isDurable(!stage.Options().drivenClocks) {
    if (auto stored = ReadStored()) _values = std::move(*stored);
}

Preferences::~Preferences() { Save(); }

void Preferences::Delete(std::string_view name) {
    const auto found = _values.find(name);
    if (found == _values.end()) return;
    _changed.insert(found->first);
    _values.erase(found);
}

void Preferences::DeleteAll() {
    for (const auto& [name, value] : _values) _changed.insert(name);
    _values.clear();
}

void Preferences::Write(std::string_view name, Value value) {
    const auto found = _values.find(name);
    if (found == _values.end()) _values.emplace(name, std::move(value));
    else if (found->second != value) found->second = std::move(value);
    else return;
    _changed.emplace(name);
}

bool Preferences::Save() {
    if (_changed.empty()) return true;
    const FileLock lock(_path);
    auto stored = ReadStored();
    if (!stored) return false;
    for (const std::string& name : _changed) {
        stored->erase(name);
        if (const auto value = _values.find(name); value != _values.end()) stored->insert(*value);
    }
    nlohmann::json json = nlohmann::json::object();
    for (const auto& [name, value] : *stored) std::visit([&](const auto& plain) { json[name] = plain; }, value);
    // A broken character must not cost the player all other values.
    const std::string text = json.dump(2, ' ', false, nlohmann::json::error_handler_t::replace);
    if (!WriteFile(_path, text, {.isPrivate = true, .isDurable = _isDurable})) return false;
    _changed.clear();
    return true;
}

std::optional<Preferences::Values> Preferences::ReadStored() const {
    Values values;
    const auto text = ReadFile(_path);
    if (!text) return IsOutOfReach(_path) ? std::nullopt : std::optional(values);
    const auto json = nlohmann::json::parse(*text, nullptr, false);
    if (!json.is_object()) {
        SetAside(_path);
        // All that this run still knows of it.
        return _values;
    }
    for (const auto& [name, value] : json.items()) {
        if (value.is_string()) values.emplace(name, value.get<std::string>());
        else if (value.is_number_float()) values.emplace(name, value.get<float>());
        else if (value.is_number_integer()) values.emplace(name, value.get<std::int32_t>());
    }
    return values;
}

}  // namespace stage
