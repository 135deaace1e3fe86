// A map that keeps the order of insertion. Use it for registries, and wherever players or readers of the log see that
// order.
#pragma once

#include <stdexcept>
#include <unordered_map>
#include <utility>
#include <vector>

namespace stage {

template <class Key, class Value, class Hash = std::hash<Key>>
class OrderedMap {
public:
    using value_type = std::pair<Key, Value>;
    using iterator = typename std::vector<value_type>::iterator;
    using const_iterator = typename std::vector<value_type>::const_iterator;

    // Adds an entry. If the key exists already, returns false and keeps the old value.
    bool Add(Key key, Value value) {
        if (!_index.emplace(key, _entries.size()).second) return false;
        _entries.emplace_back(std::move(key), std::move(value));
        return true;
    }

    Value& operator[](const Key& key) {
        if (const auto found = _index.find(key); found != _index.end()) return _entries[found->second].second;
        Add(key, Value{});
        return _entries.back().second;
    }

    Value* Find(const Key& key) {
        const auto found = _index.find(key);
        return found == _index.end() ? nullptr : &_entries[found->second].second;
    }
    const Value* Find(const Key& key) const { return const_cast<OrderedMap*>(this)->Find(key); }
    bool Contains(const Key& key) const { return _index.contains(key); }

    // Removes an entry. Takes linear time, because the others keep their order.
    bool Remove(const Key& key) {
        const auto found = _index.find(key);
        if (found == _index.end()) return false;
        const std::size_t place = found->second;
        _index.erase(found);
        _entries.erase(_entries.begin() + static_cast<std::ptrdiff_t>(place));
        for (std::size_t i = place; i < _entries.size(); ++i) _index[_entries[i].first] = i;
        return true;
    }

    void Clear() {
        _index.clear();
        _entries.clear();
    }

    std::size_t Size() const { return _entries.size(); }
    bool IsEmpty() const { return _entries.empty(); }

    // Don't change keys through these iterators.
    iterator begin() { return _entries.begin(); }
    iterator end() { return _entries.end(); }
    const_iterator begin() const { return _entries.begin(); }
    const_iterator end() const { return _entries.end(); }

private:
    std::vector<value_type> _entries;
    std::unordered_map<Key, std::size_t, Hash> _index;
};

}  // namespace stage
