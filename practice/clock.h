// The server's clock. Times are in milliseconds since 1970, as in messages.
#pragma once

#include <chrono>
#include <cstdint>
#include <functional>

namespace practice {

class Player;
class Server;

// The first album, season and stamp card began on this day. Each lasts for a whole number of weeks.
constexpr std::chrono::sys_days FirstMonday{std::chrono::January / 1 / 2024};
// If the machine's clock shows an earlier date than this, such as 1970, the clock is wrong. The server then starts at
// this date instead.
constexpr std::chrono::sys_days LostClock{std::chrono::February / 1 / 2024};
constexpr std::int64_t Week = std::chrono::milliseconds(std::chrono::weeks(1)).count();

std::int64_t Now(const Server& server);
std::int64_t Now(const Player& player);
// When next Monday begins in UTC. The new week begins at that moment for everybody.
std::int64_t NextMonday(const Server& server);
// Calls `action` after this many seconds. The player may have disconnected by then.
void Later(Player& player, double seconds, std::function<void(Player& player)> action);

// Days begin at midnight in the players' time zone, which is that of the server's machine. Albums, seasons, events and
// the shop's sales follow UTC instead.
std::chrono::sys_time<std::chrono::milliseconds> LocalTime(const Player& player);
std::int64_t NextMidnight(const Player& player);
// Days since 1970.
std::int32_t Today(const Player& player);

}  // namespace practice
