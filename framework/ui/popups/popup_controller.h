// Popups: a controller that the scheduler loads, shows, hides and closes in its turn.
//
//     class GiftPopupView final : public BasePopupView<> { … };
//     class GiftPopupController final : public BasePopupController<GiftPopupView> {
//         void OnViewLoaded() override { … }
//     };
#pragma once

#include <functional>
#include <memory>
#include <string>

#include "framework/core/back_handle_service.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_options.h"
#include "framework/ui/popups/popup_view.h"
#include "framework/ui/view_controller.h"

namespace Foundation {

class PopupService;
class UiBlockerController;

// Where a popup is. The first four are passed once, in this order.
enum class PopupState {
    None,
    Queued,
    StartedLoadingAssets,
    FinishedLoadingAssets,
    ShowTransition,
    Shown,
    HideTransition,
    Hidden,
    Closed,
};
BOOST_DESCRIBE_ENUM(PopupState, None, Queued, StartedLoadingAssets, FinishedLoadingAssets, ShowTransition, Shown,
    HideTransition, Hidden, Closed)

constexpr bool IsLoading(PopupState state) {
    return state == PopupState::StartedLoadingAssets || state == PopupState::FinishedLoadingAssets;
}
constexpr bool IsWorking(PopupState state) { return state >= PopupState::ShowTransition && state < PopupState::Closed; }

// Where it is to go. Close is final.
enum class PopupIntention { None, Show, Hide, Close };
BOOST_DESCRIBE_ENUM(PopupIntention, None, Show, Hide, Close)

// What all popups can do. Derive from BasePopupController.
class PopupControllerBase : public ViewControllerBase, public IBackHandleFeatureListener {
public:
    PopupControllerBase();
    ~PopupControllerBase() override;

    stage::Event<PopupControllerBase&> OnStateChange;
    // Once, however it ends. The popup is still there.
    stage::Event<PopupControllerBase&> OnClose;

    // From 1, in the order in which somebody first asked.
    int Id();
    PopupState State() const { return _state; }
    PopupIntention Intention() const { return _intention; }
    const PopupOptions& GetPopupOptions() const { return _popupOptions; }
    PopupViewBase* PopupView() const;
    // How often it came in.
    int ShownTimes() const { return _shownTimes; }

    // Also takes its blocker along.
    void SetParent(stage::Object* parent);

    BackHandleResult OnBackButtonPressed() override;

    // Only the scheduler shows and hides it, whoever it belongs to.
    void StartAutoInTransition(ResultCallback onComplete = {}) override;
    void StartAutoOutTransition(ResultCallback onComplete = {}) override;

    // For logs.
    std::string ToString();

protected:
    virtual void PopupStateChanged() {}
    // Before and after the view is loaded. A failure closes the popup.
    virtual void OnPreLoadAssets(ResultCallback onComplete) { onComplete({}); }
    virtual void OnPostLoadAssets(ResultCallback onComplete) { onComplete({}); }
    virtual void OnPreClose() {}
    virtual void OnBackPressedInternal() { OnClickedToClose(); }
    // When its options let a press beside it close it.
    virtual void OnPressedBeside() { OnClickedToClose(); }

    // Closes it, unless it is still on its way.
    void OnClickedToClose();

    // Also runs when its owner ends: the scheduler lets go of it, and then it is disposed, with or without a view.
    bool MayDispose() override;
    bool AllowInAndOutManyTimes() const override { return true; }
    void InitializeAutoInTransition() override {}

private:
    friend class PopupService;

    // What the scheduler tells it.
    void InitByService(PopupOptions popupOptions, PopupService& popupService);
    void TrySubscribeBackButtonPressed();
    void PreLoadAssets(ResultCallback onComplete);
    Result<> LoadedAssets(stage::Component* view, const std::string& sortingLayerName, int sortingOrder);
    void LoadAssetsFinished();
    void TryShow();
    void TryHide();
    void TryBeginClose();
    void PreClose(bool isNormalClose);

    void SetPopupState(PopupState state);
    void RunHook(void (PopupControllerBase::*hook)());
    bool TrySetIntention(PopupIntention intention);
    void CheckExecuteHideShow();
    void ExecuteShow();
    void ExecuteHide();
    void RunTransition(Transition::TransitionType type, std::function<void()> onComplete);
    void StartMusic(const std::string& clip);
    void CreateBlocker(PopupViewBase& view);
    void StopListeningToBackButton();

    std::weak_ptr<PopupService> _popupService;
    PopupState _state = PopupState::None;
    PopupIntention _intention = PopupIntention::None;
    std::shared_ptr<UiBlockerController> _uiBlocker;
    stage::Subscription _blockerClick;
    int _id = -1;
    PopupOptions _popupOptions;
    // What played before the popup's own music.
    std::optional<std::string> _previousMusicClip;
    stage::Subscription _update;
    bool _hasStateChanged = false;
    TimerPtr _transitionLimit;
    int _shownTimes = 0;
};

template <class TPopupView, class TData = NoModel>
class BasePopupController : public BaseViewController<TPopupView, TData, TData, PopupControllerBase> {};

}  // namespace Foundation
