/*
 * Fills the widgets beside the packs and plays what happens in them after a purchase or a claim.
 * Each controller reads the features and services once its view has loaded, and hands the result
 * to the view. Later changes arrive through subscriptions, timers and outside calls. A purchase
 * can be announced before a view exists, so the methods for it check View() first and leave the
 * rest to OnViewLoaded. Both purchase animations need PurchaseAnimationContainer to be set
 * beforehand. The sale banner needs Init before it loads, because the name of its asset comes from
 * the sale.
 */
#include "game/shop/view/shop_widgets.h"

#include "framework/logs/debugger.h"
#include "framework/texts/text_formatter.h"
#include "framework/ui/popups/system_alerts_service.h"
#include "framework/ui/shown.h"
#include "framework/ui/sound_service.h"
#include "framework/ui/widgets/extended_button.h"
#include "framework/ui/widgets/timer_text.h"
#include "game/boosters/timed_booster.h"
#include "game/boosters/timed_booster_feature.h"
#include "game/chests/chest_feature.h"
#include "game/inventory/flights/currency_effects.h"
#include "game/inventory/flights/currency_targets.h"
#include "game/inventory/flights/fly_animation.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/inventory/items_by_id.h"
#include "game/lobby/hop.h"
#include "game/round/power_ups_feature.h"
#include "game/session/server_time_service.h"
#include "game/shop/view/shop_sale_banner_view.h"
#include "protocol/cmdDataShopGet.pb.h"
#include "protocol/sharedPackagesAndItems.pb.h"
#include "stage/motion/tween.h"
#include "stage/screen/image.h"
#include "stage/widgets/idle_animations.h"

namespace Engine {

// Boosters

// The view has two states: 1 while the daub alert is running, 0 while it isn't.
class ShopBoostersInventoryView final : public SubView<> {
public:
    void SetRunning(bool isRunning) {
        SetState(isRunning);
        _timerText->GetObject().SetActive(isRunning);
    }
    void AnimateIconScale() { _iconScaleAnimation.Animate(); }

    stage::Ref<TimerText> _timerText;
    stage::Ref<stage::Object> Icon;

private:
    void OnWake() override {
        BaseView::OnWake();
        // The scale animation needs the icon's transform, so it is built here and not where the
        // member is declared.
        _iconScaleAnimation = {&Icon->GetTransform(), _iconScaleAnimationDuration, _iconScaleAnimationAmount};
        // Start without a timer. UpdateBoostersCount in the controller turns it on if the alert is
        // active.
        SetRunning(false);
    }

    float _iconScaleAnimationDuration = 0.3f, _iconScaleAnimationAmount = 1.2f;
    ScaleUpDownAnimationController _iconScaleAnimation;

    STAGE_DESCRIBE(ShopBoostersInventoryView, (SubView<>), _timerText, Icon, _iconScaleAnimationDuration,
        _iconScaleAnimationAmount)
};
REGISTER_SCREEN(ShopBoostersInventoryView, ShopBoostersInventoryController);

void ShopBoostersInventoryController::OnViewLoaded() { UpdateBoostersCount(); }

void ShopBoostersInventoryController::UpdateBoostersCount() {
    // Nothing is lost by returning here, because OnViewLoaded calls this method again.
    if (!View()) return;
    const TBDaubAlert& alert = GetFeature<TimedBoosterFeature>()->DaubAlert();
    View()->SetRunning(alert.IsBoosterActive());
    if (!alert.IsBoosterActive()) return;
    // The view may be gone by the time the countdown ends, hence the second check of View().
    _countdown.Show(alert.Booster(), View()->_timerText, [this] {
        if (View()) View()->SetRunning(false);
    });
}

void ShopBoostersInventoryController::AnimatePurchase(
    stage::Vector3 flyFrom, std::shared_ptr<const stage::Sprite> sprite, float delay) {
    // Skip the animation if the widget is still loading. It will show the new time anyway.
    if (!View()) return;
    // The flight ends at the icon, which then swells for a moment. WhileAlive guards the callback,
    // because the flight may outlast this controller.
    const auto flight = Create<FlyFromToAnimationController>();
    flight->SetConfigAssetName("BoosterPurchaseAnimation");
    flight->InitAnimation(flyFrom, &View()->Icon->GetTransform(), *PurchaseAnimationContainer, std::move(sprite),
        WhileAlive([this] { View()->AnimateIconScale(); }), delay);
}

// Power-ups

class ShopPowerupsInventoryPowerupView final : public BaseView<> {
public:
    // Sets how many power-ups of this kind the player has. The number includes power-ups that are still flying to the
    // bag.
    void SetHeld(std::int64_t held) {
        _held = held;
        ShowCount();
    }
    void Expect() {
        // A power-up that has been bought is already part of _held, so this takes it out of the
        // visible number until Land. Each call needs exactly one Land.
        ++_expected;
        ShowCount();
    }
    void Land() {
        --_expected;
        ShowCount();
        _iconScaleAnimation.Animate();
        _textScaleAnimation.Animate();
    }

    stage::Ref<stage::Image> Icon;
    // The member has the same name as its type, so the type needs Engine:: in front.
    Engine::PowerUpType PowerUpType{};

private:
    void OnWake() override {
        BaseView::OnWake();
        _iconScaleAnimation = {&Icon->GetTransform(), _iconScaleAnimationDuration, _iconScaleAnimationAmount};
        _textScaleAnimation = {&_countText->GetTransform(), _textScaleAnimationDuration, _textScaleAnimationAmount};
    }
    void ShowCount() {
        // With 5 held and 2 bought, _held becomes 7 and _expected 2. The text stays at 5 and goes
        // to 6 and 7 as they land. This needs the purchase to be in _held before Expect is called,
        // or the number dips for a while.
        const std::int64_t count = _held - _expected;
        // With a limit of 99, an amount of 99 is shown as 99 and 100 as 99+.
        const bool isMany = count > _maxDisplayLimit;
        _countText->SetText(std::to_string(isMany ? _maxDisplayLimit : count) + (isMany ? _maxLimitSuffix : ""));
        _countText->SetAlignment(isMany ? stage::HorizontalAlignment::Right : stage::HorizontalAlignment::Center,
            stage::VerticalAlignment::Middle);
        // A kind that the player doesn't have is dimmed, also while the first one is still on its
        // way.
        Icon->SetAlpha(count > 0 ? 1 : 0.35f);
    }

    stage::Ref<stage::Text> _countText;
    float _iconScaleAnimationDuration = 0.3f, _iconScaleAnimationAmount = 1.2f;
    float _textScaleAnimationDuration = 0.3f, _textScaleAnimationAmount = 1.2f;
    int _maxDisplayLimit = 99;
    std::string _maxLimitSuffix = "+";
    ScaleUpDownAnimationController _iconScaleAnimation, _textScaleAnimation;
    std::int64_t _held = 0, _expected = 0;

    STAGE_DESCRIBE(ShopPowerupsInventoryPowerupView, (BaseView<>), Icon, PowerUpType, _countText,
        _iconScaleAnimationDuration, _iconScaleAnimationAmount, _textScaleAnimationDuration, _textScaleAnimationAmount,
        _maxDisplayLimit, _maxLimitSuffix)
};
STAGE_REGISTER(ShopPowerupsInventoryPowerupView);

class ShopPowerupsInventoryView final : public SubView<> {
public:
    using Powerups = std::vector<stage::Ref<ShopPowerupsInventoryPowerupView>>;

    void ShowTotal(const stage::Ref<stage::Text>& text, std::int64_t total) const {
        text->SetText(TextFormatter.GetFormattedString({std::to_string(total)}));
    }

    stage::Ref<stage::Text> _basicCountText, _advancedCountText, _uniqueCountText;
    Foundation::TextFormatter TextFormatter;
    Powerups BasicPowerups, AdvancedPowerups, UniquePowerups;

    STAGE_DESCRIBE(ShopPowerupsInventoryView, (SubView<>), _basicCountText, _advancedCountText, _uniqueCountText,
        TextFormatter, BasicPowerups, AdvancedPowerups, UniquePowerups)
};
REGISTER_SCREEN(ShopPowerupsInventoryView, ShopPowerupsInventoryController);

void ShopPowerupsInventoryController::OnViewLoaded() {
    // The subscription brings later changes. The direct call after it fills in what the player has
    // now.
    Keep(GetService<InventoryBingoService>()->Subscribe(
        ItemType::PowerUp, [this](const IItemAmountFeature&) { UpdateCounts(); }));
    UpdateCounts();
}

void ShopPowerupsInventoryController::UpdateCounts() {
    const auto held = std::dynamic_pointer_cast<PowerUpItemFeature>(
        GetService<InventoryBingoService>()->GetItemFeature(ItemType::PowerUp));
    const auto show = [&](const ShopPowerupsInventoryView::Powerups& row, const stage::Ref<stage::Text>& text) {
        // The total includes power-ups that are still flying, so it jumps at once while the
        // numbers on the icons wait.
        std::int64_t total = 0;
        for (const auto& powerup : row) {
            const std::int64_t amount = held->GetAmount(PowerUpTypeUtils::ToId(powerup->PowerUpType));
            powerup->SetHeld(amount);
            total += amount;
        }
        View()->ShowTotal(text, total);
    };
    show(View()->BasicPowerups, View()->_basicCountText);
    show(View()->AdvancedPowerups, View()->_advancedCountText);
    show(View()->UniquePowerups, View()->_uniqueCountText);
}

void ShopPowerupsInventoryController::AnimatePurchase(PowerUpType type, stage::Vector3 flyFrom, float delay) {
    // Skip the animation if the bag is still loading. It will show the new numbers anyway.
    if (!View()) return;
    // Look through the three rows for the view of this kind. If no row has it, nothing happens,
    // not even the sound.
    for (const auto* row : {&View()->BasicPowerups, &View()->AdvancedPowerups, &View()->UniquePowerups})
        for (const auto& powerup : *row) {
            if (powerup->PowerUpType != type) continue;
            GetSoundService()->LoadAndPlaySound("sfx_powerupPurchaseLand", delay);
            // This comes before the flight, so that the number is held back during the delay too.
            powerup->Expect();
            const auto flight = Create<FlyFromToAnimationController>();
            flight->SetConfigAssetName("PowerupPurchaseAnimation");
            flight->InitAnimation(
                flyFrom, &powerup->Icon->GetTransform(), *PurchaseAnimationContainer, powerup->Icon->GetSprite(),
                [powerup] {
                    // The callback holds the view of the power-up and not the controller, so it
                    // checks that this view still exists.
                    if (powerup) powerup->Land();
                },
                delay);
            // One call stands for one power-up, so stop at the first match.
            return;
        }
}

// The free chest

class ShopMysteryChestView final : public SubView<> {
public:
    // The values are passed to SetState as numbers, so their order has to match the states in the
    // layout.
    enum class MysteryClaimState { Claim, Cooldown };

    stage::Ref<ExtendedButton> _claimBtn;
    stage::Ref<TimerText> _cooldownTimer;
    stage::Ref<stage::Image> _chest;

    void ShowState(MysteryClaimState state) {
        SetState(static_cast<int>(state));
        // End the earlier hop first. Otherwise a second call with Claim would leave two loops
        // moving the same chest.
        StopIdleAnimation();
        if (state != MysteryClaimState::Claim) return;
        constexpr float Pause = 3;
        // The pause is part of the loop, so the chest rests before every hop, the first one
        // included.
        const auto hop = stage::Tween::Sequence().Wait(Pause).Append(Hop(_chest->GetRect()));
        _idle = Tweens().Register(stage::PauseWhenIdle(hop.SetLoops(stage::Tween::Endless)));
    }
    // Killing the tween can leave the chest in the middle of a hop, so its place and size are
    // reset as well.
    void StopIdleAnimation() {
        _idle.Kill();
        _chest->GetRect()->SetAnchoredPosition({});
        _chest->GetRect()->SetLocalScale({1, 1, 1});
    }

private:
    stage::Tween _idle;

    STAGE_DESCRIBE(ShopMysteryChestView, (SubView<>), _claimBtn, _cooldownTimer, _chest)
};
REGISTER_SCREEN(ShopMysteryChestView, ShopMysteryChestController);

void ShopMysteryChestController::OnViewLoaded() {
    Keep(View()->_claimBtn->OnClick.Subscribe([this] { OnClaim(); }));
    Keep(GetFeature<ChestFeature>()->OnTimedClaimUpdated.Subscribe([this] { ShowCooldown(); }));
    ShowCooldown();
}

void ShopMysteryChestController::ShowCooldown() {
    using enum ShopMysteryChestView::MysteryClaimState;
    // There are three cases. No value means that no free chest is left, 0 or a time that has
    // passed means that one can be claimed, and a later time means that the player has to wait.
    const auto endsAt = GetFeature<ChestFeature>()->Album.TimedClaimCooldown();
    // Show nothing if there are no more free chests.
    if (!endsAt) return View()->EnableStates(false);
    const stage::Ticks left = GetService<ServerTimeService>()->TimeLeft(*endsAt);
    const bool isDue = *endsAt == 0 || left <= stage::Ticks::zero();
    View()->ShowState(isDue ? Claim : Cooldown);
    // When the timer ends, the chest becomes claimable without another look at the album.
    if (!isDue) View()->_cooldownTimer->SetTime(left, WhileAlive([this] { View()->ShowState(Claim); }));
}

// Claims the chest that is inside the mystery chest. The player has it as soon as the server answers; the rest is
// animation.
void ShopMysteryChestController::OnClaim() {
    // The hop moves the same picture that Reveal shakes later.
    View()->StopIdleAnimation();
    ShowLoadingScreen();
    GetFeature<ChestFeature>()->Album.ClaimTimedClaim(WhileAlive([this](const Result<std::string>& chest) {
        // Do this for every answer. If the chest is still due, for example after a failure, it
        // starts the hop again.
        ShowCooldown();
        // If there is a chest to show, the loading screen stays until the request for its picture
        // has ended. Data() is read only if the claim hasn't failed.
        if (chest.Failed() || chest.Data().empty()) HideLoadingScreen();
        if (chest.Failed()) return GetService<ISystemAlertsService>()->ShowSmartAlertMessage();
        if (chest.Data().empty()) return RemoveIfLast();
        pellavo::Item item;
        item.set_id(chest.Data());
        GetFeature<ChestFeature>()->LoadItemSprite(
            item, Style::Default, WhileAlive([this](const Result<stage::Sprite>& picture) {
                HideLoadingScreen();
                // Without a picture the reveal is skipped. The player has the chest all the same.
                if (picture.HasData()) Reveal(picture.SharedData());
                else RemoveIfLast();
            }));
    }));
}

// Turns the mystery chest into the chest that was inside. That chest then flies to the player's chests, still closed.
void ShopMysteryChestController::Reveal(std::shared_ptr<const stage::Sprite> chest) {
    // The mystery chest shakes for 0.7 seconds, then the new chest appears and shakes in turn.
    // After another 1.2 seconds, at 1.9, it flies away.
    constexpr float ShakeSeconds = 0.7f, LookSeconds = 1.2f, FlightSeconds = 0.6f;
    static constexpr stage::Vector3 ShakeAmount{0.2f, 0.2f, 0};
    const auto& picture = View()->_chest;
    const auto shake = [this, picture] {
        Tweens().Register(stage::Tween::PunchScale(picture, ShakeAmount, ShakeSeconds, 4));
    };
    const auto show = [this, shake, picture, chest] {
        picture->SetSprite(chest);
        GetSoundService()->LoadAndPlaySound("sfx_dp_chestMore");
        shake();
    };
    // The mystery picture is read here, while it is still on the widget. By the time the lambda
    // runs, show has replaced it.
    const auto fly = [this, picture, chest, mystery = picture->GetSprite()] {
        picture->SetSprite(mystery);
        if (const auto flight = GetFeature<CurrencyAnimationEffectFeature>()->MakeEffect(ItemType::Chest))
            flight->StartEffect({.ParticleAmount = 1,
                .CurrencyAmount = 1,
                .Origin = picture->GetRect(),
                .EffectDuration = FlightSeconds,
                .CustomSprite = chest});
        // This may hide the widget, so it comes after the start of the flight, which begins at the
        // widget's picture.
        RemoveIfLast();
    };
    shake();
    GetTimerService()->StartTimer(ShakeSeconds, WhileAlive(show));
    GetTimerService()->StartTimer(ShakeSeconds + LookSeconds, WhileAlive(fly));
}

void ShopMysteryChestController::RemoveIfLast() {
    // Any value means that another chest follows, even 0, which says that it is due now.
    if (GetFeature<ChestFeature>()->Album.TimedClaimCooldown()) return;
    View()->GetObject().Hide();
    // The owner may get rid of the widget in this call, so nothing should use the view after it.
    if (OnLastTaken) OnLastTaken(View()->GetObject());
}

// Sales

REGISTER_SCREEN(ShopSaleBannerView, ShopSaleBannerController);

void ShopSaleBannerView::SetTime(stage::Ticks timeLeft, std::function<void()> onTimerEnd) {
    // With no time left, the timer's group is hidden and onTimerEnd is dropped without being
    // called.
    const bool isCounting = timeLeft > stage::Ticks::zero();
    SetShown(_timerGroup, isCounting);
    if (_timerText && isCounting) _timerText->SetTime(timeLeft, std::move(onTimerEnd));
}

void ShopSaleBannerController::Init(const pellavo::ShopGetResponse::Shop::Sale& sale) {
    SetConfigAssetName(sale.assetname());
    _endsAt = sale.timerange().endsat();
}

void ShopSaleBannerController::OnViewLoaded() {
    // An end of 0 or less stands for a sale without a timer: SetTime gets zero and hides the
    // group.
    View()->SetTime(_endsAt > 0 ? GetService<ServerTimeService>()->TimeLeft(_endsAt) : stage::Ticks::zero());
}

}  // namespace Engine
