/*
 * Keeps the flags of the current sign-in in memory and a JSON copy in the preferences, which
 * FlagEnabled reads only before the sign-in and only on request.
 */
#include "framework/core/ab_testing_service.h"

#include "framework/logs/debugger.h"
#include "stage/core/describe.h"
#include "stage/core/json.h"
#include "stage/core/stage.h"
#include "stage/system/preferences.h"

namespace Foundation {

namespace {

constexpr std::string_view SavedFlags = "ab_testing_saved_flags";

// Parses the saved text again on each call. Returns nothing if the flag is absent or the text is
// damaged, which the caller treats as off.
std::optional<bool> FindSaved(const std::string& flag) {
    const std::string saved = stage::Get<stage::Preferences>().GetString(SavedFlags);
    if (saved.empty()) return std::nullopt;
    try {
        const stage::Json flags = stage::Json::parse(saved);
        for (const stage::Json& entry : flags.at("Flags"))
            if (entry.at("Key") == flag) return entry.at("Value").get<bool>();
    } catch (const std::exception& error) {
        Debugger::LogError("ABTestingService.FlagEnabled can't parse savedValue to flags",
            std::string("Message: ") + error.what() + ", savedValue: " + saved + ", flag " + flag);
    }
    return std::nullopt;
}

}  // namespace

// The JSON list must be built before `flags` is moved from. Its "Key" and "Value" fields are what
// FindSaved looks for.
void ABTestingService::InitFlags(Flags flags) {
    stage::Json entries = stage::Json::array();
    for (const auto& [name, isOn] : flags) entries.push_back({{"Key", name}, {"Value", isOn}});
    _flags = std::move(flags);

    auto& preferences = stage::Get<stage::Preferences>();
    preferences.SetString(SavedFlags, stage::JsonText({{"Flags", std::move(entries)}}));
    preferences.Save();
}

// Changes only the flags in memory, so the saved copy keeps the server's value.
void ABTestingService::SwitchOn(const std::string& flag) {
    if (_flags) (*_flags)[flag] = true;
}

bool ABTestingService::FlagEnabled(const std::string& flag, bool useCache) const {
    // After the sign-in `useCache` has no effect, even for flags that the server didn't name.
    if (!_flags) return useCache && FindSaved(flag).value_or(false);
    const auto found = _flags->find(flag);
    return found != _flags->end() && found->second;
}

}  // namespace Foundation
