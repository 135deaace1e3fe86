#include "framework/ui/popups/popup_controller.h"

#include "framework/core/mono_service.h"
#include "framework/logs/debugger.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_close_button.h"
#include "framework/ui/popups/popup_scheduler.h"
#include "framework/ui/popups/ui_blocker.h"
#include "framework/ui/sound_service.h"
#include "stage/assets/plain_template.h"
#include "stage/core/stage.h"
#include "stage/screen/canvas.h"
#include "stage/widgets/double_tap.h"

namespace Foundation {

namespace {

constexpr double MaxTransitionSeconds = 8;

// If a popup's template is missing, it gets a plain screen with a part for each field of its view. Make no parts for
// the fields of PopupViewBase, which works without them.
[[maybe_unused]] const bool areSkipped = (stage::SkipPlainFields(stage::TypeInfo::Of<PopupViewBase>()), true);

std::string WithoutClone(std::string name) {
    constexpr std::string_view Clone = "(Clone)";
    if (name.ends_with(Clone)) name.resize(name.size() - Clone.size());
    return name;
}

const std::string& MusicOf(const PopupViewBase* view, const PopupOptions& options) {
    return view && !view->PopupMusic.empty() ? view->PopupMusic : options.PopupMusic;
}

// Makes a view visible or invisible. A view that is still being prepared has to be active, but the player must not see
// it half finished.
void SetSeen(const PopupViewBase& view, bool isSeen) {
    // Not 0: images that are completely invisible wouldn't be loaded.
    constexpr float Unseen = 0.001f;
    view.GetObject().FindOrAdd<stage::CanvasGroup>().SetAlpha(isSeen ? 1 : Unseen);
}

// Sets whether the popup can be pressed. While the popup disappears, the blocker behind it catches the presses instead.
void SetInReach(const PopupViewBase& view, bool isInReach) {
    view.GetObject().FindOrAdd<stage::CanvasGroup>().SetCatchesPointer(isInReach);
}

}  // namespace

CanvasExtension& PopupViewBase::GetCanvasExtension() {
    if (!_canvasExtension) _canvasExtension = &GetObject().FindOrAdd<CanvasExtension>();
    return *_canvasExtension;
}

void PopupViewBase::Close() {
    if (const auto closePopup = std::exchange(_closePopup, {})) closePopup();
}

PopupControllerBase::PopupControllerBase() = default;
PopupControllerBase::~PopupControllerBase() = default;

PopupViewBase* PopupControllerBase::PopupView() const { return static_cast<PopupViewBase*>(GetView().Get()); }

int PopupControllerBase::Id() {
    if (_id < 0)
        if (const auto service = GetPopupService()) _id = service->GiveNextPopupId();
    return _id;
}

std::string PopupControllerBase::ToString() {
    std::string text = ClassName() + " id: " + std::to_string(Id()) + " intention: " + stage::EnumName(_intention) +
                       " state: " + stage::EnumName(_state);
    return text + " " + _popupOptions.ToString();
}

void PopupControllerBase::InitByService(PopupOptions popupOptions, PopupService& popupService) {
    Debugger::Assert("View != null while: InitByService", !PopupView(), ClassName());
    _popupOptions = std::move(popupOptions);
    _popupService = std::static_pointer_cast<PopupService>(popupService.shared_from_this());
    SetPopupState(PopupState::Queued);
    // If the intention changes during a transition, the popup is shown or hidden in the frame after the transition.
    _update = GetMonoService()->OnUpdate.Subscribe([this](double) {
        if (std::exchange(_hasStateChanged, false)) CheckExecuteHideShow();
    });
}

void PopupControllerBase::SetPopupState(PopupState state) {
    if (state == _state || _state == PopupState::Closed) return;
    if (state < _state && state <= PopupState::FinishedLoadingAssets)
        Debugger::LogError(
            "[Controller][Popup] A popup went back to the earlier state " + stage::EnumName(state), ToString());
    if ((IsWorking(_state) || IsWorking(state)) && state != PopupState::Shown)
        stage::Get<stage::DoubleTap>().NoteNewFront();
    _state = state;
    _hasStateChanged = state >= PopupState::FinishedLoadingAssets && state < PopupState::Closed;
    RunHook(&PopupControllerBase::PopupStateChanged);
    OnStateChange.Raise(*this);
    if (state != PopupState::Closed) return;
    OnClose.Raise(*this);
    OnStateChange.Clear();
    OnClose.Clear();
}

// Runs the popup's own code, and logs any exception. The popup has to go on, because other popups are waiting for it to
// close.
void PopupControllerBase::RunHook(void (PopupControllerBase::*hook)()) {
    try {
        (this->*hook)();
    } catch (...) {
        Debugger::LogException("[Controller][Popup] " + ToString());
    }
}

bool PopupControllerBase::TrySetIntention(PopupIntention intention) {
    if (_intention == PopupIntention::Close) return false;
    _intention = intention;
    if (PopupView()) SetInReach(*PopupView(), intention == PopupIntention::Show);
    return true;
}

void PopupControllerBase::TrySubscribeBackButtonPressed() {
    const auto backHandle = GetService<IBackHandleService>();
    if (!backHandle) return;
    backHandle->Unregister(*this);
    if (_popupOptions.AllowedClosingByHotkey) backHandle->Register(*this, BackHandlePriority::Popup);
}

void PopupControllerBase::StopListeningToBackButton() {
    if (const auto backHandle = GetService<IBackHandleService>()) backHandle->Unregister(*this);
}

void PopupControllerBase::PreLoadAssets(ResultCallback onComplete) {
    SetPopupState(PopupState::StartedLoadingAssets);
    OnPreLoadAssets(std::move(onComplete));
}

Result<> PopupControllerBase::LoadedAssets(
    stage::Component* loaded, const std::string& sortingLayerName, int sortingOrder) {
    auto* view = dynamic_cast<PopupViewBase*>(loaded);
    if (!view) return Result<>::Failure("the loaded view is not derived from PopupViewBase");
    view->SetOnPopupClosed([popup = weak_from_this(), this] {
        if (!popup.lock()) return;
        if (const auto service = _popupService.lock()) service->Close(Id());
    });
    view->TakeOwnTransitions();
    WirePlainCloseButton(*view);
    CanvasExtension& canvas = view->GetCanvasExtension();
    canvas.Settings().SortingLayerName = sortingLayerName;
    canvas.Settings().SortingOrder = sortingOrder;
    canvas.Init();
    StartMusic(MusicOf(view, _popupOptions));
    if (_popupOptions.CreateBlocker) CreateBlocker(*view);
    view->GetObject().SetName("#Popup Id:" + std::to_string(Id()) + "  " + WithoutClone(view->GetObject().Name()));

    Result<> result;
    InitializeView(*view, true, [&](const Result<>& outcome) { result = outcome; });
    if (result.Failed()) return result;
    if (_popupOptions.HideViewBeforeLoadCompleted) view->GetObject().Hide();
    else SetSeen(*view, false);
    return result;
}

void PopupControllerBase::StartMusic(const std::string& clip) {
    const auto sounds = clip.empty() ? nullptr : GetSoundService();
    if (!sounds) return;
    _previousMusicClip = sounds->GetCurrentMusicClip();
    sounds->LoadAndPlayMusic(clip);
}

void PopupControllerBase::CreateBlocker(PopupViewBase& view) {
    const auto service = _popupService.lock();
    const bool isAbovePopup = service && service->_activeStack.HasAny([](const ShowRequest& other) {
        return other.Controller->State() == PopupState::Shown && other.Controller->Intention() == PopupIntention::Show;
    });
    _uiBlocker = UiBlockerController::CreateUiBlocker(*GetControllerFactory(),
        {view.GetCanvasExtension().Settings(), _popupOptions.IsBlockerTransparent, isAbovePopup},
        "#PopupBlocker " + std::to_string(Id()) + "  of  " + WithoutClone(view.GetObject().Name()),
        view.GetObject().Parent());
    _blockerClick = _uiBlocker->OnClick().Subscribe([this] {
        // Ignore a press that came too soon after the popup had appeared: the player meant to press what was there
        // before.
        if (stage::Get<stage::DoubleTap>().WasPressTooEarly()) return;
        if (PopupView() && MayLackCloseButton(*PopupView(), _popupOptions)) OnClickedToClose();
        else if (_popupOptions.CloseOnBlockerClick) OnPressedBeside();
    });
}

void PopupControllerBase::LoadAssetsFinished() {
    if (_intention == PopupIntention::None) _intention = PopupIntention::Show;
    if (PopupView()) {
        _popupOptions.HideViewBeforeLoadCompleted ? PopupView()->GetObject().Show() : SetSeen(*PopupView(), true);
        SetInReach(*PopupView(), _intention == PopupIntention::Show);
    }
    SetPopupState(PopupState::FinishedLoadingAssets);
}

void PopupControllerBase::TryShow() {
    TrySetIntention(PopupIntention::Show);
    CheckExecuteHideShow();
}

void PopupControllerBase::TryHide() {
    TrySetIntention(PopupIntention::Hide);
    CheckExecuteHideShow();
}

void PopupControllerBase::CheckExecuteHideShow() {
    const bool isToShow = _intention == PopupIntention::Show;
    // After loading, show the popup once, even if it has to close immediately afterwards.
    if (_state == PopupState::FinishedLoadingAssets && _intention != PopupIntention::None) ExecuteShow();
    else if (_state == PopupState::Hidden && isToShow) ExecuteShow();
    else if (_state == PopupState::Shown && !isToShow && _intention != PopupIntention::None) ExecuteHide();
}

void PopupControllerBase::ExecuteShow() {
    SetPopupState(PopupState::ShowTransition);
    if (PopupView() && !PopupView()->HasTransitions()) PopupView()->GetObject().Show();
    // Show the blocker again if the popup was hidden before. The first time, the blocker appears by itself.
    if (_uiBlocker && _shownTimes > 0) _uiBlocker->StartAutoInTransition();
    RunTransition(Transition::TransitionType::In, [this] {
        ++_shownTimes;
        SetPopupState(PopupState::Shown);
    });
}

void PopupControllerBase::ExecuteHide() {
    SetPopupState(PopupState::HideTransition);
    if (_uiBlocker) _uiBlocker->StartAutoOutTransition();
    RunTransition(Transition::TransitionType::Out, [this] {
        // Hide a popup that has no transition: otherwise, the player would still see it below the next popup.
        if (PopupView() && !PopupView()->HasTransitions()) PopupView()->GetObject().Hide();
        SetPopupState(PopupState::Hidden);
    });
}

void PopupControllerBase::StartAutoInTransition(ResultCallback onComplete) {
    if (onComplete) onComplete({});
}
void PopupControllerBase::StartAutoOutTransition(ResultCallback onComplete) {
    if (onComplete) onComplete({});
}

// Runs a transition, but waits only a few seconds for it: one that never finishes would block all other popups.
void PopupControllerBase::RunTransition(Transition::TransitionType type, std::function<void()> onComplete) {
    const auto pending = std::make_shared<std::function<void()>>(std::move(onComplete));
    const auto complete = [this, self = shared_from_this(), pending] {
        const auto onCompleteOnce = std::exchange(*pending, {});
        if (!onCompleteOnce) return;
        if (_transitionLimit) std::exchange(_transitionLimit, nullptr)->StopTimer();
        onCompleteOnce();
    };
    if (type == Transition::TransitionType::In)
        ViewControllerBase::StartAutoInTransition([complete](const Result<>&) { complete(); });
    else ViewControllerBase::StartAutoOutTransition([complete](const Result<>&) { complete(); });
    if (!*pending) return;
    _transitionLimit = GetTimerService()->StartTimer(MaxTransitionSeconds, InAnyCase([this, complete] {
        Debugger::LogError("[Controller][Popup] A transition took too long; the popup goes on without it", ToString());
        complete();
    }));
}

void PopupControllerBase::TryBeginClose() {
    if (!TrySetIntention(PopupIntention::Close)) return;
    if (const auto service = _popupService.lock())
        service->EmitAnalytics(*this, EventName::popup_closed, EventCategory::intent);
    _blockerClick.End();
    StopListeningToBackButton();
    CheckExecuteHideShow();
}

void PopupControllerBase::OnClickedToClose() {
    if (IsWorking(_state)) TryBeginClose();
}

BackHandleResult PopupControllerBase::OnBackButtonPressed() {
    const auto service = _popupService.lock();
    if (!service || !service->IsActivePeek(*this)) return BackHandleResult::Skipped;
    // A popup's own OnBackPressedInternal may need the view, which may still be loading.
    ViewLoaded() ? OnBackPressedInternal() : PopupControllerBase::OnBackPressedInternal();
    return BackHandleResult::Handled;
}

void PopupControllerBase::PreClose(bool isNormalClose) {
    RunHook(&PopupControllerBase::OnPreClose);
    // Play the previous music again, but only if the popup's music is still playing. Other music may have started in
    // the meantime, for example because the player has entered a room.
    const auto sounds = _previousMusicClip ? GetSoundService() : nullptr;
    if (sounds && sounds->GetCurrentMusicClip() == MusicOf(PopupView(), _popupOptions))
        sounds->LoadAndPlayMusic(*_previousMusicClip);
    const bool isReady = _state == PopupState::None || _state == PopupState::Queued || _state == PopupState::Hidden;
    if (isNormalClose && (!isReady || _intention != PopupIntention::Close))
        Debugger::LogError(
            "[Controller][Popup] A popup was closed before it was hidden, or without a request to close it",
            ToString());
    if (const auto service = _popupService.lock())
        service->EmitAnalytics(*this, EventName::popup_closed, EventCategory::completed);
    if (_uiBlocker) std::exchange(_uiBlocker, nullptr)->Dispose();
    _update.End();
    if (_transitionLimit) std::exchange(_transitionLimit, nullptr)->StopTimer();
    StopListeningToBackButton();
    SetPopupState(PopupState::Closed);
}

bool PopupControllerBase::MayDispose() {
    if (_state == PopupState::None) return ViewControllerBase::MayDispose();
    if (_state == PopupState::Closed) return true;
    if (const auto service = _popupService.lock()) service->OnOwnerEnded(*this);
    return false;
}

void PopupControllerBase::SetParent(stage::Object* parent) {
    if (_uiBlocker && _uiBlocker->GetView()) _uiBlocker->GetView()->GetObject().SetParent(parent);
    if (PopupView()) PopupView()->GetObject().SetParent(parent);
}

}  // namespace Foundation

namespace stage {

STAGE_COMPILE(Foundation::PopupViewBase);
STAGE_COMPILE(Foundation::BasePopupView<>);

}  // namespace stage
