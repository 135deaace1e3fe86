/*
 * Shows a long list through a few views that move along with the scrolling. Showing data first
 * sizes the content for all lines, then `UpdateContent` works out which lines are in sight, fills
 * the rest with padding and asks `_window` for that range of elements. The window calls back to
 * take views from the pool, bind them to other elements or return them. Sizes recorded by
 * `AdjustContentSize` reveal when the layout has changed, and `_topCell` then tells which element
 * to keep at the top.
 */
#include "framework/ui/lists/pooled_list.h"

#include "stage/system/numbers.h"

namespace Foundation {

// Runs when data is first shown, as long as there is no pool. The measuring methods need the
// layout group that is found or added here.
void PooledList::Setup() {
    stage::Object& content = ScrollRect->Content()->GetObject();
    const bool isVertical = ScrollRect->IsVertical();
    _elementsPool = std::make_unique<Pool<ViewBase>>(
        *ElementTemplate(), content, ElementsPoolCapacity, [this](ViewBase& view) { HookUp(view); });
    ElementTemplate()->GetObject().Hide();
    _layoutGroup = content.Find<stage::LayoutGroup>();
    if (!_layoutGroup && isVertical) _layoutGroup = &content.Add<stage::ColumnLayout>();
    if (!_layoutGroup) _layoutGroup = &content.Add<stage::RowLayout>();
    // A list that scrolls sideways is divided into columns, so the grid must fill one column
    // before the next.
    if (auto* grid = content.Find<stage::GridLayout>()) grid->SetFillsColumnsFirst(!isVertical);
    // Keep the original padding, because `UpdateContent` writes enlarged values into the layout
    // group. Reading them back later would add up.
    _padding = _layoutGroup->GetPadding();

    _window.Bind = [this](ViewBase& view, int index) {
        PlaceBehind(view, index);
        ShowElement(view, index);
    };
    _window.Take = [this](int index) {
        ViewBase& view = _elementsPool->GetNext();
        // In the last line of a grid, `index` may be beyond the last element. The view then gets the data of the last
        // element, but isn't shown.
        Inject(view, std::min(index, TotalElementsCount() - 1));
        PlaceBehind(view, index);
        view.GetObject().SetActive(index < TotalElementsCount());
        return stage::Ref<ViewBase>(&view);
    };
    _window.GiveBack = [this](ViewBase& view) { _elementsPool->Return(view); };
    _following = ScrollRect->OnValueChanged.Subscribe([this](stage::Vector2) {
        // The content is half adjusted at this point, and the method that set the flag updates the
        // views itself.
        if (_isChanging) return;
        if (HasSizeChanged()) Reflow();
        UpdateContent(Rebinding::New);
    });
}

void PooledList::ShowFromStart() {
    // The template of the rows may be missing.
    if (!ElementTemplate()) return;
    if (!_elementsPool) Setup();
    _isChanging = true;
    AdjustContentSize();
    ResetPosition();
    _isChanging = false;
    UpdateContent(Rebinding::All);
}

void PooledList::ShowChanged() {
    if (!ElementTemplate()) return;
    if (!_elementsPool) Setup();
    Reflow();
    UpdateContent(Rebinding::All);
}

bool PooledList::HasSizeChanged() const {
    return LineLength() != _measuredLine || ElementsInLine() != _measuredAcross || VisibleLength() != _measuredSeen;
}

void PooledList::Reflow() {
    // Ask before `AdjustContentSize`, which overwrites the sizes that this compares.
    const bool isTurned = HasSizeChanged();
    _isChanging = true;
    AdjustContentSize();
    if (isTurned) KeepTop();
    // If the list has become shorter, scroll back so that it ends with its last row.
    const stage::Vector2 position = ScrollRect->NormalizedPosition();
    // A vertical position runs from 1 at the top to 0 at the end, a horizontal one from 0 to 1.
    // Values past the end mean that empty space is in view.
    if (ScrollRect->IsVertical() ? position.y < 0 : position.x > 1)
        ScrollRect->SetNormalizedPosition({std::min(position.x, 1.0f), std::max(position.y, 0.0f)});
    // Otherwise `UpdateContent` would take this shift for scrolling by the player and overwrite
    // `_topCell`.
    if (isTurned) _hidden = HiddenLength();
    _isChanging = false;
}

void PooledList::KeepTop() {
    // While the screen was being turned, the list may have started to spring back from its end. Stop that movement.
    ScrollRect->StopMovement();
    if (_topCell <= 0) return;
    const float top = _measuredLine * static_cast<float>(_topCell / _measuredAcross);
    // If all of the list fits into the view, there is nothing to scroll, so the list stays at its beginning.
    const float spare = std::max(Along(ScrollRect->Content()->Size(), ScrollAxis()) - VisibleLength(), 0.0f);
    // `HiddenLength` counts from the first line, not from the edge of the content, so the padding
    // before that line is taken off here too.
    const float end = spare - (ScrollRect->IsVertical() ? _padding.Top : _padding.Left);
    const float way = std::min(top, end) - HiddenLength();
    // To hide more of the beginning, the content moves up, or to the left if the list scrolls
    // sideways. Hence the two signs.
    ScrollRect->FollowGrowth(ScrollRect->IsVertical() ? stage::Vector2{0, way} : stage::Vector2{-way, 0});
}

void PooledList::ResetPosition() {
    _topCell = 0;
    if (ScrollRect->IsVertical()) ScrollRect->SetVerticalPosition(1);
    else ScrollRect->SetHorizontalPosition(0);
}

float PooledList::GetScrollRectNormalizedPosition() const {
    const stage::Vector2 position = ScrollRect->NormalizedPosition();
    return std::clamp(ScrollRect->IsVertical() ? 1 - position.y : position.x, 0.0f, 1.0f);
}

int PooledList::ElementsInLine() const {
    const auto grid = _layoutGroup.As<stage::GridLayout>();
    return grid ? grid->CellsAcross(ScrollAxis()) : 1;
}

float PooledList::Spacing() const {
    if (const auto grid = _layoutGroup.As<stage::GridLayout>()) return Along(grid->Spacing(), ScrollAxis());
    const auto line = _layoutGroup.As<stage::LineLayout>();
    return line ? line->Spacing() : 0;
}

float PooledList::LineLength() const {
    const auto grid = _layoutGroup.As<stage::GridLayout>();
    const stage::Vector2 element = grid ? grid->CellSize() : ElementTemplate()->GetRect()->Size();
    // At least 1, because `UpdateContent` divides by it.
    return std::max(Along(element, ScrollAxis()) + Spacing(), 1.0f);
}

int PooledList::LineCount() const {
    const int across = ElementsInLine();
    // Rounds up, so an incomplete last line counts: 10 elements with 3 across make 4 lines.
    return (TotalElementsCount() + across - 1) / across;
}

void PooledList::AdjustContentSize() {
    _measuredLine = LineLength();
    _measuredAcross = ElementsInLine();
    _measuredSeen = VisibleLength();
    // The last line has no spacing after it: 4 lines of 100 with spacing 10 take 430. For an empty
    // list this is negative, and becomes 0 below.
    const float lines = _measuredLine * static_cast<float>(LineCount()) - Spacing();
    const float length = std::max(lines, 0.0f) + _padding.Along(ScrollAxis());
    stage::RectTransform& content = *ScrollRect->Content();
    if (ScrollRect->IsVertical()) content.SetHeight(length);
    else content.SetWidth(length);
}

const stage::RectTransform& PooledList::VisibleArea() const {
    return ExternalViewPort ? *ExternalViewPort : ScrollRect->Viewport();
}

float PooledList::VisibleLength() const { return Along(VisibleArea().Size(), ScrollAxis()); }

// Compares both rectangles in the coordinates of the visible area. At the very beginning the
// result is minus the padding, for example -20, and it reaches 0 when the first line touches the
// edge.
float PooledList::HiddenLength() const {
    const stage::RectTransform& window = VisibleArea();
    const stage::Rect seen = window.LocalRect(), content = ScrollRect->Content()->BoundsIn(window);
    return ScrollRect->IsVertical() ? content.Max().y - seen.Max().y - _padding.Top
                                    : seen.x - content.x - _padding.Left;
}

void PooledList::UpdateContent(Rebinding rebinding) {
    const float line = LineLength(), hidden = HiddenLength();
    const int total = TotalElementsCount(), lines = LineCount(), across = ElementsInLine();
    // One line more than fits, since lines may be cut off at both ends: 450 in sight with lines of
    // 100 gives 6.
    const int shown = std::min(lines, stage::ToInteger<int>(std::ceil(VisibleLength() / line)) + 1);
    // With 250 hidden, 2 lines are above. The limits hold if the list is pulled past either end,
    // and `shown` is never more than `lines`, so the upper limit isn't negative.
    const int above = std::clamp(stage::ToInteger<int>(std::floor(hidden / line)), 0, lines - shown);
    // Remember the new top row only if the player has scrolled. If the device was turned, `_hidden` is already up to
    // date.
    if (std::abs(hidden - _hidden) > 1) {
        _hidden = hidden;
        _topCell = stage::ToInteger<int>(std::round(hidden / line)) * across;
    }

    // Add padding in place of the lines that have no views, so that the content keeps its full length.
    stage::Padding padding = _padding;
    (ScrollRect->IsVertical() ? padding.Top : padding.Left) += line * static_cast<float>(above);
    (ScrollRect->IsVertical() ? padding.Bottom : padding.Right) += line * static_cast<float>(lines - shown - above);
    if (padding != _layoutGroup->GetPadding()) _layoutGroup->SetPadding(padding);
    // With 10 elements, 3 across, and the last 3 of 4 lines shown, the range is 3 to 11, beyond
    // the last element 9. An empty list gives 0 to -1.
    _window.Show(above * across, above * across + std::min(shown * across, total) - 1, rebinding);
}

void PooledList::ShowElement(ViewBase& view, int index) {
    const bool exists = index < TotalElementsCount();
    view.GetObject().SetActive(exists);
    if (exists) Inject(view, index);
}

// The layout follows the order of the children, so a reused view must also move among its
// siblings.
void PooledList::PlaceBehind(ViewBase& view, int index) {
    stage::Object& object = view.GetObject();
    const std::size_t now = object.SiblingIndex();
    std::size_t place = now;
    if (const auto before = _window.ViewOf(index - 1)) {
        place = before->GetObject().SiblingIndex();
        // Taking the view out from before its predecessor moves that one down by a place. With the
        // predecessor at 5, a view from 2 goes to 5, and one from 8 goes to 6.
        if (place < now) ++place;
    } else {
        // Without a predecessor the view goes in front of the window's other views.
        for (const auto& other : _window.Views())
            if (other) place = std::min(place, other->GetObject().SiblingIndex());
    }
    object.SetSiblingIndex(place);
}

void PooledList::OnBaseMonoDestroy() {
    _following.End();
    // Views in use are children of the content, so destroying the pool wouldn't remove them.
    for (const auto& view : _window.Views())
        if (view) view->GetObject().Destroy();
    _elementsPool.reset();
}

}  // namespace Foundation
