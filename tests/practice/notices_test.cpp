// The notice board.
#include <map>
#include <string>

#include <gtest/gtest.h>

#include "practice/deeds.h"
#include "practice/features/mail.h"
#include "practice/levels.h"
#include "practice/mail.pb.h"
#include "practice/player.h"
#include "practice/server.h"

namespace practice {
namespace {

TEST(NoticesTest, WhoeverPlaysEveryDayReadsEachPieceOfNewsOnce) {
    Server server{{.seed = 1}};
    Player& player = server.SignIn("", 0);
    LiftToLevel(player, 60);
    std::map<std::string, int> times;
    for (int day = 0; day < 30; ++day) {
        const double morning = day * 24 * 3600;
        server.Poll(morning);
        Count(player, "rounds");
        CallPostmen(player);
        server.Poll(morning + 1);
        const auto letters = player.Recall<PostBox>().letters();
        for (const auto& letter : letters) {
            if (letter.asset().name() != "BulletinPopup") continue;
            ++times[letter.hri()];
            // As the game does when he closes it.
            if (!letter.isnondismissible()) ThrowAway(player, letter.id());
        }
    }
    for (const auto& [news, count] : times) EXPECT_EQ(count, 1) << news;
    EXPECT_TRUE(times.contains("grove_by_night")) << "the last one never came";
}

}  // namespace
}  // namespace practice
