// Collections of collectibles. Each consists of tiers, which players know as sets. Complete tiers are rewarded.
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

// The achievement for the first incomplete tier of this room's collection. Empty if there is none.
std::string AchievementInReach(Player& player, int roomId);

// The collectible that a museum gives in this room. Museums are houses on bingo cards. The collectible is from the
// first incomplete tier of the collection. Empty if that tier has none for museums, or if all tiers are complete.
std::string MuseumPieceOf(Player& player, int roomId);

// Rewards the player for tiers that were completed since the last call. Notifies the client after the answer to the
// running command.
void RewardCompletedTiers(Player& player);

// The reward for an achievement at this level tier. Empty if it has none.
pellavo::Items PayoutOf(int achievementId, int levelTier);

}  // namespace practice
