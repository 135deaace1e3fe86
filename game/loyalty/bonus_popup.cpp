/*
 * Shows what one kind of bonus is worth in the player's current and next tier, for level tiers and
 * loyalty tiers alike. OnViewLoaded fills the two halves independently: each looks up both tiers,
 * writes their bonuses as text and sets a bar to the progress between them. The bonus type is read
 * while the view loads, so it must be set before that.
 */
#include "game/loyalty/bonus_popup.h"

#include "content/gcLoyaltyProgram.pb.h"
#include "framework/texts/text_formatter.h"
#include "framework/ui/widgets/progress_view.h"
#include "game/loyalty/loyalty_feature.h"
#include "game/loyalty/loyalty_feature_assets.h"
#include "game/player/level_tier_feature.h"
#include "game/player/user_level_feature.h"
#include "stage/screen/image.h"
#include "stage/screen/text.h"
#include "stage/widgets/button.h"

namespace Engine {

namespace {

// Returns the bonus in percent, or nullopt if tiers don't affect this bonus.
std::optional<int> BonusOf(LevelTierLoyaltyBonusType type, const LevelTierModel& tier) {
    switch (type) {
        case LevelTierLoyaltyBonusType::ShopBonus: return tier.DisplayContext.ShopCurrencyBonusAmountPct;
        case LevelTierLoyaltyBonusType::DailySpinBonus: return tier.DisplayContext.DailySpinBonusAmountPct;
        // Level tiers have no percentage for these two. The switch has no default, so that a
        // compiler can warn when a new bonus type isn't handled.
        case LevelTierLoyaltyBonusType::VcBonus:
        case LevelTierLoyaltyBonusType::GoldenSpinBonus: break;
    }
    return {};
}

// Loyalty tiers also raise the golden spin, unlike level tiers. The percentage for purchases
// belongs to ShopBonus, not to VcBonus, which has none. The tier's Tier is dereferenced and must
// not be null.
std::optional<int> BonusOf(LevelTierLoyaltyBonusType type, const LoyaltyTierData& tier) {
    const auto& bonuses = tier.Tier->bonuses();
    switch (type) {
        case LevelTierLoyaltyBonusType::ShopBonus: return bonuses.bonusvcpurchasepct();
        case LevelTierLoyaltyBonusType::DailySpinBonus: return bonuses.bonusdailyspinrewardspct();
        case LevelTierLoyaltyBonusType::GoldenSpinBonus: return bonuses.bonusgoldenspinrewardspct();
        case LevelTierLoyaltyBonusType::VcBonus: break;
    }
    return {};
}

// A bonus of 0 is still formatted. Only a missing one gives an empty text.
std::string Describe(const TextFormatter& format, std::optional<int> bonus) {
    return bonus ? format.GetFormattedString({*bonus}) : std::string();
}

// Returns the progress from the current tier to the next one, from 0 to 1. Returns 1 if the next tier needs no more
// points.
float WayTo(int next, int current, int reached) {
    // With current 20, next 30 and reached 25, this is 5 / 10 = 0.5. The casts prevent an integer
    // division, which would give 0, and the comparison prevents a division by zero. The result
    // isn't clamped, so it stays within 0 and 1 only while reached lies between the two.
    return next > current ? static_cast<float>(reached - current) / static_cast<float>(next - current) : 1;
}

}  // namespace

class LevelTierBonusInfoView final : public BaseView<> {
public:
    stage::Ref<stage::Text> LevelTierTxt, BonusTxt;

    void Init(LevelTierLoyaltyBonusType type, const LevelTierModel& tier) {
        LevelTierTxt->SetText(std::to_string(tier.Id));
        BonusTxt->SetText(Describe(_bonusFormat, BonusOf(type, tier)));
    }

private:
    TextFormatter _bonusFormat;
    STAGE_DESCRIBE(LevelTierBonusInfoView, (BaseView<>), LevelTierTxt, BonusTxt, _bonusFormat)
};
STAGE_REGISTER(LevelTierBonusInfoView);

class LoyaltyBonusInfoView final : public BaseView<> {
public:
    stage::Ref<stage::Image> LoyaltyIcon;
    stage::Ref<stage::Text> BonusTxt;

    void Init(LevelTierLoyaltyBonusType type, const LoyaltyTierData& tier,
        const std::shared_ptr<const LoyaltyFeatureAssets>& icons) {
        LoyaltyIcon->SetSprite(LoyaltyFeatureAssets::GetTierIconByLevel(icons, tier.Level));
        BonusTxt->SetText(Describe(_bonusFormat, BonusOf(type, tier)));
    }

private:
    TextFormatter _bonusFormat;
    STAGE_DESCRIBE(LoyaltyBonusInfoView, (BaseView<>), LoyaltyIcon, BonusTxt, _bonusFormat)
};
STAGE_REGISTER(LoyaltyBonusInfoView);

class LevelTierLoyaltyBonusPopupView final : public BasePopupView<> {
public:
    stage::Ref<stage::Button> _closeBtn, _bgCloseBtn;
    stage::Ref<LevelTierBonusInfoView> _currentLvlBonus, _nextLvlBonus;
    stage::Ref<LoyaltyBonusInfoView> _currentLoyaltyBonus, _nextLoyaltyBonus;
    // The bars that lead to the next tiers. Hidden if there is no next tier.
    stage::Ref<stage::Object> _levelTierBarContainer, _loyaltyTierBarContainer;
    stage::Ref<ImageProgressView> _levelTierBar, _loyaltyTierBar;
    std::shared_ptr<const LoyaltyFeatureAssets> _loyaltyAssets;

    STAGE_DESCRIBE(LevelTierLoyaltyBonusPopupView, (BasePopupView<>), _closeBtn, _bgCloseBtn, _currentLvlBonus,
        _levelTierBarContainer, _levelTierBar, _nextLvlBonus, _currentLoyaltyBonus, _loyaltyTierBarContainer,
        _loyaltyTierBar, _nextLoyaltyBonus, _loyaltyAssets)
};
REGISTER_SCREEN(LevelTierLoyaltyBonusPopupView, LevelTierLoyaltyBonusPopupController);

void LevelTierLoyaltyBonusPopupController::OnViewLoaded() {
    // A layout may leave out either button.
    for (const auto& button : {View()->_closeBtn, View()->_bgCloseBtn})
        if (button) Keep(button->OnClick.Subscribe([this] { View()->Close(); }));
    ShowLevelTiers();
    ShowLoyaltyTiers();
}

void LevelTierLoyaltyBonusPopupController::ShowLevelTiers() {
    const auto tiers = GetFeature<LevelTierFeature>();
    const LevelTierModel* const current = tiers->TryGetCurrentLevelTier();
    const LevelTierModel* const next = tiers->TryGetNextLevelTier();
    // Without a current tier, this part keeps whatever the layout contains.
    if (current) View()->_currentLvlBonus->Init(_bonusType, *current);
    View()->_nextLvlBonus->GetObject().SetActive(next != nullptr);
    View()->_levelTierBarContainer->SetActive(next != nullptr);
    if (!next) return;
    View()->_nextLvlBonus->Init(_bonusType, *next);
    const int level = GetFeature<UserLevelFeature>()->Userlevel();
    // Both ends are the tiers' minimum levels, so the bar is empty at the first level of the
    // current tier and fills up towards the first level of the next one.
    View()->_levelTierBar->SetProgress(WayTo(next->MinLevel, current->MinLevel, level), 1);
}

void LevelTierLoyaltyBonusPopupController::ShowLoyaltyTiers() {
    const auto loyalty = GetFeature<LoyaltyFeature>();
    const LoyaltyTierData& current = loyalty->CurrentStatusData();
    const LoyaltyTierData& next = loyalty->GetNextStatusDataFrom(current);
    const auto& icons = View()->_loyaltyAssets;
    // BonusOf reads through Tier, so a status without one is skipped.
    if (current.Tier) View()->_currentLoyaltyBonus->Init(_bonusType, current, icons);
    // At the top, the next status is the very same object as the current one, which is why
    // addresses are compared. Both variables must stay references: with copies, the addresses
    // would differ and there would seem to be a next tier every time.
    const bool hasNext = &next != &current;
    View()->_nextLoyaltyBonus->GetObject().SetActive(hasNext);
    View()->_loyaltyTierBarContainer->SetActive(hasNext);
    if (!hasNext) return;
    View()->_nextLoyaltyBonus->Init(_bonusType, next, icons);
    View()->_loyaltyTierBar->SetProgress(WayTo(next.PointsMin, current.PointsMin, loyalty->StatusPoints), 1);
}

}  // namespace Engine
