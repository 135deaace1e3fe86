#include "stage/system/preferences.h"

#include <nlohmann/json.hpp>

#include "stage/core/stage.h"
#include "stage/system/files.h"
#include "stage/system/folders.h"

namespace stage {

Preferences::Preferences(Stage& stage)
    : _path(stage.Get<Folders>().Data() / "preferences.json"), _isDurable(!stage.Options().drivenClocks) {
    Load();
}

Preferences::~Preferences() { Save(); }

void Preferences::Delete(std::string_view name) {
    const auto found = _values.find(name);
    if (found == _values.end()) return;
    _values.erase(found);
    _isChanged = true;
}

void Preferences::DeleteAll() {
    _isChanged |= !_values.empty();
    _values.clear();
}

void Preferences::Write(std::string_view name, Value value) {
    const auto found = _values.find(name);
    if (found == _values.end()) _values.emplace(name, std::move(value));
    else if (found->second != value) found->second = std::move(value);
    else return;
    _isChanged = true;
}

bool Preferences::Save() {
    if (!_isChanged) return true;
    nlohmann::json json = nlohmann::json::object();
    for (const auto& [name, value] : _values) std::visit([&](const auto& plain) { json[name] = plain; }, value);
    // A broken character must not cost the player all other values.
    const std::string text = json.dump(2, ' ', false, nlohmann::json::error_handler_t::replace);
    _isChanged = !WriteFile(_path, text, {.isPrivate = true, .isDurable = _isDurable});
    return !_isChanged;
}

void Preferences::Load() {
    const auto text = ReadFile(_path);
    if (!text) return;
    const auto json = nlohmann::json::parse(*text, nullptr, false);
    if (!json.is_object()) return SetAside(_path);
    for (const auto& [name, value] : json.items()) {
        if (value.is_string()) _values.emplace(name, value.get<std::string>());
        else if (value.is_number_float()) _values.emplace(name, value.get<float>());
        else if (value.is_number_integer()) _values.emplace(name, value.get<std::int32_t>());
    }
}

}  // namespace stage
