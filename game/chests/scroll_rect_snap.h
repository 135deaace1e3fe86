// A horizontal list that always stops with one element in the middle.
#pragma once

#include "stage/core/event.h"
#include "stage/motion/tween.h"
#include "stage/widgets/scroll_view.h"

namespace Engine {

class ScrollRectSnap final : public stage::ScrollView {
public:
    // Raised with the index of the element that has reached the middle.
    stage::Event<int> OnSnapped;

    int ElementsCount = 0;

    int GetCurrentIndex() const { return IndexAt(NormalizedPosition().x, ElementsCount); }
    void SlideLeft() { Slide(-1); }
    void SlideRight() { Slide(1); }
    // Moves to the element at `index` without animation.
    void JumpTo(int index);

    // Returns the scroll position of the next element after `position` in this direction. The positions of the `count`
    // elements are evenly spaced from 0 to 1.
    static float NextStop(float position, int direction, int count);
    static int IndexAt(float position, int count);

    void OnDragBegin(const stage::PointerEvent& event) override;
    void OnDrag(const stage::PointerEvent& event) override;
    void OnDragEnd(const stage::PointerEvent& event) override;
    void OnWheel(const stage::PointerEvent& event) override;

private:
    void Slide(int direction);
    void SlideTo(float stop);
    void FollowFinger();

    // How many seconds the list takes to slide from one element to the next.
    float _snapDuration = 0.3f;
    stage::Ease _snapEase = stage::Ease::OutSine;

    // The scroll position of the element that is in the middle, or that is sliding there.
    float _stop = 0;
    bool _isHeld = false;
    float _lastPosition = 0;
    // The direction of the player's last drag: -1 towards the first element, 1 towards the last, 0 if the list hasn't
    // moved.
    int _direction = 0;
    stage::Tween _snap;

    STAGE_DESCRIBE(ScrollRectSnap, (stage::ScrollView), SlideLeft, SlideRight, _snapDuration, _snapEase)
};

}  // namespace Engine
