/*
 * Turns the catalogue's loyalty programme into tiers sorted by points and a table of bonuses, then
 * answers questions about a number of points. The constructor does the reading, and the lookups
 * rely on the order it sets up: a tier's level is its index in `Tiers` and in the values of each
 * table line. `RangeOf` also depends on `TierAfter` returning the very same object for the highest
 * tier.
 */
#include "game/loyalty/loyalty_data.h"

#include <algorithm>
#include <chrono>

#include "content/gcLoyaltyProgram.pb.h"
#include "stage/system/format.h"

namespace Engine {

namespace {

using Tier = pellavo::LoyaltyProgram_Tier;

struct Line {
    const char *Name, *Prefix, *Postfix;
    int (*Value)(const Tier& tier);
    bool IsBoolType = false;
    bool IsCents = false;
};
// The names also serve as keys: the loyalty button passes two of them to `FindLine`, which returns
// null if the spelling differs.
constexpr Line Lines[] = {
    {"Status Points", "x", "",
        [](const Tier& tier) {
            // Turns a percentage into a multiplier: 200 becomes 3, shown as x3. No bonus stays 0,
            // which gives an empty text.
            return tier.bonuses().bonuslsppct() == 0 ? 0 : tier.bonuses().bonuslsppct() / 100 + 1;
        }},
    {"Credit Bonus", "+", "%", [](const Tier& tier) { return tier.bonuses().bonusvcpurchasepct(); }},
    {"Daily Credits", "+", "", [](const Tier& tier) { return tier.displaycontext().dailybingocreditsbonusamount(); }},
    {"Daily Coins", "+", "", [](const Tier& tier) { return tier.displaycontext().dailycoinsbonusamount(); }},
    {.Name = "Voucher Cap",
        .Prefix = "$",
        .Postfix = "",
        .Value = [](const Tier& tier) { return tier.bonuses().vouchercentcap(); },
        .IsCents = true},
    {"Calendar Rewards", "+", "%", [](const Tier& tier) { return tier.bonuses().bonusdailyclaimrewardspct(); }},
    {"Daily Spin Bonus", "+", "%", [](const Tier& tier) { return tier.bonuses().bonusdailyspinrewardspct(); }},
    {"Golden Spin Bonus", "+", "%", [](const Tier& tier) { return tier.bonuses().bonusgoldenspinrewardspct(); }},
    {"Collect Gifts", "+", "", [](const Tier& tier) { return tier.displaycontext().giftreceivelimitbonusamount(); }},
    {"Send Gifts", "", " Hours",
        [](const Tier& tier) {
            const std::chrono::milliseconds time(tier.bonuses().giftsendexpirationinms());
            return static_cast<int>(std::chrono::duration_cast<std::chrono::hours>(time).count());
        }},
    {.Name = "Premium Support",
        .Prefix = "",
        .Postfix = "",
        .Value = [](const Tier& tier) { return tier.displaycontext().premiumsupport() ? 1 : 0; },
        .IsBoolType = true},
};

}  // namespace

LoyaltyMilestoneState LoyaltyTierData::StateOf(std::size_t shield, int points, bool isExhausted) const {
    if (points < Shields[shield].Points) return LoyaltyMilestoneState::NotAchieved;
    // The first test guards the access to the next milestone. With milestones at 100 and 200, an
    // exhausted player with 150 points gets Exhausted for the first and NotAchieved for the
    // second.
    const bool isLatest = shield + 1 == Shields.size() || points < Shields[shield + 1].Points;
    return isExhausted && isLatest ? LoyaltyMilestoneState::Exhausted : LoyaltyMilestoneState::Achieved;
}

bool LoyaltyTierData::HasSafetyPointBetween(int before, int after) const {
    return std::ranges::any_of(Shields, [&](const LoyaltyMilestoneData& shield) {
        return shield.Type == LoyaltyMilestoneType::SafetyPoint && before < shield.Points && shield.Points < after;
    });
}

std::string LoyaltyStatusDisplayData::GetFormattedValueByLevel(int level) const {
    const int value = GetValueByLevel(level);
    if (value == 0) return {};
    // Dividing by 100.0 keeps the cents: 550 with the prefix $ becomes $5.50.
    return Prefix + (IsCents ? stage::Format("{0:F2}", value / 100.0) : std::to_string(value)) + Postfix;
}

// Each tier keeps a pointer to its row in `programme`, which therefore has to outlive this object.
// Without any rows, the default tier stays, so that `Tiers` isn't empty.
LoyaltyData::LoyaltyData(const pellavo::LoyaltyProgram& programme) {
    if (programme.tiers().empty()) return;
    std::vector<const Tier*> rows;
    for (const Tier& row : programme.tiers()) rows.push_back(&row);
    std::ranges::stable_sort(rows, {}, &Tier::lsp);

    const auto& milestones = programme.milestones();
    Tiers.clear();
    for (std::size_t level = 0; level < rows.size(); ++level) {
        // A tier ends where the next one begins. With tiers from 0, 100 and 500 and the last
        // listed milestone at 900, they end at 100, 500 and 900.
        LoyaltyTierData tier{.Name = rows[level]->displayname(),
            .Level = static_cast<int>(level),
            .PointsMin = rows[level]->lsp(),
            .PointsMax = level + 1 < rows.size() ? rows[level + 1]->lsp()
                         : milestones.empty()    ? rows[level]->lsp()
                                                 : milestones.rbegin()->lsp(),
            .Tier = rows[level]};
        for (const auto& milestone : milestones)
            if (tier.PointsMin <= milestone.lsp() && milestone.lsp() < tier.PointsMax)
                tier.Shields.push_back(
                    {milestone.lsp(), milestone.type() == "safetyPoint" ? LoyaltyMilestoneType::SafetyPoint
                                                                        : LoyaltyMilestoneType::StatusShieldReset});
        std::ranges::sort(tier.Shields, {}, &LoyaltyMilestoneData::Points);
        Tiers.push_back(std::move(tier));
    }
    for (const Line& line : Lines) {
        DisplayContext.push_back({line.Name, line.Prefix, line.Postfix, line.IsBoolType, line.IsCents, {}});
        for (const Tier* const row : rows) DisplayContext.back().Values.push_back(line.Value(*row));
    }
}

// Finds the first tier that begins above `points` and steps back one. With tiers from 0, 100 and
// 500, 100 points give the second tier. Points below the lowest tier still give that tier.
const LoyaltyTierData& LoyaltyData::TierOf(int points) const {
    const auto above = std::ranges::upper_bound(Tiers, points, {}, &LoyaltyTierData::PointsMin);
    return above == Tiers.begin() ? Tiers.front() : *std::prev(above);
}

const LoyaltyTierData& LoyaltyData::TierAfter(const LoyaltyTierData& tier) const {
    return Tiers[std::min(static_cast<std::size_t>(tier.Level) + 1, Tiers.size() - 1)];
}

const LoyaltyStatusDisplayData* LoyaltyData::FindLine(const std::string& name) const {
    const auto found = std::ranges::find(DisplayContext, name, &LoyaltyStatusDisplayData::Name);
    return found == DisplayContext.end() ? nullptr : &*found;
}

float LoyaltyRange::PartOf(int points) const {
    // For a player beyond the last milestone, the range may be empty. The bar is full then.
    return Max > Min ? std::clamp(static_cast<float>(points - Min) / static_cast<float>(Max - Min), 0.0f, 1.0f) : 1;
}

// `tier` must be an element of `data.Tiers`, not a copy, because the highest tier is recognised by
// its address. If that tier runs from 500 to 900 with a milestone at 700, 600 points give 500 to
// 700, and 750 points give 700 to 900. Exactly 700 still gives 500 to 700, a full bar.
LoyaltyRange RangeOf(const LoyaltyData& data, const LoyaltyTierData& tier, int points) {
    LoyaltyRange range{tier.PointsMin, tier.PointsMax};
    if (&data.TierAfter(tier) != &tier) return range;
    for (const LoyaltyMilestoneData& shield : tier.Shields) {
        if (shield.Points >= points) return {range.Min, shield.Points};
        range.Min = shield.Points;
    }
    return range;
}

}  // namespace Engine
