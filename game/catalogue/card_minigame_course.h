// The way that tokens carry a player along: courses of tiers, tiers of stops.
#pragma once

#include <vector>

#include "stage/core/enum.h"

namespace pellavo {
class Items;
}

namespace Engine {

enum class CardMinigameStopType { milestone, tierEnd, courseEnd };
BOOST_DESCRIBE_ENUM(CardMinigameStopType, milestone, tierEnd, courseEnd)

struct CardMinigameStopModel {
    CardMinigameStopType Type;
    // Counted from the very start.
    int ProgressRequired;
    const pellavo::Items* Items;
    // Nothing when the stop pays no bonus.
    const pellavo::Items* BonusPackage = nullptr;
    // Within its tier, 1 at the last stop.
    float NormalizedProgressRequired = 0;
};

class CardMinigameTierModel {
public:
    // The last of the milestones closes the tier.
    CardMinigameTierModel(int index, std::vector<CardMinigameStopModel> milestones, int firstProgress);

    // Below 0 before the tier, above 1 after it.
    float GetNormalizedTierProgress(float progress) const;
    const CardMinigameStopModel& FirstMilestone() const { return Milestones.front(); }
    const CardMinigameStopModel& LastMilestone() const { return Milestones.back(); }

    // Within its course.
    int Index;
    std::vector<CardMinigameStopModel> Milestones;

private:
    int _firstProgress;
};

struct CardMinigameCourseModel {
    const CardMinigameTierModel& LastTier() const { return Tiers.back(); }

    int Index;
    std::vector<CardMinigameTierModel> Tiers;
};

}  // namespace Engine
