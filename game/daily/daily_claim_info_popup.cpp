/*
 * Fills a table that splits the next box office payment into its sources, with a total row below.
 * The coin and credit amounts, sums included, arrive ready from GetDailyClaimVcData; the
 * percentages are gathered and added here. The bonus type that the popup was opened with decides
 * which wheel the percentages describe, while the amounts are the same for either wheel.
 */
#include "game/daily/daily_claim_info_popup.h"

#include "content/gcLoyaltyProgram.pb.h"
#include "framework/texts/currency_utils.h"
#include "framework/ui/lists/short_list.h"
#include "game/daily/daily_claim_feature.h"
#include "game/loyalty/loyalty_feature.h"
#include "game/player/level_tier_feature.h"
#include "stage/screen/text.h"

namespace Engine {

namespace {

struct BonusLine {
    std::string Name;
    std::int64_t Coins = 0, Credits = 0;
    // The bonus on the prizes of a wheel.
    int Percent = 0;
};

// Zero becomes a dash, so a source that pays nothing doesn't look like a payment of 0.
std::string Write(std::int64_t amount) {
    return amount == 0 ? "-" : CurrencyUtils::FormatCurrencyDefault(amount, 10'000);
}

}  // namespace

class DailyBonusRow final : public BaseEngineBehaviour {
public:
    void Show(const BonusLine& line) {
        _name->SetText(line.Name);
        _coins->SetText(Write(line.Coins));
        _credits->SetText(Write(line.Credits));
        _percent->SetText(line.Percent == 0 ? "-" : std::to_string(line.Percent) + "%");
    }

private:
    stage::Ref<stage::Text> _name, _coins, _credits, _percent;
    STAGE_DESCRIBE(DailyBonusRow, (BaseEngineBehaviour), _name, _coins, _credits, _percent)
};
STAGE_REGISTER(DailyBonusRow);

class DailyClaimInfoPopupView final : public BasePopupView<const LevelTierLoyaltyBonusType> {
public:
    stage::Ref<ShortList> _lines;
    stage::Ref<DailyBonusRow> _total;
    STAGE_DESCRIBE(DailyClaimInfoPopupView, (BasePopupView<const LevelTierLoyaltyBonusType>), _lines, _total)
};
REGISTER_SCREEN(DailyClaimInfoPopupView, DailyClaimInfoPopupController);

void DailyClaimInfoPopupController::OnViewLoaded() {
    const DailyClaimVcData today = GetFeature<DailyClaimFeature>()->GetDailyClaimVcData();
    const auto loyalty = GetFeature<LoyaltyFeature>();
    const LoyaltyTierData& curtain = loyalty->CurrentStatusData();
    const LevelTierModel* const seat = GetFeature<LevelTierFeature>()->TryGetCurrentLevelTier();
    // The player's level doesn't affect the golden wheel.
    const bool isGolden = *Data() == LevelTierLoyaltyBonusType::GoldenSpinBonus;
    // Without a level tier this is 0, and so it is for the golden wheel. With 10 for the tier and
    // 5 for the loyalty status, the daily wheel shows 10%, 5% and a total of 15%; for the golden
    // wheel the tier row shows a dash.
    const int seatPercent = seat && !isGolden ? seat->DisplayContext.DailySpinBonusAmountPct : 0;
    const int curtainPercent = !curtain.Tier ? 0
                               : isGolden    ? curtain.Tier->bonuses().bonusgoldenspinrewardspct()
                                             : curtain.Tier->bonuses().bonusdailyspinrewardspct();

    std::vector<BonusLine> lines{{"Everybody", today.DefaultCoins, today.DefaultCredits}};
    if (seat) lines.push_back({"Tier: " + seat->Name, today.LevelBonusCoins, today.LevelBonusCredits, seatPercent});
    if (loyalty->IsOpen())
        lines.push_back(
            {"Status: " + curtain.Name, today.LoyaltyBonusCoins, today.LoyaltyBonusCredits, curtainPercent});
    // No percentage is given, so Percent keeps its 0 and the row shows a dash there.
    lines.push_back({"Souvenirs", today.CollectionBonusCoins, today.CollectionBonusCredits});
    View()->_lines->Show<DailyBonusRow>(lines, [](DailyBonusRow& row, const BonusLine& line) { row.Show(line); });
    View()->_total->Show({"Total", today.FinalCoins, today.FinalCredits, seatPercent + curtainPercent});
}

}  // namespace Engine
