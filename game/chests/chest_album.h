// Functions that chests need from the albums, because chests contain album cards. GlobalCollectionFeature sets these
// functions.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "framework/core/result.h"
#include "framework/engine.h"

namespace pellavo {
class Items;
}

namespace Engine {

class IChestRewardCard;

struct ChestAlbum {
    // Whether chests are locked, because there is no album at the moment, or because the player's level is too low for
    // it.
    std::function<bool()> IsLocked;

    // When the next mystery chest is due, in milliseconds since 1970. nullopt if there is none.
    std::function<std::optional<std::int64_t>()> TimedClaimCooldown;
    // Claims the mystery chest and deposits its contents. If it contains only an ordinary chest, calls back with the id
    // of that chest, otherwise with an empty string.
    std::function<void(ResultCallbackOf<std::string> onComplete)> ClaimTimedClaim;

    // Creates the views of the album cards and wildcards in a chest. They are shown after all other rewards.
    std::function<std::vector<std::shared_ptr<IChestRewardCard>>(const pellavo::Items& loot)> MakeCards;
    // Holds back the albums' own popups for as long as the result exists.
    std::function<std::shared_ptr<void>()> HoldRewards;
};

}  // namespace Engine
