// Small values that the game remembers between runs: settings, counters, the last room. A new value can be read
// immediately. It is written to the disk by Save, and at the end of the stage. Only values that this run has changed
// are written, so that two runs at the same time don't overwrite each other's changes.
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

    // Return the value of this name, or `absent` if there is none or if it has another type.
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

    // Writes all changes on another thread. If that fails, the next call tries again.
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
    void QueueChanges();

    Loop& _loop;
    const std::shared_ptr<PreferencesFile> _file;
    PreferencesFile::Values _values;
    // The names of all values that have changed since the last save.
    std::set<std::string, std::less<>> _changed;
};

}  // namespace stage
