// What lists get in addition: one that follows another or its own end, arrows, a handle that keeps its size.
#pragma once

#include "framework/core/base_engine_behaviour.h"
#include "stage/motion/tween.h"
#include "stage/widgets/button.h"
#include "stage/widgets/scroll_view.h"

namespace Foundation {

// Every scroll view tells whether it is dragged. Templates know this name too.
class ScrollRectDraggable final : public stage::ScrollView {
    STAGE_DESCRIBE(ScrollRectDraggable, (stage::ScrollView))
};
// The handle of its vertical bar keeps a size. Sizes are parts of the bar.
class ScrollRectFixedHandle final : public stage::ScrollView {
public:
    void SetFixedHandleSize(float size) { FixedHandleSize = size; }
    void Rebuild() override;

private:
    float MinHandleSize = 0.1f;
    bool UseFixedSize = false;
    float FixedHandleSize = 0.2f;
    STAGE_DESCRIBE(ScrollRectFixedHandle, (stage::ScrollView), MinHandleSize, UseFixedSize, FixedHandleSize)
};

// The content of one list moves with that of another: scenery behind a row of shops, for example.
class LinkedScrollRects final : public BaseEngineBehaviour {
public:
    void OnWake() override;

private:
    stage::Ref<stage::ScrollView> _linkToScrollRect;
    stage::Ref<stage::ScrollView> _scrollRect;
    // Below 1 it lags behind, below 0 it goes the other way.
    float _multiplier = 1;
    stage::Subscription _following;

    STAGE_DESCRIBE(LinkedScrollRects, (BaseEngineBehaviour), _linkToScrollRect, _scrollRect, _multiplier)
};

// For a chat, whose latest line stands last: while it is seen, it stays seen, also when the phone is turned. Stands
// beside its ScrollView.
class KeepsEndInView final : public BaseEngineBehaviour {
public:
    void OnWake() override;

private:
    void Follow();

    stage::Ref<stage::ScrollView> _scrollRect;
    float _contentHeight = 0, _viewHeight = 0;
    bool _isAtEnd = true;
    stage::Subscription _following;

    STAGE_DESCRIBE(KeepsEndInView, (BaseEngineBehaviour))
};

// Stands on the content of a sideways list. An arrow shows while something is hidden on its side.
class ScrollRectArrowControls final : public BaseEngineBehaviour {
public:
    float GetAvailableSpaceOnTheLeft() const;
    float GetAvailableSpaceOnTheRight() const;
    void UpdateArrowVisibility();
    void OnLeftArrowClick();
    void OnRightArrowClick();

    void OnWake() override;
    void OnStart() override { UpdateArrowVisibility(); }
    void OnRectResized() override { UpdateArrowVisibility(); }

private:
    void MoveBy(float way);

    bool _enabled = true;
    stage::Ref<stage::ScrollView> _scrollRect;
    stage::Ref<stage::Button> _leftArrow;
    stage::Ref<stage::Button> _rightArrow;
    int _arrowVisibilityThreshold = 5;
    int _arrowScrollStep = 100;
    // Which part of the content's width lies on each side of the place that its position tells. For content that hangs
    // from the left edge, with its pivot there: 0 and 1.
    float _leftArrowVisibility = 1;
    float _rightArrowVisibility = 1;
    float _scrollDuration = 2;
    stage::Ease _scrollEase = stage::Ease::OutSine;
    stage::Tween _scrolling;
    stage::Subscriptions _following;

    STAGE_DESCRIBE(ScrollRectArrowControls, (BaseEngineBehaviour), UpdateArrowVisibility, OnLeftArrowClick,
        OnRightArrowClick, _enabled, _scrollRect, _leftArrow, _rightArrow, _arrowVisibilityThreshold, _arrowScrollStep,
        _leftArrowVisibility, _rightArrowVisibility, _scrollDuration, _scrollEase)
};

}  // namespace Foundation
