/*
 * Converts between pointer positions, values and anchors for two widgets. A press or drag is
 * measured along the track, which is the handle's parent if that has a rectangle, and becomes a
 * value that Set limits and stores. Set then redraws through Show before it notifies listeners, so
 * they find the widget up to date. Reversed directions are handled in the helpers that measure and
 * place.
 */
#include "stage/widgets/slider.h"

#include "stage/scene/transform.h"
#include "stage/screen/surface.h"

namespace stage {

STAGE_REGISTER(Slider);
STAGE_REGISTER(Scrollbar);

namespace {

bool IsHorizontal(SliderDirection d) { return d == SliderDirection::LeftToRight || d == SliderDirection::RightToLeft; }
bool IsReversed(SliderDirection d) { return d == SliderDirection::RightToLeft || d == SliderDirection::TopToBottom; }

// Returns where the pointer is along a rectangle, from 0 to 1 in the widget's direction.
float FractionAt(const RectTransform& area, SliderDirection direction, Vector2 pixels) {
    const Vector2 local = area.PointToLocal(Camera::ScreenToWorld(pixels)).XY() - area.LocalRect().Min();
    const Vector2 size = area.Size();
    const float length = IsHorizontal(direction) ? size.x : size.y;
    if (length <= 0) return 0;
    const float fraction = (IsHorizontal(direction) ? local.x : local.y) / length;
    // The result isn't limited, so a pointer outside the rectangle gives less than 0 or more than
    // 1.
    return IsReversed(direction) ? 1 - fraction : fraction;
}

// Makes a rectangle cover a part of its parent along the widget's direction, and leaves the other axis alone.
void Span(RectTransform& rect, SliderDirection direction, float from, float to) {
    // A reversed span is mirrored and its ends trade places, so that the smaller anchor stays
    // first: 0 to 0.3 becomes 0.7 to 1.
    if (IsReversed(direction)) std::tie(from, to) = std::pair(1 - to, 1 - from);
    Vector2 min = rect.AnchorMin(), max = rect.AnchorMax();
    (IsHorizontal(direction) ? min.x : min.y) = from;
    (IsHorizontal(direction) ? max.x : max.y) = to;
    rect.SetAnchors(min, max);
}

const RectTransform& TrackOf(const Ref<RectTransform>& handle, const Component& widget) {
    const Object* track = handle ? handle->GetObject().Parent() : nullptr;
    return track && track->GetRect() ? *track->GetRect() : *widget.GetRect();
}

}  // namespace

void Slider::SetRange(float min, float max) {
    _minValue = min;
    _maxValue = max;
    SetValueSilently(_value);
    // Set returns early if the value still fits, but its place may have changed: 5 is halfway from
    // 0 to 10, but a quarter of the way from 0 to 20.
    Show();
}

void Slider::OnEnable() {
    Selectable::OnEnable();
    Show();
}

void Slider::OnPointerDown(const PointerEvent& event) {
    Selectable::OnPointerDown(event);
    Follow(event);
}

void Slider::OnDrag(const PointerEvent& event) { Follow(event); }

void Slider::Follow(const PointerEvent& event) {
    if (!CanBeUsed() || event.button != MouseButton::Left) return;
    const float fraction = std::clamp(FractionAt(TrackOf(_handle, *this), _direction, event.position), 0.0f, 1.0f);
    SetValue(Lerp(_minValue, _maxValue, fraction));
}

void Slider::Set(float value, bool notifies) {
    // The range may run backwards, such as from 10 to 0, but std::clamp needs its bounds in order.
    value = std::clamp(value, std::min(_minValue, _maxValue), std::max(_minValue, _maxValue));
    if (_wholeNumbers) value = std::round(value);
    if (_value == value) return;
    _value = value;
    Show();
    if (!notifies) return;
    _onValueChanged.Raise(_value);
    OnValueChanged.Raise(_value);
}

void Slider::Show() {
    const float fraction = _maxValue == _minValue ? 0 : (_value - _minValue) / (_maxValue - _minValue);
    if (_fill) Span(*_fill, _direction, 0, fraction);
    if (_handle) Span(*_handle, _direction, fraction, fraction);
}

void Scrollbar::SetSize(float size) {
    _size = std::clamp(size, 0.0f, 1.0f);
    Show();
}

void Scrollbar::OnEnable() {
    Selectable::OnEnable();
    Show();
}

void Scrollbar::OnPointerDown(const PointerEvent& event) {
    Selectable::OnPointerDown(event);
    if (!CanBeUsed() || event.button != MouseButton::Left) return;
    // If the player presses beside the handle, move the middle of the handle there.
    const float start = _value * (1 - _size);
    const float place = PlaceOf(event);
    const bool isOnHandle = place >= start && place <= start + _size;
    // With a value of 0.5 and a size of 0.2, the handle covers 0.4 to 0.6. A press at 0.45 gives a
    // grip of 0.05, and OnDrag keeps the value at 0.5. A press at 0.9 gives a grip of 0.1, and the
    // value becomes 1.
    _grip = isOnHandle ? place - start : _size / 2;
    OnDrag(event);
}

void Scrollbar::OnDrag(const PointerEvent& event) {
    // A handle that fills the bar has no room to move, and the division below would be by zero.
    if (!CanBeUsed() || event.button != MouseButton::Left || _size >= 1) return;
    SetValue((PlaceOf(event) - _grip) / (1 - _size));
}

float Scrollbar::PlaceOf(const PointerEvent& event) const {
    return FractionAt(TrackOf(_handle, *this), _direction, event.position);
}

void Scrollbar::Set(float value, bool notifies) {
    value = std::clamp(value, 0.0f, 1.0f);
    if (_value == value) return;
    _value = value;
    Show();
    if (notifies) OnValueChanged.Raise(_value);
}

void Scrollbar::Show() {
    if (_handle) Span(*_handle, _direction, _value * (1 - _size), _value * (1 - _size) + _size);
}

STAGE_COMPILE(Slider);
STAGE_COMPILE(Scrollbar);

}  // namespace stage
