// Achievements and badges. Each counts a deed, see deeds.h, and all are listed in achievements.json. A badge's picture
// is in assets/badges, and its texts are in the catalogue.
#pragma once

#include <cstdint>
#include <vector>

#include "protocol/sharedBadge.pb.h"

namespace practice {

class Player;

// Bots have no deeds, so their points and badges depend on their level.
std::int64_t AchievementPointsOf(int level);
std::vector<pellavo::SharedBadge> BadgesOf(Player& player);
std::vector<pellavo::SharedBadge> BadgesOf(int level);

}  // namespace practice
