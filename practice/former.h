// Protects players' progress from a wrong clock. Stamp cards, albums and so on start again on certain dates. If one has
// started again only because the clock was wrong, the player must get the old progress back. So the message with the
// progress keeps its earlier versions in a field of its own type: `repeated StampCard former`.
//
//     const auto former = RestoreFormer(card, [end](const StampCard& other) { return other.endsat() == end; });
//     KeepFormer(card);
#pragma once

#include <algorithm>
#include <optional>

namespace practice {

// Removes the latest of the earlier versions that fit the current time, and returns it. Usually there is none, and the
// result is nullopt: an earlier version fits again only after the clock was wrong.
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

// Empties the current version. If the clock has been set back, also empties the kept versions that end later: they have
// the same contents, and the player must not get them twice.
template <class T, class TEmpty>
void ClearWithLater(T& present, const TEmpty& empty) {
    empty(present);
    for (T& other : *present.mutable_former())
        if (other.endsat() > present.endsat()) empty(other);
}

}  // namespace practice
