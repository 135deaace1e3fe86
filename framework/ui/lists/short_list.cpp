/*
 * Fills a list with copies of a hidden template row, the first child of the content. Show() in the
 * header clears the old rows, adds one per element and then updates what is shown for an empty
 * list. Remove() swaps a row for a gap that shrinks.
 */
#include "framework/ui/lists/short_list.h"

#include "framework/ui/shown.h"
#include "stage/assets/plain_template.h"
#include "stage/motion/tween.h"
#include "stage/scene/transform.h"
#include "stage/widgets/layout.h"

namespace Foundation {

STAGE_REGISTER(ShortList);

namespace {

// Removes a row. Hides it first, so that its place in the layout becomes free immediately.
void Discard(stage::Object& row) {
    row.Hide();
    row.Destroy();
}

}  // namespace

void ShortList::HideRowTemplate() {
    if (stage::Object* const row = RowTemplate()) row->Hide();
}

void ShortList::AddPlainRow(const stage::TypeInfo& rowClass) {
    if (const auto row = stage::PlainTemplate(rowClass)) row->Instantiate(_content.Get()).Hide();
}

// Needs a template row, which Show() makes sure of first. The copy is shown because its template
// is hidden.
stage::Object& ShortList::AddRow() {
    stage::Object& row = RowTemplate()->Clone(_content.Get());
    row.Show();
    _rows.emplace_back(&row);
    return row;
}

void ShortList::Clear() {
    HideRowTemplate();
    // The list is emptied first; rows that are already gone are null and skipped.
    for (const auto& row : std::exchange(_rows, {}))
        if (row) Discard(*row);
}

void ShortList::Remove(stage::Component& row) {
    constexpr float Seconds = 0.2f;
    // A row that was already removed is ignored, so it can't leave a second gap.
    if (std::erase(_rows, &row.GetObject()) == 0) return;
    const stage::Vector2 size = row.GetRect()->Size();
    stage::Object& gap = stage::Object::Create("Gap", _content.Get());
    gap.SetSiblingIndex(row.GetObject().SiblingIndex());
    // The gap counts as a row: Clear() removes it too, and the list isn't empty until it has
    // closed.
    _rows.emplace_back(&gap);
    Discard(row.GetObject());

    auto& place = gap.Add<stage::LayoutElement>();
    place.SetPreferredSize(size);
    stage::Tween::Value(1, 0, Seconds, [&place, size](float part) { place.SetPreferredSize(size * part); })
        .SetTarget(&place)
        .OnComplete([this, &gap] {
            std::erase(_rows, &gap);
            Discard(gap);
            ShowWhenEmpty();
        });
}

void ShortList::ShowWhenEmpty() { SetShown(_whenEmpty, _rows.empty()); }

}  // namespace Foundation
