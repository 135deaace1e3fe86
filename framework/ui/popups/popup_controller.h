// The base of popups: controllers that PopupService loads, shows, hides and closes.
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

// The state of a popup. It passes through the first four at most once, in this order.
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

// What the popup should do next. Close is final.
enum class PopupIntention { None, Show, Hide, Close };
BOOST_DESCRIBE_ENUM(PopupIntention, None, Show, Hide, Close)

// The part of a popup that doesn't depend on its view. Derive from BasePopupController, not from this.
class PopupControllerBase : public ViewControllerBase, public IBackHandleFeatureListener {
public:
    PopupControllerBase();
    ~PopupControllerBase() override;

    stage::Event<PopupControllerBase&> OnStateChange;
    // Raised once, when the popup closes for any reason. The popup still exists at that moment.
    stage::Event<PopupControllerBase&> OnClose;

    // Returns the popup's number: 1, 2, 3… The popup gets it when Id() is first called.
    int Id();
    PopupState State() const { return _state; }
    PopupIntention Intention() const { return _intention; }
    const PopupOptions& GetPopupOptions() const { return _popupOptions; }
    PopupViewBase* PopupView() const;
    // The number of times that the popup has been shown.
    int ShownTimes() const { return _shownTimes; }

    // Moves the popup and its blocker under another object.
    void SetParent(stage::Object* parent);

    BackHandleResult OnBackButtonPressed() override;

    // These functions animate nothing and call back immediately, because PopupService shows and hides popups itself.
    void StartAutoInTransition(ResultCallback onComplete = {}) override;
    void StartAutoOutTransition(ResultCallback onComplete = {}) override;

    // Returns a description for logs.
    std::string ToString();

protected:
    virtual void PopupStateChanged() {}
    // Called before and after the view is loaded. A failure closes the popup.
    virtual void OnPreLoadAssets(ResultCallback onComplete) { onComplete({}); }
    virtual void OnPostLoadAssets(ResultCallback onComplete) { onComplete({}); }
    virtual void OnPreClose() {}
    virtual void OnBackPressedInternal() { OnClickedToClose(); }
    // Called when the player presses beside the popup, if its options allow closing it in this way.
    virtual void OnPressedBeside() { OnClickedToClose(); }

    // Closes the popup, unless it is still loading.
    void OnClickedToClose();

    // Returns false while PopupService uses the popup. PopupService then closes the popup and disposes it.
    bool MayDispose() override;
    bool AllowInAndOutManyTimes() const override { return true; }
    void InitializeAutoInTransition() override {}

private:
    friend class PopupService;

    // Called by PopupService.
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
    // The music that played before the popup's own.
    std::optional<std::string> _previousMusicClip;
    stage::Subscription _update;
    bool _hasStateChanged = false;
    TimerPtr _transitionLimit;
    int _shownTimes = 0;
};

template <class TPopupView, class TData = NoModel>
class BasePopupController : public BaseViewController<TPopupView, TData, TData, PopupControllerBase> {};

}  // namespace Foundation
