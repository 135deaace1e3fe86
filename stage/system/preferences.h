// Small values that the game remembers between runs: settings, counters, the last room.
// A value reads back at once. It reaches the disk with Save, and when the stage ends: only what this run has changed,
// so that two runs at once keep what the other one wrote.
#pragma once

#include <cstdint>
#include <memory>
#include <set>
#include <string>
#include <string_view>

#include "stage/system/preferences_file.h"

namespace stage {

class Loop;
class Stage;

class Preferences {
public:
    explicit Preferences(Stage& stage);
    ~Preferences();

    // A value that is absent, or of another kind, gives the caller's default.
    std::int32_t GetInt(std::string_view name, std::int32_t absent = 0) const { return Read(name, absent); }
    float GetFloat(std::string_view name, float absent = 0) const { return Read(name, absent); }
    std::string GetString(std::string_view name, std::string absent = {}) const {
        return Read(name, std::move(absent));
    }

    void SetInt(std::string_view name, std::int32_t value) { Write(name, value); }
    void SetFloat(std::string_view name, float value) { Write(name, value); }
    void SetString(std::string_view name, std::string value) { Write(name, std::move(value)); }

    bool Has(std::string_view name) const { return _values.contains(name); }
    void Delete(std::string_view name);
    void DeleteAll();

    // Off the main thread. What the disk refuses goes there with the next save.
    void Save();

private:
    using Value = PreferencesFile::Value;

    template <class T>
    T Read(std::string_view name, T absent) const {
        const auto found = _values.find(name);
        const T* value = found == _values.end() ? nullptr : std::get_if<T>(&found->second);
        return value ? *value : absent;
    }
    void Write(std::string_view name, Value value);
    void HandOverChanges();

    Loop& _loop;
    const std::shared_ptr<PreferencesFile> _file;
    PreferencesFile::Values _values;
    // Since the last save.
    std::set<std::string, std::less<>> _changed;
};

}  // namespace stage
