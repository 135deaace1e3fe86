/*
 * Decides which popup opens when, and takes it through loading, showing and closing. Show puts a
 * request on one of two waiting stacks: `_otherStateStack` if the application state or a busy
 * player holds the popup back, `_detentionStack` if it only waits for its turn.
 * TryShowAvailablePopups picks a candidate, gets the popup in front out of its way, and moves it
 * to `_activeStack`, where it is loaded. State changes of popups come back through
 * OnPopupStateChanged, which closes or shows them and looks for the next one. Popups and callbacks
 * may call the service again in the middle of a step.
 */
#include "framework/ui/popups/popup_scheduler.h"

#include "framework/assets/asset_bundles_service.h"
#include "framework/core/client.h"
#include "framework/core/mono_service.h"
#include "framework/logs/debugger.h"
#include "framework/states/fsm.h"
#include "framework/states/loading_screen.h"
#include "stage/assets/template.h"
#include "stage/core/clock.h"
#include "stage/core/loop.h"
#include "stage/core/stage.h"
#include "stage/screen/picture_pages.h"

namespace Foundation {

STAGE_REGISTER(PopupServiceConfig);

namespace {

// Calls back when all images are ready, so that the popup doesn't appear piece by piece. On a slow device, the last
// ones may be a little late.
void WhenImagesReady(
    std::function<void()> done, double since = stage::Get<stage::Clock>().RealTime(), bool isDrawn = false) {
    // The limit counts from the first call, because `since` is handed on. It is checked once per
    // pass of the loop, so the wait can be a little longer: with passes at 0.10 and 0.18 seconds,
    // the second one ends it.
    constexpr double MostSeconds = 0.15;
    const auto& pictures = stage::Get<stage::PicturePages>();
    // Without a window, no images have to be loaded.
    const bool isLate = !pictures.UploadToGpu || stage::Get<stage::Clock>().RealTime() - since > MostSeconds;
    // On the first call `isDrawn` is false, so complete pictures don't count until the loop has
    // made a pass.
    if (isLate || (isDrawn && pictures.ArePicturesComplete())) return done();
    stage::Get<stage::Loop>().Post(
        stage::InAnyCase([done = std::move(done), since] { WhenImagesReady(done, since, true); }));
}

}  // namespace

PopupService::PopupService() = default;
PopupService::~PopupService() = default;

void PopupService::Initialize() {
    _fsm = GetService<ClientFSM>();
    Keep(_fsm->OnStateChange.Subscribe([this](FSMState&) { OnStateChanged(); }));
    Keep(GetMonoService()->OnUpdate.Subscribe([this](double) {
        // The last popup that CloseAllPopups waits for may have been closed in another way.
        CheckCloseAll();
        // Nothing tells the service when a subscription from MarkBusy or Block ends, so each
        // update looks for it, here and in the next line.
        FollowBusyState();
        if (!IsLogicallyBlocked() && std::exchange(_isHeldBack, false)) TryShowAvailablePopups();
        if (_mustLookForNext) ShowAvailableOrReportNoMore();
    }));
    // Close all popups before the features are disposed: popups may need them when they close.
    if (Client* client = Client::BaseInstance()) Keep(client->OnClientQuit.Subscribe([this] { CloseForGood(); }));
}

void PopupService::CloseForGood() {
    // Set first, so that Show refuses a popup that a callback requests while the loops below run.
    _isClosingAll = true;
    if (_loadingScreen) std::exchange(_loadingScreen, nullptr)->Dispose();
    // This calls ForceClose, not ExecuteClose, which would show the popup below the closed one
    // again.
    for (ShowRequestStack* stack : {&_otherStateStack, &_detentionStack, &_activeStack})
        stack->Foreach(
            [this](const ShowRequestPtr& request) { ForceClose(request->Controller, request, false, false); });
    _candidate = nullptr;
}

void PopupService::OnDispose() {
    CloseForGood();
    // From now on CurrentStateId returns -1 and OnUnblocked does nothing.
    _fsm = nullptr;
}

void PopupService::InitializeLoadingScreen() {
    if (!GetServiceResolver()) return;
    _loadingScreen = GetService<LoadingScreenService>()->CreateLoadingScreen(true);
}

void PopupService::Show(std::shared_ptr<PopupControllerBase> controller, PopupDisplayMode mode,
    ResultCallback onComplete, std::optional<PopupOptions> customOptions) {
    // A controller can be shown only once. A second call fails without disturbing the first
    // request.
    if (controller->State() != PopupState::None) {
        Debugger::Log("[Service][Popup] Popup already added or shown", controller->ToString());
        if (onComplete) onComplete(Result<>::Failure(""));
        return;
    }
    if (!customOptions) {
        // A controller without a registered view gets plain options here. LoadView reports the
        // missing view later.
        const stage::TypeInfo* view = controller->ViewType();
        customOptions = view ? _optionsLibrary.GetPopupSettings(view->Type()) : PopupOptions();
    }
    controller->InitByService(*std::move(customOptions), *this);
    // While all popups are being closed, a new one is refused. It has no request yet, so its
    // callback has to be called here: ForceClose can't do it.
    if (_isClosingAll || IsDisposed()) {
        Debugger::Log("[Service][Popup] Popup service is blocked", controller->ToString());
        if (onComplete) onComplete(Result<>::Failure(""));
        return ForceClose(controller, nullptr, false, false);
    }

    FollowBusyState();
    const bool isAllowed = IsAllowedNow(controller->GetPopupOptions());
    // A popup that has to wait for a state or a break loses its place on top for good, because the
    // mode of a request is constant.
    if (!isAllowed) mode = PopupDisplayMode::Regular;
    // The newest popup on top comes first: if the counter stands at 4, the next two requests get 5
    // and 6, and 6 opens before 5.
    const int priority =
        mode == PopupDisplayMode::Regular ? controller->GetPopupOptions().Priority : ++_currentTopPriority;
    // The secondary priority falls with each request, so that among regular popups of equal
    // priority the oldest one opens first.
    const auto request =
        std::make_shared<ShowRequest>(mode, priority, --_currentSecondaryPriority, controller, std::move(onComplete));
    // From here on the popup's state changes drive the service. ForceClose ends this subscription.
    request->StateChanges =
        controller->OnStateChange.Subscribe([this](PopupControllerBase& popup) { OnPopupStateChanged(popup); });

    if (!isAllowed) {
        Debugger::Log(
            "[Service][Popup] Popup can't be shown on current state, or waits for a break", controller->ToString());
        return _otherStateStack.Push(request);
    }
    Debugger::Log("[Service][Popup] Popup moved to detention stack", controller->ToString());
    _detentionStack.Push(request);
    TryShowAvailablePopups();
    // The call above may already have opened the popup, or a callback may have closed it. Only a
    // popup that still waits is worth preparing.
    if (!_detentionStack.Contains(*request)) return;
    Debugger::Log("[Service][Popup] " + controller->ClassName() + " waits", BlockingReason());
    Prepare(request);
}

void PopupService::Prepare(const ShowRequestPtr& request) {
    const auto assets = GetAssetBundlesService();
    const std::string own = request->Controller->ConfigAssetName(), usual = request->Controller->DefaultAssetName();
    if (!assets || !assets->AssetExists(own, usual)) return;
    // A failure isn't reported here. LoadView loads the asset when the popup's turn comes, and
    // reports it then.
    assets->LoadAsset<stage::Template>(own,
        stage::InAnyCase([request](const auto& loaded) { request->Prepared = loaded.SharedData(); }),
        {.FallbackAsset = usual});
}

std::string PopupService::BlockingReason() const {
    if (_isClosingAll) return "all popups are being closed";
    if (_isLogicallyBlocked) {
        const auto& state = _fsm ? _fsm->CurrentState() : nullptr;
        // The flag is set by OnStateChanged and by direct calls of ChangeBlockState, so the
        // current state is asked which of them it was.
        return state && state->IsBlockingPopups() ? "the application state " + state->StateIdName() + " blocks popups"
                                                  : "popups are blocked with ChangeBlockState";
    }
    if (_blocks.HasSubscribers()) return "popups are blocked with Block()";
    const ShowRequestPtr top = _activeStack.Peek();
    if (top) return top->Controller->ClassName() + " is on the screen: " + stage::EnumName(top->Controller->State());
    return "another popup is shown first";
}

void PopupService::TryShowAvailablePopups() {
    // Remembered so that an update tries again after the last subscription from Block has ended.
    _isHeldBack = _blocks.HasSubscribers();
    if (IsLogicallyBlocked() || _isClosingAll || IsDisposed()) return;
    // The popup that was to be shown next may have been closed or put aside in the meantime.
    if (_candidate &&
        (_candidate->Controller->Intention() == PopupIntention::Close || !_detentionStack.Contains(*_candidate)))
        _candidate = nullptr;
    // The candidate is kept between calls, because hiding takes time. With popup A shown and B
    // requested as OnTopHidePrevious, the first call makes B the candidate and starts to hide A.
    // When A reports Hidden, OnPopupStateChanged leads here again, and B is opened.
    if (_candidate || FetchCandidate()) {
        if (PrepareCandidate()) TakeCandidate();
        return;
    }
    // The open popup may have been hidden to make room for another popup, which isn't shown after all. Show the hidden
    // popup again.
    const ShowRequestPtr top = _activeStack.Peek();
    if (top && top->Controller->Intention() != PopupIntention::Close) top->Controller->TryShow();
}

// Selects the popup to show next. Selects none while the popup in front is loading, in a transition or closing.
bool PopupService::FetchCandidate() {
    if (const ShowRequestPtr top = _activeStack.Peek()) {
        const PopupState state = top->Controller->State();
        const bool isResting = state == PopupState::Shown || state == PopupState::Hidden;
        if (!isResting || top->Controller->Intention() == PopupIntention::Close) return false;
    }
    _detentionStack.Sort();
    // Find starts at the top, where Sort has put the popup to show next.
    const ShowRequestPtr best = _detentionStack.Find(
        [](const ShowRequest& request) { return request.Controller->Intention() != PopupIntention::Close; });
    // A regular popup waits until the screen is empty, however high its priority. Sort ranks
    // popups on top above regular ones, so a regular `best` means that none of those is available.
    if (!best || (!_activeStack.IsEmpty() && !best->IsOnTop())) return false;
    _candidate = best;
    return true;
}

// Prepares the popup in front for the candidate, the popup that opens next. Hides the popup in front, or makes sure
// that it is visible if the candidate opens on top of it. Returns true when that is done.
bool PopupService::PrepareCandidate() {
    const ShowRequestPtr top = _activeStack.Peek();
    if (!top || top->HasClosed()) return true;
    // TryShow and TryHide may call back into the service and replace or open the candidate. The
    // copy makes this visible afterwards.
    const ShowRequestPtr candidate = _candidate;
    PopupControllerBase& popup = *top->Controller;
    if (candidate->DisplayMode == PopupDisplayMode::OnTopShowPrevious) {
        if (popup.Intention() != PopupIntention::Show) popup.TryShow();
        return _candidate == candidate && popup.State() == PopupState::Shown;
    }
    if (popup.Intention() != PopupIntention::Hide) popup.TryHide();
    // TryHide may have hidden the popup immediately, and that may already have opened the candidate. Return false then:
    // there is nothing left to open.
    return _candidate == candidate && popup.State() == PopupState::Hidden;
}

void PopupService::TakeCandidate() {
    // Cleared first, so that a nested call can't open the same popup again.
    const ShowRequestPtr request = std::exchange(_candidate, nullptr);
    // Has to come before the push. With a base of 100 and a delta of 10, the first popup gets 110.
    // After the push the stack wouldn't be empty, the new popup would have no view yet, and the
    // result would be 10.
    const int sortingOrder = NextSortingOrder();
    _activeStack.Push(request);
    _detentionStack.Remove(*request);

    if (_loadingScreen) _loadingScreen->ShowLoadingScreen();
    request->Controller->TrySubscribeBackButtonPressed();
    // Comes last, because loading may finish immediately and lead back into the service.
    Load(request, sortingOrder);
}

int PopupService::NextSortingOrder() {
    const int delta = GetConfig().DeltaSortingOffset;
    if (_activeStack.IsEmpty()) return GetConfig().BaseSortingOffset + delta;
    int highest = 0;
    _activeStack.Foreach([&](const ShowRequestPtr& active) {
        PopupViewBase* const view = active->Controller->PopupView();
        // A popup that is still loading may have no view and is left out. With views at 110 and
        // 120 and a delta of 10, the result is 130.
        if (view) highest = std::max(highest, view->GetCanvasExtension().Settings().SortingOrder);
    });
    return highest + delta;
}

void PopupService::Load(const ShowRequestPtr& request, int sortingOrder) {
    const auto popup = request->Controller;
    // Wraps the callback of a step. The step fails if the popup was closed in the meantime.
    const auto step = [this, popup](std::string failure, ResultCallback done) -> ResultCallback {
        return [this, popup, failure = std::move(failure), done = std::move(done)](const Result<>& result) {
            // Only a step that fails by itself is reported to analytics. If the popup was closed
            // while the step succeeded, the step still fails, but without this event.
            if (result.Failed())
                EmitAnalytics(*popup, EventName::popup_loaded, EventCategory::failed, {{"message", failure}});
            done(popup->State() == PopupState::Closed ? Result<>::Failure("The popup was closed while it was loading")
                                                      : result);
        };
    };
    OperationsQueue::Do([this, popup, step](ResultCallback done) {
        EmitAnalytics(*popup, EventName::popup_loaded, EventCategory::intent);
        popup->PreLoadAssets(step("Preloading assets failed!", std::move(done)));
    })
        .Then([this, popup, step, sortingOrder](ResultCallback done) {
            LoadView(popup, sortingOrder, step("Failed to load a popup asset!", std::move(done)));
        })
        .Then([popup, step](ResultCallback done) {
            popup->OnPostLoadAssets(
                [ready = step("Postloading assets failed!", std::move(done))](const Result<>& result) {
                    // After a failure there is no point in waiting for images.
                    if (result.Failed()) return ready(result);
                    WhenImagesReady([ready] { ready({}); });
                });
        })
        .Then([this, popup](ResultCallback done) {
            popup->LoadAssetsFinished();
            EmitAnalytics(*popup, EventName::popup_loaded, EventCategory::completed);
            done({});
        })
        .Finally(InAnyCase([this, request](const Result<>& result) { OnLoaded(request, result); }))
        .Run("Create popup asset");

    // If everything was at hand, the steps may already have finished. A timer started now would
    // have nothing to watch.
    if (request->HasShown() || request->HasClosed()) return;
    // After a timeout OnLoaded closes the popup. If the view still arrives, LoadView destroys it,
    // and OnLoaded ignores the second result.
    request->LoadTimeout = GetTimerService()->StartTimer(GetConfig().LoadTimeoutSeconds,
        InAnyCase([this, request] { OnLoaded(request, Result<>::Failure("The popup took too long to load")); }));
}

void PopupService::LoadView(
    const std::shared_ptr<PopupControllerBase>& popup, int sortingOrder, ResultCallback onComplete) {
    const stage::TypeInfo* type = popup->ViewType();
    if (!type)
        return onComplete(
            Result<>::Failure("No view is registered for " + popup->ClassName() + ": use REGISTER_SCREEN"));
    std::string layer = popup->GetPopupOptions().OverrideSortingLayerName;
    // If a popup that is already open has a layer of its own, use this layer, so that the new popup is in front of it.
    _activeStack.Foreach([&](const ShowRequestPtr& active) {
        // Foreach starts at the top, so the layer of the topmost popup that has one is used. The
        // popup's own layer goes before it, the default one after it.
        if (layer.empty()) layer = active->Controller->GetPopupOptions().OverrideSortingLayerName;
    });
    if (layer.empty()) layer = GetConfig().DefaultSortingLayerName;
    GetAssetBundlesService()->LoadAsset(*type, popup->ConfigAssetName(),
        InAnyCase([popup, layer, sortingOrder, onComplete = std::move(onComplete)](
                      const Result<>& result, stage::Component* view) {
            // The popup was closed in the meantime and no longer takes the view, so the view has
            // to be destroyed here. The call at the end still reports, and the wrapper from Load
            // turns the result into a failure.
            if (view && popup->State() == PopupState::Closed) view->GetObject().Destroy();
            else if (result.Success()) return onComplete(popup->LoadedAssets(view, layer, sortingOrder));
            onComplete(result);
        }),
        {.FallbackAsset = popup->DefaultAssetName(), .ViewType = type});
}

void PopupService::OnLoaded(const ShowRequestPtr& request, const Result<>& result) {
    if (request->LoadTimeout) std::exchange(request->LoadTimeout, nullptr)->StopTimer();
    // The end of the steps and the timeout both lead here. Whichever comes first decides.
    if (request->HasShown() || request->HasClosed()) return;
    // Reported before the popup is closed, so that the caller gets the real reason and not "forced
    // to close before show".
    request->OnShowComplete(result);
    if (result.Failed()) {
        Debugger::Log(
            "[Service][Popup] CreatePopupAsset failed", request->Controller->ToString() + " " + result.ToString());
        ExecuteClose(request, false, false);
    }
    CheckAfterPopupStateChanged();
}

void PopupService::Close(int id, PopupCloseCommand closeCommand, bool closeBeforeShowLegal, ResultCallback onComplete) {
    const ShowRequestPtr request = Find(id);
    // An unknown number counts as already closed, so the callback gets a success.
    if (!request) {
        Debugger::Log("[Service][Popup] Failed to close, request is null",
            "Id: " + std::to_string(id) + ", CloseCommand: " + stage::EnumName(closeCommand));
        if (onComplete) onComplete({});
        return;
    }
    BeginCloseOrMoveToOtherState(request, closeCommand, closeBeforeShowLegal, std::move(onComplete));
}

void PopupService::CloseCurrent(PopupCloseCommand closeCommand, ResultCallback onComplete) {
    const ShowRequestPtr top = _activeStack.Peek();
    if (top && !top->HasClosed()) Close(top->Controller->Id(), closeCommand, false, std::move(onComplete));
    else if (onComplete) onComplete({});
}

void PopupService::BeginCloseOrMoveToOtherState(
    const ShowRequestPtr& request, PopupCloseCommand command, bool closeBeforeShowLegal, ResultCallback onComplete) {
    if (request->HasClosed()) {
        if (onComplete) onComplete({});
        return;
    }
    if (CanSkipClose(*request, command)) {
        // Push expects a request that isn't in the stack yet, so it is removed everywhere first.
        // In the loop of CheckCloseAll the pushed request lands behind the walk and isn't visited
        // again.
        for (ShowRequestStack* stack : {&_otherStateStack, &_detentionStack, &_activeStack}) stack->Remove(*request);
        _otherStateStack.Push(request);
        if (onComplete) onComplete(Result<>::Failure("skipped to close due to PopupCloseCommand & PopupCloseReaction"));
        return;
    }
    // Added before TryBeginClose, because the popup may close during that call.
    request->AddOnCompleteClose(std::move(onComplete));
    request->Controller->TryBeginClose();
    CheckReadyToClose(*request->Controller, closeBeforeShowLegal);
}

bool PopupService::CanSkipClose(const ShowRequest& request, PopupCloseCommand command) const {
    if (_activeStack.Contains(request)) return false;
    // For example, CloseIfActive puts a waiting popup with the reaction `None` aside, while
    // CloseIfActiveOrDetention closes it. A popup in `_otherStateStack` is closed only by Close.
    if (_detentionStack.Contains(request))
        return command == PopupCloseCommand::CloseIfActive &&
               request.Controller->GetPopupOptions().CloseReaction != PopupCloseReaction::ForceCloseWhenMyState;
    return _otherStateStack.Contains(request) && command != PopupCloseCommand::Close;
}

// Closes the popup if its intention is Close and it can be closed now. A waiting popup can be closed immediately. A
// popup on the screen has to be hidden first, and must be the topmost one.
void PopupService::CheckReadyToClose(PopupControllerBase& controller, bool closeBeforeShowLegal) {
    const PopupState state = controller.State();
    const bool isReady = state == PopupState::None || state == PopupState::Queued || state == PopupState::Hidden;
    // Nothing is lost by returning: OnPopupStateChanged asks again after the next state change.
    if (controller.Intention() != PopupIntention::Close || !isReady) return;
    const ShowRequestPtr request = Find(controller.Id());
    if (!request)
        return Debugger::LogError("[Service][Popup] Failed to close, a request is null ", controller.ToString());
    // If A lies below B and both are closing, A waits here although it is hidden. When B has
    // closed, ExecuteClose comes back to A.
    if (!_activeStack.Contains(*request) || _activeStack.Peek() == request)
        ExecuteClose(request, true, closeBeforeShowLegal);
}

void PopupService::ExecuteClose(const ShowRequestPtr& request, bool isNormalClose, bool closeBeforeShowLegal) {
    // A callback may try to close the popup again.
    if (request->HasClosed() || request->IsClosing) return;
    // Not every caller goes on to the next popup. Close, for example, may close a waiting popup
    // and return, and the next update then looks for another one.
    _mustLookForNext = true;
    ForceClose(request->Controller, request, isNormalClose, closeBeforeShowLegal);
    const ShowRequestPtr top = _activeStack.Peek();
    if (!top) return;
    // This popup was hidden to make room for the closed one.
    if (top->Controller->Intention() == PopupIntention::Hide) top->Controller->TryShow();
    else if (top->Controller->Intention() == PopupIntention::Close)
        CheckReadyToClose(*top->Controller, closeBeforeShowLegal);
}

void PopupService::ForceClose(const std::shared_ptr<PopupControllerBase>& controller, const ShowRequestPtr& request,
    bool isNormalClose, bool closeBeforeShowLegal) {
    // `request` is null if Show refused the popup. Otherwise the flag stops a callback from
    // closing the popup a second time.
    if (request && std::exchange(request->IsClosing, true)) return;
    // Ended before PreClose, so that its state changes don't lead back into the service.
    if (request) request->StateChanges.End();
    if (controller->State() == PopupState::Closed)
        Debugger::LogError("[Service][Popup] Popup is already closed before", controller->ToString());
    else controller->PreClose(isNormalClose);
    if (request) {
        if (!request->HasShown() && !closeBeforeShowLegal)
            Debugger::Log("[Service][Popup] Forced to close before show", controller->ToString());
        request->OnCloseComplete(closeBeforeShowLegal);
    }
    // Listeners of OnPopupClosed should no longer find the popup in the stacks. The caller's
    // pointers keep the request and the controller alive until the end of this function.
    RemoveClosed();
    OnPopupClosed.Raise(*controller);
    DisposeAndLog(*controller);
}

void PopupService::CloseAllPopups(PopupCloseCommand closeCommand, ResultCallback onComplete) {
    // A call during closing replaces the command and adds its callback. All callbacks are then
    // called together at the end.
    _closeAllCommand = closeCommand;
    if (onComplete) _onCloseAllComplete.push_back(std::move(onComplete));
    if (!std::exchange(_isClosingAll, true)) CheckCloseAll();
}

void PopupService::CheckCloseAll() {
    if (!_isClosingAll || IsDisposed()) return;
    const auto close = [this](const ShowRequestPtr& request) {
        BeginCloseOrMoveToOtherState(request, _closeAllCommand, false, {});
    };
    // Waiting popups go first. Those on the screen are closed one at a time from the top, because
    // only the topmost one can be closed; a state change or an update leads here again for the
    // next.
    _otherStateStack.Foreach(close);
    _detentionStack.Foreach(close);
    if (const ShowRequestPtr top = _activeStack.Peek()) close(top);

    if (!IsCloseAllCompleted()) return;
    RemoveClosed();
    // Reset before the callbacks run, so that they can show new popups.
    _isClosingAll = false;
    for (const ResultCallback& onComplete : std::exchange(_onCloseAllComplete, {})) onComplete({});
}

bool PopupService::IsCloseAllCompleted() const {
    const auto isDone = [](const ShowRequestStack& stack) {
        return !stack.HasAny([](const ShowRequest& request) { return !request.HasClosed(); });
    };
    // CloseIfActive waits only for the popups on the screen, CloseIfActiveOrDetention also for
    // those waiting for their turn, and Close for all three stacks.
    return isDone(_activeStack) && (_closeAllCommand == PopupCloseCommand::CloseIfActive || isDone(_detentionStack)) &&
           (_closeAllCommand != PopupCloseCommand::Close || isDone(_otherStateStack));
}

void PopupService::OnPopupStateChanged(PopupControllerBase& controller) {
    CheckReadyToClose(controller, false);
    if (controller.State() == PopupState::FinishedLoadingAssets) {
        controller.TryShow();
        // Raised when the popup has loaded and is told to show, which can be before it reaches the
        // state Shown.
        OnPopupShown.Raise(controller);
    }
    CheckAfterPopupStateChanged();
}

void PopupService::CheckAfterPopupStateChanged() {
    CheckCloseAll();
    ShowAvailableOrReportNoMore();
    // Checked after the search for the next popup: if that one is already loading, the loading
    // screen stays up between the two.
    if (_loadingScreen && !IsLoadingAnyPopup()) _loadingScreen->HideLoadingScreen();
}

void PopupService::ShowAvailableOrReportNoMore() {
    if (IsDisposed()) return;
    _mustLookForNext = false;
    FollowBusyState();
    RemoveClosed();
    // Popups in `_otherStateStack` don't count, so OnNoMorePopupsToShow can be raised while some
    // still wait for another state or a break.
    if (!_activeStack.IsEmpty() || !_detentionStack.IsEmpty()) return TryShowAvailablePopups();
    const auto& states = GetConfig().StateIdAllowToEmitStatePopupCompleted;
    const bool isCounted = std::find(states.begin(), states.end(), CurrentStateId()) != states.end();
    if (isCounted && !(GetConfig().EmitStatePopupsCompletedOncePerSession && _hasReportedNoMorePopups)) {
        if (const auto analytics = GetAnalyticsService())
            analytics->Emit(EventName::state_popups_completed, EventCategory::completed);
        _hasReportedNoMorePopups = true;
    }
    // Raised on each call that finds both stacks empty, not once, and whether or not analytics got
    // an event.
    OnNoMorePopupsToShow.Raise();
}

void PopupService::ChangeBlockState(bool isLogicallyBlocked) {
    _isLogicallyBlocked = isLogicallyBlocked;
    // Also called when popups become blocked. TryShowAvailablePopups checks for that itself.
    OnUnblocked();
}

void PopupService::OnUnblocked() {
    const auto& state = _fsm ? _fsm->CurrentState() : nullptr;
    if (state && state->TriggerPopupsAutomatically) TryShowAvailablePopups();
}

stage::Subscription PopupService::Block() {
    // Only the existence of the subscription counts, so the function is empty. If two callers
    // block popups, both subscriptions have to end.
    return _blocks.Subscribe([] {});
}

stage::Subscription PopupService::MarkBusy() {
    auto busy = _busy.Subscribe([] {});
    // Puts the waiting popups aside at once, not only at the next update.
    FollowBusyState();
    return busy;
}

bool PopupService::IsAllowedNow(const PopupOptions& options) const {
    return options.IsAllowedOnState(CurrentStateId()) && !(options.WaitsWhileBusy && _busy.HasSubscribers());
}

bool PopupService::IsAnyWaitingWhileBusy() const {
    return _otherStateStack.HasAny([this](const ShowRequest& request) {
        const PopupOptions& options = request.Controller->GetPopupOptions();
        return options.WaitsWhileBusy && options.IsAllowedOnState(CurrentStateId());
    });
}

void PopupService::FetchAllowed() {
    RemoveClosed();
    _otherStateStack.Foreach([this](const ShowRequestPtr& request) {
        if (!IsAllowedNow(request->Controller->GetPopupOptions())) return;
        _otherStateStack.Remove(*request);
        // The order of pushing doesn't matter, because FetchCandidate sorts the stack before it
        // chooses.
        _detentionStack.Push(request);
    });
}

void PopupService::FollowBusyState() {
    const bool isBusy = _busy.HasSubscribers();
    // The new value is stored before anything else, so that nested calls, such as the one from
    // ShowAvailableOrReportNoMore, return here.
    if (std::exchange(_wasBusy, isBusy) == isBusy) return;
    if (!isBusy) {
        FetchAllowed();
        return OnUnblocked();
    }
    bool isAnyPutAside = false;
    _detentionStack.Foreach([&](const ShowRequestPtr& request) {
        if (!request->Controller->GetPopupOptions().WaitsWhileBusy) return;
        // If this was the candidate, TryShowAvailablePopups drops it, because it is no longer in
        // this stack. Popups that are already open stay open.
        _detentionStack.Remove(*request);
        _otherStateStack.Push(request);
        isAnyPutAside = true;
    });
    // Another popup may now be the next one. If there is none, OnNoMorePopupsToShow has to be raised, because other
    // code may wait for it.
    if (isAnyPutAside) ShowAvailableOrReportNoMore();
}

void PopupService::OnStateChanged() {
    // Comes first, so that popups allowed by the new state take part when ChangeBlockState looks
    // for the next one.
    FetchAllowed();
    ChangeBlockState(_fsm->CurrentState()->IsBlockingPopups());
    CheckCloseAll();
    ShowAvailableOrReportNoMore();
}

bool PopupService::IsActiveAnyPopup() const {
    return _activeStack.HasAny([](const ShowRequest& request) {
        // A popup that is hidden below another one counts too: IsWorking covers the states from
        // ShowTransition to Hidden.
        return IsLoading(request.Controller->State()) || IsWorking(request.Controller->State());
    });
}

bool PopupService::IsLoadingAnyPopup() const {
    return _activeStack.HasAny([](const ShowRequest& request) { return IsLoading(request.Controller->State()); });
}

int PopupService::GetTopActivePopupId() const {
    const ShowRequestPtr top = _activeStack.Peek();
    // Numbers of popups start at 1, so -1 can't be mistaken for one.
    return top && !top->HasClosed() ? top->Controller->Id() : -1;
}

void PopupService::OnOwnerEnded(PopupControllerBase& controller) {
    const ShowRequestPtr request = Find(controller.Id());
    if (!request) return;
    // Closes the popup without hiding it first, in whatever state it is and even if it isn't the
    // topmost one.
    ExecuteClose(request, false, false);
    CheckAfterPopupStateChanged();
}

bool PopupService::IsActivePeek(const PopupControllerBase& controller) const {
    const ShowRequestPtr top = _activeStack.Peek();
    return top && top->Controller.get() == &controller;
}

ShowRequestPtr PopupService::Find(int controllerId) const {
    for (const ShowRequestStack* stack : {&_otherStateStack, &_detentionStack, &_activeStack})
        if (auto request = stack->Get(controllerId)) return request;
    return nullptr;
}

void PopupService::RemoveClosed() {
    // This may run during a loop over the same stack, which then skips the empty slots.
    for (ShowRequestStack* stack : {&_activeStack, &_detentionStack, &_otherStateStack})
        stack->Remove([](const ShowRequest& request) { return request.HasClosed(); });
}

int PopupService::CurrentStateId() const {
    const auto& state = _fsm ? _fsm->CurrentState() : nullptr;
    // Without a state, only popups that don't list any allowed states can be shown, unless a
    // listed state has the number -1.
    return state ? state->StateId() : -1;
}

void PopupService::EmitAnalytics(
    PopupControllerBase& controller, EventName name, EventCategory category, AnalyticsFields properties) {
    const auto analytics = GetAnalyticsService();
    // A loading step may end after the service was disposed. Its event is dropped.
    if (IsDisposed() || !analytics) return;
    const std::string configured = controller.ConfigAssetName();
    properties.emplace("name", configured.empty() ? controller.DefaultAssetName() : configured);
    properties.emplace("type", controller.ClassName());
    analytics->Emit(name, category, std::move(properties));
}

}  // namespace Foundation
