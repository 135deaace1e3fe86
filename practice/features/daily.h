// Coins and the calendar come back every day, and so does the wheel.
#pragma once

namespace practice {

constexpr int LevelForDailyCoins = 4, LevelForWheels = 5;

}  // namespace practice
