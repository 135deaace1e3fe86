/*
 * Drives the three stages of the popup. The box office and the daily wheel make one claim and then
 * leave; the golden wheel stays for more spins until the player closes it or a spin fails. The
 * wheel stages hand WheelOfFortuneController a function that makes the claim, and a second one
 * that runs with the result. Leave then takes the stage out and calls OnDone, through which the
 * popup moves on.
 */
#include "game/daily/daily_stages.h"

#include <algorithm>

#include "content/gcDailyClaim.pb.h"
#include "content/gcLoyaltyProgram.pb.h"
#include "content/gcMain.pb.h"
#include "framework/texts/currency_utils.h"
#include "framework/ui/popups/toaster_service.h"
#include "framework/ui/sound_service.h"
#include "game/catalogue/game_content_feature.h"
#include "game/catalogue/shop_pack.h"
#include "game/inventory/inventory_bingo_service.h"
#include "game/loyalty/bonus_popup.h"
#include "game/loyalty/loyalty_feature.h"
#include "game/payments/purchase_result.h"
#include "game/player/level_tier_feature.h"
#include "game/stamps/cashback_feature.h"
#include "stage/scene/object.h"
#include "stage/system/format.h"

namespace Engine {

REGISTER_SCREEN(DailyClaimVcView, DailyClaimVcController);
REGISTER_SCREEN(DailySpinView, DailySpinController);
REGISTER_SCREEN(GoldenSpinView, GoldenSpinController);

// The box office

void DailyClaimVcView::CountTo(std::int64_t coins, std::int64_t credits) {
    // The text is set to 0 at once, because the tween waits for its delay and the old text would
    // show until then. With the default values the count starts at 0.2 and ends at 1.0.
    const auto count = [this](const stage::Ref<stage::Text>& text, std::int64_t amount) {
        text->SetText("0");
        Tweens().Register(stage::Tween::Value(0, amount, _counterAnimationDuration,
            [text](std::int64_t shown) { text->SetText(CurrencyUtils::InFull(shown)); })
                              .SetDelay(_counterAnimationDelay)
                              .SetTarget(text.Get()));
    };
    count(_coinTextAmount, coins);
    count(_bcTextAmount, credits);
}

void DailyClaimVcController::OnViewLoaded() {
    const auto feature = GetFeature<DailyClaimFeature>();
    const DailyClaimVcData today = feature->GetDailyClaimVcData();
    View()->CountTo(today.FinalCoins, today.FinalCredits);
    Keep(View()->_infoBtn->OnClick.Subscribe(
        [feature] { feature->ShowDailyClaimInfoPopup(LevelTierLoyaltyBonusType::VcBonus); }));
    // If the server refuses, an alert tells the player, and the popup goes on to the wheel.
    Keep(View()->_claimBtn->WhenPressed(
        *this, *View()->_rewards,
        [this, feature](const RewardCallback& done) {
            // done gets the answer in either case, so that the button learns of a refusal too.
            // goOn leaves the stage after a refusal; after a success the last argument of
            // WhenPressed does. WhileAlive guards goOn, since the answer can arrive when this
            // controller is gone.
            feature->ClaimDailyVc([done, goOn = WhileAlive([this] { Leave(); })](const auto& reward) mutable {
                done(reward);
                if (!reward) goOn();
            });
        },
        [this] { Leave(); }));
}

// The daily wheel

void DailySpinController::OnViewLoaded() {
    const auto feature = GetFeature<DailyClaimFeature>();
    _wheel = Create<WheelOfFortuneController>(feature->DailyWheel());
    _wheel->Initialize(*View()->_wheelOfFortuneView);
    Keep(View()->_infoBtn->OnClick.Subscribe(
        [feature] { feature->ShowDailyClaimInfoPopup(LevelTierLoyaltyBonusType::DailySpinBonus); }));
    Keep(View()->_claimBtn->OnClick.Subscribe([this] { Spin(); }));
    ShowBonus();
}

// Adds the loyalty share and the row for the player's level tier: 10 and 25 give "+35%". A missing
// status or row adds nothing. The info popup takes the tier's share from DisplayContext instead,
// so the two sources have to agree for both screens to show the same total.
void DailySpinController::ShowBonus() {
    const auto* const seat = GetFeature<LevelTierFeature>()->TryGetCurrentLevelTier();
    const auto* const curtain = GetFeature<LoyaltyFeature>()->CurrentStatusData().Tier;
    int percent = curtain ? curtain->bonuses().bonusdailyspinrewardspct() : 0;
    const auto& ofSeats =
        GetFeature<GameContentFeature>()->GameContent().dailyclaim().dailyspinbonuses().leveltiertobonusamountpct();
    const auto ofSeat =
        std::ranges::find(ofSeats, seat ? seat->Id : 0, [](const auto& row) { return row.leveltier(); });
    if (ofSeat != ofSeats.end()) percent += ofSeat->bonus();
    View()->_bonusAmountTxt->SetText(stage::Format("+{0}%", percent));
}

void DailySpinController::Spin() {
    // Both buttons stay disabled from here on, because the stage leaves after a success and after
    // a failure alike. A second press would otherwise start a second claim.
    View()->_claimBtn->SetInteractable(false);
    View()->_infoBtn->SetInteractable(false);
    _wheel->Spin(
        [feature = GetFeature<DailyClaimFeature>()](SpinCallback done) { feature->ClaimDailySpin(std::move(done)); },
        [this](const Result<>& result) {
            if (result.Failed())
                GetService<ToasterService>()->ShowResult(
                    "DefaultToaster", "That didn't work. You still have your daily spin.");
            else GetSoundService()->LoadAndPlaySound("sfx_goldenSpin_new");
            View()->_wheelOfFortuneView->HidePrizes();
            Leave();
        });
}

// The golden wheel

void GoldenSpinController::OnViewLoaded() {
    const auto feature = GetFeature<DailyClaimFeature>();
    _wheel = Create<WheelOfFortuneController>(feature->GoldenWheel());
    _wheel->Initialize(*View()->_wheelOfFortuneView);
    Keep(View()->_infoBtn->OnClick.Subscribe(
        [feature] { feature->ShowDailyClaimInfoPopup(LevelTierLoyaltyBonusType::GoldenSpinBonus); }));
    const auto* const curtain = GetFeature<LoyaltyFeature>()->CurrentStatusData().Tier;
    View()->_bonusAmountTxt->SetText(
        stage::Format("+{0}%", curtain ? curtain->bonuses().bonusgoldenspinrewardspct() : 0));
    Keep(View()->_closeBtn->OnClick.Subscribe([this] { Leave(); }));
    Keep(View()->_spinBtn->OnClick.Subscribe([this] { Spin(); }));
    if (const auto* const pack = GetFeature<GameContentFeature>()->TryGetShopPackById(feature->GoldenShopPack()))
        View()->_purchaseButtonView->InjectShopPack(*pack);
    Keep(View()->_purchaseButtonView->OnPurchaseCompleted.Subscribe([this](PurchaseResult& result) {
        if (result.Failed()) return Refresh();
        // Deposit the token without showing it in a parcel: the wheel spins immediately.
        result.TakeReward()->Deposit();
        GetFeature<CashbackFeature>()->CreateCashbackPanel(false);
        // The deposit has to come first, because the spin costs the token just bought.
        Spin();
    }));
    Keep(GetService<InventoryBingoService>()->Subscribe(
        ItemType::GoldenSpinToken, [this](const IItemAmountFeature&) { Refresh(); }));
    Refresh();
}

void GoldenSpinController::Spin() {
    // A press and a completed purchase both lead here; the flag lets one spin run at a time. It is
    // set before Refresh, which uses it to disable the button.
    if (std::exchange(_isSpinning, true)) return;
    Refresh();
    _wheel->Spin(
        [feature = GetFeature<DailyClaimFeature>()](SpinCallback done) { feature->ClaimGoldenSpin(std::move(done)); },
        [this](const Result<>& result) {
            if (result.Failed()) {
                GetService<ToasterService>()->ShowResult(
                    "DefaultToaster", "That didn't work. You still have your golden spin.");
                // _isSpinning stays true, so the spin button can't be pressed while the stage
                // leaves.
                return Leave();
            }
            _isSpinning = false;
            Refresh();
        });
}

// While the last token is being spent, the count may already be 0. _isSpinning then keeps the spin
// button in view, disabled, and the purchase button hidden. Once the flag is cleared, 0 tokens
// swap the two buttons; with 2 left, the spin button is enabled again.
void GoldenSpinController::Refresh() {
    const std::int64_t turns = GetService<InventoryBingoService>()->GetAmount(ItemType::GoldenSpinToken)->GetAmount();
    View()->_freeSpinsAmountTxt->SetText(std::to_string(turns));
    View()->_spinBtn->GetObject().SetActive(turns > 0 || _isSpinning);
    View()->_spinBtn->SetInteractable(!_isSpinning);
    View()->_purchaseButtonView->GetObject().SetActive(turns == 0 && !_isSpinning);
}

}  // namespace Engine
