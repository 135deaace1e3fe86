// The album cards and wildcards in a chest. The player sees them after all other contents.
#pragma once

#include <memory>
#include <vector>

#include "game/chests/chest_rewards.h"

namespace Engine {

// Creates the cards, and starts to load their views.
std::vector<std::shared_ptr<IChestRewardCard>> MakeAlbumCards(const pellavo::Items& loot);

}  // namespace Engine
