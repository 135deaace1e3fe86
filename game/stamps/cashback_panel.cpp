/*
 * Draws the jar from CashbackFeature's data and plays the scene after a purchase. The controller
 * keeps no copy of the data: Refresh reads it anew and redraws, while ShowStamp runs a queue in
 * which each step waits for the one before: unfold, add stamps, claim a full jar, fold.
 * _isExpanded links the two: while it is true, Refresh leaves the stamps and the lid alone. A
 * panel made for one purchase needs Init before its view loads, and calls back when the scene is
 * over.
 */
#include "game/stamps/cashback_panel.h"

#include <algorithm>
#include <cmath>

#include "content/gcLoyaltyProgram.pb.h"
#include "framework/core/operations_queue.h"
#include "framework/logs/debugger.h"
#include "framework/ui/popups/popup_controller.h"
#include "framework/ui/popups/popup_service.h"
#include "framework/ui/sound_service.h"
#include "framework/ui/widgets/timer_text.h"
#include "game/inventory/flights/fly_animation.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/lobby/lobby_tile.h"
#include "game/loyalty/loyalty_feature.h"
#include "game/stamps/cashback_feature.h"
#include "game/stamps/stamp_view.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/system/format.h"

namespace Engine {

// A picture of the jar, with coins in it unless it is empty.
class ChangeJarPicture final : public BaseEngineBehaviour {
public:
    void Show(std::int64_t cents) {
        _empty->SetActive(cents == 0);
        _filled->SetActive(cents > 0);
    }

private:
    stage::Ref<stage::Object> _empty, _filled;
    STAGE_DESCRIBE(ChangeJarPicture, (BaseEngineBehaviour), _empty, _filled)
};
STAGE_REGISTER(ChangeJarPicture);

// The unfolded panel: its stamps, and the jar with a lid and the amount inside.
class ExpandedState final : public BaseView<> {
public:
    // The prefab limits how many stamps a jar can have. With 8 places and 10 required stamps, this
    // logs an error, and Show leaves the panel as it was.
    bool HasPlaces(int stamps) const {
        if (std::ssize(_stamps) >= stamps) return true;
        Debugger::LogError("[View][Expanded] Not enough stamps in cashback prefab",
            stage::Format("Stamps: {0} Stamps Required: {1}", std::ssize(_stamps), stamps));
        return false;
    }
    // Sets everything at once, without animation. With 10 places, 8 required stamps and 3
    // collected, the first 3 are on, the next 5 are visible but off, and the last 2 are hidden.
    void Show(const CashbackData& jar) {
        if (!HasPlaces(jar.StampsRequired)) return;
        for (int i = 0; i < std::ssize(_stamps); ++i) {
            StampView& stamp = *_stamps[static_cast<std::size_t>(i)];
            stamp.GetObject().SetActive(i < jar.StampsRequired);
            stamp.SetOn(i < jar.StampCount);
        }
        ShowPot(jar.VoucherCents);
    }
    void PutLidOn() {
        _lid->SetAnchoredPosition({});
        _lid->SetLocalRotation({});
    }
    void TakeLidOff() {
        constexpr float Seconds = 0.3f;
        stage::Tween::MoveAnchored(*_lid, {48, 40}, Seconds).SetEase(stage::Ease::OutBack);
        stage::Tween::Rotate(*_lid, {0, 0, -24}, Seconds).SetEase(stage::Ease::OutBack);
    }
    void ShowPot(std::int64_t cents) {
        if (_jar) _jar->Show(cents);
        // The format goes into the placeholder: with $0.00, 1250 cents are passed as 12.5 and read
        // $12.50.
        _voucherPot->SetText(stage::Format("{0:" + _voucherTextFormat + "}", static_cast<float>(cents) / 100));
    }
    // Adds stamps until there are `count`. Calls back when the first new stamp is in place, or immediately if there is
    // none.
    void AddStamps(int count, const ResultCallback& onComplete) {
        bool isWaiting = false;
        for (int i = 0; i < std::min(count, static_cast<int>(std::ssize(_stamps))); ++i) {
            StampView& stamp = *_stamps[static_cast<std::size_t>(i)];
            if (stamp.IsOn()) continue;
            // All new stamps start together, but only the first reports back, so onComplete isn't
            // called once per stamp. With 3 stamps on and a count of 5, places 3 and 4 switch on,
            // and place 3 calls back.
            stamp.SwitchOn(isWaiting ? Callback() : [onComplete] { onComplete({}); });
            isWaiting = true;
        }
        if (!isWaiting) onComplete({});
    }

    // A button, and the dark area around the panel. A press on either closes the panel. Either may be null.
    stage::Ref<stage::Button> _collapseButton, _curtain;

private:
    stage::Ref<stage::Text> _voucherPot;
    stage::Ref<ChangeJarPicture> _jar;
    stage::Ref<stage::RectTransform> _lid;
    std::vector<stage::Ref<StampView>> _stamps;
    std::string _voucherTextFormat = "$0.00";

    STAGE_DESCRIBE(
        ExpandedState, (BaseView<>), _collapseButton, _curtain, _voucherPot, _jar, _lid, _stamps, _voucherTextFormat)
};
STAGE_REGISTER(ExpandedState);

class CashbackPanelView final : public SubView<> {
public:
    // The lobby tile. Null for a panel that is never folded.
    stage::Ref<LobbyTile> _collapsedState;
    stage::Ref<ChangeJarPicture> _picture;
    std::string _stampSeparator = "/";
    stage::Ref<ExpandedState> _expandedState;
    stage::Ref<ExtendedButton> _infoButton;
    stage::Ref<TimerText> _timerText;
    // Seconds.
    float _autoCloseTime = 2;
    stage::Ref<stage::RectTransform> _vouchersFlyFrom, _vouchersFlyTarget;
    std::int64_t _maxParticleAmount = 15;

    STAGE_DESCRIBE(CashbackPanelView, (SubView<>), _collapsedState, _picture, _stampSeparator, _expandedState,
        _infoButton, _timerText, _autoCloseTime, _vouchersFlyFrom, _vouchersFlyTarget, _maxParticleAmount)
};
REGISTER_SCREEN(CashbackPanelView, CashbackPanelController);

// Explains the jar. Shows how many vouchers the player has, and how many they can have at most.
class CashbackInfoPopup final : public BasePopupView<> {
public:
    void SetAmount(std::int64_t amount, std::int64_t voucherCap) {
        const auto dollars = [](std::int64_t cents) { return static_cast<float>(cents) / 100; };
        _vouchers->SetText(stage::Format("{0:$00.00} / {1:$00.00}", dollars(amount), dollars(voucherCap)));
    }

    stage::Ref<stage::Button> _closeBtn;

private:
    stage::Ref<stage::Text> _vouchers;
    STAGE_DESCRIBE(CashbackInfoPopup, (BasePopupView<>), _closeBtn, _vouchers)
};

class CashbackInfoPopupController final : public BasePopupController<CashbackInfoPopup> {
    void OnViewLoaded() override {
        // Without a tier there is no cap to read, so the popup shows 0.
        const auto* const tier = GetFeature<LoyaltyFeature>()->CurrentStatusData().Tier;
        View()->SetAmount(GetService<InventoryBingoService>()->GetAmount(ItemType::Voucher)->GetAmount(),
            tier ? tier->bonuses().vouchercentcap() : 0);
        Keep(View()->_closeBtn->OnClick.Subscribe([this] { View()->Close(); }));
    }
};
REGISTER_SCREEN(CashbackInfoPopup, CashbackInfoPopupController);

void CashbackPanelController::Init(bool isSalePopup, std::function<void()> onStampShown) {
    _isSalePopup = isSalePopup;
    _onStampShown = std::move(onStampShown);
    // Subscribe now rather than in OnViewLoaded: the purchase may be reported before the view has
    // loaded.
    FollowPurchases();
}

// Called either by Init or by OnViewLoaded, not by both: with two subscriptions, each purchase
// would be handled twice.
void CashbackPanelController::FollowPurchases() {
    Keep(GetFeature<CashbackFeature>()->OnPurchase.Subscribe(
        [this](const CashbackData&, bool isCustomMode) { OnPurchase(isCustomMode); }));
}

void CashbackPanelController::OnViewLoaded() {
    const auto jar = GetFeature<CashbackFeature>();
    const auto view = View();
    Keep(jar->OnInitialized.Subscribe([this] { Refresh(); }));
    // Leave an unfolded panel alone: it is showing how the jar empties.
    Keep(jar->OnClaimed.Subscribe([this] {
        if (!_isExpanded) Refresh();
    }));
    Keep(jar->OnDeactivateFeature.Subscribe([this] {
        Collapse();
        Refresh();
    }));
    if (!_onStampShown) FollowPurchases();
    if (view->_collapsedState)
        Keep(view->_collapsedState->OnPress().Subscribe([this] { _isExpanded ? Collapse() : Expand(false); }));
    for (const auto& button : {view->_expandedState->_collapseButton, view->_expandedState->_curtain})
        if (button) Keep(button->OnClick.Subscribe([this] { Collapse(); }));
    Keep(view->_infoButton->OnClick.Subscribe([this] {
        Collapse();
        GetPopupService()->Show(Create<CashbackInfoPopupController>(), PopupDisplayMode::OnTopShowPrevious);
    }));
    Refresh();
    // Open the panel if the jar is already full, and the player hasn't claimed its change yet.
    if (jar->Data().CanClaim && !_onStampShown) ShowStamp();
}

void CashbackPanelController::OnChildrenDisposed() {
    // A panel may be disposed of while it is unfolded, and is then still registered for the back
    // button.
    if (const auto back = GetService<IBackHandleService>()) back->Unregister(*this);
}

void CashbackPanelController::Refresh() {
    // Events can arrive before the view. Nothing is lost: OnViewLoaded calls Refresh itself.
    if (!ViewLoaded()) return;
    const CashbackData& jar = GetFeature<CashbackFeature>()->Data();
    View()->GetObject().SetActive(jar.IsActive && !jar.IsUsedUp());
    if (!jar.IsActive) return;
    CountStamps();
    // An unfolded panel may be in the middle of its scene. Redrawing it here would switch on new
    // stamps before AddStamps can, and close the lid while vouchers fly out.
    if (!_isExpanded) {
        View()->_expandedState->Show(jar);
        View()->_expandedState->PutLidOn();
    }
    View()->_timerText->GetObject().SetActive(jar.Recurrence.has_value());
    if (jar.Recurrence) View()->_timerText->SetTime(GetFeature<CashbackFeature>()->TimeLeft());
}

// Updates only the picture and the tile, for example to 3/8, so ShowStamp can call it in the
// middle of the scene.
void CashbackPanelController::CountStamps() {
    const CashbackData& jar = GetFeature<CashbackFeature>()->Data();
    if (View()->_picture) View()->_picture->Show(jar.VoucherCents);
    if (View()->_collapsedState)
        View()->_collapsedState->SetPlate(
            std::to_string(jar.StampCount) + View()->_stampSeparator + std::to_string(jar.StampsRequired));
}

// Only a panel for which IsShownBy is true plays the scene; others just redraw. A further purchase
// during the wait replaces _waiting, so a single scene adds the stamps of both.
void CashbackPanelController::OnPurchase(bool isCustomMode) {
    Collapse();
    if (!GetFeature<CashbackFeature>()->IsShownBy(*this)) return Refresh();
    // No Refresh before ShowStamp: a folded panel still has its old stamps on, and AddStamps
    // animates the difference.
    if (isCustomMode && !_isSalePopup && ViewLoaded()) return ShowStamp();
    // Wait until the player has opened the parcel and no popup is left.
    _waiting = GetPopupService()->OnNoMorePopupsToShow.Subscribe([this] {
        // Taking the subscription out of _waiting makes this happen once: it ends with this
        // callback. Until then the local keeps it, even if ShowStamp disposes of the panel.
        const auto waiting = std::move(_waiting);
        ShowStamp();
    });
}

void CashbackPanelController::ShowStamp() {
    // Without a view there is nothing to play, but a panel made for one purchase still has to be
    // disposed of.
    if (!ViewLoaded()) return OnStampAnimationComplete();
    // Each step has to call done, or the queue stops there with the panel open. That is why
    // Expand, Claim and Collapse call back even if they have nothing to do.
    CreateOperationQueue()
        .Then([this](const ResultCallback& done) { Expand(true, done); })
        .Then([this](const ResultCallback& done) {
            const CashbackData& jar = GetFeature<CashbackFeature>()->Data();
            CountStamps();
            View()->_expandedState->ShowPot(jar.VoucherCents);
            View()->_expandedState->AddStamps(jar.StampCount, done);
        })
        .Then([this](const ResultCallback& done) {
            // Show the full jar for a moment, so that the player can read the amount before the jar empties.
            constexpr double StandsFull = 1.2;
            if (!GetFeature<CashbackFeature>()->Data().CanClaim) return done({});
            GetTimerService()->StartTimer(StandsFull, stage::InAnyCase([done] { done({}); }));
        })
        .Then([this](const ResultCallback& done) { Claim(done); })
        .Then([this](const ResultCallback& done) {
            GetTimerService()->StartTimer(std::trunc(View()->_autoCloseTime), stage::InAnyCase([done] { done({}); }));
        })
        .Then([this](const ResultCallback& done) { Collapse(done); })
        .Finally([this](const Result<>&) { OnStampAnimationComplete(); })
        .Run("Stamp Auto Check Animation");
}

void CashbackPanelController::Expand(bool isAutomatic, ResultCallback onComplete) {
    const auto done = [onComplete = std::move(onComplete)] {
        if (onComplete) onComplete({});
    };
    // If the panel is already unfolded, keep it as it is, with or without its info button, and
    // call back at once.
    if (std::exchange(_isExpanded, true)) return done();
    View()->_infoButton->GetObject().SetActive(!isAutomatic);
    GetService<IBackHandleService>()->Register(*this, BackHandlePriority::Popup);
    View()->_expandedState->In(done);
}

void CashbackPanelController::Collapse(ResultCallback onComplete) {
    const auto done = [onComplete = std::move(onComplete)] {
        if (onComplete) onComplete({});
    };
    // Cleared before the animation starts, so a second call doesn't fold again, and the Refresh
    // below may reset the stamps and the lid.
    if (!std::exchange(_isExpanded, false)) return done();
    GetService<IBackHandleService>()->Unregister(*this);
    View()->_expandedState->Out(WhileAlive([this, done] {
        Refresh();
        done();
    }));
}

BackHandleResult CashbackPanelController::OnBackButtonPressed() {
    Collapse();
    return BackHandleResult::Handled;
}

void CashbackPanelController::Claim(const ResultCallback& onComplete) {
    const auto jar = GetFeature<CashbackFeature>();
    if (!jar->Data().CanClaim) return onComplete({});
    jar->Claim(InAnyCase([this, onComplete](const std::shared_ptr<PendingReward>& reward) {
        // The reward is null if the claim failed. Calling back anyway lets the queue go on and
        // fold the panel.
        if (!reward || IsDisposed()) return onComplete({});
        const auto& cents = reward->Items().container().currencies().vouchercents().data();
        reward->Deposit();
        View()->_expandedState->TakeLidOff();
        LetVouchersFly(cents.empty() ? 0 : cents[0].amount(), WhileAlive([this, onComplete](const Result<>& result) {
            // An unfolded panel ignores OnClaimed, so it has shown the full jar until now. Switch
            // to the data after the claim.
            View()->_expandedState->Show(GetFeature<CashbackFeature>()->Data());
            onComplete(result);
        }));
    }));
}

// Makes a voucher fly out of the jar for each dollar: at least one, and no more than _maxParticleAmount.
void CashbackPanelController::LetVouchersFly(std::int64_t cents, const ResultCallback& onComplete) {
    constexpr float Between = 0.1f;
    // Return before the clamp, which would make one voucher out of nothing.
    if (cents <= 0) return onComplete({});
    // 50 cents give 0, which is raised to 1; 730 give 7; 4000 give 40, which the default maximum
    // cuts to 15.
    const auto count = std::clamp<std::int64_t>(cents / 100, 1, View()->_maxParticleAmount);
    const stage::Vector3 from = View()->_vouchersFlyFrom->Position();
    for (std::int64_t i = 0; i < count; ++i) {
        const auto flight = Create<FlyFromToAnimationController>();
        flight->SetConfigAssetName("FlyCashbackVoucherAnimationGraphic");
        flight->InitAnimation(from, View()->_vouchersFlyTarget, View()->_expandedState->GetObject(), {}, {},
            Between * static_cast<float>(i));
    }
    // The time from the first start to the last: 0.6 seconds for 7 vouchers, 0 for one. It leaves
    // out the last flight itself, so onComplete may run while vouchers are still in the air.
    const float duration = Between * static_cast<float>(count - 1);
    GetSoundService()->LoadAndPlaySound("sfx_cling", duration);
    GetTimerService()->StartTimer(duration, stage::InAnyCase([onComplete] { onComplete({}); }), TimeMode::RealTime);
}

void CashbackPanelController::OnStampAnimationComplete() {
    Refresh();
    // Take the callback out before the call: it disposes of this panel, and must not run a second
    // time. Refresh comes first because the panel may be gone afterwards.
    if (const auto onStampShown = std::exchange(_onStampShown, {})) onStampShown();
}

}  // namespace Engine
