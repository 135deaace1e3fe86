// A list of a few rows that need no controllers. The screen's template contains the list as "ui/ShortList", with one
// row in its content. Each element gets a copy of this row:
//
//     View()->_friends->Show<FriendRow>(friends, [this](FriendRow& row, const Friend& friend) {
//         row.Show(friend.Name);
//         Keep(row.Button()->OnClick.Subscribe([this, id = friend.Id] { Greet(id); }));
//     });
#pragma once

#include <utility>
#include <vector>

#include "framework/core/base_engine_behaviour.h"

namespace Foundation {

class ShortList final : public BaseEngineBehaviour {
public:
    // Replaces all rows with new ones, and calls `fill` for each.
    template <class TRow, class List, class Fill>
    std::vector<stage::Ref<TRow>> Show(const List& elements, Fill fill) {
        Clear();
        if (!RowTemplate()) AddPlainRow(stage::TypeInfo::Of<TRow>());
        std::vector<stage::Ref<TRow>> rows;
        for (const auto& element : elements) fill(*rows.emplace_back(AddRow().template Find<TRow>()), element);
        ShowWhenEmpty();
        return rows;
    }

    // Removes a row. The rows below it move up.
    void Remove(stage::Component& row);

    void OnWake() override { HideRowTemplate(); }

private:
    stage::Object* RowTemplate() const { return _content->Child(0); }
    void HideRowTemplate();
    // Creates a simple row for a list whose template has none.
    void AddPlainRow(const stage::TypeInfo& rowClass);
    stage::Object& AddRow();
    void Clear();
    void ShowWhenEmpty();

    // The rows are copies of its first child.
    stage::Ref<stage::Object> _content;
    stage::Ref<stage::Object> _whenEmpty;
    std::vector<stage::Ref<stage::Object>> _rows;

    STAGE_DESCRIBE(ShortList, (BaseEngineBehaviour), _content, _whenEmpty)
};

}  // namespace Foundation
