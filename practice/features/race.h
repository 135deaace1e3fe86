// The races along the coast. Winning cards earn lanterns, which take the player forward to prizes.
//
// Three races take turns, a week each, in windows of 50 minutes.
#pragma once

#include <cstdint>
#include <string>

namespace pellavo {
class RoomInfoResponse_RoomData;
}

namespace practice {

class Player;
class Server;

struct RaceWindow {
    std::string race;
    // Milliseconds since 1970.
    std::int64_t startsAt, endsAt;

    bool IsOpenAt(std::int64_t moment) const { return startsAt <= moment && moment < endsAt; }
};

// The window that is open at this moment, or else the next one.
RaceWindow NextRaceWindow(const Server& server, std::int64_t moment);

// The lanterns that a bingo wins. The more balls have been called, the fewer lanterns. There are none if no race was
// open when the round began, or if the player's level is too low. LightLanterns grants them.
struct Lanterns {
    std::string race;
    int amount = 0;
};
Lanterns LightLanterns(Player& player, std::int64_t roundBegan, int balls);

// Fills in how many lanterns a card can win. That is the same in all rooms.
void DescribeLanterns(pellavo::RoomInfoResponse_RoomData& data, int highestTier, int mostCards);

// Lets a player who has completed the pier race start again when a new week has begun. Call this before the progress is
// sent to the client.
void ForgetOldPier(Player& player);

}  // namespace practice
