// A strip of slots of equal size, such as countries, levels or loyalty tiers. It can have buttons that scroll it.
//
//     _strip->SettingUpScroll(24, true);                   // 24 slots that other code fills; buttons scroll the strip
//     _strip->SettingUpScroll(_items, rooms, true, 1);     // an endless strip: a few items show many rooms
//
// The first slot is at the left edge of the content. In a vertical strip it is at the lower edge, because such strips
// grow upwards.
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

// The content of a slot.
class ScrollItemSimple : public BaseView<> {
public:
    // Derived classes raise this, with themselves as the argument.
    stage::Event<ScrollItemSimple&> OnClick;

    int Index() const { return _index; }
    virtual void SetIndex(int index) {
        _index = index;
        OnIndexChanged();
    }
    virtual void OnIndexChanged() {}
    // Shows the data that belongs to the item's index.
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
    // Raised when the next or the back button appears.
    stage::Event<> OnScrollButtonShown;

    // These functions set up the strip, and can be called again. In an infinite strip, the first item follows the last
    // one. Items that have left the view are reused for the next positions. At least `minInvisibleCount` of them are
    // kept ready on each side.
    void SettingUpScroll(const Items& items, bool isInfinite = false, int minInvisibleCount = 0);
    void SettingUpScroll(const Items& items, std::vector<std::any> data, bool isInfinite, int minInvisibleCount);
    void SettingUpScroll(int itemsCount, bool addButtonEvents, bool isInfinite = false);
    void CommonSetting(int itemsCount, bool isInfinite);
    // Lets the next and back buttons scroll by one item.
    void AddButtonEvents();
    void AddClickHandler(const Items& items);
    void DestroyScrollControllers();

    float ItemSize() const { return _itemSize; }
    float Spacing() const { return _spacing; }
    // Returns the distance from one item to the next.
    float SlotLength() const;
    LayoutType Type() const { return _layoutType; }
    bool IsHorizontal() const { return _layoutType == LayoutType::Horizontal; }
    void SetDraggable(bool draggable) { _isDraggable = draggable; }

    // Sizes and positions along the strip's axis. The content moves to negative positions as the strip goes forward.
    float ScrollSize() const { return Along(Viewport().Size()); }
    float ContentSize() const { return Along(Content()->SizeDelta()); }
    void SetContentSize(float size);
    float ContentPosition() const { return Along(Content()->AnchoredPosition()); }
    float ItemsCount() const;
    void SetContentSizeByCount(int count);
    void SetContentSizeByChildrenCount();

    // Converts the index of an item to the position of its centre, and back.
    float GetItemPositionByIndex(int index) const;
    int GetIndexByItemPosition(float position) const;
    void PlaceItem(stage::RectTransform& item, int index) const;
    void UpdateItemPositionsBySiblingIndices();
    // Return the index of the first and of the last item whose centre is in view. With `_snapToFullItemSize`, nearly
    // all of the last one has to be in view.
    int GetMinVisibleIndex() const;
    int GetMaxVisibleIndex() const;

    void SetToCenter(int index);
    void TweenToCenter(int index);
    // Scrolls until this position of the content is at the beginning of the view.
    void Tween(float position);
    // Scrolls forward or back by this many items.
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
    // Whether the strip snaps to whole multiples of the item's size.
    bool _snapToFullItemSize = false;
    // Units per second. The strip snaps into place only when it is slower than this.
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
    // Whether the strip was moving when it was last pressed.
    bool _wasMoving = false;
    stage::Tween _paging;
    float _pagingTo = 0;
    // How far the mouse wheel has turned since the last whole notch. Some wheels also report parts of a notch.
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
