// Counters in the top bar, such as those for coins, gems and vouchers.
#include "framework/texts/text_formatter.h"
#include "framework/ui/shown.h"
#include "framework/ui/widgets/timer_text.h"
#include "game/boosters/booster_countdown.h"
#include "game/boosters/timed_booster.h"
#include "game/boosters/timed_booster_feature.h"
#include "game/inventory/currency_features.h"
#include "game/inventory/flights/currency_effects.h"
#include "game/inventory/flights/currency_targets.h"
#include "game/shop/counters/currency_button.h"
#include "stage/screen/image.h"

namespace Engine {

// These four counters behave alike and differ only in item and shop tab. Each still needs its own
// view type, because REGISTER_SCREEN pairs a controller with a view by type.
class LobbyCoinBtnView final : public CurrencyButtonViewBase {
    STAGE_DESCRIBE(LobbyCoinBtnView, (CurrencyButtonViewBase))
};
class LobbyBingoCreditBtnView final : public CurrencyButtonViewBase {
    STAGE_DESCRIBE(LobbyBingoCreditBtnView, (CurrencyButtonViewBase))
};
class LobbyPowerUpBtnView final : public CurrencyButtonViewBase {
    STAGE_DESCRIBE(LobbyPowerUpBtnView, (CurrencyButtonViewBase))
};
class LobbyGemsBtnView final : public CurrencyButtonViewBase {
    STAGE_DESCRIBE(LobbyGemsBtnView, (CurrencyButtonViewBase))
};

using CoinWidgetController = CurrencyWidgetController<LobbyCoinBtnView, ItemType::Coins, ShopType::Coins>;
using BingoCreditBtnWidgetController =
    CurrencyWidgetController<LobbyBingoCreditBtnView, ItemType::BingoCredits, ShopType::BingoCredits>;
using PowerUpBtnWidgetController = CurrencyWidgetController<LobbyPowerUpBtnView, ItemType::PowerUp, ShopType::Powerups>;
using GemsBtnWidgetController = CurrencyWidgetController<LobbyGemsBtnView, ItemType::Gems, ShopType::Gems>;

REGISTER_SCREEN(LobbyCoinBtnView, CoinWidgetController);
REGISTER_SCREEN(LobbyBingoCreditBtnView, BingoCreditBtnWidgetController);
REGISTER_SCREEN(LobbyPowerUpBtnView, PowerUpBtnWidgetController);
REGISTER_SCREEN(LobbyGemsBtnView, GemsBtnWidgetController);

// Aces

class LobbyAceBtnView final : public CurrencyButtonViewBase {
    STAGE_DESCRIBE(LobbyAceBtnView, (CurrencyButtonViewBase))
};

// There is no shop tab for aces, hence ShopType::None. The base class sets the counter up as
// usual, and it is then hidden if the feature is off.
class AceWidgetController final : public CurrencyWidgetController<LobbyAceBtnView, ItemType::Ace, ShopType::None> {
    void OnViewLoaded() override {
        CurrencyWidgetController::OnViewLoaded();
        if (!GetFeature<AceFeature>()->IsFeatureEnabled()) View()->GetObject().Hide();
    }
};
REGISTER_SCREEN(LobbyAceBtnView, AceWidgetController);

// Vouchers, which are counted in cents

class LobbyVoucherBtnView final : public CurrencyButtonViewBase {
public:
    void SetCurrencyAmount(std::int64_t amount) override {
        // The base class must run first: it stores the number that counting starts from. The text
        // it writes is in cents and is replaced by the next line.
        CurrencyButtonViewBase::SetCurrencyAmount(amount);
        // An amount of 250 reaches the formatter as 2.5. The division is done in float, so the
        // cents aren't cut off.
        if (_amountText) _amountText->SetText(_voucherFormatter.GetFormattedString({static_cast<float>(amount) / 100}));
    }

private:
    // Comes from the template, which thereby decides how the amount is written.
    TextFormatter _voucherFormatter;

    STAGE_DESCRIBE(LobbyVoucherBtnView, (CurrencyButtonViewBase), _voucherFormatter)
};
using VoucherBtnWidgetController = CurrencyWidgetController<LobbyVoucherBtnView, ItemType::Voucher, ShopType::None>;
REGISTER_SCREEN(LobbyVoucherBtnView, VoucherBtnWidgetController);

// Spins of the wheels in a room: their counter is only visible while they arrive

class LobbyWheelBtnView final : public CurrencyButtonViewBase, public ISpinCounter {
public:
    // Shows the group for the wheel that the spins belong to, and hides both for any other id. The
    // number is then set as in the other counters.
    void SetCurrencyAmountWithId(std::int64_t amount, const std::string& id) override {
        SetShown(_highWheelGroup, id == "high");
        SetShown(_lowWheelGroup, id == "low");
        SetCurrencyAmount(amount);
    }

private:
    stage::Ref<stage::Object> _highWheelGroup, _lowWheelGroup;

    STAGE_DESCRIBE(LobbyWheelBtnView, (CurrencyButtonViewBase), _highWheelGroup, _lowWheelGroup)
};

class WheelWidgetController final
    : public CurrencyWidgetController<LobbyWheelBtnView, ItemType::Wheel, ShopType::None> {
    // Changes of the balance are ignored, both at the start and later. This counter gets its
    // number together with the id of a wheel, which a plain update doesn't carry.
    void OnUpdate(const IItemAmountFeature&) override {}
};
REGISTER_SCREEN(LobbyWheelBtnView, WheelWidgetController);

// The daub alert, a booster: its counter shows how much time is left

class LobbyTimedBoosterBtnView final : public CurrencyButtonViewBase {
public:
    // The counter shows time, not an amount, so numbers from the base class, such as the steps of
    // a count, must not reach the text.
    void SetCurrencyAmount(std::int64_t) override {}

    // Beginners have the daub alert for free: it doesn't run out, and can't be bought.
    void SetUnlimited() { Show(true, 1, false); }
    // The bar is full if a day or more is left.
    void SetDaubAlertTime(stage::Ticks timeLeft) {
        using Days = std::chrono::duration<float, std::chrono::days::period>;
        // The bar's fill is the time left in days, as a fraction: 6 hours give 0.25 and 12 hours
        // give 0.5. The float type matters, since whole days would turn both into 0.
        Show(true, std::chrono::duration_cast<Days>(timeLeft).count(), true);
    }
    void SetBoosterNotAvailable() { Show(false, 0, true); }
    const stage::Ref<TimerText>& TimeLeft() const { return _timerText; }

private:
    // There are three cases. Active and for sale shows the time running out; active but not for
    // sale is the unlimited one, with a full bar and a disabled button; inactive shows the offer
    // to buy, with an empty bar.
    void Show(bool isActive, float progress, bool canBeBought) {
        if (_progressBar) _progressBar->SetFillAmount(progress);
        SetShown(_activeState, isActive);
        SetShown(_purchaseState, !isActive);
        SetShown(_runsOut, isActive && canBeBought);
        if (_button) _button->SetEnabled(canBeBought);
    }

    stage::Ref<stage::Image> _progressBar;
    stage::Ref<stage::Object> _purchaseState, _activeState;
    // Visible while the daub alert is active and will run out.
    stage::Ref<stage::Object> _runsOut;
    // Handed to the controller's countdown, which needs it for as long as the booster runs.
    stage::Ref<TimerText> _timerText;

    STAGE_DESCRIBE(LobbyTimedBoosterBtnView, (CurrencyButtonViewBase), _progressBar, _purchaseState, _activeState,
        _runsOut, _timerText)
};

// The amount in an update is only used as a signal here. What the counter shows is read from the
// daub alert itself.
class TimedBoosterBtnWidgetController final
    : public CurrencyWidgetController<LobbyTimedBoosterBtnView, ItemType::TimeBoost, ShopType::Boosters> {
    void OnUpdate(const IItemAmountFeature&) override;
    void CurrencyAnimationSubscribe() override;

    // A member, so that it lives as long as the controller whose callback it holds.
    BoosterCountdown _countdown;
};
REGISTER_SCREEN(LobbyTimedBoosterBtnView, TimedBoosterBtnWidgetController);

// The free alert is checked first, so a beginner sees the unlimited state whether or not a booster
// is available as well. Only after both checks is there a booster whose time can be shown.
void TimedBoosterBtnWidgetController::OnUpdate(const IItemAmountFeature&) {
    const TBDaubAlert& alert = GetFeature<TimedBoosterFeature>()->DaubAlert();
    if (alert.HasFreeDaubAlert()) return View()->SetUnlimited();
    if (!alert.IsAvailable()) return View()->SetBoosterNotAvailable();
    // Sets the bar to the time left at this moment. The countdown below takes over the text.
    View()->SetDaubAlertTime(alert.Booster()->TimeLeft());
    _countdown.Show(alert.Booster(), View()->TimeLeft(), [this] {
        // When the time is up the counter offers the purchase again. The view is checked because
        // it may be gone by then.
        if (View()) View()->SetBoosterNotAvailable();
    });
}

// Replaces the base class's target for an item type with a handler for booster effects, since it
// takes the effect's booster to tell whether it belongs to this counter.
void TimedBoosterBtnWidgetController::CurrencyAnimationSubscribe() {
    Keep(GetFeature<CurrencyAnimationEffectFeature>()->RegisterCurrencyTarget(
        [this](const std::shared_ptr<TimedBoosterAnimEffectController>& effect) {
            // Effects of other boosters are left alone. For the daub alert, the effect continues
            // to this counter without a counting function, because there is no number to count up.
            if (effect->Booster->Origin == "daubAlert")
                effect->ContinueEffect({.TargetTransform = View()->ViewTarget(),
                    .ViewTransform = View()->GetRect(),
                    .ShownMeanwhile = View()->ShownMeanwhile()});
        }));
}

}  // namespace Engine
