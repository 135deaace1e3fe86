/*
 * Shows the tier's id as soon as the view loads, if the tier is known, and again after each
 * change. Without the first step the label would keep its template text until the next change.
 */
#include "game/player/level_tier_label.h"

#include "game/player/level_tier_feature.h"

namespace Engine {

void LevelTierController::OnViewLoaded() {
    const auto tiers = GetFeature<LevelTierFeature>();
    const auto show = [this](const LevelTierModel& tier) { View()->SetLevelTier(std::to_string(tier.Id)); };
    if (const LevelTierModel* const current = tiers->TryGetTierModelByTierId(tiers->CurrentTierId())) show(*current);
    Keep(
        tiers->OnLevelTierChanged.Subscribe([show](const LevelTierModel& tier, const LevelTierModel*) { show(tier); }));
}

REGISTER_SCREEN(LevelTier, LevelTierController);

}  // namespace Engine
