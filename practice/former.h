// Protects players' progress from a wrong clock. Stamp cards, albums and so on start again on certain dates. If only
// the clock was wrong, the player must get the old progress back. So a message about such progress keeps its earlier
// versions in a field of its own type: `repeated StampCard former`.
//
//     const auto former = RestoreFormer(card, [end](const StampCard& other) { return other.endsat() == end; });
//     KeepFormer(card);
#pragma once

#include <algorithm>
#include <optional>

namespace practice {

// Removes the latest version that fits the present time, and returns it. Nullopt if there is none, which is usual: only
// a clock that was wrong makes an earlier version fit again.
template <class T, class TFits>
std::optional<T> RestoreFormer(T& present, const TFits& fits) {
    auto& all = *present.mutable_former();
    const auto found = std::find_if(all.rbegin(), all.rend(), fits);
    if (found == all.rend()) return {};
    T former = *found;
    all.erase(std::next(found).base());
    return former;
}

template <class T>
void KeepFormer(T& present) {
    // Keep several versions, because the clock may be wrong more than once.
    constexpr int Most = 3;
    T copy = present;
    copy.clear_former();
    auto& all = *present.mutable_former();
    *all.Add() = std::move(copy);
    if (all.size() > Most) all.DeleteSubrange(0, 1);
}

// Empties the present version. Also empties all kept versions that end later: if the clock is behind now, they have the
// same contents, and the player would get these a second time on the later date.
template <class T, class TEmpty>
void ClearWithLater(T& present, const TEmpty& empty) {
    empty(present);
    for (T& other : *present.mutable_former())
        if (other.endsat() > present.endsat()) empty(other);
}

}  // namespace practice
