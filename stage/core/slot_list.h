// A list of objects that take part in every frame. Objects may be added and removed at any time, even during ForEach.
#pragma once

#include <cstddef>
#include <vector>

namespace stage {

// `Slot` is the field in which a member stores its index, so that removing it needs no search.
template <class T, std::size_t T::*Slot>
class SlotList {
public:
    void Add(T& member) {
        member.*Slot = _members.size();
        _members.push_back(&member);
    }
    void Remove(T& member) { _members[member.*Slot] = nullptr; }

    // Calls `visit` for each member, except for those that are added during this call.
    template <class Visit>
    void ForEach(Visit visit) {
        std::size_t kept = 0;
        for (T* member : _members) {
            if (!member) continue;
            member->*Slot = kept;
            _members[kept++] = member;
        }
        _members.resize(kept);
        for (std::size_t i = 0; i < kept; ++i)
            if (T* member = _members[i]) visit(*member);
    }

private:
    std::vector<T*> _members;
};

}  // namespace stage
