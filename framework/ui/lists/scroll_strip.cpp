/*
 * Lays out items of equal size along one axis and scrolls by whole items. Setup ends the previous
 * controllers, sizes the content and then creates the controllers that the chosen overload needs.
 * Positions count forwards from the beginning of the content, while the content itself moves the
 * opposite way, so ConvertContentPosition changes the sign. Buttons, wheel and snapping all end in
 * Tween, which limits the goal to the content unless movement is free. A release only chooses a
 * snapping direction; OnLateUpdate starts the tween once the strip is slow enough.
 */
#include "framework/ui/lists/scroll_strip.h"

#include <limits>

#include "framework/logs/debugger.h"
#include "framework/ui/lists/strip_controllers.h"
#include "framework/ui/shown.h"
#include "stage/system/numbers.h"

namespace Foundation {

STAGE_REGISTER(ScrollRectExtended);

namespace {

// Units per second. If the player releases the strip at a lower speed than this, it snaps to the nearest item. At a
// higher speed, it continues in its direction.
constexpr float LaidDown = 0.01f;

// GetIndexByItemPosition counts on negative values being cut towards zero, because it subtracts 1
// itself.
int Whole(float value) { return stage::ToInteger<int>(value); }

}  // namespace

// Each item has its own fixed index here, so the content is as long as the number of items.
void ScrollRectExtended::SettingUpScroll(const Items& items, bool isInfinite, int minInvisibleCount) {
    const int count = static_cast<int>(items.size());
    CommonSetting(count, isInfinite);
    for (int i = 0; i < count; ++i) {
        PlaceItem(*items[static_cast<std::size_t>(i)]->GetRect(), i);
        items[static_cast<std::size_t>(i)]->SetIndex(i);
    }
    if (isInfinite) {
        _infiniteController = std::make_shared<InfiniteScrollController>();
        _infiniteController->Setup(*this, items, minInvisibleCount);
    }
    AddClickHandler(items);
}

void ScrollRectExtended::SettingUpScroll(
    const Items& items, std::vector<std::any> data, bool isInfinite, int minInvisibleCount) {
    // The length comes from the data and not from the items, so a few items can serve many
    // entries. For that, the infinite controller is needed even if the strip has two ends, and it
    // must be set up before the data controller, which uses it.
    const int count = static_cast<int>(data.size());
    CommonSetting(count, isInfinite);
    _infiniteController = std::make_shared<InfiniteScrollController>();
    _infiniteController->Setup(*this, items, minInvisibleCount);
    _reuseDataController = std::make_shared<ScrollReuseDataController>();
    _reuseDataController->Setup(*this, *_infiniteController, std::move(data));
    AddClickHandler(items);
}

// For content whose items are placed elsewhere: this sets only the length, the movement and the
// navigation, and adds no click handler.
void ScrollRectExtended::SettingUpScroll(int itemsCount, bool addButtonEvents, bool isInfinite) {
    CommonSetting(itemsCount, isInfinite);
    if (addButtonEvents) AddButtonEvents();
}

void ScrollRectExtended::CommonSetting(int itemsCount, bool isInfinite) {
    // End the old subscriptions and controllers first, so that setting up the strip again doesn't
    // handle events twice.
    DestroyScrollControllers();
    SetContentSizeByCount(itemsCount);
    SetMovement(isInfinite ? stage::ScrollMovement::Free : stage::ScrollMovement::Clamped);
    // Without both buttons there is no navigation controller, and nothing here shows or hides the
    // one that exists.
    if (!_buttonNext || !_buttonBack) return;
    _navigationController = std::make_shared<ScrollNavigationController>();
    // A button disappears when the item at its end becomes visible. Subscribe before Setup, so
    // that an event raised there isn't missed.
    _following += _navigationController->OnMinVisibilityChanged.Subscribe(
        [this](bool isVisible) { ShowButton(_buttonBack, !isVisible); });
    _following += _navigationController->OnMaxVisibilityChanged.Subscribe(
        [this](bool isVisible) { ShowButton(_buttonNext, !isVisible); });
    using Number = std::numeric_limits<int>;
    // Without ends, the limits are the extremes of int. Otherwise 5 items give 0 and 4.
    _navigationController->Setup(*this, isInfinite ? Number::min() : 0, isInfinite ? Number::max() : itemsCount - 1);
}

void ScrollRectExtended::AddButtonEvents() {
    // These subscriptions are separate from `_following`, so they outlive another setup. End them
    // here, or a click would move the strip twice.
    _buttonClicks.End();
    if (_buttonBack) _buttonClicks += _buttonBack->OnClick.Subscribe([this] { TweenBackOn(1); });
    if (_buttonNext) _buttonClicks += _buttonNext->OnClick.Subscribe([this] { TweenFrontOn(1); });
}

void ScrollRectExtended::AddClickHandler(const Items& items) {
    _clickController = std::make_shared<ScrollClickController>();
    _clickController->Setup(items);
    _following += _clickController->OnClick.Subscribe([this](ScrollItemSimple& item) { OnClick.Raise(item); });
}

void ScrollRectExtended::DestroyScrollControllers() {
    // Unsubscribe before disposing, so that controllers can't call back while they shut down. The
    // data controller goes before the infinite controller that it was given.
    _following.End();
    const auto end = [](auto& controller) {
        if (controller) controller->Dispose();
        controller.reset();
    };
    end(_reuseDataController);
    end(_infiniteController);
    end(_navigationController);
    end(_clickController);
}

void ScrollRectExtended::ShowButton(const stage::Ref<stage::Button>& button, bool isShown) {
    SetShown(button, isShown);
    if (isShown) OnScrollButtonShown.Raise();
}

// The distance from one item to the next, such as 110 for items of 100 with a spacing of 10. At
// least 1, because other methods divide by it.
float ScrollRectExtended::SlotLength() const { return std::max(_itemSize + _spacing, 1.0f); }

void ScrollRectExtended::SetContentSize(float size) {
    const stage::Vector2 now = Content()->SizeDelta();
    Content()->SetSizeDelta(IsHorizontal() ? stage::Vector2{size, now.y} : stage::Vector2{now.x, size});
}

// No spacing follows the last item, so its slot is incomplete: 540 / 110 gives 4 whole slots, and
// the remaining 100 is more than half an item, which makes 5.
float ScrollRectExtended::ItemsCount() const {
    const float size = ContentSize(), whole = std::floor(size / SlotLength());
    return whole + (size - whole * SlotLength() > _itemSize / 2 ? 1 : 0);
}

void ScrollRectExtended::SetContentSizeByCount(int count) {
    const auto slots = static_cast<float>(count);
    // Never shorter than the view. With 0 items, the sum is just the negative spacing, and the
    // view's size is used.
    SetContentSize(std::max(ScrollSize(), _itemSize * slots + _spacing * (slots - 1)));
}

void ScrollRectExtended::SetContentSizeByChildrenCount() {
    SetContentSizeByCount(static_cast<int>(Content()->GetObject().ChildCount()));
}

// Returns the middle of the item: 50 + 110 * 2 = 270 for item 2, with items of 100 and a spacing
// of 10.
float ScrollRectExtended::GetItemPositionByIndex(int index) const {
    return _itemSize / 2 + (_itemSize + _spacing) * static_cast<float>(index);
}

// Reverses GetItemPositionByIndex: 270 gives 2 with a rest of 50, which isn't more than half an
// item. From just beyond the middle, the next index is returned. Below 0, the division is cut
// towards zero, hence the extra 1: -60 gives -1.
int ScrollRectExtended::GetIndexByItemPosition(float position) const {
    const float slot = SlotLength();
    const int index = Whole(position / slot) - (position < 0 ? 1 : 0);
    return index + (position - slot * static_cast<float>(index) > _itemSize / 2 ? 1 : 0);
}

void ScrollRectExtended::PlaceItem(stage::RectTransform& item, int index) const {
    // Anchor the middle of the item to the left or lower edge of the content, wherever it was in the template.
    const stage::Vector2 size = item.Size(), min = item.AnchorMin(), max = item.AnchorMax(), pivot = item.Pivot();
    item.SetAnchors(IsHorizontal() ? stage::Vector2{0, min.y} : stage::Vector2{min.x, 0},
        IsHorizontal() ? stage::Vector2{0, max.y} : stage::Vector2{max.x, 0});
    item.SetPivot(IsHorizontal() ? stage::Vector2{0.5f, pivot.y} : stage::Vector2{pivot.x, 0.5f});
    // The size was read before the anchors changed. Set it again, so that a stretched item keeps
    // it.
    item.SetSize(size);
    item.SetAnchoredPosition(ConvertItemPosition(GetItemPositionByIndex(index)));
}

void ScrollRectExtended::UpdateItemPositionsBySiblingIndices() {
    const stage::Object& content = Content()->GetObject();
    // A child without a rect is skipped, but its slot stays empty.
    for (std::size_t i = 0; i < content.ChildCount(); ++i)
        if (stage::RectTransform* item = content.Child(i)->GetRect()) PlaceItem(*item, static_cast<int>(i));
}

// An item counts as visible until more than half of it is hidden. With slots of 110 and items of
// 100, content at -170 hides 60 of item 1, so the result is 2. At -150 it hides 40, and the result
// is 1.
int ScrollRectExtended::GetMinVisibleIndex() const {
    const float slot = SlotLength(), way = std::abs(ContentPosition());
    const int slots = Whole(way / slot);
    const float rest = way - slot * static_cast<float>(slots);
    if (ContentPosition() < 0) return slots + (rest > _itemSize / 2 ? 1 : 0);
    // Here, the content is at its beginning, or the player has pulled it beyond that.
    return -slots - (rest > _itemSize / 2 + _spacing ? 1 : 0);
}

// In a view of 400 with content at 0, 70 of item 3 is seen. That is more than half, so the result
// is 3. With `_snapToFullItemSize`, an item must be seen except for less than 1 unit, so the
// result is 2.
int ScrollRectExtended::GetMaxVisibleIndex() const {
    const float slot = SlotLength(), end = ScrollSize() - ContentPosition();
    const int slots = Whole(end / slot);
    const float seen = end - slot * static_cast<float>(slots);
    return slots - (seen > (_snapToFullItemSize ? _itemSize - 1 : _itemSize / 2) ? 0 : 1);
}

stage::Vector2 ScrollRectExtended::ConvertContentPosition(float value) const {
    const stage::Vector2 now = Content()->AnchoredPosition();
    return IsHorizontal() ? stage::Vector2{-value, now.y} : stage::Vector2{now.x, -value};
}

stage::Vector2 ScrollRectExtended::ConvertItemPosition(float value) const {
    return IsHorizontal() ? stage::Vector2{value, 0} : stage::Vector2{0, value};
}

float ScrollRectExtended::Within(float position) const {
    if (Movement() == stage::ScrollMovement::Free) return position;
    // Content of 540 in a view of 400 allows 0 to 140. The inner maximum keeps the upper limit
    // from falling below the lower one when the content is shorter than the view.
    return std::clamp(position, 0.0f, std::max(0.0f, ContentSize() - ScrollSize()));
}

void ScrollRectExtended::SetToCenter(int index) {
    // A tween that is still running would move the content away again.
    StopMovement();
    const float position = Within(GetItemPositionByIndex(index) - ScrollSize() / 2);
    Content()->SetAnchoredPosition(ConvertContentPosition(position));
}

void ScrollRectExtended::TweenToCenter(int index) { Tween(GetItemPositionByIndex(index) - ScrollSize() / 2); }

void ScrollRectExtended::Tween(float position) {
    // Clear the direction, or TestForSnapping would start this tween anew in each frame.
    _snapping = SnapDirection::None;
    StopMovement();
    _pagingTo = Within(position);
    _paging = stage::Tween::MoveAnchored(Content(), ConvertContentPosition(_pagingTo), _tweenDuration);
}

void ScrollRectExtended::TweenFrontOn(int count) {
    // Aligns the end of an item with the end of the view. If item 3 is the last visible one, a
    // count of 1 gives 490 + 50 - 400 = 140. A count of 0 only aligns item 3, which is how
    // snapping uses it.
    if (!_snapToFullItemSize)
        return Tween(GetItemPositionByIndex(GetMaxVisibleIndex() + count) + _itemSize / 2 - ScrollSize());
    // Once the view reaches beyond the middle of the last item, go to the very end instead of
    // counting on.
    const bool isAtEnd = ContentSize() - _itemSize / 2 < ScrollSize() - ContentPosition();
    Tween(isAtEnd ? ContentSize() - ScrollSize() : BeginOfPage(GetMinVisibleIndex() + count));
}

void ScrollRectExtended::TweenBackOn(int count) { Tween(BeginOfPage(GetMinVisibleIndex() - count)); }

float ScrollRectExtended::BeginOfPage(int index) const {
    const float center = GetItemPositionByIndex(index);
    return _snapToFullItemSize ? _itemSize * std::floor(center / _itemSize) : center - _itemSize / 2;
}

void ScrollRectExtended::StopMovement() {
    // Paging runs as a tween on the content, so it has to be ended in addition to the scroll
    // view's own movement.
    stage::Tween::KillAll(Content());
    stage::ScrollView::StopMovement();
}

void ScrollRectExtended::ActivateSnapping(const stage::PointerEvent& event) {
    if (!_enableSnapping) return;
    // Without inertia, use the pointer's last step instead of the velocity. Below 0, the content
    // moves back and the view advances, hence Front.
    const float speed = Along(HasInertia() ? Velocity() : event.delta);
    if (std::abs(speed) >= LaidDown) {
        _snapping = speed < 0 ? SnapDirection::Front : SnapDirection::Back;
        return;
    }
    // Compare the ways to both alignments. With a view of 350 and content at -50, the front one is
    // at 80 and the back one at 0, so 30 against 50 chooses Front.
    const float now = -ContentPosition();
    const float front = GetItemPositionByIndex(GetMaxVisibleIndex()) + _itemSize / 2 - ScrollSize();
    const float back = GetItemPositionByIndex(GetMinVisibleIndex()) - _itemSize / 2;
    _snapping = std::abs(front - now) < std::abs(back - now) ? SnapDirection::Front : SnapDirection::Back;
}

void ScrollRectExtended::TestForSnapping() {
    if (_snapping == SnapDirection::None || IsDragging()) return;
    // Let the strip roll on until it is slow. The direction is kept for later frames.
    if (HasInertia() && std::abs(Along(Velocity())) > _snapVelocityLimit) return;
    if (_snapping == SnapDirection::Front) TweenFrontOn(0);
    else TweenBackOn(0);
}

void ScrollRectExtended::OnWake() {
    SetAxes(IsHorizontal(), !IsHorizontal());
    // This only reports the size, and the strip goes on with it. A size of exactly 1 is reported
    // too.
    if (_itemSize <= 1) Debugger::LogError("_itemSize Can't be < 1", stage::PathOf(this));
}

void ScrollRectExtended::OnLateUpdate() {
    stage::ScrollView::OnLateUpdate();
    TestForSnapping();
}

void ScrollRectExtended::OnDestroy() { DestroyScrollControllers(); }

bool ScrollRectExtended::WantsDrag(const stage::PointerEvent& event) const {
    return _isDraggable && stage::ScrollView::WantsDrag(event);
}

bool ScrollRectExtended::IsRolling() const {
    // Paging counts as rolling until a quarter of an item is left. The content ends at
    // -`_pagingTo`, so the sum is the remaining way: 220 - 180 = 40 is still rolling for items of
    // 100.
    return stage::ScrollView::IsRolling() || (_paging && std::abs(_pagingTo + ContentPosition()) > _itemSize / 4);
}

void ScrollRectExtended::OnPressBeforeDrag(const stage::PointerEvent& event) {
    // Remember this before the state is cleared and the base class handles the press. If the press
    // stops the strip between two items, OnReleaseWithoutDrag has to snap it again.
    _wasMoving = _paging || Along(Velocity()) != 0 || _snapping != SnapDirection::None;
    _snapping = SnapDirection::None;
    stage::ScrollView::OnPressBeforeDrag(event);
}

void ScrollRectExtended::OnReleaseWithoutDrag(const stage::PointerEvent& event) {
    if (_wasMoving) ActivateSnapping(event);
}

void ScrollRectExtended::OnDragEnd(const stage::PointerEvent& event) {
    stage::ScrollView::OnDragEnd(event);
    // Keep a direction that has already been chosen.
    if (_snapping == SnapDirection::None) ActivateSnapping(event);
}

void ScrollRectExtended::OnWheel(const stage::PointerEvent& event) {
    if (!_enableSnapping || !WantsDrag(event)) return stage::ScrollView::OnWheel(event);
    const stage::Vector2 wheel = event.wheel;
    // Small wheel steps add up until they make a whole item: three steps of 0.4 give 1.2, which
    // moves by 1 and keeps 0.2. A horizontal strip also accepts a vertical wheel, with the sign
    // reversed.
    _notches += IsHorizontal() ? (wheel.x != 0 ? wheel.x : -wheel.y) : wheel.y;
    const int pages = Whole(_notches);
    _notches -= static_cast<float>(pages);
    if (pages > 0) TweenFrontOn(pages);
    if (pages < 0) TweenBackOn(-pages);
}

}  // namespace Foundation

namespace stage {

STAGE_COMPILE(Foundation::ScrollRectExtended);

}  // namespace stage
