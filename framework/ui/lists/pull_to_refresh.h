// Lets the player pull a list beyond its end to load more rows. Dots show that the list is loading.
//
//     _refresh = Create<UIRefreshController>();
//     _refresh->Initialize(*View()->_refreshView);
//     _refresh->SetRefreshAction([this] { LoadOlderMessages([this] { _refresh->EndRefreshing(true); }); });
#pragma once

#include "framework/ui/view.h"
#include "framework/ui/view_controller.h"
#include "stage/assets/wired_event.h"
#include "stage/motion/animator.h"
#include "stage/screen/canvas.h"
#include "stage/widgets/layout.h"
#include "stage/widgets/scroll_view.h"

namespace Foundation {

class UIRefreshView final : public BaseView<> {
public:
    stage::Event<> OnRefresh;

    // Whether the list has been pulled far enough, or is waiting for new rows.
    bool IsPulled() const { return _state != State::Idle; }
    // Whether the released list is still moving back to its end. The new rows may arrive later.
    bool IsRefreshing() const { return _state == State::Refreshing; }
    bool IsBottom() const { return _isAtBottom; }
    // Whether the list is pulled at its bottom, and not at its top. Set this before Initialize.
    void SetIsBottom(bool isAtBottom) { _isAtBottom = isAtBottom; }
    const stage::Ref<stage::ScrollView>& Scroll() const { return _scrollRect; }
    const stage::Ref<stage::RectTransform>& LoadingDots() const { return _loadingRect; }

    void Initialize();
    void EndRefreshing();
    // Scrolls to the loading dots, even if new rows have already been added beyond them. Set `withOffset` if the dots
    // are about to disappear, so that the rows don't jump by the height of the dots.
    void SnapToRect(bool withOffset);

private:
    enum class State { Idle, Pulled, Refreshing, Waiting };

    void OnScroll();
    void OnPull(float distance);
    void ShowLoading(bool isShown);
    void EnableLoadingDots();
    void DisableLoadingDots();

    stage::Ref<stage::ScrollView> _scrollRect;
    float _pullDistanceRequiredRefresh = 150;
    stage::WiredEvent<> _onRefresh;
    bool _isAtBottom = false;
    // Its parameter "Loading" is true while the dots are shown.
    stage::Ref<stage::Animator> _loadingAnimator;
    stage::Ref<stage::LayoutElement> _loadingElement;
    stage::Ref<stage::RectTransform> _loadingRect;
    stage::Ref<stage::CanvasGroup> _loadingCanvas;
    State _state = State::Idle;
    stage::Subscription _following;

    STAGE_DESCRIBE(UIRefreshView, (BaseView<>), _scrollRect, _pullDistanceRequiredRefresh, _onRefresh, _isAtBottom,
        _loadingAnimator, _loadingElement, _loadingRect, _loadingCanvas)
};

class UIRefreshController final : public BaseViewController<UIRefreshView> {
public:
    void SetRefreshAction(std::function<void()> action) { Keep(View()->OnRefresh.Subscribe(std::move(action))); }
    // Call this when the new rows have been added. With `correctPosition`, scrolls the list one frame later, so that
    // the player still sees the same rows.
    void EndRefreshing(bool correctPosition);

private:
    void OnViewLoaded() override;
};

}  // namespace Foundation
