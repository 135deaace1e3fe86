// A table of the game's content: its records by key, in the catalogue's order.
#pragma once

#include "stage/core/ordered_map.h"

namespace Engine {

// The table doesn't own its records: GameContentModel or the catalogue does. Text keys refer to strings in the
// catalogue.
template <class Key, class Record>
class ContentTable {
public:
    // Null if there is no such record. The pointer may be kept.
    const Record* Find(const Key& key) const {
        const auto* const found = _records.Find(key);
        return found ? *found : nullptr;
    }
    std::size_t Size() const { return _records.Size(); }
    bool IsEmpty() const { return _records.IsEmpty(); }

    // Pairs of a key and its record.
    auto begin() const { return _records.begin(); }
    auto end() const { return _records.end(); }

    // Returns false, and changes nothing, if the key exists already.
    bool Add(const Key& key, const Record& record) { return _records.Add(key, &record); }
    // Replaces any earlier record with this key.
    void Replace(const Key& key, const Record& record) { _records[key] = &record; }

private:
    stage::OrderedMap<Key, const Record*> _records;
};

}  // namespace Engine
