// The server's clock, in milliseconds since 1970, as in messages.
#pragma once

#include <chrono>
#include <cstdint>
#include <functional>

namespace practice {

class Player;
class Server;

// The first album, season and stamp card began on this day. Each lasts for a whole number of weeks.
constexpr std::chrono::sys_days FirstMonday{std::chrono::January / 1 / 2024};
// A machine that has lost its clock believes that it is 1970. The server then starts at this date instead.
constexpr std::chrono::sys_days LostClock{std::chrono::February / 1 / 2024};
constexpr std::int64_t Week = std::chrono::milliseconds(std::chrono::weeks(1)).count();

std::int64_t Now(const Server& server);
std::int64_t Now(const Player& player);
// When next Monday begins in UTC. The new week begins at that moment for everybody.
std::int64_t NextMonday(const Server& server);
// Calls `action` after this many seconds. The player may have disconnected by then.
void Later(Player& player, double seconds, std::function<void(Player& player)> action);

// A player's day ends at midnight in the player's own time zone. Albums, seasons, events and the shop's sales begin at
// the same moment for everybody.
std::chrono::sys_time<std::chrono::milliseconds> LocalTime(const Player& player);
std::int64_t NextMidnight(const Player& player);
// Days since 1970.
std::int32_t Today(const Player& player);

}  // namespace practice
