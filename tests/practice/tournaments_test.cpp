/*
 * Plays rounds for players on a simulated server, moves its clock past the end of a tournament and
 * reads the rank from the letter in the post box. Both tests score once more after the clock has
 * moved, and only then look for the letter. Each player must have exactly one.
 */
#include "practice/features/tournaments.h"

#include <chrono>

#include <gtest/gtest.h>

#include "practice/levels.h"
#include "practice/mail.pb.h"
#include "practice/player.h"
#include "practice/server.h"
#include "protocol/cmdDataGameSummary.pb.h"

namespace practice {
namespace {

// Short tournaments begin every half hour.
TEST(TournamentsTest, LetterNamesTheRankOfTheLastTournament) {
    using namespace std::chrono;
    Server server{{.start = sys_days{January / 1 / 2025} + 10min, .seed = 1}};
    pellavo::GameSummaryResponse summary;
    std::vector<Player*> players;
    for (const int rounds : {60, 50, 40}) {
        Player& player = *players.emplace_back(&server.SignIn("", 0));
        LiftToLevel(player, 11);
        for (int round = 0; round < rounds; ++round) ScoreRound(player, 4, 3, summary);
    }
    // The clock goes from 00:10 to 00:40, past the half hour at which the next tournament begins.
    server.Poll(30 * 60);
    for (Player* const player : players) ScoreRound(*player, 1, 0, summary);
    for (std::size_t i = 0; i < players.size(); ++i) {
        const auto& letters = players[i]->Recall<PostBox>().letters();
        ASSERT_EQ(letters.size(), 1);
        // Ranks count from 1, and the players were added from most rounds to fewest: 60 rounds
        // must give rank 1, 40 rounds rank 3.
        EXPECT_EQ(letters[0].tournament().playerrank(), i + 1);
    }
}

TEST(TournamentsTest, RankDependsOnTheScore) {
    using namespace std::chrono;
    const struct {
        const char* tournament;
        seconds interval;
        // Both bounds are included, and the best rank is the smaller number.
        int points, best, worst;
    } cases[] = {
        {"daily", 30min, 3 * 125, 30, 49},
        {"daily", 30min, 11 * 125, 1, 1},
        {"lantern_cup", 150min, 3 * 12, 30, 49},
        {"lantern_cup", 150min, 20 * 12, 1, 1},
        {"weekly", days(7), 7 * 10 * 125, 11, 30},
        {"weekly", days(7), 7 * 45 * 125, 1, 1},
    };
    for (const auto& c : cases) {
        // Start at the beginning of a week in which the race is the lantern cup.
        Server server{{.start = sys_days{January / 8 / 2024} + 2h + 10min, .seed = 1}};
        Player& player = server.SignIn("", 0);
        LiftToLevel(player, 11);
        ScoreInTournament(player, c.tournament, c.points);
        // One whole interval always leads into the next tournament, for example from 02:10 to
        // 04:40 for 150 minutes.
        server.Poll(static_cast<double>(c.interval.count()));
        ScoreInTournament(player, c.tournament, 1);
        const auto& letters = player.Recall<PostBox>().letters();
        ASSERT_EQ(letters.size(), 1) << c.tournament << ' ' << c.points;
        EXPECT_GE(letters[0].tournament().playerrank(), c.best) << c.tournament << ' ' << c.points;
        EXPECT_LE(letters[0].tournament().playerrank(), c.worst) << c.tournament << ' ' << c.points;
    }
}

}  // namespace
}  // namespace practice
