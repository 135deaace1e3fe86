/*
 * Keeps all values in memory, so that reading and changing them needs no disk access. A change
 * only marks its name. QueueChanges later turns the marked names into new values or deletions and
 * hands them to the file object, which Save writes in the background and the destructor writes
 * directly.
 */
#include "stage/system/preferences.h"

#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/system/folders.h"

namespace stage {

Preferences::Preferences(Stage& stage)
    : _loop(stage.Get<Loop>()),
      _file(std::make_shared<PreferencesFile>(
          stage.Get<Folders>().Data() / "preferences.json", !stage.Options().drivenClocks)),
      _values(_file->Read()) {}

Preferences::~Preferences() {
    QueueChanges();
    _file->Write();
}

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

// The type counts too: a float 1 replaces an integer 1 and is a change, but the same integer again
// marks nothing.
void Preferences::Write(std::string_view name, Value value) {
    const auto found = _values.find(name);
    if (found == _values.end()) _values.emplace(name, std::move(value));
    else if (found->second != value) found->second = std::move(value);
    else return;
    _changed.emplace(name);
}

void Preferences::Save() {
    QueueChanges();
    // The task shares ownership of the file, so it can still write after this object is gone.
    _loop.InBackground(InAnyCase([file = _file] { file->Write(); }));
}

void Preferences::QueueChanges() {
    PreferencesFile::Changes changes;
    for (const std::string& name : _changed) {
        const auto value = _values.find(name);
        changes.emplace(name, value == _values.end() ? std::nullopt : std::optional(value->second));
    }
    _changed.clear();
    _file->Add(std::move(changes));
}

}  // namespace stage
