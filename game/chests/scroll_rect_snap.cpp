#include "game/chests/scroll_rect_snap.h"

#include "stage/core/describe_impl.h"
#include "stage/core/stage.h"
#include "stage/system/numbers.h"
#include "stage/widgets/layout.h"

namespace Engine {

STAGE_REGISTER(ScrollRectSnap);

float ScrollRectSnap::NextStop(float position, int direction, int count) {
    // Who stands at a place is never quite there.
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
    // More or fewer may stand in the row since this frame began.
    stage::Get<stage::Layouts>().Rebuild(*Content());
    SetHorizontalPosition(ElementsCount < 2 ? 0 : static_cast<float>(index) / static_cast<float>(ElementsCount - 1));
    OnSnapped.Raise(GetCurrentIndex());
}

void ScrollRectSnap::Slide(int direction) {
    _snap.Kill();
    _direction = direction;
    if (direction == 0) return;
    const float position = NormalizedPosition().x;
    const float target = NextStop(position, direction, ElementsCount);
    const float steps = std::abs(target - position) * static_cast<float>(std::max(ElementsCount - 1, 1));
    _snap =
        stage::Tween::Value(position, target, _snapDuration * steps, [this](float to) { SetHorizontalPosition(to); })
            .SetEase(_snapEase)
            .SetTarget(this)
            .OnComplete([this] { OnSnapped.Raise(GetCurrentIndex()); });
}

void ScrollRectSnap::FollowFinger() {
    const float position = NormalizedPosition().x;
    if (position != _lastPosition) _direction = position < _lastPosition ? -1 : 1;
    _lastPosition = position;
}

void ScrollRectSnap::OnDragBegin(const stage::PointerEvent& event) {
    // Caught on its way, it goes on unless the finger moves it.
    if (!_snap.IsActive()) _direction = 0;
    _snap.Kill();
    ScrollView::OnDragBegin(event);
    _lastPosition = NormalizedPosition().x;
}

void ScrollRectSnap::OnDrag(const stage::PointerEvent& event) {
    ScrollView::OnDrag(event);
    FollowFinger();
}

void ScrollRectSnap::OnDragEnd(const stage::PointerEvent& event) {
    ScrollView::OnDragEnd(event);
    FollowFinger();
    Slide(_direction);
}

void ScrollRectSnap::OnWheel(const stage::PointerEvent& event) { Slide(event.wheel.y < 0 ? -1 : 1); }

}  // namespace Engine
