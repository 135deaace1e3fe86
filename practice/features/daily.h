// The levels at which players get daily coins and the calendar, and the daily wheel.
#pragma once

namespace practice {

constexpr int LevelForDailyCoins = 4, LevelForWheels = 5;

}  // namespace practice
