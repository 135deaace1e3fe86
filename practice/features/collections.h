// What players collect: tiers of collectibles, and what completing one is worth.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "protocol/sharedPackagesAndItems.pb.h"

namespace practice {

class Player;

// The id of the collection in this room. 0 when there is none.
int CollectionOf(int roomId);

// The collectibles of each tier, by the collection's id.
std::map<int, std::vector<int>> TiersOf(int collectionId);

// That of the tier which the player is at in this room's collection. Empty when there is none.
std::string AchievementInReach(Player& player, int roomId);

// What the museum has of the set that he collects in this room, as an item. Empty when it has nothing: nobody finds a
// new piece on a shelf that he doesn't look at, or needs a double of a whole set.
std::string MuseumPieceOf(Player& player, int roomId);

// Pays for tiers that are complete since the last time, and tells the player after the answer that he waits for.
void RewardCompletedTiers(Player& player);

// What the achievement is worth at this tier of levels. Nothing for an honour only.
pellavo::Items PayoutOf(int achievementId, int levelTier);

}  // namespace practice
