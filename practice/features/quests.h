// What is asked of a player today. quests.json has all quests; whoever builds a feature adds its own there.
//
// A quest lives on a deed. `rounds` says how long it takes with four cards, and whether it is one of the day (3, 6, 10)
// or repeatable (2):
//
//     { "name": "Dice weather", "text": "Daub {n} squares in the Dice Cellar", "deed": "daubs", "times": 150,
//       "room": 8, "rounds": 3 }
#pragma once

namespace practice {

constexpr int LevelForQuests = 6;

}  // namespace practice
