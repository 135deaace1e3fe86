// Collections of collectibles. Each consists of tiers, which pay when they are complete.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "protocol/sharedPackagesAndItems.pb.h"

namespace practice {

class Player;

// The id of the collection in this room. 0 if there is none.
int CollectionOf(int roomId);

// The ids of the collectibles in a collection, by tier.
std::map<int, std::vector<int>> TiersOf(int collectionId);

// The achievement for the tier that the player is at in this room's collection. Empty if there is none.
std::string AchievementInReach(Player& player, int roomId);

// The collectible that the museum has for the tier that the player is at in this room, as an item. Empty if the museum
// has none: it gives no pieces of later tiers, and no duplicates of complete ones.
std::string MuseumPieceOf(Player& player, int roomId);

// Pays for tiers that were completed since the last call. Notifies the client after the answer to the running command.
void RewardCompletedTiers(Player& player);

// The reward for an achievement at this level tier. Empty if it has none.
pellavo::Items PayoutOf(int achievementId, int levelTier);

}  // namespace practice
