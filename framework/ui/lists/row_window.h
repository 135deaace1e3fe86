// Which view shows which row of a long list: few views serve many rows.
#pragma once

#include <functional>
#include <vector>

#include "framework/ui/view.h"

namespace Foundation {

enum class Rebinding {
    New,  // views that get another row
    All,  // the rows themselves have changed
};

// However far the list jumped, each view gets its new row at once and once, and a view whose row stays is left alone.
// Views keep their order, as beads on a ring.
class RowWindow final {
public:
    using View = stage::Ref<ViewBase>;

    // This view has another row now.
    std::function<void(ViewBase& view, int row)> Bind;
    // For lists whose views come and go: one more, which shows this row already, and one too many.
    std::function<View(int row)> Take;
    std::function<void(ViewBase& view)> GiveBack;

    // The first of them shows row 0.
    void SetViews(std::vector<View> views);
    // In the order of their rows.
    const std::vector<View>& Views() const { return _views; }
    int Count() const { return static_cast<int>(_views.size()); }
    int First() const { return _first; }
    // Nothing for a row that is not shown.
    View ViewOf(int row) const;

    // Exactly these rows, with as many views as it takes.
    void Show(int first, int last, Rebinding rebinding = Rebinding::New);
    // Moves the views that are there as little as it takes to have these rows among theirs.
    void Cover(int first, int last, Rebinding rebinding = Rebinding::New);
    void Refresh() { MoveTo(_first, Rebinding::All); }
    // This row has gone, and its view with it. Those behind it move up with theirs.
    void Drop(int row);

private:
    void MoveTo(int first, Rebinding rebinding);

    std::vector<View> _views;
    int _first = 0;
};

}  // namespace Foundation
