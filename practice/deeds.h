// Counts what players do. Each deed is reported once, where it happens; achievements, badges and quests use the counts.
//
//     Count(player, "bingos");
//     CountOnce(player, "rooms", "7");  // each room counts once
//     const DeedListener quests([](Player& player, const std::string& deed, std::int64_t times) { … });
#pragma once

#include <cstdint>
#include <string>

namespace practice {

class Player;

void Count(Player& player, const std::string& deed, std::int64_t times = 1);
void CountOnce(Player& player, const std::string& deed, const std::string& which);

// Replaces {n} in a text such as "Call {n} bingos." with a number, written like "10,000".
std::string WithTimes(std::string text, std::int64_t times);

// How many times the player has done this.
std::int64_t TimesDone(Player& player, const std::string& deed);
// Adds one player's deeds to another's, when two accounts are merged.
void TakeOverDeeds(Player& from, Player& to);

// Calls a function immediately whenever a deed is counted. The player is then still in the room where it happened,
// unless they left before the round ended.
class DeedListener {
public:
    using Callback = void (*)(Player& player, const std::string& deed, std::int64_t times);

    explicit DeedListener(Callback callback);
};

}  // namespace practice
