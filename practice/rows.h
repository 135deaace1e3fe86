// Finds rows of the catalogue by their ids.
#pragma once

#include <algorithm>
#include <type_traits>

namespace practice {

// Null if there is no such row.
template <class TRows, class TId>
auto FindRow(const TRows& rows, const TId& id) {
    const auto found = std::find_if(rows.begin(), rows.end(), [&](const auto& row) { return row.id() == id; });
    return found == rows.end() ? nullptr : &*found;
}

// An empty row if there is none with this id.
template <class TRows, class TId>
const auto& RowOf(const TRows& rows, const TId& id) {
    const auto* const row = FindRow(rows, id);
    return row ? *row : std::remove_cvref_t<decltype(*row)>::default_instance();
}

}  // namespace practice
