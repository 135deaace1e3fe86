/*
 * Most of this code reacts to a scroll view's OnValueChanged: OnWake subscribes, so the references
 * it uses must be set by then, and `_following` holds the subscription. Arrow clicks go the other
 * way and tween the content, by no more than what is hidden on that side.
 */
#include "framework/ui/lists/scroll_helpers.h"

#include "stage/scene/transform.h"

namespace Foundation {

STAGE_REGISTER(ScrollRectDraggable);
STAGE_REGISTER(ScrollRectFixedHandle);
STAGE_REGISTER(LinkedScrollRects);
STAGE_REGISTER(KeepsEndInView);
STAGE_REGISTER(ScrollRectArrowControls);

void ScrollRectFixedHandle::Rebuild() {
    // The base class goes first, because the minimum applies to the size that the bar has
    // afterwards.
    stage::ScrollView::Rebuild();
    if (const auto& bar = VerticalBar())
        bar->SetSize(UseFixedSize ? FixedHandleSize : std::max(bar->Size(), MinHandleSize));
}

void LinkedScrollRects::OnWake() {
    _following = _linkToScrollRect->OnValueChanged.Subscribe([this](stage::Vector2) {
        // Use the whole position instead of adding up steps, so that the lists can't drift apart:
        // with a multiplier of 0.5, -200 gives -100.
        const stage::Vector2 position = _linkToScrollRect->Content()->AnchoredPosition();
        if (_scrollRect) _scrollRect->Content()->SetAnchoredPosition(position * _multiplier);
    });
}

void KeepsEndInView::OnWake() {
    _scrollRect = Find<stage::ScrollView>();
    _following = _scrollRect->OnValueChanged.Subscribe([this](stage::Vector2) { Follow(); });
}

void KeepsEndInView::Follow() {
    constexpr float Near = 60;
    const float content = _scrollRect->Content()->Height(), view = _scrollRect->Viewport().Height();
    const float hidden = content - view;
    const bool isResized = content != _contentHeight || view != _viewHeight;
    // Store the sizes before scrolling. If that raises OnValueChanged, the nested call finds
    // nothing resized and doesn't scroll again.
    _contentHeight = content;
    _viewHeight = view;
    // `_isAtEnd` is still the answer of the previous call, from before the list grew.
    if (isResized && _isAtEnd && hidden > 0 && !_scrollRect->IsDragging()) _scrollRect->SetVerticalPosition(0);
    // The normalized position is 0 at the end, so the product is the distance from there: 0.05 of
    // 600 hidden units is 30, which is near.
    _isAtEnd = hidden <= 0 || _scrollRect->NormalizedPosition().y * hidden < Near;
}

void ScrollRectArrowControls::OnWake() {
    _following += _leftArrow->OnClick.Subscribe([this] { OnLeftArrowClick(); });
    _following += _rightArrow->OnClick.Subscribe([this] { OnRightArrowClick(); });
    _following += _scrollRect->OnValueChanged.Subscribe([this](stage::Vector2) {
        // If the player drags the list, stop the scrolling that an arrow has started.
        if (_scrollRect->IsDragging()) _scrolling.Kill();
        UpdateArrowVisibility();
    });
}

float ScrollRectArrowControls::GetAvailableSpaceOnTheRight() const {
    // With the pivot at the left edge, content of 1000 at -100 in a viewport of 400 leaves -100 +
    // 1000 - 400 = 500.
    const stage::RectTransform& content = *GetRect();
    return content.AnchoredPosition().x + _rightArrowVisibility * (content.Width() * content.LocalScale().x) -
           _scrollRect->Viewport().Width();
}

float ScrollRectArrowControls::GetAvailableSpaceOnTheLeft() const {
    return GetRect()->Width() * _leftArrowVisibility - GetRect()->AnchoredPosition().x;
}

void ScrollRectArrowControls::UpdateArrowVisibility() {
    if (!_enabled || !_scrollRect) return;
    const bool isLonger = _scrollRect->Viewport().Width() < GetRect()->Width();
    const auto threshold = static_cast<float>(_arrowVisibilityThreshold);
    _rightArrow->GetObject().SetActive(isLonger && GetAvailableSpaceOnTheRight() > threshold);
    _leftArrow->GetObject().SetActive(isLonger && GetAvailableSpaceOnTheLeft() > threshold);
}

void ScrollRectArrowControls::OnRightArrowClick() {
    MoveBy(-std::min(GetAvailableSpaceOnTheRight(), static_cast<float>(_arrowScrollStep)));
}

void ScrollRectArrowControls::OnLeftArrowClick() {
    MoveBy(std::min(GetAvailableSpaceOnTheLeft(), static_cast<float>(_arrowScrollStep)));
}

void ScrollRectArrowControls::MoveBy(float way) {
    // End the previous tween and any remaining movement, which would otherwise pull the content
    // elsewhere. The new way starts at the current position.
    _scrolling.Kill();
    _scrollRect->StopMovement();
    _scrolling = stage::Tween::MoveAnchoredX(GetRect(), GetRect()->AnchoredPosition().x + way, _scrollDuration)
                     .SetEase(_scrollEase);
}

}  // namespace Foundation
