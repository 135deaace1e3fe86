// What a passport shows about a player.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "framework/engine.h"
#include "game/collections/collectible_item_feature.h"
#include "game/player/profile_picture.h"
#include "game/profile/passport/passport_feature.h"
#include "protocol/sharedBadge.pb.h"
#include "protocol/sharedCosmetics.pb.h"

namespace Engine {

// Filled from the server's answer for other players, and by PassportProfileTabController::Describe
// for the player's own passport. The latter leaves the picture, badges, cosmetics, collectibles
// and achievement points at their defaults.
struct PassportProfileData {
    int UserId = 0;
    std::string Name;
    int Xp = 0;
    PassportViewPermission ProfileVisibility = PassportViewPermission::Public;
    // CountryOfBot uses 0 for a bot without a country.
    int CountryId = 0;
    std::int64_t AchievementPoints = 0;
    int DauberId = 0, DauberColorId = 0;
    PlayerPicture Picture;
    std::vector<pellavo::SharedBadge> Badges;
    pellavo::SharedCosmetics Cosmetics;
    CollectibleDictionary Collectibles;
};

}  // namespace Engine
