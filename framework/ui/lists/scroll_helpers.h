// Additions to lists: following another list, staying at the end, arrows, and a scroll bar with a handle of fixed size.
#pragma once

#include "framework/core/base_engine_behaviour.h"
#include "stage/motion/tween.h"
#include "stage/widgets/button.h"
#include "stage/widgets/scroll_view.h"

namespace Foundation {

// A ScrollView, under the name that showroom/Odds.json uses.
class ScrollRectDraggable final : public stage::ScrollView {
    STAGE_DESCRIBE(ScrollRectDraggable, (stage::ScrollView))
};
// A scroll view whose vertical bar has a handle of fixed or minimal size. Sizes are fractions of the bar.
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

// Moves the content of one list together with that of another, such as the sea behind a long pier.
class LinkedScrollRects final : public BaseEngineBehaviour {
public:
    void OnWake() override;

private:
    stage::Ref<stage::ScrollView> _linkToScrollRect;
    stage::Ref<stage::ScrollView> _scrollRect;
    // How far `_scrollRect` moves when `_linkToScrollRect` moves by 1. Below 0, it moves in the opposite direction.
    float _multiplier = 1;
    stage::Subscription _following;

    STAGE_DESCRIBE(LinkedScrollRects, (BaseEngineBehaviour), _linkToScrollRect, _scrollRect, _multiplier)
};

// Keeps the end of a list visible when lines are added or the device is turned, unless the player has scrolled away
// from it. Use this for a chat or another list whose latest line is at the end. Put it on the same object as the
// ScrollView.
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

// Arrows for a list that scrolls sideways. An arrow is visible while something is hidden on its side of the list. Add
// this component to the list's content.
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
    // How much of the content is to the left and to the right of its pivot: 0 and 1 if the pivot is at the left edge,
    // 0.5 and 0.5 if it is in the middle. The defaults don't fit together: a template has to change at least one.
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
