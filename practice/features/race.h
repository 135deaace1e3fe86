// The races along the coast. Cards that win light lanterns for them, and whoever burns those comes past prizes.
//
// Three take turns, a week each, in windows of 50 minutes.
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
    // In milliseconds since 1970, as all the others.
    std::int64_t startsAt, endsAt;

    bool IsOpenAt(std::int64_t moment) const { return startsAt <= moment && moment < endsAt; }
};

// The one that is open at this moment, or else the next.
RaceWindow NextRaceWindow(const Server& server, std::int64_t moment);

// What a bingo brings when so many balls have been called, in a round that began at this moment. The lanterns are his
// already.
struct Lanterns {
    std::string race;
    int amount = 0;
};
Lanterns LightLanterns(Player& player, std::int64_t roundBegan, int balls);

// What cards are worth for it, in any room.
void TellLanterns(pellavo::RoomInfoResponse_RoomData& data, int highestTier, int mostCards);

// Whoever has come to the end of the pier begins anew with its next week. Before the client hears how far he is.
void ForgetOldPier(Player& player);

}  // namespace practice
