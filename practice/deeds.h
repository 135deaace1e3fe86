// What players do, said once, where it happens. Achievements, badges and quests live on it.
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

// "Call {n} bingos." with 10,000 in the blank.
std::string WithTimes(std::string text, std::int64_t times);

// Since his first round.
std::int64_t TimesDone(Player& player, const std::string& deed);
// What one player has done becomes another's.
void TakeOverDeeds(Player& from, Player& to);

// Hears of each deed at once, while the player is where he did it.
class DeedListener {
public:
    using Hear = void (*)(Player& player, const std::string& deed, std::int64_t times);

    explicit DeedListener(Hear hear);
};

}  // namespace practice
