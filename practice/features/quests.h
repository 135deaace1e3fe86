// Quests on the notice board. All of them are in quests.json; add some there for a new feature.
//
// A quest counts a deed, see deeds.h. `rounds` is how many rounds it takes with four cards: 3, 6 or 10 for daily
// quests, 2 for repeatable ones.
//
//     { "name": "Roll of the dice", "text": "Daub {n} squares in the Dice Cellar", "deed": "daubs", "times": 150,
//       "room": 8, "rounds": 3 }
#pragma once

namespace practice {

constexpr int LevelForQuests = 6;

}  // namespace practice
