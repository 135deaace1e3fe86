#include "stage/widgets/scroll_view.h"

#include "stage/core/clock.h"
#include "stage/core/stage.h"
#include "stage/scene/transform.h"
#include "stage/screen/surface.h"
#include "stage/widgets/slider.h"

namespace stage {

STAGE_REGISTER(ScrollView);

namespace {

// In canvas units per second. A list that is slower than this counts as stopped.
constexpr float RestingSpeed = 1;
// Above this speed, a press only stops the list.
constexpr float RollingSpeed = 150;
// Per second. The first number says how quickly the list reaches the speed of the finger, the second one how quickly it
// springs back at its ends.
constexpr float VelocitySmoothing = 16, SpringRate = 12;
// The smallest length of the handle, as a fraction of the bar. The player has to be able to see and grab the handle
// even if the list is very long.
constexpr float ShortestHandle = 0.12f;

// Canvas units. Smaller distances from the end are ignored. Otherwise, rounding errors could keep the list moving
// forever.
constexpr float Rounding = 0.01f;

// Returns how far a list that is `offset` beyond its end moves in this step. The list slows down smoothly, and then
// returns to its end.
float SpringBack(float offset, float& speed, float seconds) {
    if (std::abs(offset) < 0.1f && std::abs(speed) < RestingSpeed) {
        speed = 0;
        return -offset;
    }
    const float pull = speed + SpringRate * offset, rest = std::exp(-SpringRate * seconds);
    const float next = (offset + pull * seconds) * rest;
    speed = (speed - SpringRate * pull * seconds) * rest;
    return next - offset;
}

Vector2 PointerIn(const RectTransform& rect, Vector2 pixels) {
    return rect.PointToLocal(Camera::ScreenToWorld(pixels)).XY();
}

// Returns how far the content moves when it is pulled past its end. The farther the player pulls, the less the content
// follows.
float RubberBand(float overshoot, float viewSize) {
    if (viewSize <= 0) return 0;
    const float strength = 1 - 1 / (std::abs(overshoot) * 0.55f / viewSize + 1);
    return std::copysign(strength * viewSize, overshoot);
}

}  // namespace

RectTransform& ScrollView::Viewport() const { return _viewport ? *_viewport : *GetRect(); }

void ScrollView::SetAxes(bool horizontal, bool vertical) {
    _horizontal = horizontal;
    _vertical = vertical;
}

Rect ScrollView::ContentRect() const { return _content->BoundsIn(Viewport()); }

Vector2 ScrollView::Overshoot(Vector2 move) const {
    if (_movement == ScrollMovement::Free) return {};
    const Rect view = Viewport().LocalRect(), content = ContentRect();
    const auto along = [](float viewMin, float viewMax, float min, float max, bool fromTop) {
        // Content that is smaller than the view stays at the left or at the top.
        if (max - min <= viewMax - viewMin) return fromTop ? viewMax - max : viewMin - min;
        if (min > viewMin) return viewMin - min;
        if (max < viewMax) return viewMax - max;
        return 0.0f;
    };
    const Vector2 min = content.Min() + move, max = content.Max() + move;
    const Vector2 overshoot{_horizontal ? along(view.Min().x, view.Max().x, min.x, max.x, false) : 0,
        _vertical ? along(view.Min().y, view.Max().y, min.y, max.y, true) : 0};
    return {std::abs(overshoot.x) < Rounding ? 0 : overshoot.x, std::abs(overshoot.y) < Rounding ? 0 : overshoot.y};
}

Vector2 ScrollView::NormalizedPosition() const {
    if (!_content) return {0, 1};
    const Rect view = Viewport().LocalRect(), content = ContentRect();
    const float spareX = content.width - view.width, spareY = content.height - view.height;
    return {spareX > 0 ? (view.x - content.x) / spareX : 0, spareY > 0 ? (view.y - content.y) / spareY : 1};
}

void ScrollView::SetNormalizedPosition(Vector2 position) {
    if (!_content) return;
    const Rect view = Viewport().LocalRect(), content = ContentRect();
    const Vector2 spare{std::max(content.width - view.width, 0.0f), std::max(content.height - view.height, 0.0f)};
    const Vector2 move = view.Min() - spare * position - content.Min();
    StopMovement();
    SetContentPosition(_content->AnchoredPosition() +
                       Vector2{_horizontal && spare.x > 0 ? move.x : 0, _vertical && spare.y > 0 ? move.y : 0});
    RaiseIfMoved();
}

void ScrollView::ShowRect(const RectTransform& part) {
    if (!_content) return;
    const Rect room = Viewport().LocalRect(), place = part.BoundsIn(Viewport());
    const auto along = [](float low, float high, float min, float max) {
        if (max > high) return high - max;
        return min < low ? low - min : 0.0f;
    };
    const Vector2 move{_horizontal ? along(room.Min().x, room.Max().x, place.Min().x, place.Max().x) : 0,
        _vertical ? along(room.Min().y, room.Max().y, place.Min().y, place.Max().y) : 0};
    StopMovement();
    SetContentPosition(_content->AnchoredPosition() + move);
    RaiseIfMoved();
}

void ScrollView::FollowGrowth(Vector2 growth) {
    _contentStart += growth;
    SetContentPosition(_content->AnchoredPosition() + growth);
    _lastPosition = _content->AnchoredPosition();
}

void ScrollView::SetContentPosition(Vector2 anchoredPosition) {
    const Vector2 now = _content->AnchoredPosition();
    _content->SetAnchoredPosition({_horizontal ? anchoredPosition.x : now.x, _vertical ? anchoredPosition.y : now.y});
}

void ScrollView::OnEnable() {
    _bars.End();
    if (_horizontalBar)
        _bars += _horizontalBar->OnValueChanged.Subscribe([this](float value) { SetHorizontalPosition(value); });
    if (_verticalBar)
        _bars += _verticalBar->OnValueChanged.Subscribe([this](float value) { SetVerticalPosition(value); });
}

void ScrollView::OnDisable() {
    _bars.End();
    // A disabled view isn't notified when the drag ends.
    _finger.reset();
    _velocity = {};
}

void ScrollView::Rebuild() {
    if (!_content) return;
    if (_movement == ScrollMovement::Clamped) SetContentPosition(_content->AnchoredPosition() + Overshoot());
    FollowBars();
}

void ScrollView::FollowBars() {
    const Rect view = Viewport().LocalRect(), content = ContentRect();
    const Vector2 position = NormalizedPosition();
    const auto follow = [](const Ref<Scrollbar>& bar, float value, float viewSize, float contentSize) {
        if (!bar) return;
        bar->SetSize(contentSize > 0 ? std::max(viewSize / contentSize, ShortestHandle) : 1);
        bar->SetValueSilently(value);
        bar->GetObject().SetActive(contentSize > viewSize + 0.5f);
    };
    follow(_horizontalBar, position.x, view.width, content.width);
    follow(_verticalBar, position.y, view.height, content.height);
}

void ScrollView::RaiseIfMoved() {
    const Rect content = ContentRect(), view = Viewport().LocalRect();
    if (content == _lastContent && view == _lastView) return;
    _lastContent = content;
    _lastView = view;
    Rebuild();
    OnValueChanged.Raise(NormalizedPosition());
}

void ScrollView::OnLateUpdate() {
    if (!_content) return;
    const float seconds = Get<Clock>().UnscaledDeltaTime();
    if (!_finger) Roll(seconds);
    else if (seconds > 0) UpdateVelocity(seconds);
    _lastPosition = _content->AnchoredPosition();
    RaiseIfMoved();
}

void ScrollView::UpdateVelocity(float seconds) {
    // Smooth the speed: if the finger slows down just before the player releases the list, the list should still
    // continue to move.
    const Vector2 now = (_content->AnchoredPosition() - _lastPosition) * (1 / seconds);
    _velocity = _inertia ? _velocity + (now - _velocity) * std::min(1.0f, seconds * VelocitySmoothing) : Vector2{};
}

void ScrollView::Roll(float seconds) {
    const auto glide = [&](float& speed, float back) {
        if (back != 0 && _movement == ScrollMovement::Elastic) return SpringBack(-back, speed, seconds);
        speed *= std::pow(_deceleration, seconds);
        if (!_inertia || std::abs(speed) < RestingSpeed) speed = 0;
        return speed * seconds;
    };
    const Vector2 overshoot = Overshoot();
    Vector2 move{_horizontal ? glide(_velocity.x, overshoot.x) : 0, _vertical ? glide(_velocity.y, overshoot.y) : 0};
    if (_movement == ScrollMovement::Clamped) move += Overshoot(move);
    if (move != Vector2{}) SetContentPosition(_content->AnchoredPosition() + move);
}

bool ScrollView::WantsDrag(const PointerEvent&) const {
    if (!_content || _movement == ScrollMovement::Free) return true;
    const Rect view = Viewport().LocalRect(), content = ContentRect();
    return (_horizontal && content.width > view.width + 0.5f) || (_vertical && content.height > view.height + 0.5f);
}

bool ScrollView::IsRolling() const { return !_finger && _velocity.Length() > RollingSpeed; }

void ScrollView::OnPressBeforeDrag(const PointerEvent& event) {
    if (event.button == MouseButton::Left) StopMovement();
}

void ScrollView::OnDragBegin(const PointerEvent& event) {
    if (event.button != MouseButton::Left || !_content) return;
    _finger = event.pointer;
    _pointerStart = PointerIn(Viewport(), event.position);
    _contentStart = _lastPosition = _content->AnchoredPosition();
}

void ScrollView::OnDrag(const PointerEvent& event) {
    if (_finger != event.pointer || !_content) return;
    const Vector2 target = _contentStart + PointerIn(Viewport(), event.position) - _pointerStart;
    const Vector2 overshoot = Overshoot(target - _content->AnchoredPosition());
    Vector2 position = target + overshoot;
    if (_movement == ScrollMovement::Elastic) {
        const Vector2 view = Viewport().Size();
        position = position - Vector2{RubberBand(overshoot.x, view.x), RubberBand(overshoot.y, view.y)};
    }
    SetContentPosition(position);
}

void ScrollView::OnDragEnd(const PointerEvent& event) {
    if (_finger == event.pointer) _finger.reset();
}

void ScrollView::OnWheel(const PointerEvent& event) {
    if (!WantsDrag(event))
        return void(Pointers::Send<WheelHandler>(GetObject().Parent(), [&](auto& list) { list.OnWheel(event); }));
    if (!_content) return;
    // Let an ordinary wheel scroll a list that only moves sideways.
    Vector2 lines = event.wheel;
    if (_horizontal && !_vertical && lines.x == 0) lines.x = -lines.y;
    const Vector2 move = Vector2{-lines.x, -lines.y} * _wheelStep;
    StopMovement();
    SetContentPosition(_content->AnchoredPosition() + move + Overshoot(move));
}

STAGE_COMPILE(ScrollView);

}  // namespace stage
