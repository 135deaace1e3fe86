/*
 * Searches the player's boosters by asset name or room, and decides from the level whether the
 * daub alert is free. Both searches skip boosters that have ended but are still kept.
 */
#include "game/boosters/booster_origins.h"

#include "framework/core/feature_resolver.h"
#include "game/boosters/timed_booster_feature.h"
#include "game/player/user_level_feature.h"

namespace Engine {

BoosterPtr TBGame::TryGetByName(const std::string& assetName) const {
    for (const auto& [hri, booster] : All())
        if (booster->Asset == assetName && booster->IsActive()) return booster;
    return nullptr;
}

BoosterPtr TBRoomDiscount::TryGetActiveByRoom(int roomId) const {
    for (const auto& [hri, booster] : All())
        if (booster->IsActive() && std::ranges::find(booster->Rooms, roomId) != booster->Rooms.end()) return booster;
    return nullptr;
}

// The level is read at each call, so reaching level 10 ends the free alert at once.
bool TBDaubAlert::HasFreeDaubAlert() const {
    return IsFreeAt(_feature.GetFeatureResolver()->Require<UserLevelFeature>()->Userlevel());
}

}  // namespace Engine
