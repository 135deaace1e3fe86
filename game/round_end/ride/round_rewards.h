// Decides which rewards the car finds on the street after a round.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "game/inventory/item_type.h"

namespace pellavo {
class GameContent;
class GameSummaryResponse;
class Item;
class Items;
}  // namespace pellavo

namespace Engine {

struct RoundReward {
    ItemType Type = ItemType::Unrecognized;
    std::int64_t Amount = 0;
    bool IsFromHouse = false;
};

// Each kind of house pays its own kind of reward.
enum class HouseType { Bank = 1, BingoHall = 2, PowerUpsFactory = 3, Museum = 4, CarShop = 5 };
BOOST_DESCRIBE_ENUM(HouseType, Bank, BingoHall, PowerUpsFactory, Museum, CarShop)

// Only points from weekly tournaments appear on the street, as trophies.
using IsWeeklyTournament = std::function<bool(const std::string& tournamentId)>;
IsWeeklyTournament WeeklyTournamentsOf(const pellavo::GameContent& content);
std::int64_t TrophiesOf(const pellavo::GameSummaryResponse& summary, const IsWeeklyTournament& isWeekly);

// Returns the rewards in the order in which the car reaches them.
std::vector<RoundReward> RewardsOnTheStreet(
    const pellavo::GameSummaryResponse& summary, const IsWeeklyTournament& isWeekly, bool hasMinigame = false);

// Returns one entry for each kind of chest, in the order in which the kinds first appear.
std::vector<pellavo::Item> ChestsByKind(const pellavo::GameSummaryResponse& summary);
// Whether all chests of the round were doubled, for example by a happy hour. The happy hour may be over by now, so this
// compares the number of chests on the street with the number that the player receives. Chests for milestones and new
// levels (`ofLevels`) don't count.
bool HasDoubledChests(const pellavo::GameSummaryResponse& summary, const pellavo::Items& ofLevels);

}  // namespace Engine
