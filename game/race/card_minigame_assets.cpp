/*
 * Picks a race's image for a stake, and logs an error if there are none.
 */
#include "game/race/card_minigame_assets.h"

#include <algorithm>

#include "framework/logs/debugger.h"

namespace Engine {

STAGE_REGISTER(CardMinigameGameAssets);

CardMinigameGameAssets::Picture CardMinigameGameAssets::OfTier(const std::vector<Picture>& pictures, int tier) const {
    // With three pictures, tier 0 gives index 0, tier 2 index 1 and tier 7 index 2.
    if (!pictures.empty()) return pictures[std::clamp<std::size_t>(std::max(tier, 1), 1, pictures.size()) - 1];
    Debugger::LogError("[Config][CmgAssets] No tokens were configured for card minigame ", "Name: " + AssetName());
    return nullptr;
}

}  // namespace Engine
