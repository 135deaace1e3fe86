// What friends send each other every day, and what the hall gives to whoever sends much.
#pragma once

namespace pellavo {
class SharedLimits;
}

namespace practice {

class Player;

// How many presents he may still accept and send today.
void TellLimits(Player& player, pellavo::SharedLimits& limits);
// The regulars' next present of this kind, ahead of its time. Until then there is no other one.
void BringPresentAhead(Player& player, int kind);
// From a player, a regular or the Messenger. Nothing when there is none of this kind.
void SendPresent(Player& receiver, int kind, int senderId);

}  // namespace practice
