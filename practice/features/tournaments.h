// Tournaments are won with rounds. Most who take part live on this server only, and gain steadily.
#pragma once

#include <optional>
#include <string>

namespace pellavo {
class GameSummaryResponse;
}

namespace practice {

class Player;

// What a round with so many cards and bingos brings in all tournaments that run. The summary tells it, and so does a
// push after it.
void ScoreRound(Player& player, int cards, int bingos, pellavo::GameSummaryResponse& summary);
// For a tournament that counts something else.
void ScoreInTournament(Player& player, const std::string& tournamentId, int points);

// Somebody from another place, who is known by his rank only. He resembles one of the regulars.
struct Stranger {
    std::string name;
    int likeness;
};
std::optional<Stranger> FindStranger(int userId);

}  // namespace practice
