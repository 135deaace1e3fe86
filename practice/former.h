// What begins anew by the calendar was not over when only the clock was wrong for an evening. So a player's message
// keeps what it was before, in a field of its own type, `repeated StampCard former`, and has it back once the time is
// right again:
//
//     const auto former = TakeBack(card, [end](const StampCard& other) { return other.endsat() == end; });
//     PutAside(card);
#pragma once

#include <algorithm>
#include <optional>

namespace practice {

// The latest one that fits the present time. Of a clock that only goes forward none ever does.
template <class T, class TFits>
std::optional<T> TakeBack(T& present, const TFits& fits) {
    auto& all = *present.mutable_former();
    const auto found = std::find_if(all.rbegin(), all.rend(), fits);
    if (found == all.rend()) return {};
    T former = *found;
    all.erase(std::next(found).base());
    return former;
}

template <class T>
void PutAside(T& present) {
    // He may meet more than one wrong date.
    constexpr int Most = 3;
    T copy = present;
    copy.clear_former();
    auto& all = *present.mutable_former();
    *all.Add() = std::move(copy);
    if (all.size() > Most) all.DeleteSubrange(0, 1);
}

// While the clock is behind, he goes on with what lies aside for later: what he uses up is gone there, too.
template <class T, class TEmpty>
void UseUp(T& present, const TEmpty& empty) {
    empty(present);
    for (T& other : *present.mutable_former())
        if (other.endsat() > present.endsat()) empty(other);
}

}  // namespace practice
