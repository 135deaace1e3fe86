// The kinds of things that a player can own.
#pragma once

#include <cstdint>

#include "stage/core/enum.h"

namespace Engine {

// The numbers are written out and have gaps, at 25 and from 34 to 39, so give a new kind its own
// number and leave the others as they are. Since the underlying type is fixed, a cast from any
// std::int32_t is valid even if no name has that number.
enum class ItemType : std::int32_t {
    // A value-initialized ItemType has this value, such as the type of a PriceButton before
    // SetPrice.
    Unrecognized = 0,
    Coins = 1,
    BingoCredits = 2,
    PowerUp = 3,
    PowerUpRank = 4,
    Chest = 5,
    TimeBoost = 6,
    Wheel = 7,
    Trophies = 8,
    MinigameToken = 9,
    MinigameMegaRewardProgressToken = 10,
    Collectible = 11,
    DailyCoin = 12,
    DailyBingoCredit = 13,
    Achievement = 14,
    CarAvatar = 15,
    CarAddon = 16,
    Gems = 17,
    GoldenSpinToken = 18,
    ProfilePicture = 19,
    AccomplishmentPoints = 20,
    Card = 21,
    Xp = 22,
    Voucher = 23,
    Ace = 24,
    GlobalCollectionMegaReward = 26,
    GlobalCollectible = 27,
    UnlockedGlobalCollectible = 28,
    ActivatedWildcard = 29,
    RandomPackage = 30,
    UnlockedRandomPackage = 31,
    UnlockedChest = 32,
    Wildcard = 33,
    HighwayPassToken = 40,
    HighwayPassPoints = 41,
    HighwayPassDiamondToken = 42,
    TreasureIslandKeyFragments = 43,
    TreasureIslandKeys = 44,
    TreasureIslandBonusChestBoostToken = 45,
};
// The macro can't read the enum, so each new name must be repeated here. One that is left out
// still compiles, but Boost.Describe doesn't list it.
BOOST_DESCRIBE_ENUM(ItemType, Unrecognized, Coins, BingoCredits, PowerUp, PowerUpRank, Chest, TimeBoost, Wheel,
    Trophies, MinigameToken, MinigameMegaRewardProgressToken, Collectible, DailyCoin, DailyBingoCredit, Achievement,
    CarAvatar, CarAddon, Gems, GoldenSpinToken, ProfilePicture, AccomplishmentPoints, Card, Xp, Voucher, Ace,
    GlobalCollectionMegaReward, GlobalCollectible, UnlockedGlobalCollectible, ActivatedWildcard, RandomPackage,
    UnlockedRandomPackage, UnlockedChest, Wildcard, HighwayPassToken, HighwayPassPoints, HighwayPassDiamondToken,
    TreasureIslandKeyFragments, TreasureIslandKeys, TreasureIslandBonusChestBoostToken)

}  // namespace Engine
