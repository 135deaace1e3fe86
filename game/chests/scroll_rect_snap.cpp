/*
 * Moves a horizontal list so that it comes to rest on an element. Buttons, the wheel and the end
 * of a drag all pass through Slide or SlideTo, which animate the normalized scroll position to a
 * stop, while JumpTo sets it at once. Both ways record the stop in _stop and raise OnSnapped on
 * arrival. ElementsCount must match the content, because stops and indexes are calculated from it.
 */
#include "game/chests/scroll_rect_snap.h"

#include "stage/core/describe_impl.h"
#include "stage/core/stage.h"
#include "stage/system/numbers.h"
#include "stage/widgets/layout.h"

namespace Engine {

STAGE_REGISTER(ScrollRectSnap);

// With 5 elements the stops are 0.25 apart: from 0.3, direction 1 gives 0.5 and direction -1 gives
// 0.25. At either end the loop runs out and returns the last stop in that direction, so the list
// stays there.
float ScrollRectSnap::NextStop(float position, int direction, int count) {
    // Allow a small difference: the list is never exactly at the position of an element.
    constexpr float Tolerance = 0.01f;
    if (count < 2) return position;
    const float step = 1 / static_cast<float>(count - 1) * static_cast<float>(direction);
    float target = direction > 0 ? 0.f : 1.f;
    for (int i = 1; i < count; ++i) {
        target += step;
        if ((target - position) * static_cast<float>(direction) > Tolerance) break;
    }
    return target;
}

int ScrollRectSnap::IndexAt(float position, int count) {
    return count < 2 ? 0 : static_cast<int>(stage::RoundHalfToEven(position * static_cast<float>(count - 1)));
}

void ScrollRectSnap::JumpTo(int index) {
    _snap.Kill();
    // Rebuild the layout now: elements may have been added or removed in this frame.
    stage::Get<stage::Layouts>().Rebuild(*Content());
    // With fewer than two elements the division would be by zero or a negative number.
    _stop = ElementsCount < 2 ? 0 : static_cast<float>(index) / static_cast<float>(ElementsCount - 1);
    SetHorizontalPosition(_stop);
    OnSnapped.Raise(GetCurrentIndex());
}

void ScrollRectSnap::Slide(int direction) { SlideTo(NextStop(NormalizedPosition().x, direction, ElementsCount)); }

void ScrollRectSnap::SlideTo(float stop) {
    _snap.Kill();
    _stop = stop;
    const float position = NormalizedPosition().x;
    // Measure the distance in elements to keep the speed even: from 0 to 0.5 among 5 elements is 2
    // steps, so 0.6 seconds at the default duration.
    const float steps = std::abs(stop - position) * static_cast<float>(std::max(ElementsCount - 1, 1));
    _snap = stage::Tween::Value(position, stop, _snapDuration * steps, [this](float to) { SetHorizontalPosition(to); })
                .SetEase(_snapEase)
                .SetTarget(this)
                .OnComplete([this] { OnSnapped.Raise(GetCurrentIndex()); });
}

void ScrollRectSnap::FollowFinger() {
    const float position = NormalizedPosition().x;
    // An unchanged position keeps the last direction, so a finger that rests before lifting still
    // counts as a swipe.
    if (position != _lastPosition) _direction = position < _lastPosition ? -1 : 1;
    _lastPosition = position;
}

void ScrollRectSnap::OnDragBegin(const stage::PointerEvent& event) {
    // Ignore a drag that is exactly vertical, and let the list slide on.
    _isHeld = event.position.x != event.pressPosition.x;
    if (!_isHeld) return;
    _snap.Kill();
    ScrollView::OnDragBegin(event);
    _direction = 0;
    _lastPosition = NormalizedPosition().x;
}

void ScrollRectSnap::OnDrag(const stage::PointerEvent& event) {
    // A drag that began exactly vertical starts here, once it has moved sideways.
    if (!_isHeld) return OnDragBegin(event);
    ScrollView::OnDrag(event);
    FollowFinger();
}

void ScrollRectSnap::OnDragEnd(const stage::PointerEvent& event) {
    if (!std::exchange(_isHeld, false)) return;
    ScrollView::OnDragEnd(event);
    FollowFinger();
    // Without movement, return to the stop that was current before the drag, since the drag may
    // have interrupted a slide.
    _direction == 0 ? SlideTo(_stop) : Slide(_direction);
}

void ScrollRectSnap::OnWheel(const stage::PointerEvent& event) { Slide(event.wheel.y < 0 ? -1 : 1); }

}  // namespace Engine
