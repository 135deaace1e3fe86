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

// Quick races begin at each half hour.
TEST(TournamentsTest, WhoeverComesBackAfterARaceHearsOfThePlaceThatHeHad) {
    using namespace std::chrono;
    Server server{{.start = sys_days{January / 1 / 2025} + 10min, .seed = 1}};
    pellavo::GameSummaryResponse summary;
    std::vector<Player*> players;
    for (const int rounds : {60, 50, 40}) {
        Player& player = *players.emplace_back(&server.SignIn("", 0));
        LiftToLevel(player, 11);
        for (int round = 0; round < rounds; ++round) ScoreRound(player, 4, 3, summary);
    }
    server.Poll(30 * 60);
    for (Player* const player : players) ScoreRound(*player, 1, 0, summary);
    for (std::size_t i = 0; i < players.size(); ++i) {
        const auto& letters = players[i]->Recall<PostBox>().letters();
        ASSERT_EQ(letters.size(), 1);
        EXPECT_EQ(letters[0].tournament().playerrank(), i + 1);
    }
}

}  // namespace
}  // namespace practice
