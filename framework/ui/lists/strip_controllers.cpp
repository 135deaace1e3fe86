/*
 * Keeps the items, data, end events and clicks of a strip up to date while it scrolls. A change of
 * position makes the window bind items to new indices; each bound item is placed and announced
 * through OnSwapped, and the data controller answers by filling or hiding it. The infinite
 * controller has to be set up before the data controller, which reads its items.
 */
#include "framework/ui/lists/strip_controllers.h"

#include "stage/system/numbers.h"

namespace Foundation {

void ScrollNavigationController::Setup(ScrollRectExtended& scroll, int minIndex, int maxIndex) {
    _scroll = &scroll;
    _following = scroll.OnValueChanged.Subscribe([this](stage::Vector2) { UpdateButtonsState(); });
    SetIndices(minIndex, maxIndex);
}

void ScrollNavigationController::SetIndices(int minIndex, int maxIndex) {
    _minIndex = minIndex;
    _maxIndex = maxIndex;
    // An empty optional differs from both true and false, so the update raises both events even if
    // the visibility is the same as before.
    _isMinVisible.reset();
    _isMaxVisible.reset();
    UpdateButtonsState();
}

void ScrollNavigationController::UpdateButtonsState() {
    const bool isMinVisible = IsMinVisible(), isMaxVisible = IsMaxVisible();
    // The new state is stored before the event is raised, so a handler that causes another update
    // doesn't get the same event again.
    if (std::exchange(_isMinVisible, isMinVisible) != isMinVisible) OnMinVisibilityChanged.Raise(isMinVisible);
    if (std::exchange(_isMaxVisible, isMaxVisible) != isMaxVisible) OnMaxVisibilityChanged.Raise(isMaxVisible);
}

void InfiniteScrollController::Setup(
    ScrollRectExtended& scroll, const ScrollRectExtended::Items& items, int minInvisibleCount) {
    _scrollRect = &scroll;
    _minInvisibleCount = minInvisibleCount;
    _window.Bind = [this](ViewBase& view, int index) {
        auto& item = static_cast<ScrollItemSimple&>(view);
        _scrollRect->PlaceItem(*item.GetRect(), index);
        item.SetIndex(index);
        OnSwapped.Raise(item);
    };
    _window.SetViews({items.begin(), items.end()});
    _window.Refresh();
    TrySwapElements();
    _following = scroll.OnValueChanged.Subscribe([this](stage::Vector2) { TrySwapElements(); });
}

void InfiniteScrollController::TrySwapElements() {
    // With slots of 225, a content position of -500 and a view of 900, begin is 500, first is
    // floor(2.2) = 2 and last is ceil(6.2) - 1 = 6. Rounding down also holds before the start:
    // -100 gives slot -1, not 0.
    const float slot = _scrollRect->SlotLength(), begin = -_scrollRect->ContentPosition();
    const int first = stage::ToInteger<int>(std::floor(begin / slot));
    const int last = stage::ToInteger<int>(std::ceil((begin + _scrollRect->ScrollSize()) / slot)) - 1;
    _window.Cover(first - _minInvisibleCount, last + _minInvisibleCount);
}

void ScrollReuseDataController::Setup(
    ScrollRectExtended& scroll, InfiniteScrollController& controller, std::vector<std::any> data) {
    _scrollRect = &scroll;
    _data = std::move(data);
    _following = controller.OnSwapped.Subscribe([this](ScrollItemSimple& item) { OnSwapped(item); });
    // The controller bound its first items before this subscription existed, so they get their
    // data here.
    for (const auto& view : std::vector(controller.Items())) OnSwapped(static_cast<ScrollItemSimple&>(*view));
}

void ScrollReuseDataController::OnSwapped(ScrollItemSimple& item) {
    const int count = static_cast<int>(_data.size()), index = item.Index();
    // A strip that isn't infinite shows nothing beyond its ends.
    const bool isInfinite = _scrollRect->Movement() == stage::ScrollMovement::Free;
    const bool hasData = count > 0 && (isInfinite || (index >= 0 && index < count));
    item.GetObject().SetActive(hasData);
    // The remainder of a negative index is negative, hence the added count: with 5 entries, index
    // -1 gives 4 and index 7 gives 2.
    if (hasData) item.SetData(_data[static_cast<std::size_t>((index % count + count) % count)]);
}

void ScrollClickController::Setup(const ScrollRectExtended::Items& items) {
    // Without this, a second setup would report clicks on the earlier items as well.
    _clicks.End();
    for (const auto& item : items)
        if (item) _clicks += item->OnClick.Subscribe([this](ScrollItemSimple& clicked) { OnClick.Raise(clicked); });
}

}  // namespace Foundation
