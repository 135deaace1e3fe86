// The button for chests in the top bar. It opens the player's chests, or the shop if there are none.
#include "framework/core/timer_service.h"
#include "framework/states/fsm.h"
#include "framework/ui/shown.h"
#include "framework/ui/widgets/extended_button.h"
#include "game/chests/chest_feature.h"
#include "game/guide/tooltip_feature.h"
#include "game/inventory/flights/currency_targets.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/lobby/hop.h"
#include "game/player/user_level_feature.h"
#include "game/session/server_time_service.h"
#include "game/session/state_ids.h"
#include "game/shop/counters/currency_button.h"
#include "game/shop/shop_feature.h"

namespace Engine {

// The states of the button, in the order in which its template lists them.
enum class ChestIconState { Default, MysteryReady };

// The shown number lives in _amount, and SetCount draws it. Both the controller's direct updates
// and the steps of a counting animation go through SetCount, so the icons always match the number.
class LobbyChestsButtonView final : public SubView<> {
public:
    // With OnlyShopLink, the button only leads to the shop. With OnlyInventory, it only leads to the player's own
    // chests.
    bool OnlyShopLink = false;
    bool OnlyInventory = false;

    const stage::Ref<ExtendedButton>& Button() const { return _button; }
    // Rewards fly to the whole view's target if the template names no special one.
    stage::Ref<stage::RectTransform> CurrencyFlyTarget() const {
        return _currencyFlyTarget ? _currencyFlyTarget : ViewTarget();
    }

    const stage::Ref<stage::Object>& ShownMeanwhile() const { return _shownDuringFlight; }

    std::int64_t StopCounting() { return _amount.Stop(); }
    // A count of 0 hides the number and shows the plus, except with OnlyInventory, where nothing
    // can be added from here. A count of 3 shows the number and hides the plus.
    void SetCount(std::int64_t count) {
        _amount.Set(count);
        SetShown(_plusIcon, count == 0 && !OnlyInventory);
        SetShown(_count, count > 0);
        if (_countText) _countText->SetText(std::to_string(count));
    }
    // The enum value is used as an index into the template's states, so both lists must keep the
    // same order.
    void SetIconState(ChestIconState state) { SetState(static_cast<int>(state)); }
    void HopForAttention() {
        constexpr int Hops = 4;
        constexpr float Pause = 1;
        const auto body = CurrencyFlyTarget();
        Tweens().Register(Hop(body, body->AnchoredPosition().y).Wait(Pause).SetLoops(Hops));
    }
    // Each step calls SetCount, so when counting up from 0 the plus gives way to the number as
    // soon as the first chest is counted.
    void CurrencyCountingAnimation(std::int64_t increment, float seconds, std::function<void()> onComplete) {
        _amount.Count(
            increment, seconds, [this](std::int64_t count) { SetCount(count); }, std::move(onComplete));
    }

private:
    // Finishes a running count while the view's parts still exist, because the last step draws
    // into them and whoever waits for onComplete must still be told.
    void OnBaseMonoDestroy() override {
        _amount.Stop();
        SubView::OnBaseMonoDestroy();
    }

    stage::Ref<ExtendedButton> _button;
    stage::Ref<stage::Object> _count;
    stage::Ref<stage::Text> _countText;
    stage::Ref<stage::Object> _plusIcon;
    stage::Ref<stage::RectTransform> _currencyFlyTarget;
    stage::Ref<stage::Object> _shownDuringFlight;
    CountingNumber _amount;

    STAGE_DESCRIBE(LobbyChestsButtonView, (SubView<>), OnlyShopLink, OnlyInventory, _button, _count, _countText,
        _plusIcon, _currencyFlyTarget, _shownDuringFlight)
};

// Three sources keep the button current: changes to the chest amount, changes to the free chest's
// claim, and a timer for the moment that chest is ready. All of them end in UpdateButtonState,
// which picks the icon and sets the timer again.
class LobbyChestsButtonController final : public BaseViewController<LobbyChestsButtonView> {
    void OnViewLoaded() override;
    void OnDispose() override;

    void RegisterFlyTargets();
    void HideWhileLocked();
    void UpdateCount();
    void UpdateButtonState();
    void ShowChestsTooltip();
    void OnClick();
    bool HasNoChests() const;
    // Returns the time until the next free chest, or nullopt if none is coming.
    std::optional<stage::Ticks> MysteryChestTimeLeft() const;

    // _timer runs until the next free chest is ready. _timerToolTip delays the guide. Either is
    // null if it was never needed.
    TimerPtr _timer, _timerToolTip;
    // Only used if the button was hidden at the start because the album was locked.
    stage::Subscription _unlocking;
};

REGISTER_SCREEN(LobbyChestsButtonView, LobbyChestsButtonController);

void LobbyChestsButtonController::OnViewLoaded() {
    // A link to the shop is pointless inside the open shop. Returning here also skips all
    // subscriptions and fly targets, so this view stays hidden and rewards don't fly to it.
    if (View()->OnlyShopLink && GetFeature<ShopFeature>()->IsShopPopupOpen()) return View()->GetObject().Hide();
    Keep(GetService<InventoryBingoService>()->Subscribe(
        ItemType::Chest, [this](const IItemAmountFeature&) { UpdateCount(); }));
    Keep(GetFeature<ChestFeature>()->OnTimedClaimUpdated.Subscribe([this] { UpdateButtonState(); }));
    Keep(View()->Button()->OnClick.Subscribe([this] { OnClick(); }));
    UpdateCount();
    RegisterFlyTargets();
    HideWhileLocked();
}

void LobbyChestsButtonController::OnDispose() {
    for (const TimerPtr& timer : {_timer, _timerToolTip})
        if (timer) timer->StopTimer();
}

// Wildcards land here too, but the counting function is bound to chests. A landing wildcard
// therefore moves the number only if chests are still missing from it; otherwise the animation is
// simply reported as done.
void LobbyChestsButtonController::RegisterFlyTargets() {
    const CurrencyTargetContext target{.TargetTransform = View()->CurrencyFlyTarget(),
        .ViewTransform = View()->GetRect(),
        .ShownMeanwhile = View()->ShownMeanwhile(),
        .CurrencyCountingAnimation = CountingOn(*View(), ItemType::Chest, GetService<InventoryBingoService>())};
    const auto targets = GetFeature<CurrencyAnimationEffectFeature>();
    Keep(targets->RegisterCurrencyTarget(ItemType::Chest, target));
    Keep(targets->RegisterCurrencyTarget(ItemType::Wildcard, target));
}

// The album can unlock when the player's level changes, so a hidden button checks again at each
// change until it may appear.
void LobbyChestsButtonController::HideWhileLocked() {
    const auto chests = GetFeature<ChestFeature>();
    if (!chests->Album.IsLocked()) return;
    View()->GetObject().Hide();
    _unlocking = GetFeature<UserLevelFeature>()->OnUserLevelChanged.Subscribe([this, chests](int) {
        if (chests->Album.IsLocked() || !View()) return;
        // One appearance is enough, so later level changes no longer reach this handler.
        _unlocking.End();
        View()->GetObject().Show();
        // UpdateButtonState does nothing while the album is locked, so the icon and the timer are
        // still to be set at this point.
        UpdateButtonState();
    });
}

// A button that only links to the shop counts as having no chests, whatever the player owns. Its
// click therefore leads to the shop, and its icon can announce the free chest.
bool LobbyChestsButtonController::HasNoChests() const {
    return View()->OnlyShopLink || GetFeature<ChestFeature>()->GetAmount() == 0;
}

// Turns the end of the cooldown into the time left by the server's clock. Zero or less means the
// chest is ready, which differs from nullopt, where there is nothing to wait for.
std::optional<stage::Ticks> LobbyChestsButtonController::MysteryChestTimeLeft() const {
    const auto cooldown = GetFeature<ChestFeature>()->Album.TimedClaimCooldown();
    return cooldown ? std::optional(GetService<ServerTimeService>()->TimeLeft(*cooldown)) : std::nullopt;
}

void LobbyChestsButtonController::UpdateCount() {
    const std::int64_t amount = GetFeature<ChestFeature>()->GetAmount();
    View()->SetCount(View()->OnlyShopLink ? 0 : amount);
    // Only start the guide at the button in the top bar. Other buttons lead only to the shop, or only to the player's
    // chests.
    if (amount > 0 && !View()->OnlyShopLink && !View()->OnlyInventory) {
        constexpr int DelayMS = 2000;
        // A further change within the two seconds starts the wait again, so the guide appears
        // once, after the last change.
        if (_timerToolTip) _timerToolTip->StopTimer();
        _timerToolTip =
            GetTimerService()->StartTimerMs(DelayMS, WhileAlive([this] { ShowChestsTooltip(); }), TimeMode::RealTime);
    }
    UpdateButtonState();
}

void LobbyChestsButtonController::ShowChestsTooltip() {
    // The amount may have started the timer while the album was locked and the button hidden, so
    // the lock is checked when the timer fires.
    if (IsDisposed() || GetFeature<ChestFeature>()->Album.IsLocked()) return;
    const auto guides = GetFeature<TooltipFeature>();
    guides->ShowTooltip({.TooltipId = "gc_chest_icon",
        .Priority = 9,
        .HighlightedElements = {View()->ViewTarget()},
        .DisplayOnPopup = false,
        .StateRestriction = true});
    if (guides->CheckShowTooltip("gc_chest_icon")) View()->HopForAttention();
}

void LobbyChestsButtonController::UpdateButtonState() {
    if (!View() || GetFeature<ChestFeature>()->Album.IsLocked()) return;
    if (View()->OnlyInventory) {
        // This button opens nothing but the player's chests, so it can't be pressed without any.
        // It also needs no timer, as it never announces the free chest.
        View()->Button()->SetInteractable(!HasNoChests());
        return View()->SetIconState(ChestIconState::Default);
    }
    const auto timeLeft = MysteryChestTimeLeft();
    const bool isReady = timeLeft && *timeLeft <= stage::Ticks::zero();
    // Owned chests take precedence: the ready icon appears only when a click would lead to the
    // shop, where the free chest is claimed.
    View()->SetIconState(isReady && HasNoChests() ? ChestIconState::MysteryReady : ChestIconState::Default);
    // At most one timer runs at a time. The old one goes even if no new one follows, such as when
    // the chest has become ready.
    if (_timer) std::exchange(_timer, nullptr)->StopTimer();
    if (!timeLeft || isReady) return;
    // Rounded up so that the timer doesn't fire too early. With 0.4 ms left it waits 1 ms; rounded
    // down, it would wait 0 ms and could find the chest not ready yet.
    _timer = GetTimerService()->StartTimerMs(std::chrono::ceil<std::chrono::milliseconds>(*timeLeft).count(),
        WhileAlive([this] { UpdateButtonState(); }), TimeMode::RealTime);
}

void LobbyChestsButtonController::OnClick() {
    // Don't open chests during the car ride after a round: the rewards of the round come first.
    if (Fsm()->CurrentState()->Is(StateId::EndGame) || GetFeature<ChestFeature>()->IsChestsInventoryPopupOpen()) return;
    // Open the shop if the player has no chests: there they can claim the free chest.
    if (HasNoChests()) GetFeature<ShopFeature>()->ShowShopPopup(ShopType::Chests);
    else GetFeature<ChestFeature>()->ShowPopup(ChestPopupDisplayMode::Inventory);
}

}  // namespace Engine
