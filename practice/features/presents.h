// Gifts that friends send each other every day, and rewards for players whose gifts are accepted. Bots send and accept
// gifts, too.
#pragma once

namespace pellavo {
class SharedLimits;
}

namespace practice {

class Player;

// Fills in how many gifts the player can still accept and send today.
void DescribeLimits(Player& player, pellavo::SharedLimits& limits);
// Sends the bots' next gift of this kind now instead of when it is due. Does nothing if it was already sent early.
void BringPresentAhead(Player& player, int kind);
// Sends a gift from another player, a bot or the Messenger. Does nothing if there is no such kind.
void SendPresent(Player& receiver, int kind, int senderId);

}  // namespace practice
