#include "framework/ui/lists/row_window.h"

#include <algorithm>

namespace Foundation {

void RowWindow::SetViews(std::vector<View> views) {
    _views = std::move(views);
    _first = 0;
}

RowWindow::View RowWindow::ViewOf(int row) const {
    return row >= _first && row < _first + Count() ? _views[static_cast<std::size_t>(row - _first)] : View();
}

void RowWindow::Show(int first, int last, Rebinding rebinding) {
    const int count = std::max(0, last - first + 1);
    while (Count() > count) {
        const bool fromFront = _first < first;
        const auto gone = fromFront ? _views.begin() : _views.end() - 1;
        const View view = *gone;
        _views.erase(gone);
        if (fromFront) ++_first;
        if (view) GiveBack(*view);
    }
    MoveTo(_views.empty() ? first : std::clamp(_first, first, last + 1 - Count()), rebinding);
    while (_first > first) {
        const View view = Take(_first - 1);
        _views.insert(_views.begin(), view);
        --_first;
    }
    while (Count() < count) _views.push_back(Take(_first + Count()));
}

void RowWindow::Cover(int first, int last, Rebinding rebinding) {
    if (_views.empty()) return;
    // There may be fewer views than rows to show. If so, show the rows that are nearest to the current ones.
    const int lowest = last + 1 - Count();
    MoveTo(std::clamp(_first, std::min(lowest, first), std::max(lowest, first)), rebinding);
}

void RowWindow::Drop(int row) {
    const View view = ViewOf(row);
    if (row < _first) --_first;
    if (!view) return;
    _views.erase(_views.begin() + (row - _first));
    // Don't reuse the view: it would immediately show another row, under the finger that has just pressed this one.
    view->GetObject().Hide();
    view->GetObject().Destroy();
}

void RowWindow::MoveTo(int first, Rebinding rebinding) {
    const int count = Count(), before = std::exchange(_first, first);
    if (count == 0 || (first == before && rebinding == Rebinding::New)) return;
    const int turn = ((first - before) % count + count) % count;
    std::rotate(_views.begin(), _views.begin() + turn, _views.end());
    // Loop over a copy, because Bind may scroll the list again. If it does, skip the views that now belong to another
    // row.
    const std::vector<View> views = _views;
    for (int i = 0; i < count; ++i) {
        const int row = first + i;
        const View& view = views[static_cast<std::size_t>(i)];
        const bool isNew = rebinding == Rebinding::All || row < before || row >= before + count;
        if (isNew && view && ViewOf(row) == view) Bind(*view, row);
    }
}

}  // namespace Foundation
