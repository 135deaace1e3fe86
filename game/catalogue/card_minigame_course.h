// The courses of a card minigame, on which the player wins prizes at stops. A course consists of tiers, and a tier of
// stops.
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
    // The progress at which players reach this stop, counted from the start of the first course.
    int ProgressRequired;
    const pellavo::Items* Items;
    // The bonus at this stop. Null if there is none.
    const pellavo::Items* BonusPackage = nullptr;
    // The stop's position within its tier: 0 is the beginning of the tier, and 1 its last stop.
    float NormalizedProgressRequired = 0;
};

class CardMinigameTierModel {
public:
    // `milestones` are the stops of the tier, which ends at the last stop. `firstProgress` is the progress at which the
    // tier begins.
    CardMinigameTierModel(int index, std::vector<CardMinigameStopModel> milestones, int firstProgress);

    // Converts `progress` into a position within the tier: 0 where the tier begins, 1 where it ends. The result is
    // below 0 before the tier and above 1 after it.
    float GetNormalizedTierProgress(float progress) const;
    const CardMinigameStopModel& FirstMilestone() const { return Milestones.front(); }
    const CardMinigameStopModel& LastMilestone() const { return Milestones.back(); }

    // The position within the course.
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
