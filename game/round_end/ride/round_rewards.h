// What lies on the street after a round.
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

// A house's id tells what it pays.
enum class HouseType { Bank = 1, BingoHall = 2, PowerUpsFactory = 3, Museum = 4, CarShop = 5 };
BOOST_DESCRIBE_ENUM(HouseType, Bank, BingoHall, PowerUpsFactory, Museum, CarShop)

// Only their points are trophies on the street.
using IsWeeklyTournament = std::function<bool(const std::string& tournamentId)>;
IsWeeklyTournament WeeklyTournamentsOf(const pellavo::GameContent& content);
std::int64_t TrophiesOf(const pellavo::GameSummaryResponse& summary, const IsWeeklyTournament& isWeekly);

// In the order in which the car comes to them.
std::vector<RoundReward> RewardsOnTheStreet(
    const pellavo::GameSummaryResponse& summary, const IsWeeklyTournament& isWeekly, bool hasMinigame = false);

// One entry for each kind, in the order of its first appearance.
std::vector<pellavo::Item> ChestsByKind(const pellavo::GameSummaryResponse& summary);
// Each comes with a twin. The happy hour that brought them may be over by now. New levels bring chests of their own.
bool HasTwinChests(const pellavo::GameSummaryResponse& summary, const pellavo::Items& ofLevels);

// Its icon in the sheet of all icons.
std::string IconOf(ItemType type);

}  // namespace Engine
