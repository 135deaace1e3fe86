#include "framework/ui/lists/pull_to_refresh.h"

#include "framework/core/mono_service.h"
#include "stage/core/stage.h"

namespace Foundation {

STAGE_REGISTER(UIRefreshView);

namespace {

// Whether new rows are being added, which takes several frames. The list has to be scrolled in each of them, so that
// the rows that the player is reading stay in place.
bool IsLoadingRows(const UIRefreshView& view) {
    if (!view.IsPulled() || view.Scroll()->IsDragging()) return false;
    const stage::Object& dots = view.LoadingDots()->GetObject();
    const stage::Object& list = *dots.Parent();
    return &*list.Child(view.IsBottom() ? list.ChildCount() - 1 : 0) != &dots;
}

}  // namespace

void UIRefreshView::Initialize() {
    _following = _scrollRect->OnValueChanged.Subscribe([this](stage::Vector2) { OnScroll(); });
    DisableLoadingDots();
}

void UIRefreshView::OnScroll() {
    const float position = _scrollRect->NormalizedPosition().y;
    const float pull = _isAtBottom ? -position : position - 1;
    // Ignore this position. It has changed because new rows are being added, and not because the player has scrolled.
    if (pull < 0 && _state == State::Refreshing) return;
    OnPull(std::max(pull, 0.0f));
}

void UIRefreshView::OnPull(float distance) {
    const float threshold = _pullDistanceRequiredRefresh / std::max(_scrollRect->Content()->SizeDelta().y, 1.0f);
    // Once the list is back at its end, it can be scrolled, even if the new rows haven't arrived.
    if (_state == State::Refreshing && distance < threshold * 0.01f) _state = State::Waiting;
    if (_state == State::Refreshing || _state == State::Waiting) return;
    if (_scrollRect->IsDragging()) {
        _state = distance >= threshold ? State::Pulled : State::Idle;
        return ShowLoading(_state == State::Pulled);
    }
    if (_state != State::Pulled) return;
    _state = State::Refreshing;
    EnableLoadingDots();
    _onRefresh.Raise();
    OnRefresh.Raise();
}

void UIRefreshView::ShowLoading(bool isShown) {
    if (_loadingAnimator) _loadingAnimator->SetBool("Loading", isShown);
    if (_loadingCanvas) _loadingCanvas->SetAlpha(isShown ? 1.0f : 0.0f);
}

void UIRefreshView::EnableLoadingDots() {
    ShowLoading(true);
    _loadingElement->SetIgnored(false);
    if (_isAtBottom) _loadingRect->GetObject().SetAsLastSibling();
    else _loadingRect->GetObject().SetAsFirstSibling();
}

void UIRefreshView::DisableLoadingDots() {
    ShowLoading(false);
    _loadingElement->SetIgnored(true);
    // Place the dots just beyond the list's end, where a pull brings them into view.
    const float height = _loadingRect->Height();
    _loadingRect->SetAnchors({0.5f, _isAtBottom ? 0.0f : 1.0f}, {0.5f, _isAtBottom ? 0.0f : 1.0f});
    _loadingRect->SetPivot({0.5f, 0.5f});
    _loadingRect->SetHeight(height);
    _loadingRect->SetAnchoredPosition({0, _isAtBottom ? -height / 2 : height / 2});
}

void UIRefreshView::EndRefreshing() {
    _state = State::Idle;
    DisableLoadingDots();
}

void UIRefreshView::SnapToRect(bool withOffset) {
    stage::RectTransform& content = *_scrollRect->Content();
    // Update the layout before measuring anything: the dots or the new rows have only just been added.
    stage::Get<stage::Layouts>().Rebuild(content);
    _scrollRect->SetVerticalPosition(_isAtBottom ? 0.0f : 1.0f);
    const stage::Rect all = content.LocalRect(), dots = _loadingRect->BoundsIn(content);
    const float beyond = std::max(_isAtBottom ? dots.y - all.y : all.Max().y - dots.Max().y, 0.0f);
    const float back = beyond - (withOffset ? _loadingRect->Height() : 0);
    content.SetAnchoredPosition(content.AnchoredPosition() + stage::Vector2{0, _isAtBottom ? -back : back});
}

void UIRefreshController::OnViewLoaded() {
    View()->Initialize();
    Keep(GetMonoService()->OnLateUpdate.Subscribe([this](double) {
        if (View() && (View()->IsRefreshing() || IsLoadingRows(*View()))) View()->SnapToRect(false);
    }));
}

void UIRefreshController::EndRefreshing(bool correctPosition) {
    if (IsDisposed() || !ViewLoaded()) return;
    if (!correctPosition) return View()->EndRefreshing();
    GetMonoService()->WaitForUpdateFrames(1, WhileAlive([this] {
        View()->SnapToRect(true);
        View()->EndRefreshing();
    }));
}

}  // namespace Foundation
