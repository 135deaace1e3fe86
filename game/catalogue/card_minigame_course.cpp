/*
 * Places each stop of a tier on a scale that runs from the tier's beginning to its last stop.
 */
#include "game/catalogue/card_minigame_course.h"

namespace Engine {

CardMinigameTierModel::CardMinigameTierModel(
    int index, std::vector<CardMinigameStopModel> milestones, int firstProgress)
    : Index(index), Milestones(std::move(milestones)), _firstProgress(firstProgress) {
    for (CardMinigameStopModel& stop : Milestones)
        stop.NormalizedProgressRequired = GetNormalizedTierProgress(static_cast<float>(stop.ProgressRequired));
}

float CardMinigameTierModel::GetNormalizedTierProgress(float progress) const {
    const auto first = static_cast<float>(_firstProgress);
    // For a tier from 30 to 60, a progress of 45 gives 15 / 30 = 0.5.
    return (progress - first) / (static_cast<float>(LastMilestone().ProgressRequired) - first);
}

}  // namespace Engine
