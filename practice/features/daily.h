// The levels that unlock daily rewards: the first is for daily coins and the calendar, the second for the wheels.
#pragma once

namespace practice {

constexpr int LevelForDailyCoins = 4, LevelForWheels = 5;

}  // namespace practice
