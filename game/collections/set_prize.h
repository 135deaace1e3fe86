// The prize for completing a set, and whether it is doubled at the moment.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "framework/engine.h"
#include "game/collections/collection_data.h"
#include "game/inventory/rows/item_pair.h"
#include "protocol/sharedPackagesAndItems.pb.h"

namespace Engine {

class TimedBoosterUser;

struct SetPrize {
    // The achievement for completing the set.
    std::string AchievementId;
    // If the set belongs to a saga, its chests are left out: the saga hands them out itself.
    pellavo::Items Items;
    bool IsPaid = false;
    // The booster that doubles the prize, or null. The multiplier says which kinds of items it doubles.
    std::shared_ptr<TimedBoosterUser> Doubles;
    ItemMultiplierEffect Multiplier;
};

// Returns the prize for completing the set in `data`, or nullopt if there is none.
std::optional<SetPrize> PrizeOf(const CollectionData& data, const FeatureResolver& features);

}  // namespace Engine
