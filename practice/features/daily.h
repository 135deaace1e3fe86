// Players get daily coins and the calendar from the first of these levels on, and the wheels from the second.
#pragma once

namespace practice {

constexpr int LevelForDailyCoins = 4, LevelForWheels = 5;

}  // namespace practice
