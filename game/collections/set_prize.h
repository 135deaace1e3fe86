// What a whole set pays, and whether that counts twice right now.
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
    // For the whole set.
    std::string AchievementId;
    // Without the chests of a saga's set: its road gives them.
    pellavo::Items Items;
    bool IsPaid = false;
    // While it runs, what the multiplier names counts twice.
    std::shared_ptr<TimedBoosterUser> Doubles;
    ItemMultiplierEffect Multiplier;
};

// Of the set that shows. Nothing for one that pays nothing.
std::optional<SetPrize> PrizeOf(const CollectionData& data, const FeatureResolver& features);

}  // namespace Engine
