// The loyalty programme as the catalogue has it: tiers, what each adds, and the points that can't be lost again.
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

// Exhausted: it has already kept the player from falling.
enum class LoyaltyMilestoneState { Achieved, NotAchieved, Exhausted };

struct LoyaltyTierData {
    std::string Name;
    // Counted from 0.
    int Level = 0;
    // Status points with which it begins, and with which the next one does.
    int PointsMin = 0;
    int PointsMax = 0;
    // From the lowest to the highest.
    std::vector<LoyaltyMilestoneData> Shields;
    // Its bonuses. Nothing before the game has its content.
    const pellavo::LoyaltyProgram_Tier* Tier = nullptr;

    // Of one of its shields, for somebody with so many points.
    LoyaltyMilestoneState StateOf(std::size_t shield, int points, bool isExhausted) const;
    // Whether somebody passes a safety point on this way.
    bool HasSafetyPointBetween(int before, int after) const;
};

// A line of the table that compares the tiers.
struct LoyaltyStatusDisplayData {
    std::string Name, Prefix, Postfix;
    bool IsBoolType = false;
    bool IsCents = false;
    std::vector<int> Values;

    int GetValueByLevel(int level) const { return Values.at(static_cast<std::size_t>(level)); }
    // Empty where the tier adds nothing.
    std::string GetFormattedValueByLevel(int level) const;
};

struct LoyaltyData {
    LoyaltyData() = default;
    explicit LoyaltyData(const pellavo::LoyaltyProgram& programme);

    const LoyaltyTierData& TierOf(int points) const;
    // The highest tier is followed by itself.
    const LoyaltyTierData& TierAfter(const LoyaltyTierData& tier) const;
    // Nothing for an unknown line.
    const LoyaltyStatusDisplayData* FindLine(const std::string& name) const;

    // From the lowest to the highest; there is always one.
    std::vector<LoyaltyTierData> Tiers{LoyaltyTierData()};
    std::vector<LoyaltyStatusDisplayData> DisplayContext;
};

// The part of the way that a progress bar shows: a tier, and in the highest one from milestone to milestone.
struct LoyaltyRange {
    int Min = 0;
    int Max = 1;

    float PartOf(int points) const;
};
LoyaltyRange RangeOf(const LoyaltyData& data, const LoyaltyTierData& tier, int points);

}  // namespace Engine
