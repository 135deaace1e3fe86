// Lists that can be very long, such as friends or collections. Only the visible rows have views, so a list of ten
// thousand rows scrolls as smoothly as a list of ten.
//
//     using FriendsPool = PooledGridController<const Friend, FriendView>;
//     class FriendsGrid final : public FriendsPool {
//         STAGE_DESCRIBE(FriendsGrid, (FriendsPool))
//     };
//     STAGE_REGISTER(FriendsGrid);      // in the source file
//
//     View()->_friends->Initialize(friends);
//
// The content of the list's scroll view has a grid, a row or a column layout. The size of a row is that of the grid's
// cells, or of the template.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "framework/ui/lists/pool.h"
#include "framework/ui/lists/row_window.h"
#include "stage/widgets/layout.h"
#include "stage/widgets/scroll_view.h"

namespace Foundation {

// The part of a list that doesn't depend on the type of its data.
class PooledList : public BaseEngineBehaviour {
public:
    stage::Ref<stage::ScrollView> ScrollRect;
    // How many views are created in advance.
    int ElementsPoolCapacity = 0;
    // The area in which rows are visible. If not set, this is the viewport of the scroll view.
    stage::Ref<stage::RectTransform> ExternalViewPort;

    virtual int TotalElementsCount() const = 0;
    // Scrolls back to the first row.
    virtual void ResetPosition();
    // Returns the position of the list: 0 at the first row, 1 at the last.
    float GetScrollRectNormalizedPosition() const;

protected:
    virtual ViewBase* ElementTemplate() const = 0;
    // Called once for each new view, before it shows anything.
    virtual void HookUp(ViewBase& view) = 0;
    virtual void Inject(ViewBase& view, int index) = 0;

    // Called once, before anything is shown.
    virtual void Setup();
    // Shows the data, beginning with the first row.
    void ShowFromStart();
    // Shows changed data. Keeps the scroll position, unless the list has become too short for it.
    void ShowChanged();
    void Drop(int index) { _window.Drop(index); }
    const RowWindow& Window() const { return _window; }

    void OnBaseMonoDestroy() override;

private:
    stage::Axis ScrollAxis() const {
        return ScrollRect->IsVertical() ? stage::Axis::Vertical : stage::Axis::Horizontal;
    }
    // A line is a row of the grid, or a column if the list scrolls sideways. Without a grid, it is a single element.
    int ElementsInLine() const;
    float LineLength() const;
    float Spacing() const;
    int LineCount() const;
    const stage::RectTransform& VisibleArea() const;
    float VisibleLength() const;
    // Returns the length of the part of the list that is scrolled out of view at the beginning.
    float HiddenLength() const;
    void AdjustContentSize();
    // Whether sizes have changed since the list was arranged, for example because the device was turned.
    bool HasSizeChanged() const;
    // Arranges the list for its current size and number of elements. The element at the top stays there, even if the
    // player turns the device and turns it back.
    void Reflow();
    void KeepTop();
    void UpdateContent(Rebinding rebinding);
    void ShowElement(ViewBase& view, int index);
    void PlaceBehind(ViewBase& view, int index);

    std::unique_ptr<Pool<ViewBase>> _elementsPool;
    RowWindow _window;
    stage::Ref<stage::LayoutGroup> _layoutGroup;
    stage::Padding _padding;
    // The sizes for which the list was arranged.
    float _measuredLine = 1;
    int _measuredAcross = 1;
    float _measuredSeen = 0;
    // The element that the player has scrolled to the top.
    int _topCell = 0;
    // HiddenLength() after the last scrolling by the player, or after the device was last turned. If it has changed
    // since then, the player has scrolled.
    float _hidden = 0;
    // Set while this class itself scrolls the list. Scroll events are ignored then, because the views are updated
    // afterwards.
    bool _isChanging = false;
    stage::Subscription _following;

    STAGE_DESCRIBE(PooledList, (BaseEngineBehaviour), ResetPosition, ScrollRect, ElementsPoolCapacity, ExternalViewPort)
};

template <class TData, class TElement>
class PooledScrollRectController : public PooledList {
public:
    using List = std::vector<std::shared_ptr<TData>>;

    stage::Ref<TElement> Template;
    // Called once for each view, before it shows anything. Subscribe to its buttons here. Set this before there is any
    // data.
    std::function<void(TElement&)> OnNewElement;

    void Initialize(List data) {
        _data = std::move(data);
        Initialize();
    }
    void Initialize() { ShowFromStart(); }
    // Replaces the data. Keeps the scroll position, unless the list has become too short for it.
    void Replace(List data) {
        _data = std::move(data);
        ShowChanged();
    }
    void Add(std::shared_ptr<TData> item) { Insert(TotalElementsCount(), std::move(item)); }
    void Insert(int index, std::shared_ptr<TData> item) {
        _data.insert(_data.begin() + index, std::move(item));
        ShowChanged();
    }
    void Remove(const std::shared_ptr<TData>& item) {
        const auto found = std::find(_data.begin(), _data.end(), item);
        if (found != _data.end()) RemoveAt(static_cast<int>(found - _data.begin()));
    }
    // Removes a row together with its view. If the view were reused for another row, the second tap of a double tap
    // would press that row.
    void RemoveAt(int index) {
        _data.erase(_data.begin() + index);
        Drop(index);
        ShowChanged();
    }
    void Clear() { Replace({}); }

    const List& Data() const { return _data; }
    int TotalElementsCount() const override { return static_cast<int>(_data.size()); }
    // Returns the views that show an element, in the order of their rows.
    std::vector<stage::Ref<TElement>> ActiveElements() const {
        std::vector<stage::Ref<TElement>> active;
        for (const auto& view : Window().Views())
            if (view && view->GetObject().IsActive()) active.emplace_back(static_cast<TElement*>(view.Get()));
        return active;
    }

private:
    ViewBase* ElementTemplate() const override { return Template.Get(); }
    void HookUp(ViewBase& view) override {
        if (OnNewElement) OnNewElement(static_cast<TElement&>(view));
    }
    void Inject(ViewBase& view, int index) override {
        static_cast<TElement&>(view).InjectData(_data[static_cast<std::size_t>(index)]);
    }

    List _data;

    STAGE_DESCRIBE(PooledScrollRectController, (PooledList), Template)
};

// A list with a grid layout.
template <class TData, class TElement>
class PooledGridController : public PooledScrollRectController<TData, TElement> {
    using Base = PooledScrollRectController<TData, TElement>;
    STAGE_DESCRIBE(PooledGridController, (Base))
};

// A list with a row or column layout.
template <class TData, class TElement>
class PooledLayoutController : public PooledScrollRectController<TData, TElement> {
    using Base = PooledScrollRectController<TData, TElement>;
    STAGE_DESCRIBE(PooledLayoutController, (Base))
};

}  // namespace Foundation
