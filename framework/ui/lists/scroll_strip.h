// A strip of equal slots that pages: postcards, the packs of a shop, countries.
//
//     _strip->SettingUpScroll(24, true);                   // 24 slots that somebody else fills; buttons turn the pages
//     _strip->SettingUpScroll(_items, rooms, true, 1);     // few items for many rooms, round and round
//
// Slots begin at the content's origin: its left edge, or its lower one, since vertical strips grow upwards.
#pragma once

#include <any>
#include <optional>
#include <vector>

#include "framework/ui/view.h"
#include "stage/motion/tween.h"
#include "stage/widgets/button.h"
#include "stage/widgets/scroll_view.h"

namespace Foundation {

class InfiniteScrollController;
class ScrollClickController;
class ScrollNavigationController;
class ScrollReuseDataController;

// What stands in a slot.
class ScrollItemSimple : public BaseView<> {
public:
    // Raised by the concrete item, with itself.
    stage::Event<ScrollItemSimple&> OnClick;

    int Index() const { return _index; }
    virtual void SetIndex(int index) {
        _index = index;
        OnIndexChanged();
    }
    virtual void OnIndexChanged() {}
    // The record of its index.
    virtual void SetData(const std::any&) {}

private:
    int _index = 0;
    STAGE_DESCRIBE(ScrollItemSimple, (BaseView<>), _index)
};

class ScrollRectExtended : public stage::ScrollView {
public:
    enum class LayoutType { Horizontal, Vertical };
    enum class SnapDirection { None, Front, Back };
    using Items = std::vector<stage::Ref<ScrollItemSimple>>;

    stage::Event<ScrollItemSimple&> OnClick;
    // The next or the back button appears.
    stage::Event<> OnScrollButtonShown;

    // One of these makes the strip ready, and may be called again. Infinite strips go round and round. Items are given
    // their places; a few are always kept ready out of sight on both sides.
    void SettingUpScroll(const Items& items, bool isInfinite = false, int minInvisibleCount = 0);
    void SettingUpScroll(const Items& items, std::vector<std::any> data, bool isInfinite, int minInvisibleCount);
    void SettingUpScroll(int itemsCount, bool addButtonEvents, bool isInfinite = false);
    void CommonSetting(int itemsCount, bool isInfinite);
    // The two buttons turn the pages.
    void AddButtonEvents();
    void AddClickHandler(const Items& items);
    void DestroyScrollControllers();

    float ItemSize() const { return _itemSize; }
    float Spacing() const { return _spacing; }
    // From one item to the next.
    float SlotLength() const;
    LayoutType Type() const { return _layoutType; }
    bool IsHorizontal() const { return _layoutType == LayoutType::Horizontal; }
    void SetDraggable(bool draggable) { _isDraggable = draggable; }

    // All along the strip's axis. The content moves to negative positions as the strip goes forward.
    float ScrollSize() const { return Along(Viewport().Size()); }
    float ContentSize() const { return Along(Content()->SizeDelta()); }
    void SetContentSize(float size);
    float ContentPosition() const { return Along(Content()->AnchoredPosition()); }
    float ItemsCount() const;
    void SetContentSizeByCount(int count);
    void SetContentSizeByChildrenCount();

    // The centre of an item, and back.
    float GetItemPositionByIndex(int index) const;
    int GetIndexByItemPosition(float position) const;
    void PlaceItem(stage::RectTransform& item, int index) const;
    void UpdateItemPositionsBySiblingIndices();
    // Those whose centre is in view. Strips of whole items want to see nearly all of the last one.
    int GetMinVisibleIndex() const;
    int GetMaxVisibleIndex() const;

    void SetToCenter(int index);
    void TweenToCenter(int index);
    // Brings this place of the content to the beginning of the view.
    void Tween(float position);
    // By so many items from where the strip is now.
    void TweenFrontOn(int count);
    void TweenBackOn(int count);
    void StopMovement() override;

    void OnWake() override;
    void OnLateUpdate() override;
    void OnDestroy() override;
    bool WantsDrag(const stage::PointerEvent& event) const override;
    bool IsRolling() const override;
    void OnPressBeforeDrag(const stage::PointerEvent& event) override;
    void OnReleaseWithoutDrag(const stage::PointerEvent& event) override;
    void OnDragEnd(const stage::PointerEvent& event) override;
    void OnWheel(const stage::PointerEvent& event) override;

private:
    float Along(stage::Vector2 vector) const { return IsHorizontal() ? vector.x : vector.y; }
    stage::Vector2 ConvertContentPosition(float value) const;
    stage::Vector2 ConvertItemPosition(float value) const;
    float Within(float position) const;
    float BeginOfPage(int index) const;
    void ActivateSnapping(const stage::PointerEvent& event);
    void TestForSnapping();
    void ShowButton(const stage::Ref<stage::Button>& button, bool isShown);

    LayoutType _layoutType = LayoutType::Horizontal;
    bool _isDraggable = true;
    bool _enableSnapping = false;
    // Pages begin at whole multiples of the item's size.
    bool _snapToFullItemSize = false;
    // Units per second: a faster strip does not snap yet.
    float _snapVelocityLimit = 25;
    float _itemSize = 200;
    float _spacing = 25;
    float _tweenDuration = 0.3f;
    stage::Ref<stage::Button> _buttonNext;
    stage::Ref<stage::Button> _buttonBack;

    std::shared_ptr<ScrollNavigationController> _navigationController;
    std::shared_ptr<ScrollClickController> _clickController;
    std::shared_ptr<InfiniteScrollController> _infiniteController;
    std::shared_ptr<ScrollReuseDataController> _reuseDataController;
    stage::Subscriptions _buttonClicks;
    stage::Subscriptions _following;
    SnapDirection _snapping = SnapDirection::None;
    // What the press that is going on has stopped.
    bool _wasMoving = false;
    stage::Tween _paging;
    float _pagingTo = 0;
    // Wheels of some mice turn by parts of a notch.
    float _notches = 0;

    STAGE_DESCRIBE(ScrollRectExtended, (stage::ScrollView), SetToCenter, TweenToCenter, TweenFrontOn, TweenBackOn,
        _layoutType, _isDraggable, _enableSnapping, _snapToFullItemSize, _snapVelocityLimit, _itemSize, _spacing,
        _tweenDuration, _buttonNext, _buttonBack)
    BOOST_DESCRIBE_NESTED_ENUM(LayoutType, Horizontal, Vertical)
};

}  // namespace Foundation

namespace stage {

STAGE_COMPILED_ONCE(Foundation::ScrollRectExtended);

}  // namespace stage
