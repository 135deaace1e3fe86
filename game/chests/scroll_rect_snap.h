// A row of things of which one always stands in the middle.
#pragma once

#include "stage/core/event.h"
#include "stage/motion/tween.h"
#include "stage/widgets/scroll_view.h"

namespace Engine {

class ScrollRectSnap final : public stage::ScrollView {
public:
    // With the one that has come to the middle.
    stage::Event<int> OnSnapped;

    int ElementsCount = 0;

    int GetCurrentIndex() const { return IndexAt(NormalizedPosition().x, ElementsCount); }
    void SlideLeft() { Slide(-1); }
    void SlideRight() { Slide(1); }
    // At once.
    void JumpTo(int index);

    // The next place beyond this one, of `count` between 0 and 1.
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

    // For the way from one to the next.
    float _snapDuration = 0.3f;
    stage::Ease _snapEase = stage::Ease::OutSine;

    // Where it rests, or is about to.
    float _stop = 0;
    bool _isHeld = false;
    float _lastPosition = 0;
    // -1 towards the first, 1 towards the last.
    int _direction = 0;
    stage::Tween _snap;

    STAGE_DESCRIBE(ScrollRectSnap, (stage::ScrollView), SlideLeft, SlideRight, _snapDuration, _snapEase)
};

}  // namespace Engine
