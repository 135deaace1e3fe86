// Those who take part in every frame. They may come and go at any time, also while the list is walked.
#pragma once

#include <cstddef>
#include <vector>

namespace stage {

// `Slot` is where each remembers its place, so that leaving needs no search.
template <class T, std::size_t T::*Slot>
class SlotList {
public:
    void Add(T& member) {
        member.*Slot = _members.size();
        _members.push_back(&member);
    }
    void Remove(T& member) { _members[member.*Slot] = nullptr; }

    // Those that come meanwhile wait for the next walk.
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
