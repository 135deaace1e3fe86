// The loyalty programme, as the catalogue defines it: its tiers, the bonuses of each, and the milestones that keep
// players from losing points.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "framework/engine.h"

namespace pellavo {
class LoyaltyProgram;
class LoyaltyProgram_Tier;
}  // namespace pellavo

namespace Engine {

enum class LoyaltyMilestoneType { SafetyPoint, StatusShieldReset };

struct LoyaltyMilestoneData {
    int Points = 0;
    LoyaltyMilestoneType Type = LoyaltyMilestoneType::SafetyPoint;
};

// Exhausted: the player's points have fallen to this milestone, which has stopped the fall.
enum class LoyaltyMilestoneState { Achieved, NotAchieved, Exhausted };

struct LoyaltyTierData {
    std::string Name;
    // The number of the tier, counted from 0.
    int Level = 0;
    // The status points at which the tier begins and ends. The highest tier ends at the last milestone.
    int PointsMin = 0;
    int PointsMax = 0;
    // The milestones of the tier, sorted by points, the lowest first.
    std::vector<LoyaltyMilestoneData> Shields;
    // The bonuses of the tier. Null until the catalogue has been loaded.
    const pellavo::LoyaltyProgram_Tier* Tier = nullptr;

    // The state of one of the tier's milestones (`Shields`), for a player with this many points.
    LoyaltyMilestoneState StateOf(std::size_t shield, int points, bool isExhausted) const;
    // Whether the tier has a milestone of the type SafetyPoint at more than `before` and less than `after` points.
    bool HasSafetyPointBetween(int before, int after) const;
};

// A line of the table that compares the tiers.
struct LoyaltyStatusDisplayData {
    std::string Name, Prefix, Postfix;
    bool IsBoolType = false;
    bool IsCents = false;
    std::vector<int> Values;

    int GetValueByLevel(int level) const { return Values.at(static_cast<std::size_t>(level)); }
    // Returns the value of this line for a tier, as a text. Empty if the tier adds nothing.
    std::string GetFormattedValueByLevel(int level) const;
};

struct LoyaltyData {
    LoyaltyData() = default;
    explicit LoyaltyData(const pellavo::LoyaltyProgram& programme);

    const LoyaltyTierData& TierOf(int points) const;
    // Returns the tier after `tier`, or `tier` itself if it is the highest one.
    const LoyaltyTierData& TierAfter(const LoyaltyTierData& tier) const;
    // Null if there is no such line.
    const LoyaltyStatusDisplayData* FindLine(const std::string& name) const;

    // The lowest tier first. There is always at least one.
    std::vector<LoyaltyTierData> Tiers{LoyaltyTierData()};
    std::vector<LoyaltyStatusDisplayData> DisplayContext;
};

// The points at the two ends of a progress bar. The bar shows a whole tier or, in the highest tier, the range between
// two neighbouring milestones.
struct LoyaltyRange {
    int Min = 0;
    int Max = 1;

    float PartOf(int points) const;
};
LoyaltyRange RangeOf(const LoyaltyData& data, const LoyaltyTierData& tier, int points);

}  // namespace Engine
