// What can be found in a minigame.
#pragma once

#include "stage/core/enum.h"

namespace Engine {

// Gives each kind of find a fixed number, with gaps between some of them. Zero means nothing to
// show, and the regular and seasonal chests each form a run of five.
enum class MinigameItemType {
    None = 0,
    Coins = 1,
    Credits = 2,
    PowerUp = 3,
    Jackpot = 4,
    Fail = 5,
    Bonus = 7,
    Chest1 = 10,
    Chest2 = 11,
    Chest3 = 12,
    Chest4 = 13,
    Chest5 = 14,
    Megatoken = 20,
    RollToken = 21,
    RiskToken = 22,
    ChestSeasonal1 = 23,
    ChestSeasonal2 = 24,
    ChestSeasonal3 = 25,
    ChestSeasonal4 = 26,
    ChestSeasonal5 = 27,
    LowSpin = 28,
    HighSpin = 29,
    TbDaubAlert = 30,
    TbDoubleXp = 31,
    TbDoubleChests = 32,
};
// Boost.Describe knows only the names listed here, so a new enumerator must be added to both
// lists.
BOOST_DESCRIBE_ENUM(MinigameItemType, None, Coins, Credits, PowerUp, Jackpot, Fail, Bonus, Chest1, Chest2, Chest3,
    Chest4, Chest5, Megatoken, RollToken, RiskToken, ChestSeasonal1, ChestSeasonal2, ChestSeasonal3, ChestSeasonal4,
    ChestSeasonal5, LowSpin, HighSpin, TbDaubAlert, TbDoubleXp, TbDoubleChests)

}  // namespace Engine
