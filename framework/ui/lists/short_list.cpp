#include "framework/ui/lists/short_list.h"

namespace Foundation {

STAGE_REGISTER(ShortList);

stage::Object& ShortList::AddRow() {
    stage::Object& row = RowTemplate().Clone(_content.Get());
    row.Show();
    _rows.emplace_back(&row);
    return row;
}

void ShortList::Clear() {
    RowTemplate().Hide();
    for (const auto& row : std::exchange(_rows, {})) {
        if (!row) continue;
        // Its place in the layout is free at once.
        row->Hide();
        row->Destroy();
    }
}

}  // namespace Foundation
