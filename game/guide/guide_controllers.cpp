/*
 * Takes a guide from request to disposal. Begin stores the request and starts the loading, perhaps
 * after a delay; OnViewLoaded then fills the view and aims it at the elements. A press, a timeout
 * or the confirm button leads to Finish, which calls OnFinished once and has Leave fade the view
 * out. A guide that is dropped skips Finish, so the cleanup sits in OnChildrenDisposed, which
 * calls OnEnded. Bubbles add the shared Shade and a Highlight.
 */
#include "game/guide/guide_controllers.h"

#include "framework/platform/device_service.h"
#include "framework/texts/localization_service.h"
#include "framework/ui/controller_factory.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/popup_view.h"
#include "game/guide/guide_views.h"
#include "game/guide/highlight.h"
#include "game/guide/shade.h"
#include "game/inventory/items_aggregator.h"
#include "game/inventory/pending_reward.h"
#include "game/inventory/rows/package_view.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/core/stage.h"

namespace Engine {

REGISTER_SCREEN(GuideView, GuideController);
REGISTER_SCREEN(BubbleView, TooltipController);
REGISTER_SCREEN(CurrencyTooltipView, CurrencyTooltipController);

namespace {

// Seconds. A guide whose template takes longer to load is dropped.
constexpr double LongestLoad = 3;

const char* UsualAsset(const TooltipQueueData& request) {
    if (request.Type == TooltipType::TypeCursor) return "GuidePointer";
    if (request.Type == TooltipType::CurrencyTooltip) return "GuideGift";
    return request.UseArrow ? "GuideArrowBubble" : "GuideBubble";
}

}  // namespace

std::shared_ptr<GuideControllerBase> MakeGuide(TooltipType type) {
    switch (type) {
        case TooltipType::TypeCursor: return std::make_shared<GuideController>();
        case TooltipType::CurrencyTooltip: return std::make_shared<CurrencyTooltipController>();
        case TooltipType::TypeTooltip: break;
    }
    return std::make_shared<TooltipController>();
}

// All guides

GuideControllerBase::~GuideControllerBase() = default;

// Needs a loaded view: it dereferences GetView(), and the cast throws if the view is of another
// class.
GuideView& GuideControllerBase::Shown() const { return dynamic_cast<GuideView&>(*GetView()); }

void GuideControllerBase::Begin(TooltipQueueData request, const TooltipData& look, const TooltipFeatureConfig& config) {
    _request = std::move(request);
    _look = look;
    _timeout = config.CursorGuideTimeout;
    _highlightSortOrder = config.HighlightSortOrder;
    SetConfigAssetName(_request.OverrideAsset.empty() ? _look.Asset : _request.OverrideAsset);
    SetDefaultAssetName(UsualAsset(_request));
    Initialize(WhileAlive([this](const Result<>& result) {
        // OnEnded still follows a failed load, but OnFinished doesn't.
        if (result.Failed()) Dispose();
    }));
}

void GuideControllerBase::OnInitialize(ResultCallback operationComplete) {
    if (_look.Delay <= 0) return Load(std::move(operationComplete));
    GetTimerService()->StartTimer(_look.Delay,
        WhileAlive([this, operationComplete = std::move(operationComplete)] { Load(operationComplete); }),
        TimeMode::RealTime);
}

void GuideControllerBase::Load(ResultCallback operationComplete) {
    // The limit counts from the end of the delay: with a Delay of 2, a guide that doesn't load is
    // dropped 5 seconds after OnInitialize. The timer isn't stopped when the view comes, so it has
    // to check.
    GetTimerService()->StartTimer(LongestLoad, WhileAlive([this] {
        if (!ViewLoaded()) Dispose();
    }),
        TimeMode::RealTime);
    ViewControllerBase::OnInitialize(std::move(operationComplete));
}

void GuideControllerBase::OnViewLoaded() {
    Shown().TakeOwnTransitions();
    const bool isLarge = GetService<DeviceService>()->Info().IsTablet() ||
                         GetService<DeviceService>()->CurrentPlatform() == PlatformType::WebGL;
    Shown().SetText(GetService<ILocalizationService>()->Translate("guide." + TooltipId()));
    Shown().PointAt(_request.HighlightedElements, isLarge ? _look.TooltipPosition : _look.TooltipMobilePosition);
}

void GuideControllerBase::Finish() {
    // A press and a timeout can both get here; only the first counts.
    if (std::exchange(_isFinished, true) || IsDisposed()) return;
    // The listener of OnFinished may let go of the last reference to this guide, which is still
    // used after the call.
    const auto self = shared_from_this();
    StopPointing();
    if (OnFinished) std::exchange(OnFinished, {})(*this);
    if (!IsDisposed()) Leave();
}

void GuideControllerBase::Leave() {
    Out(WhileAlive([this] { Dispose(); }));
}

void GuideControllerBase::StopPointing() {
    // A guide can end before it has a view, for example when ManualDispose finishes a pointer
    // during its delay.
    if (GetView()) Shown().StopPointing();
}

void GuideControllerBase::OnChildrenDisposed() {
    StopPointing();
    if (OnEnded) std::exchange(OnEnded, {})(*this);
}

// Arrows that show where to press

void GuideController::OnViewLoaded() {
    GuideControllerBase::OnViewLoaded();
    Keep(View()->OnElementPressed.Subscribe([this] { Finish(); }));
    const auto popups = GetPopupService();
    Keep(popups->OnPopupShown.Subscribe([this](PopupControllerBase&) { ShowUnlessCovered(); }));
    Keep(popups->OnNoMorePopupsToShow.Subscribe([this] { ShowUnlessCovered(); }));
    // A popup may be open already. This call also starts the first timeout.
    ShowUnlessCovered();
}

// Hides the pointer while a popup covers its target, so that it doesn't seem to point at something in the popup. When
// the pointer appears again, its timeout restarts.
void GuideController::ShowUnlessCovered() {
    const auto& elements = _request.HighlightedElements;
    const bool isInPopup =
        !elements.empty() && elements.front() && elements.front()->GetObject().FindInParents<PopupViewBase>();
    _isCovered = !isInPopup && GetPopupService()->IsActiveAnyPopup();
    View()->SetCovered(_isCovered);
    // Stop the old timer first, or it could finish the pointer while it is hidden. With a timeout
    // of 0 or less, none is started.
    if (_timeoutTimer) std::exchange(_timeoutTimer, nullptr)->StopTimer();
    if (_timeout > 0 && !_isCovered)
        _timeoutTimer = GetTimerService()->StartTimer(_timeout, WhileAlive([this] { Finish(); }), TimeMode::RealTime);
}

// Bubbles

BubbleControllerBase::BubbleControllerBase() = default;
// Defined here, where Highlight is a complete type, as the unique_ptr needs to delete it.
BubbleControllerBase::~BubbleControllerBase() = default;

void BubbleControllerBase::OnInitialize(ResultCallback operationComplete) {
    // Popups are held back before the delay and the loading, so that none opens in between.
    stage::Get<Shade>().HoldPopups(*GetPopupService());
    GuideControllerBase::OnInitialize(std::move(operationComplete));
}

void BubbleControllerBase::OnViewLoaded() {
    GuideControllerBase::OnViewLoaded();
    auto& view = dynamic_cast<BubbleView&>(Shown());
    if (WantsPress()) {
        view._confirmButton->GetObject().Hide();
        if (view._hint) view._hint->Hide();
    }
    Keep(view._confirmButton->OnClick.Subscribe([this] { Finish(); }));
    // Lift the shade now: it holds back popups, and the element that was pressed may be about to show one.
    Keep(view.OnElementPressed.Subscribe([this] {
        stage::Get<Shade>().Lift();
        Finish();
    }));
    _highlight = std::make_unique<Highlight>(_request.HighlightedElements, _highlightSortOrder);
    stage::Get<Shade>().Darken(
        *GetControllerFactory(), {.Settings = view.GetCanvasSettings(), .IsTransparent = _look.TransparentBlocker});
}

void BubbleControllerBase::OnChildrenDisposed() {
    // A bubble closed with its button leaves the shade up, so that the next one can take it over.
    // One that is dropped must lift it here, or popups would stay blocked.
    if (!IsFinished()) stage::Get<Shade>().Lift();
    GuideControllerBase::OnChildrenDisposed();
}

void BubbleControllerBase::StopPointing() {
    GuideControllerBase::StopPointing();
    // Puts the elements back as soon as the player finishes, before the fade. At disposal there is
    // then nothing left to reset.
    _highlight.reset();
}

void CurrencyTooltipController::OnViewLoaded() {
    BubbleControllerBase::OnViewLoaded();
    if (!_request.Gift) return;
    // Don't show the daily coins and credits: the player doesn't get them now, but each day at the box office.
    pellavo::Items shown = ItemsAggregator::Aggregate(_request.Gift->Items());
    // `shown` is a separate object, so the gift itself keeps these amounts for Collect and
    // Deposit.
    shown.mutable_container()->mutable_currencies()->clear_dailycoins();
    shown.mutable_container()->mutable_currencies()->clear_dailybingocredits();
    _request.Gift->ShowIn(*View()->_currency, shown);
}

void CurrencyTooltipController::Leave() {
    if (!_request.Gift) return BubbleControllerBase::Leave();
    _request.Gift->Collect(*this, [this] { Dispose(); });
    // Collect may have called back at once. If not, fade without a callback, because the one given
    // to Collect disposes of the guide.
    if (!IsDisposed()) Out();
}

// Deposits the gift even if the guide loaded too slowly, or had to make room for another one.
void CurrencyTooltipController::OnChildrenDisposed() {
    // Goes before the base call, which tells the listener of OnEnded.
    if (_request.Gift) _request.Gift->Deposit();
    BubbleControllerBase::OnChildrenDisposed();
}

}  // namespace Engine
