// Kinds of chests.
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
    // Throws when a chest of today has no picture.
    explicit GameContentChest(const pellavo::Chest& row);

    const std::string& Hri;
    // From the days before chests were opened: nobody can own one.
    bool IsLegacy;
    const std::string& Asset;
    ChestSubType SubType;
    // The best collectible that is certainly in it, and how many of that rank. 0 when nothing is certain.
    int MaxLootRank = 0;
    int MinimumAmountOfMaxLootRank = 0;
};

}  // namespace Engine
