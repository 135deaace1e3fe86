/*
 * Runs the popup in which players browse their chests and open them, or in which one given chest
 * is opened at once. The mode of the request picks the path at the end of OnViewLoaded. An opening
 * starts with ShowUnlockingState, gets its loot from Unlock or from the request, and reaches Open,
 * which plays the chest and its rewards and deposits the loot. FinishChestUnlocking then returns
 * to the list or closes the popup. `_isOpening` and `_hold` are set by ShowUnlockingState and last
 * until ShowInventoryState or the end of the popup.
 */
#include "game/chests/chests_popup.h"

#include "framework/core/mono_service.h"
#include "framework/states/loading_screen.h"
#include "framework/ui/lists/copies.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "framework/ui/sound_service.h"
#include "framework/ui/widgets/extended_button.h"
#include "framework/ui/widgets/timer_text.h"
#include "game/catalogue/chest.h"
#include "game/catalogue/game_content_feature.h"
#include "game/chests/chest_assets.h"
#include "game/chests/chest_rewards.h"
#include "game/chests/chest_rewards_view.h"
#include "game/chests/chest_view.h"
#include "game/chests/scroll_rect_snap.h"
#include "game/guide/tooltip_feature.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/pending_reward.h"
#include "game/round/room_feature.h"
#include "game/session/server_time_service.h"
#include "stage/motion/tween.h"
#include "stage/screen/canvas.h"

namespace Engine {

class ChestsPopupView final : public BasePopupView<> {
public:
    // Everything that fades while a chest is opened.
    stage::Ref<stage::CanvasGroup> _inventory;
    stage::Ref<stage::Text> _title;
    stage::Ref<ScrollRectSnap> _list;
    // The view that is copied for each chest in the list.
    stage::Ref<ChestView> _chest;
    stage::Ref<ExtendedButton> _claimBtn;
    // Shown with its timer while the mystery chest in the middle of the list can't be claimed yet.
    stage::Ref<stage::Object> _cooldown;
    stage::Ref<TimerText> _cooldownText;
    stage::Ref<stage::Button> _leftButton, _rightButton, _closeButton;

    // The chest that is opened, separate from the copies in the list. While the player browses,
    // ShowCurrent keeps it loaded with the look of the current chest, almost invisible, so that it
    // can appear without delay.
    stage::Ref<ChestView> _openingChest;
    // Where the opening chest moves to while everything else fades.
    stage::Ref<stage::RectTransform> _openingPlace;
    stage::Ref<ChestRewardsView> _rewards;
    stage::Ref<stage::CanvasGroup> _unlockScreen;
    // Seconds. The chest's move to its place takes equally long, so it arrives when the fades end.
    float _unlockScreenFadeDuration = 0.3f;

    STAGE_DESCRIBE(ChestsPopupView, (BasePopupView<>), _inventory, _title, _list, _chest, _claimBtn, _cooldown,
        _cooldownText, _leftButton, _rightButton, _closeButton, _openingChest, _openingPlace, _rewards, _unlockScreen,
        _unlockScreenFadeDuration)
};
REGISTER_SCREEN(ChestsPopupView, ChestsPopupController);

namespace {

constexpr std::int16_t Priority = 100;
// The tooltip that tells new players how to leave.
constexpr const char* LeaveTooltip = "gc_claim_end";
// A mystery chest opens after ChestRevealDelay seconds. The popup closes AfterRevealDelay seconds after the chest's
// last reward.
constexpr float ChestRevealDelay = 1, AfterRevealDelay = 0.4f;
// Seconds between the moment when a mystery chest turns into an ordinary chest and the request to open that chest.
constexpr float MysteryRevealDelay = 0.7f;
// How far a shaking chest leans to each side, in degrees, and how long it takes from one side to the other, in seconds.
constexpr float Lean = 1.5f, LeanSeconds = 0.05f;
// Seconds to wait for the server before the loading screen is created. That takes another second to become visible.
constexpr double LoadingScreenDelay = 1;

}  // namespace

// Takes over the request and shows the popup. The handler for closing is subscribed before Show,
// so it also covers a popup that closes before its view has loaded.
void ChestsPopupController::Init(ChestsPopupRequest request) {
    _request = std::move(request);
    Keep(OnClose.Subscribe([this](const PopupControllerBase&) {
        // Loot that came with the request is deposited even if the popup closes before the chest
        // has opened. Open also deposits it after the last reward, so for this loot Deposit can be
        // called twice.
        if (_request.Loot) _request.Loot->Deposit();
        // OnViewLoaded empties `OnLoaded` when it reports success, so the failure is reported only
        // if the view never got that far.
        if (const auto onLoaded = std::exchange(_request.OnLoaded, {}))
            onLoaded(Result<>::Failure("the popup with the chests was closed before it was shown"));
        if (const auto onComplete = std::exchange(_request.OnComplete, {})) onComplete();
    }));
    const auto popups = GetPopupService();
    popups->Show(std::static_pointer_cast<ChestsPopupController>(shared_from_this()),
        popups->IsActiveAnyPopup() ? PopupDisplayMode::OnTopShowPrevious : PopupDisplayMode::Regular, {},
        PopupOptions{.CloseOnBlockerClick = false,
            .WaitsWhileBusy = _request.Mode == ChestPopupDisplayMode::MysteryUnlock,
            .Priority = Priority});
}

void ChestsPopupController::OnPreLoadAssets(ResultCallback onComplete) {
    // Ignore a failure: chests can be opened without their images.
    GetFeature<ChestFeature>()->LoadConfigurations([onComplete](const Result<>&) { onComplete({}); });
}

void ChestsPopupController::OnViewLoaded() {
    const auto view = View();
    const auto chests = GetFeature<ChestFeature>();
    chests->TrackChestsPopupOpen();
    _rewards = Create<ChestRewardsController>();
    _rewards->Initialize(*view->_rewards, false);
    // In mystery mode nobody has to tap: the rewards leave by themselves, and Open closes the
    // popup after a short pause.
    _rewards->WaitsForTap = _request.Mode != ChestPopupDisplayMode::MysteryUnlock;
    view->_chest->GetObject().Hide();
    view->_openingChest->GetObject().Hide();
    view->_unlockScreen->SetAlpha(0);
    Keep(view->_claimBtn->OnClick.Subscribe([this] { OnClaimClick(); }));
    Keep(view->_closeButton->OnClick.Subscribe([this] { View()->Close(); }));
    Keep(view->_leftButton->OnClick.Subscribe([this] { View()->_list->SlideLeft(); }));
    Keep(view->_rightButton->OnClick.Subscribe([this] { View()->_list->SlideRight(); }));
    Keep(view->_list->OnSnapped.Subscribe([this](int) { ShowCurrent(); }));
    // Updates are ignored during an opening, because ShowCurrent would work on the list behind it.
    // Nothing is lost, since ShowInventoryState calls UpdateList when the player returns to the
    // list.
    Keep(chests->OnItemUpdate.Subscribe([this](const IItemAmountFeature&) {
        if (!_isOpening && _request.Mode == ChestPopupDisplayMode::Inventory) UpdateList();
    }));
    // Close the popup when a round begins. If a chest is being opened, the player still gets its contents.
    Keep(GetFeature<RoomFeature>()->OnRoomStateChanged.Subscribe([this](RoomSubState state) {
        if (state == RoomSubState::Game) View()->Close();
    }));
    if (const auto onLoaded = std::exchange(_request.OnLoaded, {})) onLoaded({});

    // This enables the guide for leaving, which needs a player who owns a chest and a request that
    // names no asset of its own.
    _isFirstVisit = GetFeature<TooltipFeature>()->CheckShowTooltip(LeaveTooltip) && chests->GetAmount() > 0 &&
                    _request.Asset.empty();
    if (_request.Mode == ChestPopupDisplayMode::Inventory) {
        // On the first visit, hide the close button until the player has opened a chest.
        view->_closeButton->GetObject().SetActive(!_isFirstVisit);
        return UpdateList();
    }
    view->_inventory->GetObject().Hide();
    const auto* const chest = GetFeature<GameContentFeature>()->TryGetChestByHri(_request.ChestHri);
    // If the catalogue doesn't know the chest, the look named in the request is used. The chest
    // starts at the place where it will open, so it neither moves nor changes its size.
    ShowUnlockingState(chest ? chest->Asset : _request.Asset, *view->_openingPlace);
    // Only this mode has to ask for the contents. The two below already have their loot in the
    // request, and the mystery chest merely waits a second before it opens.
    if (_request.Mode == ChestPopupDisplayMode::ChestUnlock) return Unlock(_request.ChestHri);
    if (_request.Mode == ChestPopupDisplayMode::ChestUnlockCustomAsset) return Open(_request.Loot);
    GetTimerService()->StartTimer(ChestRevealDelay, WhileAlive([this] { Open(_request.Loot); }));
}

void ChestsPopupController::OnChildrenDisposed() {
    StopWaiting();
    _hold.reset();
    GetFeature<ChestFeature>()->UntrackChestsPopupOpen();
}

void ChestsPopupController::OnBackPressedInternal() {
    // The back button does nothing while a chest is opened and its rewards wait for taps.
    // `_rewards` is only read during an opening, and OnViewLoaded creates it before the first one.
    if (!_isOpening || !_rewards->WaitsForTap) BasePopupController::OnBackPressedInternal();
}

void ChestsPopupController::UpdateList() {
    const auto chests = GetFeature<ChestFeature>();
    std::vector<std::string> assets = chests->GetChestsAssetGrouping();
    if (GetFeature<ChestFeature>()->Album.TimedClaimCooldown()) assets.push_back(ChestFeature::MysteryAsset);
    // The copies are rebuilt only if the looks or their order have changed. Otherwise just the
    // numbers are refreshed, and the list stays where the player has scrolled it, whereas
    // MakeEntries jumps back to the first chest.
    if (!std::ranges::equal(assets, _chests, {}, {}, &Entry::Asset)) MakeEntries(assets);
    for (const Entry& chest : _chests) chest.View->SetCount(chests->GetChestsCountByAsset(chest.Asset));
    ShowCurrent();
}

void ChestsPopupController::MakeEntries(const std::vector<std::string>& assets) {
    for (const Entry& chest : std::exchange(_chests, {})) chest.View->GetObject().Destroy();
    const auto view = View();
    for (const std::string& asset : assets) {
        const auto chest = ShowCopy(*view->_chest);
        chest->Init(GetFeature<ChestFeature>()->FindLook(asset));
        Keep(chest->Button()->OnClick.Subscribe([this, chest] {
            if (chest) OnChestClick(*chest);
        }));
        _chests.push_back({asset, chest});
    }
    view->_list->ElementsCount = static_cast<int>(_chests.size());
    view->_list->JumpTo(0);
}

// Returns the chest in the middle, or null if there is none. The cast turns a negative index into
// a huge number, so one comparison covers that case and the empty list. The pointer leads into
// `_chests` and is invalid after MakeEntries.
const ChestsPopupController::Entry* ChestsPopupController::Current() const {
    const auto index = static_cast<std::size_t>(View()->_list->GetCurrentIndex());
    return index < _chests.size() ? &_chests[index] : nullptr;
}

void ChestsPopupController::ShowCurrent() {
    const auto view = View();
    const Entry* const current = Current();
    view->_claimBtn->GetObject().SetActive(current != nullptr);
    // The arrows disappear at the ends of the list. With three chests and the first in the middle,
    // only the right one is shown; with a single chest, neither.
    view->_leftButton->GetObject().SetActive(current && current != &_chests.front());
    view->_rightButton->GetObject().SetActive(current && current != &_chests.back());
    const bool isMystery = current && current->Asset == ChestFeature::MysteryAsset;
    // Ordinary chests have no time to wait, so they always count as ready.
    const auto timeLeft = isMystery ? UntilMysteryChest() : stage::Ticks::zero();
    const bool isReady = timeLeft <= stage::Ticks::zero();
    // Only the chest in the middle moves, and only if it can be opened.
    for (const Entry& chest : _chests) {
        if (isReady && current == &chest) chest.View->StartIdleAnimation();
        else chest.View->StopIdleAnimation();
    }
    if (!current) return view->_title->SetText("");
    const ChestAssetData* const look = GetFeature<ChestFeature>()->FindLook(current->Asset);
    view->_title->SetText(look ? look->Title : "");
    // Not during an opening, because PreloadHidden would close the chest that is just being opened
    // and make it invisible.
    if (!_isOpening) view->_openingChest->PreloadHidden(look);

    view->_cooldown->SetActive(!isReady);
    view->_claimBtn->SetInteractable(isReady);
    // When the time is up, ShowCurrent runs again and makes the claim button usable.
    if (!isReady) view->_cooldownText->SetTime(timeLeft, WhileAlive([this] { ShowCurrent(); }));
}

stage::Ticks ChestsPopupController::UntilMysteryChest() const {
    const auto due = GetFeature<ChestFeature>()->Album.TimedClaimCooldown();
    // Without a due time the wait counts as endless, so the mystery chest is never taken for ready
    // by mistake.
    return due ? GetService<ServerTimeService>()->TimeLeft(*due) : stage::Ticks::max();
}

void ChestsPopupController::OnChestClick(const ChestView& chest) {
    const auto clicked = std::ranges::find_if(_chests, [&](const Entry& entry) { return entry.View == &chest; });
    const auto index = static_cast<int>(clicked - _chests.begin()), current = View()->_list->GetCurrentIndex();
    // Only the direction matters: if chest 1 is in the middle and chest 3 is clicked, SlideRight
    // is called once. A click on the middle chest does nothing.
    if (index < current) View()->_list->SlideLeft();
    else if (index > current) View()->_list->SlideRight();
}

void ChestsPopupController::OnClaimClick() {
    const Entry* const current = Current();
    // `_isOpening` is set by ShowUnlockingState below, so a second click during the fade can't
    // claim another chest.
    if (_isOpening || !current || !View()->_claimBtn->IsInteractable()) return;
    ShowUnlockingState(current->Asset, current->View->GetTransform());
    // An entry of the list stands for all chests with the same look, so the feature has to pick
    // the one that is opened next.
    if (current->Asset == ChestFeature::MysteryAsset) ClaimMysteryChest();
    else Unlock(GetFeature<ChestFeature>()->GetNextChestHriForAsset(current->Asset));
}

// Claims the free mystery chest. If it contains only an ordinary chest, opens that one as well. If opening fails, the
// player keeps the ordinary chest.
void ChestsPopupController::ClaimMysteryChest() {
    ShowWaiting();
    GetFeature<ChestFeature>()->Album.ClaimTimedClaim(WhileAlive([this](const Result<std::string>& chestHri) {
        if (chestHri.Failed()) return OnFailure(chestHri);
        // An empty id means that there is no ordinary chest to open, so the player goes back to
        // the list.
        if (chestHri.Data().empty()) {
            StopWaiting();
            return ShowInventoryState();
        }
        const auto* const chest = GetFeature<GameContentFeature>()->TryGetChestByHri(chestHri.Data());
        View()->_openingChest->Init(GetFeature<ChestFeature>()->FindLook(chest ? chest->Asset : ""));
        // The punch lasts exactly as long as the timer below, so the request to open the new chest
        // starts when the chest has come to rest. The trembling from ShowWaiting goes on
        // meanwhile. It doesn't interfere, because it rotates `_openingPlace`, not the chest.
        Tweens().Register(stage::Tween::PunchScale(View()->_openingChest, {0.2f, 0.2f, 0}, MysteryRevealDelay, 4));
        GetTimerService()->StartTimer(MysteryRevealDelay, WhileAlive([this, hri = chestHri.Data()] { Unlock(hri); }));
    }));
}

void ChestsPopupController::ShowUnlockingState(const std::string& asset, const stage::Transform& from) {
    _isOpening = true;
    _hold = GetFeature<ChestFeature>()->Album.HoldRewards();
    const auto view = View();
    const auto& chest = view->_openingChest;
    chest->Init(GetFeature<ChestFeature>()->FindLook(asset));
    chest->SetCount(0);
    chest->Appear();
    // Start at the size that the chest has in the list.
    const float larger = from.LossyScale().x / view->_openingPlace->LossyScale().x;
    // If the chest in the list has a world scale of 0.8 and the place has 1, the factor is 0.8,
    // and the place starts at the size of the list. The tween below brings it back to 1.
    view->_openingPlace->SetLocalScale(view->_openingPlace->LocalScale() * larger);
    chest->GetTransform().SetPosition(from.Position());
    const float seconds = view->_unlockScreenFadeDuration;
    Tweens().Register(stage::Tween::MoveAnchored(chest, {0, 0}, seconds).SetEase(stage::Ease::InOutSine));
    Tweens().Register(stage::Tween::Scale(view->_openingPlace, 1, seconds).SetEase(stage::Ease::InOutSine));
    Tweens().Register(stage::Tween::Fade(view->_inventory, 0, seconds));
    Tweens().Register(stage::Tween::Fade(view->_unlockScreen, 1, seconds));
    // Faded objects could still be clicked, so the list must stop catching the pointer.
    view->_inventory->SetCatchesPointer(false);
    // The chest in the list disappears at once, or it would be seen twice while the list fades. In
    // the modes without a list, Current returns null.
    if (const Entry* const current = Current()) current->View->Vanish();
}

void ChestsPopupController::ShowWaiting() {
    // Unlock gets here while the wait of ClaimMysteryChest is still going on. Its timer, loading
    // screen and tween must end before their members are overwritten.
    StopWaiting();
    const auto& chest = View()->_openingPlace;
    chest->SetRotation(-Lean);
    // From -1.5 to 1.5 degrees in 0.05 seconds and back again, so a full swing takes 0.1 seconds.
    // It repeats until StopWaiting kills it.
    _trembling = stage::Tween::Rotate(chest, Lean, LeanSeconds).SetLoops(-1, stage::LoopType::Yoyo);
    _loadingScreenTimer = GetTimerService()->StartTimer(LoadingScreenDelay, WhileAlive([this] {
        _loadingScreen = GetService<LoadingScreenService>()->CreateLoadingScreen();
        _loadingScreen->ShowLoadingScreen();
    }));
}

// Undoes ShowWaiting at whatever stage it is. The members are emptied, so it can be called
// repeatedly and without a wait.
void ChestsPopupController::StopWaiting() {
    GetTimerService()->StopTimer(std::exchange(_loadingScreenTimer, nullptr));
    if (const auto loadingScreen = std::exchange(_loadingScreen, nullptr)) loadingScreen->HideLoadingScreen({}, true);
    _trembling.Kill();
    // The killed tween leaves the chest at some angle, so it is set upright. The view is checked
    // because OnChildrenDisposed calls this too.
    if (View()) View()->_openingPlace->SetRotation(0);
}

void ChestsPopupController::Unlock(const std::string& chestHri) {
    ShowWaiting();
    GetFeature<ChestFeature>()->UnlockChest(chestHri, WhileAlive([this](const Result<UnlockedChest>& chest) {
        chest.Success() ? Open(chest.Data().Loot) : OnFailure(chest);
    }));
}

void ChestsPopupController::Open(std::shared_ptr<PendingReward> loot) {
    if (!loot) return OnFailure(Result<>::Failure("the server has sent no items for this chest"));
    StopWaiting();
    // The rewards are prepared before the chest opens, so they can load during its animation.
    _rewards->Prepare(loot->Items(), GetFeature<ChestFeature>()->Album.MakeCards(loot->Items()));
    GetSoundService()->LoadAndPlaySound("sfx_dp_chestMore", 0.2f);
    // Runs after the last reward. A player who has tapped the rewards away goes on at once;
    // otherwise the popup lingers for AfterRevealDelay.
    const auto finish = WhileAlive([this, loot] {
        loot->Deposit();
        if (_rewards->WaitsForTap) FinishChestUnlocking();
        else GetTimerService()->StartTimer(AfterRevealDelay, WhileAlive([this] { FinishChestUnlocking(); }));
    });
    View()->_openingChest->Open(WhileAlive([this, finish] { _rewards->Play(*View()->_openingChest, finish); }));
}

// Shows the same alert for every failure. In the list the player can try again; in the other modes
// there is nothing to return to, and closing the popup calls `OnComplete`.
void ChestsPopupController::OnFailure(const Result<>&) {
    StopWaiting();
    GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
    if (_request.Mode == ChestPopupDisplayMode::Inventory) ShowInventoryState();
    else View()->Close();
}

void ChestsPopupController::FinishChestUnlocking() {
    if (_request.Mode == ChestPopupDisplayMode::Inventory && GetFeature<ChestFeature>()->GetAmount() > 0) {
        ShowInventoryState();
        return ShowLeaveTooltip();
    }
    // The popup closes by itself here, so the guide counts as completed even though it was not
    // shown.
    if (_isFirstVisit) GetFeature<TooltipFeature>()->MarkGuideCompleted(LeaveTooltip);
    View()->Close();
}

void ChestsPopupController::ShowLeaveTooltip() {
    if (!_isFirstVisit || _isOpening) return;
    // Something else lies on top, so look again in the next frame. This ends when the popup is on
    // top, or when the player opens another chest, after which FinishChestUnlocking starts it
    // anew.
    if (GetPopupService()->GetTopActivePopupId() != Id())
        return GetMonoService()->WaitForUpdateFrames(1, WhileAlive([this] { ShowLeaveTooltip(); }));
    _isFirstVisit = false;
    TooltipQueueData guide{.TooltipId = LeaveTooltip, .HighlightedElements = {View()->_closeButton->GetRect()}};
    // Highlight this button as well, because most players want to open the next chest.
    if (View()->_claimBtn->IsInteractable()) guide.HighlightedElements.push_back(View()->_claimBtn->GetRect());
    GetFeature<TooltipFeature>()->ShowTooltip(std::move(guide));
}

void ChestsPopupController::ShowInventoryState() {
    // This must be reset before UpdateList, because ShowCurrent preloads the next chest only if
    // none is being opened.
    _isOpening = false;
    _hold.reset();
    const auto view = View();
    const float seconds = view->_unlockScreenFadeDuration;
    view->_openingChest->GetObject().Hide();
    Tweens().Register(stage::Tween::Fade(view->_unlockScreen, 0, seconds));
    Tweens().Register(stage::Tween::Fade(view->_inventory, 1, seconds));
    view->_inventory->SetCatchesPointer(true);
    // Brings back the chest that ShowUnlockingState has made vanish.
    for (const Entry& chest : _chests) chest.View->SetVisibility(true);
    view->_closeButton->GetObject().Show();
    UpdateList();
}

}  // namespace Engine
