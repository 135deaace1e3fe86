// What a chest holds for the album: cards and wildcards, which hop out of it after everything else.
#pragma once

#include <memory>
#include <vector>

#include "game/chests/chest_rewards.h"

namespace Engine {

// Their pictures load from now on.
std::vector<std::shared_ptr<IChestRewardCard>> MakeAlbumCards(const pellavo::Items& loot);

}  // namespace Engine
