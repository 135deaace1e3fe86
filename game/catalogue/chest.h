// The kinds of chests in the catalogue.
#pragma once

#include <string>

#include "stage/core/enum.h"

namespace pellavo {
class Chest;
}

namespace Engine {

enum class ChestSubType { Common = 1, Rare, Epic, Legendary, Mythical };
BOOST_DESCRIBE_ENUM(ChestSubType, Common, Rare, Epic, Legendary, Mythical)

struct GameContentChest {
    // Throws if the row has no asset, unless it describes a legacy chest.
    explicit GameContentChest(const pellavo::Chest& row);

    const std::string& Hri;
    // Whether this kind of chest is outdated. The content model leaves out such chests.
    bool IsLegacy;
    const std::string& Asset;
    ChestSubType SubType;
    // The highest rank of collectible that the chest is certain to contain, and the smallest number of collectibles of
    // that rank in it. Both are 0 if no collectible is certain.
    int MaxLootRank = 0;
    int MinimumAmountOfMaxLootRank = 0;
};

}  // namespace Engine
