// The parts of ScrollRectExtended. Screens use ScrollRectExtended itself.
#pragma once

#include <any>
#include <vector>

#include "framework/ui/lists/row_window.h"
#include "framework/ui/lists/scroll_strip.h"
#include "stage/core/disposable.h"

namespace Foundation {

// Reports when the first or the last item becomes visible or leaves the view.
class ScrollNavigationController final : public stage::Disposable {
public:
    stage::Event<bool> OnMinVisibilityChanged;
    stage::Event<bool> OnMaxVisibilityChanged;

    void Setup(ScrollRectExtended& scroll, int minIndex, int maxIndex);
    // Sets the indices of the first and the last item, and raises both events.
    void SetIndices(int minIndex, int maxIndex);
    void UpdateButtonsState();
    bool IsMinVisible() const { return _minIndex >= _scroll->GetMinVisibleIndex(); }
    bool IsMaxVisible() const { return _scroll->GetMaxVisibleIndex() >= _maxIndex; }

private:
    void OnDispose() override { _following.End(); }

    stage::Ref<ScrollRectExtended> _scroll;
    int _minIndex = 0;
    int _maxIndex = 0;
    std::optional<bool> _isMinVisible;
    std::optional<bool> _isMaxVisible;
    stage::Subscription _following;
};

// Moves items that are out of sight to where the strip is scrolling.
class InfiniteScrollController final : public stage::Disposable {
public:
    // Raised when an item has been moved and has a new index.
    stage::Event<ScrollItemSimple&> OnSwapped;

    void Setup(ScrollRectExtended& scroll, const ScrollRectExtended::Items& items, int minInvisibleCount);
    void TrySwapElements();
    const std::vector<RowWindow::View>& Items() const { return _window.Views(); }

private:
    void OnDispose() override { _following.End(); }

    stage::Ref<ScrollRectExtended> _scrollRect;
    RowWindow _window;
    int _minInvisibleCount = 0;
    stage::Subscription _following;
};

// Gives each item the data that belongs to its index. In an infinite strip, the data is repeated.
class ScrollReuseDataController final : public stage::Disposable {
public:
    void Setup(ScrollRectExtended& scroll, InfiniteScrollController& controller, std::vector<std::any> data);

private:
    void OnSwapped(ScrollItemSimple& item);
    void OnDispose() override { _following.End(); }

    stage::Ref<ScrollRectExtended> _scrollRect;
    std::vector<std::any> _data;
    stage::Subscription _following;
};

// One event for the clicks on all items.
class ScrollClickController final : public stage::Disposable {
public:
    stage::Event<ScrollItemSimple&> OnClick;

    void Setup(const ScrollRectExtended::Items& items);

private:
    void OnDispose() override { _clicks.End(); }

    stage::Subscriptions _clicks;
};

}  // namespace Foundation
