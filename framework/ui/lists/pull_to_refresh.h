// Pulled past its end and let go, a list asks for more, and shows that it waits.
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

    // Pulled far enough, or waiting for what was asked for.
    bool IsPulled() const { return _state != State::Idle; }
    // Let go, and held at the indicator.
    bool IsRefreshing() const { return _state == State::Refreshing; }
    bool IsBottom() const { return _isAtBottom; }
    // Before Initialize.
    void SetIsBottom(bool isAtBottom) { _isAtBottom = isAtBottom; }
    const stage::Ref<stage::ScrollView>& Scroll() const { return _scrollRect; }
    const stage::Ref<stage::RectTransform>& LoadingDots() const { return _loadingRect; }

    void Initialize();
    void EndRefreshing();
    // Holds the list at the indicator, whatever has come in beyond it. With an offset it makes up for its going.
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
    // Runs while its parameter "Loading" is on.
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
    // What was asked for is there. One frame later, the list has it in place and can stay where it was.
    void EndRefreshing(bool correctPosition);

private:
    void OnViewLoaded() override;
};

}  // namespace Foundation
