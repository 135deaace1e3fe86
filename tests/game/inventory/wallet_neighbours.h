// Adds all kinds of items to an inventory, and the features that some of them belong to.
#pragma once

#include "framework/core/feature_resolver.h"
#include "game/album/global_collection_feature.h"
#include "game/catalogue/game_content_feature.h"
#include "game/daily/daily_claim_feature.h"
#include "game/inventory/flights/currency_targets.h"
#include "game/island/treasure_island_feature.h"
#include "game/loyalty/loyalty_feature.h"
#include "game/minigames/square_minigame_feature.h"
#include "game/race/card_minigame_feature.h"
#include "game/season/highway_pass_feature.h"
#include "game/shell/all_items.h"

namespace Engine {

// Call this before the features are started. The inventory must already be registered as a service.
inline void AddWallet(const ServiceResolver& services) {
    FeatureResolver& features = *services.Require<FeatureResolver>();
    features.Add<GameContentFeature, GlobalCollectionFeature, HighwayPassFeature, DailyClaimFeature, LoyaltyFeature>();
    features.Add<TreasureIslandFeature, CardMinigameFeature, SquareMinigameFeature, CurrencyAnimationEffectFeature>();
    AddAllItems(services);
}

}  // namespace Engine
