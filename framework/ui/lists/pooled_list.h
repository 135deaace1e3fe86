// Long lists that a few views serve: friends, collections. They scroll ten thousand rows as easily as ten.
//
//     using FriendsPool = PooledGridController<const Friend, FriendView>;
//     class FriendsGrid final : public FriendsPool {
//         STAGE_DESCRIBE(FriendsGrid, (FriendsPool))
//     };
//     STAGE_REGISTER(FriendsGrid);      // in the source file
//
//     View()->_friends->Initialize(friends);
//
// The content of the list's scroll view has a grid, a row or a column layout. Its cells, or the template, give the size
// of a row.
#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "framework/ui/lists/pool.h"
#include "framework/ui/lists/row_window.h"
#include "stage/widgets/layout.h"
#include "stage/widgets/scroll_view.h"

namespace Foundation {

// All that does not depend on what is listed.
class PooledList : public BaseEngineBehaviour {
public:
    stage::Ref<stage::ScrollView> ScrollRect;
    // Views that are made ahead.
    int ElementsPoolCapacity = 0;
    // Seen instead of the scroll view's own window.
    stage::Ref<stage::RectTransform> ExternalViewPort;

    virtual int TotalElementsCount() const = 0;
    // Back to the first row.
    virtual void ResetPosition();
    // 0 at the first row, 1 at the last.
    float GetScrollRectNormalizedPosition() const;

protected:
    virtual ViewBase* ElementTemplate() const = 0;
    // A new view, before it shows anything.
    virtual void HookUp(ViewBase& view) = 0;
    virtual void Inject(ViewBase& view, int index) = 0;

    // Once, before anything is shown.
    virtual void Setup();
    // Shows the data from its beginning.
    void ShowFromStart();
    // Shows it anew where the list is.
    void ShowChanged();
    void Drop(int index) { _window.Drop(index); }
    const RowWindow& Window() const { return _window; }

    void OnBaseMonoDestroy() override;

private:
    stage::Axis ScrollAxis() const {
        return ScrollRect->IsVertical() ? stage::Axis::Vertical : stage::Axis::Horizontal;
    }
    // A line is a row of the grid, or one element of a row or column.
    int ElementsInLine() const;
    float LineLength() const;
    float Spacing() const;
    int LineCount() const;
    const stage::RectTransform& SeenThrough() const;
    float SeenLength() const;
    // How much of the list lies before what is seen.
    float HiddenLength() const;
    void AdjustContentSize();
    // Another number of cells finds room.
    bool IsTurned() const;
    // Stays where it is, also for whoever turns his device, and turns it back.
    void Reflow();
    void KeepTop();
    void UpdateContent(Rebinding rebinding);
    void ShowElement(ViewBase& view, int index);
    void PlaceBehind(ViewBase& view, int index);

    std::unique_ptr<Pool<ViewBase>> _elementsPool;
    RowWindow _window;
    stage::Ref<stage::LayoutGroup> _layoutGroup;
    stage::Padding _padding;
    // What it was arranged for.
    float _measuredLine = 1;
    int _measuredAcross = 1;
    float _measuredSeen = 0;
    // What he has moved to the top, and how much was hidden when he did, or when it was kept there.
    int _topCell = 0;
    float _hidden = 0;
    // While the data changes, the list is moved without showing anything.
    bool _isChanging = false;
    stage::Subscription _following;

    STAGE_DESCRIBE(PooledList, (BaseEngineBehaviour), ResetPosition, ScrollRect, ElementsPoolCapacity, ExternalViewPort)
};

template <class TData, class TElement>
class PooledScrollRectController : public PooledList {
public:
    using List = std::vector<std::shared_ptr<TData>>;

    stage::Ref<TElement> Template;
    // Of each view once, before it shows anything: the place to hook up its buttons. Set it before there is data.
    std::function<void(TElement&)> OnNewElement;

    void Initialize(List data) {
        _data = std::move(data);
        Initialize();
    }
    void Initialize() { ShowFromStart(); }
    // Stays where the list is.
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
    // Its view goes, too: a finger that taps on there is on another one.
    void RemoveAt(int index) {
        _data.erase(_data.begin() + index);
        Drop(index);
        ShowChanged();
    }
    void Clear() { Replace({}); }

    const List& Data() const { return _data; }
    int TotalElementsCount() const override { return static_cast<int>(_data.size()); }
    // The views that show something, in the order of their rows.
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

// In a grid.
template <class TData, class TElement>
class PooledGridController : public PooledScrollRectController<TData, TElement> {
    using Base = PooledScrollRectController<TData, TElement>;
    STAGE_DESCRIBE(PooledGridController, (Base))
};

// In a row or a column.
template <class TData, class TElement>
class PooledLayoutController : public PooledScrollRectController<TData, TElement> {
    using Base = PooledScrollRectController<TData, TElement>;
    STAGE_DESCRIBE(PooledLayoutController, (Base))
};

}  // namespace Foundation
