/*
 * Queues notes and shows them one at a time on a canvas of their own. A note waits in `_pending`
 * until the current state allows it, then its view is loaded, appears, stays for its duration and
 * disappears. `_isToasterShown` is held from the moment a note leaves the queue until ShowNext, so
 * while the service lives, both a finished note and a failed load have to end there, or the queue
 * stands still. Until InitToasterCanvas has been called, notes are only collected.
 */
#include "framework/ui/popups/toaster_service.h"

#include "framework/core/mono_service.h"
#include "framework/logs/debugger.h"
#include "framework/states/fsm.h"

namespace Foundation {

STAGE_REGISTER(ToasterServiceConfig);
STAGE_REGISTER(BaseToasterView);

void ToasterService::Initialize() {
    if (const auto fsm = GetService<ClientFSM>())
        Keep(fsm->OnStateChange.Subscribe([this](FSMState& state) { OnStateChanged(state); }));
    Keep(GetMonoService()->OnUpdate.Subscribe([this](double) { ProcessPendingToasters(); }));
}

// Notes that still wait are dropped without a call of their `OnShown`.
void ToasterService::DisposeOwned() {
    _pending.clear();
    if (_canvas) _canvas->Destroy();
    BaseService::DisposeOwned();
}

void ToasterService::InitToasterCanvas() {
    stage::Object& canvas = stage::Object::Create("Toaster Service Canvas");
    canvas.SetPersistent(true);
    _canvas = &canvas;
    auto& scaler = canvas.Add<stage::CanvasScaler>();
    scaler.SetScaleMode(GetConfig().ScaleMode);
    scaler.SetReferenceSize(GetConfig().TargetResolution);
    scaler.SetScreenMatchMode(GetConfig().ScreenMatchMode);
    // Let presses through to what is below a note, even if the note's template is missing.
    canvas.Add<stage::CanvasGroup>().SetCatchesPointer(false);
    auto& extension = canvas.Add<CanvasExtension>();
    extension.Settings() = GetConfig().CanvasSettings;
    extension.Init();
    ProcessPendingToasters();
}

void ToasterService::Show(Toaster toaster) {
    if (!IsEnabled() || IsDisposed()) return;
    if (!EnableNotification && !toaster.Config.IsResult) return;
    // Put notes with their own duration first. A countdown, for example, would be outdated if ten other notes were
    // shown before it.
    const bool isTimed = toaster.Config.OutDelay != ToasterConfig::UseDisplayDuration;
    // Timed notes go to the very front, so the newest of them is first: if X waits and the timed
    // notes A and B are added in this order, the queue is B, A, X. A note that is already on its
    // way is not interrupted.
    _pending.insert(isTimed ? _pending.begin() : _pending.end(), std::move(toaster));
    ProcessPendingToasters();
}

void ToasterService::UnBlock() {
    _isBlocked = false;
    ProcessPendingToasters();
}

// The new state replaces whatever Block or UnBlock has set before.
void ToasterService::OnStateChanged(const FSMState& state) {
    _isBlocked = state.IsBlockingPopups();
    ProcessPendingToasters();
}

// A note with a list of states keeps waiting while there is no state machine or no current state.
// A note without a list doesn't need either.
bool ToasterService::IsAllowedNow(const Toaster& toaster) const {
    const auto& allowed = toaster.Config.AllowedStates;
    const auto fsm = GetService<ClientFSM>();
    if (allowed.empty()) return true;
    return fsm && fsm->CurrentState() &&
           std::find(allowed.begin(), allowed.end(), fsm->CurrentState()->StateId()) != allowed.end();
}

void ToasterService::ProcessPendingToasters() {
    if (_pending.empty() || !_canvas || _isToasterShown || _isBlocked) return;
    // A note that has to wait for its state doesn't hold up those behind it: the first allowed one
    // overtakes it, and the others keep their order.
    const auto next =
        std::find_if(_pending.begin(), _pending.end(), [this](const Toaster& t) { return IsAllowedNow(t); });
    if (next == _pending.end()) return;
    // Set before loading, so that no second note starts while the view is on its way.
    _isToasterShown = true;
    // The callback may run after this method has returned and the queue has changed, so it shares
    // ownership of the note.
    auto toaster = std::make_shared<const Toaster>(std::move(*next));
    _pending.erase(next);
    GetAssetBundlesService()->LoadAsset<BaseToasterView>(toaster->AssetName,
        InAnyCase([this, toaster](const Result<stage::Ref<BaseToasterView>>& view) {
            // The service may have been disposed during loading. The view then has no canvas to go
            // to and is destroyed here.
            if (IsDisposed()) return view.Data() ? view.Data()->DestroyView() : void();
            if (view.Data()) return Display(*toaster, *view.Data());
            Debugger::LogError(
                "Error occured when trying to display a toaster " + toaster->AssetName + ". Error: " + view.ToString());
            Result<> failure = view;
            // A load can succeed without giving a view. Turn that into a failure, or `OnShown`
            // would report a visible note.
            if (failure.Success()) failure.SetFailure("the template " + toaster->AssetName + " has no toaster view");
            if (toaster->OnShown) toaster->OnShown(failure);
            ShowNext();
        }),
        {.ViewType = toaster->ViewType});
}

void ToasterService::Display(const Toaster& toaster, BaseToasterView& view) {
    try {
        if (toaster.OnLoaded) toaster.OnLoaded(view);
        if (!toaster.Message.empty()) view.SetText(toaster.Message);
    } catch (...) {
        // Show the note despite the exception: the next notes wait until it disappears.
        Debugger::LogException("[Service][Toaster] " + toaster.AssetName);
    }
    stage::Object& shown = view.ViewTarget() ? view.ViewTarget()->GetObject() : view.GetObject();
    shown.SetParent(_canvas.Get(), stage::Reparent::KeepLocal);

    const double seconds = toaster.Config.OutDelay == ToasterConfig::UseDisplayDuration
                               ? GetConfig().DisplayDuration
                               : static_cast<double>(toaster.Config.OutDelay);
    const stage::Ref<BaseToasterView> toast(&view);
    // The shown object can be another one than the view's own, so both are removed. The references
    // are tested because either object may be gone by then, and `self` keeps the service alive for
    // as long as an animation or timer holds this callback.
    const auto remove = [this, self = shared_from_this(), toast, target = stage::Ref<stage::Object>(&shown)] {
        if (toast) toast->DestroyView();
        if (target) target->Destroy();
        if (!IsDisposed()) ShowNext();
    };
    // The duration counts from the end of the appearing animation. If the view has vanished when
    // the time is up, `remove` is called directly, so that the queue still moves on.
    view.In(InAnyCase([this, toast, seconds, onShown = toaster.OnShown, remove] {
        if (IsDisposed()) return;
        if (onShown) onShown({});
        GetTimerService()->StartTimer(
            seconds, InAnyCase([toast, remove] { toast ? toast->Out(remove) : remove(); }), TimeMode::RealTime);
    }));
}

void ToasterService::ShowNext() {
    _isToasterShown = false;
    ProcessPendingToasters();
}

}  // namespace Foundation

namespace stage {
STAGE_COMPILE(Foundation::BaseToasterView);
}
