/*
 * Flies a won item to its counter and reports back through OnComplete. StartEffect looks up a
 * target, Fly loads the template, OnLoaded prepares and starts the view, and landing, failure and
 * timeout all meet in Complete. Callbacks capture a shared pointer to the controller, so a
 * shared_ptr must own it before a flight starts. One timer guards the flight: it is set before
 * loading and set again once the view is running. The subclasses change how the target is found,
 * which template is used or how the view is prepared.
 */
#include "game/inventory/flights/currency_effects.h"

#include "framework/assets/asset_bundles_service.h"
#include "framework/core/feature_resolver.h"
#include "framework/logs/debugger.h"
#include "framework/ui/controller.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/sound_service.h"
#include "game/inventory/flights/currency_effect_view.h"
#include "game/inventory/items_by_id.h"
#include "stage/core/log.h"

namespace Engine {

namespace {

// Seconds after which the game stops waiting for a flight to land: UsualDuration until the flight's template has been
// loaded, then the flight's own duration. TimeoutMargin is added to both.
constexpr float UsualDuration = 2.5f;
// Loading may therefore take 2.5 + 1 = 3.5 seconds. A view that spawns for 0.5 seconds and flies
// for 2 then gets another 0.5 + 2 + 1 = 3.5, counted from its start.
constexpr float TimeoutMargin = 1;
// How long the counter stays in front after everything has landed, so that the player can read it while the popup
// closes.
constexpr float ReadingSeconds = 0.4f;

// Keeps the counter in front for a moment, but only until a popup opens: the counter would cover its title.
void KeepCounterInFront(std::shared_ptr<void> counter, const ServiceResolver& services) {
    // Members are destroyed in reverse order, so the subscription ends before the counter is
    // released.
    struct Read {
        std::shared_ptr<void> Counter;
        stage::Subscription Covered;
    };
    const auto read = std::make_shared<Read>(std::move(counter));
    // The subscriber gets a plain pointer: Read owns the subscription, so a shared pointer in here
    // would keep Read alive in a circle.
    read->Covered = services.Resolve<IPopupService>()->OnPopupShown.Subscribe(
        [read = read.get()](const PopupControllerBase&) { read->Counter.reset(); });
    // The callback is empty because its capture does the work: when the timer lets go of it, Read
    // loses its last owner and the counter is released.
    services.Resolve<ITimerService>()->StartTimer(ReadingSeconds, stage::InAnyCase([read] {}));
}

}  // namespace

// The feature must itself be owned by a shared_ptr, or shared_from_this throws. Sharing it keeps
// `_targets` valid during a flight, though it may be disposed by then.
CurrencyAnimationEffectController::CurrencyAnimationEffectController(
    CurrencyAnimationEffectFeature& targets, ItemType type, std::string assetName)
    : _targets(std::static_pointer_cast<CurrencyAnimationEffectFeature>(targets.shared_from_this())),
      _type(type),
      _assetName(std::move(assetName)) {}

void CurrencyAnimationEffectController::StartEffect(EffectContext context) {
    auto target = _targets->TryGetCurrencyTarget(_type);
    if (target) return Fly(std::move(context), std::move(*target));
    // Complete takes the callback from `_context`, so the context must be stored even when nothing
    // flies.
    _context = std::move(context);
    Complete();
}

void CurrencyAnimationEffectController::Fly(EffectContext context, CurrencyTargetContext target) {
    // Ends a flight that this controller is still running, so that its callback is called before
    // the new context replaces it. Does nothing on a fresh controller.
    Complete();
    _context = std::move(context);
    _target = std::move(target);
    const auto& services = _targets->GetServiceResolver();
    const auto assets = services ? services->Resolve<IAssetBundlesService>() : nullptr;
    const bool hasPlace = _context.Destination || _target.TargetTransform;
    // These checks come before CompleteAfter, which uses the service resolver without testing it
    // for null.
    if (!assets || !_context.Origin || !hasPlace) return Complete();
    // Don't call LoadAsset if the template is missing: it would show a plain screen instead of failing.
    if (!assets->AssetExists(AssetName())) {
        Debugger::LogError(
            "[Controller][CurrencyAnimation] items are added without animation: its template is missing", AssetName());
        return Complete();
    }

    // Must come before LoadAsset: OnLoaded takes an empty `_latestEnd` to mean that the flight has
    // ended, and would cancel it if the load called back at once.
    CompleteAfter(UsualDuration);
    assets->LoadAsset<CurrencyAnimationEffectView>(AssetName(),
        stage::InAnyCase(
            [this, self = shared_from_this()](const Result<stage::Ref<CurrencyAnimationEffectView>>& view) {
                if (view.Success() && view.Data()) return OnLoaded(*view.Data());
                Debugger::LogError(
                    "[Controller][CurrencyAnimation] items are added without animation: it could not be loaded",
                    AssetName() + ": " + view.ToString());
                Complete();
            }));
}

void CurrencyAnimationEffectController::OnLoaded(CurrencyAnimationEffectView& view) {
    // By now the flight may have timed out, the game may have restarted, or the origin or destination may be gone.
    const bool flies =
        !_targets->IsDisposed() && _latestEnd && _context.Origin && (_context.Destination || _target.TargetTransform);
    if (!flies || !Prepare(view, _target)) {
        view.DestroyView();
        return Complete();
    }
    // Only flights to the counter itself raise it. With a destination of its own, the flight
    // leaves the counter in its place, but the counting animation is still passed to the view.
    if (!_context.Destination) {
        _raisedCounter = _targets->RaiseCounter(_target);
        _context.Destination = _target.TargetTransform;
    }
    CurrencyAnimationEffectView::Callbacks callbacks;
    // OnLanded waits for the count, so `done` has to be called even when there is no counter left
    // to animate.
    if (_target.CurrencyCountingAnimation)
        callbacks.Count = [count = _target.CurrencyCountingAnimation, counter = _target.TargetTransform,
                              amount = _context.CurrencyAmount](float seconds, std::function<void()> done) {
            // The counter's screen may have closed by now.
            counter ? count(amount, seconds, std::move(done)) : done();
        };
    callbacks.OnLanded = [this, self = shared_from_this()] { Complete(); };
    // This also runs when the view is destroyed early, so it has to call Complete itself. After a
    // normal landing, that call finds nothing left to do.
    callbacks.OnEnd = [this, self = shared_from_this(), effect = stage::Ref<CurrencyAnimationEffectView>(&view)] {
        Complete();
        if (effect) effect->DestroyView();
    };
    view.StartEffect(_context, std::move(callbacks));
    // Ask for the duration only after StartEffect, because the context's settings can replace
    // those of the template.
    CompleteAfter(view.Duration());
    if (const auto sounds = _targets->GetServiceResolver()->Resolve<SoundService>())
        sounds->LoadAndPlaySound("sfx_coinCounter", view.EffectDuration());
}

// Keeps one timeout at a time. If the old one weren't stopped, the limit for loading could end the
// flight while icons are still in the air.
void CurrencyAnimationEffectController::CompleteAfter(float seconds) {
    if (_latestEnd) _latestEnd->StopTimer();
    _latestEnd = _targets->GetServiceResolver()->Resolve<ITimerService>()->StartTimer(
        seconds + TimeoutMargin, stage::InAnyCase([this, self = shared_from_this()] {
            Debugger::LogError(
                "[Controller][CurrencyAnimation] an animation has not ended in time; the game goes on without it",
                AssetName());
            Complete();
        }));
}

// Each member is emptied before its old value is used, so a repeated call, even one made from
// within the callback, does nothing twice.
void CurrencyAnimationEffectController::Complete() {
    if (_latestEnd) std::exchange(_latestEnd, nullptr)->StopTimer();
    // If the feature has been disposed, the local variable simply goes out of scope here and gives
    // up this flight's share of the raised counters.
    if (auto counter = std::exchange(_raisedCounter, nullptr); counter && !_targets->IsDisposed())
        KeepCounterInFront(std::move(counter), *_targets->GetServiceResolver());
    const auto controller = std::exchange(_context.Controller, nullptr);
    const auto onComplete = std::exchange(_context.OnComplete, {});
    if (!onComplete) return;
    // An exception stops here, so that the caller can finish its own work, such as destroying the
    // view in OnEnd.
    try {
        onComplete();
    } catch (...) {
        Debugger::LogError("[View][CurrencyAnimation] An error occured when executing a context callback",
            stage::DescribeCurrentException() + "\n" + (controller ? controller->ClassName() : ""));
    }
}

// The offer stands only while Raise runs. A target that accepts calls ContinueEffect, which
// empties `_offered`, so the check after Raise finds no callback to call.
void TimedBoosterAnimEffectController::StartEffect(EffectContext context) {
    _offered = std::move(context);
    _targets->_boosterTargets.Raise(std::static_pointer_cast<TimedBoosterAnimEffectController>(shared_from_this()));
    // If no target has taken the booster, the flight ends here.
    if (const auto onComplete = std::exchange(_offered, {}).OnComplete) onComplete();
}

void TimedBoosterAnimEffectController::ContinueEffect(
    CurrencyTargetContext target, std::shared_ptr<const stage::Sprite> icon) {
    // The first target to accept empties the offer; later calls stop here. OnComplete marks an
    // open offer, so a context without it never flies.
    if (!_offered.OnComplete) return;
    EffectContext context = std::exchange(_offered, {});
    if (icon) context.CustomSprite = std::move(icon);
    Fly(std::move(context), std::move(target));
}

// Any id other than "low", even an empty one, gets the high template.
std::string SpinAnimationEffectController::AssetName() const {
    return SpinId == "low" ? "SpinAnimationEffectLow" : "SpinAnimationEffectHigh";
}

// Returns false if the target has no spin counter among its children; OnLoaded then destroys the
// view and completes without a flight.
bool SpinAnimationEffectController::Prepare(CurrencyAnimationEffectView&, const CurrencyTargetContext& target) {
    auto* const counter =
        target.ViewTransform ? target.ViewTransform->GetObject().FindInChildren<ISpinCounter>() : nullptr;
    if (!counter) return false;
    const auto wheels = _targets->GetFeatureResolver()->Resolve<WheelFeature>();
    counter->SetCurrencyAmountWithId(wheels ? wheels->GetAmount(SpinId) : 0, SpinId);
    return true;
}

// A missing add-on name or container doesn't cancel the flight; the view then starts without the
// add-on.
bool CarAddonAnimationEffectController::Prepare(CurrencyAnimationEffectView& view, const CurrencyTargetContext&) {
    if (AddonIconAssetName.empty() || !view.CurrencyPrefabContainer()) return true;
    const auto assets = _targets->GetServiceResolver()->Resolve<IAssetBundlesService>();
    // Nothing waits for this load and its result is ignored, so a failure costs the flight only
    // its add-on.
    assets->LoadAsset<stage::RectTransform>(AddonIconAssetName, [](const Result<stage::Ref<stage::RectTransform>>&) {},
        {.Parent = &view.CurrencyPrefabContainer()->GetObject()});
    return true;
}

}  // namespace Engine
