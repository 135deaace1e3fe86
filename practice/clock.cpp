/*
 * Derives days, weeks and delays from the server's UTC time. Local days are found by adding the
 * zone, which NextMidnight subtracts again to return UTC.
 */
#include "practice/clock.h"

#include "practice/player.h"
#include "practice/server.h"

namespace practice {

using std::chrono::days;
using std::chrono::milliseconds;

std::int64_t Now(const Server& server) { return server.UtcNow().time_since_epoch().count(); }
std::int64_t Now(const Player& player) { return Now(player.GetServer()); }

std::int64_t NextMonday(const Server& server) {
    const auto today = std::chrono::floor<days>(server.UtcNow());
    // The difference of weekdays is 0 to 6: on a Sunday, it goes back 6 days. On a Monday it is 0,
    // so the result is a full week after today.
    const auto monday = today - (std::chrono::weekday(today) - std::chrono::Monday);
    return milliseconds((monday + days(7)).time_since_epoch()).count();
}

void Later(Player& player, double seconds, std::function<void(Player& player)> action) {
    Server& server = player.GetServer();
    // Keeps the id instead of the player, who may be gone by then. The action is then dropped.
    server.After(seconds, [&server, id = player.Id(), action = std::move(action)] {
        if (Player* const found = server.FindPlayer(id)) action(*found);
    });
}

UtcTime LocalTime(const Player& player) {
    const Server& server = player.GetServer();
    return server.UtcNow() + server.GetOptions().zone;
}

std::int64_t NextMidnight(const Player& player) {
    return milliseconds(days{Today(player) + 1} - player.GetServer().GetOptions().zone).count();
}

std::int32_t Today(const Player& player) {
    return static_cast<std::int32_t>(std::chrono::floor<days>(LocalTime(player)).time_since_epoch().count());
}

}  // namespace practice
