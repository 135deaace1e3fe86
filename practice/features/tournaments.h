// Tournaments. Most participants are bots, whose scores rise steadily.
#pragma once

#include <optional>
#include <string>

namespace pellavo {
class GameSummaryResponse;
}

namespace practice {

class Player;

// Adds the points for a round in all active tournaments that the player's level allows, except those of races. Reports
// them to the client in the summary and in a push.
void ScoreRound(Player& player, int cards, int bingos, pellavo::GameSummaryResponse& summary);
// Adds points to a single tournament, such as that of a race.
void ScoreInTournament(Player& player, const std::string& tournamentId, int points);

// A bot that appears only in tournaments. It looks like the bot from the rooms whose id is `likeness`.
struct Stranger {
    std::string name;
    int likeness;
};
std::optional<Stranger> FindStranger(int userId);

}  // namespace practice
