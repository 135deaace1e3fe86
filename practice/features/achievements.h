// What long evenings earn: points, badges, and prizes to claim. Each lives on a deed; achievements.json has them all.
// A badge's picture is assets/badges/*.svg, its words stand in the catalogue.
#pragma once

#include <cstdint>
#include <vector>

#include "protocol/sharedBadge.pb.h"

namespace practice {

class Player;

// A regular's follow from his level.
std::int64_t AchievementPointsOf(int level);
std::vector<pellavo::SharedBadge> BadgesOf(Player& player);
std::vector<pellavo::SharedBadge> BadgesOf(int level);

}  // namespace practice
