// Decides which view shows which row of a long list. There are only a few views, which are reused for other rows when
// the list scrolls.
#pragma once

#include <functional>
#include <vector>

#include "framework/ui/view.h"

namespace Foundation {

enum class Rebinding {
    New,  // only views that get another row
    All,  // all views, because the data of the rows has changed
};

// Assigns rows to views. Even if the list has jumped far, each view gets its new row in a single step. Views whose rows
// are still visible keep them. The order of the views never changes, except that views from one end move to the other.
class RowWindow final {
public:
    using View = stage::Ref<ViewBase>;

    // Called when a view has to show another row, or new data in the same row.
    std::function<void(ViewBase& view, int row)> Bind;
    // Set both functions for a list whose number of views changes. `Take` returns an additional view, which must
    // already show the given row. `GiveBack` takes back a view that isn't needed any more.
    std::function<View(int row)> Take;
    std::function<void(ViewBase& view)> GiveBack;

    // Sets the views, the first one for row 0. Call Refresh to show the rows.
    void SetViews(std::vector<View> views);
    // Returns the views, in the order of their rows.
    const std::vector<View>& Views() const { return _views; }
    int Count() const { return static_cast<int>(_views.size()); }
    int First() const { return _first; }
    // Returns the view of a row. Null if the row isn't shown.
    View ViewOf(int row) const;

    // Shows exactly these rows, and adds or removes views if necessary.
    void Show(int first, int last, Rebinding rebinding = Rebinding::New);
    // Shows as many of these rows as there are views. Moves the views no further than necessary.
    void Cover(int first, int last, Rebinding rebinding = Rebinding::New);
    void Refresh() { MoveTo(_first, Rebinding::All); }
    // Removes a row together with its view. The rows behind it move up, and keep their views.
    void Drop(int row);

private:
    void MoveTo(int first, Rebinding rebinding);

    std::vector<View> _views;
    int _first = 0;
};

}  // namespace Foundation
