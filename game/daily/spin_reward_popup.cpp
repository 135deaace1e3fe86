/*
 * Shows the prize of a spin, counts it up to the final amount, and collects it without waiting for
 * a press. Drawing the prize leads to CountUp, whose tween sequence ends in Collect, while the
 * seals of ShowBonuses run beside that sequence with delays of their own. Whether the prize is
 * collected or the popup closes first, NotifyClaimed calls OnClaim at most once.
 */
#include "game/daily/spin_reward_popup.h"

#include "content/gcLoyaltyProgram.pb.h"
#include "framework/ui/sound_service.h"
#include "game/inventory/rows/package_view.h"
#include "game/loyalty/loyalty_feature.h"
#include "game/loyalty/loyalty_feature_assets.h"
#include "game/player/level_tier_feature.h"
#include "stage/motion/tween.h"
#include "stage/scene/object.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"
#include "stage/system/format.h"

namespace Engine {

// A seal with the bonus that comes from the player's tier or loyalty status.
class SpinBonusView final : public BaseEngineBehaviour {
public:
    void Show(const std::string& name, int percent, float delay) {
        _nameText->SetText(name);
        _bonusText->SetText(stage::Format("+{0}%", percent));
        // Scale 0 keeps the seal out of sight until its delay is over, though the object is active
        // from now on.
        GetRect()->SetLocalScale({0, 0, 1});
        GetObject().Show();
        stage::Tween::Scale(this, 1, 0.3f).SetDelay(delay).SetEase(stage::Ease::OutBack);
    }

private:
    stage::Ref<stage::Text> _nameText, _bonusText;
    STAGE_DESCRIBE(SpinBonusView, (BaseEngineBehaviour), _nameText, _bonusText)
};
STAGE_REGISTER(SpinBonusView);

class DailySpinRewardPopupView final : public BasePopupView<const SpinReward> {
public:
    stage::Ref<PackageView> _packageView;
    stage::Ref<SpinBonusView> _levelBonus, _loyaltyBonus;
    // Shows the icon of the player's loyalty tier, set by ShowBonuses.
    stage::Ref<stage::Image> _curtain;
    std::shared_ptr<const LoyaltyFeatureAssets> _loyaltyFeatureAssets;
    // Seconds, except for _scalePackageValue.
    float _delayBeforeBonuses = 0.2f;
    float _delayBetweenBonuses = 0.25f;
    float _countingAnimationTime = 0.8f;
    float _scalePackageValue = 1.2f;
    float _scalePackageAnimTime = 0.4f;
    float _rest = 1;
    STAGE_DESCRIBE(DailySpinRewardPopupView, (BasePopupView<const SpinReward>), _packageView, _levelBonus,
        _loyaltyBonus, _curtain, _loyaltyFeatureAssets, _delayBeforeBonuses, _delayBetweenBonuses,
        _countingAnimationTime, _scalePackageValue, _scalePackageAnimTime, _rest)
};
REGISTER_SCREEN(DailySpinRewardPopupView, DailySpinRewardPopupController);

void DailySpinRewardPopupController::OnViewLoaded() {
    if (!Data()->Spin.Reward) return;
    Data()->Spin.Reward->ShowIn(
        *View()->_packageView, Data()->Prize, WhileAlive([this](const Result<>&) { CountUp(); }));
}

void DailySpinRewardPopupController::CountUp() {
    const auto view = View();
    const auto& pairs = view->_packageView->Pairs();
    // The text's material is dark, like the background of this popup. Remove it, so that the text is white.
    for (const auto& pair : pairs) pair->Text()->SetMaterial({});
    auto show = stage::Tween::Sequence();
    // Only the first pair counts up. If it already has the final amount, or there are no pairs,
    // the seals are left out as well.
    if (!pairs.empty() && pairs.front()->Amount() != Data()->Spin.FinalAmount) {
        show.Wait(view->_delayBeforeBonuses);
        show.Append(stage::Tween::Value(pairs.front()->Amount(), Data()->Spin.FinalAmount, view->_countingAnimationTime,
            [pair = pairs.front()](std::int64_t amount) {
                if (pair) pair->UpdateAmount(amount);
            }));
        // Starts now, and not as a step of the sequence. The seals wait for _delayBeforeBonuses
        // themselves, so the first one pops up as the counting begins.
        ShowBonuses();
    }
    show.Append(stage::Tween::Scale(view->_packageView, view->_scalePackageValue, view->_scalePackageAnimTime / 2)
                    .SetLoops(2, stage::LoopType::Yoyo));
    show.Wait(view->_rest);
    // With the default times, Collect runs after 0.2 + 0.8 + 0.4 + 1 = 2.4 seconds, or after 1.4
    // without counting.
    Tweens().Register(show.SetTarget(view.Get()).OnComplete([this] { Collect(); }));
}

void DailySpinRewardPopupController::ShowBonuses() {
    const auto view = View();
    const LoyaltyTierData& loyalty = GetFeature<LoyaltyFeature>()->CurrentStatusData();
    const bool isGolden = Data()->State == DailyClaimState::GoldenSpin;
    // Grows with each seal: the one for the tier appears at 0.2 seconds, and the one for loyalty
    // at 0.45. Without a tier seal, the loyalty seal moves up to 0.2.
    float delay = view->_delayBeforeBonuses;
    const auto show = [&](SpinBonusView& seal, const std::string& name, int percent) {
        seal.Show(name, percent, delay);
        GetSoundService()->LoadAndPlaySound("sfx_dailyspin_bonus_pop", delay);
        delay += view->_delayBetweenBonuses;
    };
    // A golden spin has no tier seal, and takes its loyalty percentage from a field of its own.
    if (const auto* const tier = GetFeature<LevelTierFeature>()->TryGetCurrentLevelTier(); tier && !isGolden)
        show(*view->_levelBonus, stage::Format("Tier {0}", tier->Id), tier->DisplayContext.DailySpinBonusAmountPct);
    if (!loyalty.Tier) return;
    view->_curtain->SetSprite(LoyaltyFeatureAssets::GetTierIconByLevel(view->_loyaltyFeatureAssets, loyalty.Level));
    const auto& bonuses = loyalty.Tier->bonuses();
    show(*view->_loyaltyBonus, "Status bonus",
        isGolden ? bonuses.bonusgoldenspinrewardspct() : bonuses.bonusdailyspinrewardspct());
}

void DailySpinRewardPopupController::Collect() {
    GetSoundService()->LoadAndPlaySound("sfx_Claim_click");
    Data()->Spin.Reward->Collect(*this, [this] {
        NotifyClaimed();
        View()->Close();
    });
}

// Covers a popup that closes before the prize is collected. After Collect has notified, this call
// does nothing.
void DailySpinRewardPopupController::OnPreClose() { NotifyClaimed(); }

// Sets the flag before the call, so that a callback that closes the popup can't run OnClaim again.
void DailySpinRewardPopupController::NotifyClaimed() {
    if (!std::exchange(_isClaimed, true) && Data()->OnClaim) Data()->OnClaim();
}

}  // namespace Engine
