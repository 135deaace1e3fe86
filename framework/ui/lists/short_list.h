// A list of a few rows that need no controllers. Each is a copy of the first one in its template, "ui/ShortList":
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
    // In place of the rows that it had.
    template <class TRow, class List, class Fill>
    std::vector<stage::Ref<TRow>> Show(const List& elements, Fill fill) {
        Clear();
        if (!RowTemplate()) AddPlainRow(stage::TypeInfo::Of<TRow>());
        std::vector<stage::Ref<TRow>> rows;
        for (const auto& element : elements) fill(*rows.emplace_back(AddRow().template Find<TRow>()), element);
        ShowWhenEmpty();
        return rows;
    }

    // The row has gone; those below it move up.
    void Remove(stage::Component& row);

    void OnWake() override { HideRowTemplate(); }

private:
    stage::Object* RowTemplate() const { return _content->Child(0); }
    void HideRowTemplate();
    // For a list whose own template is lost.
    void AddPlainRow(const stage::TypeInfo& rowClass);
    stage::Object& AddRow();
    void Clear();
    void ShowWhenEmpty();

    // Its first child is what the rows are copied from.
    stage::Ref<stage::Object> _content;
    stage::Ref<stage::Object> _whenEmpty;
    std::vector<stage::Ref<stage::Object>> _rows;

    STAGE_DESCRIBE(ShortList, (BaseEngineBehaviour), _content, _whenEmpty)
};

}  // namespace Foundation
