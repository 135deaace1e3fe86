// What friends send each other every day, and what the hall gives to whoever sends much.
#pragma once

namespace pellavo {
class SharedLimits;
}

namespace practice {

class Player;

// How many presents he may still accept and send today.
void TellLimits(Player& player, pellavo::SharedLimits& limits);

}  // namespace practice
