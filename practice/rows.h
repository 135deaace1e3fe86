// Rows of the catalogue by their ids.
#pragma once

#include <algorithm>

namespace practice {

// Nothing when there is none.
template <class TRows, class TId>
auto FindRow(const TRows& rows, const TId& id) {
    const auto found = std::find_if(rows.begin(), rows.end(), [&](const auto& row) { return row.id() == id; });
    return found == rows.end() ? nullptr : &*found;
}

}  // namespace practice
