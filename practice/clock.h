// The server's clock as messages tell the time: in milliseconds since 1970.
#pragma once

#include <chrono>
#include <cstdint>
#include <functional>

namespace practice {

class Player;
class Server;

// From here on albums, seasons and stamp cards follow one another, so many weeks each.
constexpr std::chrono::sys_days FirstMonday{std::chrono::January / 1 / 2024};
// A machine that has lost the time says 1970. This is what the server takes it for.
constexpr std::chrono::sys_days LostClock{std::chrono::February / 1 / 2024};
constexpr std::int64_t Week = std::chrono::milliseconds(std::chrono::weeks(1)).count();

std::int64_t Now(const Server& server);
std::int64_t Now(const Player& player);
// Its first moment, with which a new week begins for everybody.
std::int64_t NextMonday(const Server& server);
// He may have closed the game by then.
void Later(Player& player, double seconds, std::function<void(Player& player)> action);

// A player's day ends when his own clock shows midnight. All else that comes by the calendar is the same for everybody.
std::chrono::sys_time<std::chrono::milliseconds> TimeOnHisClock(const Player& player);
std::int64_t NextMidnight(const Player& player);
// In days since 1970.
std::int32_t Today(const Player& player);

}  // namespace practice
