// The albums, as the server keeps them.
#include <set>

#include <gtest/gtest.h>

#include "practice/features/album.h"
#include "practice/features/mail.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/server.h"
#include "protocol/cmdDataGlobalCollectionsFetch.pb.h"
#include "tests/practice/ask.h"

namespace practice {
namespace {

TEST(AlbumHoursTest, WhoeverComesAtTheSameHourMeetsEventsAndMaySendFromEachSet) {
    constexpr int Days = 14;
    constexpr double Day = 24 * 3600;
    for (const int hour : {1, 7, 13, 19}) {
        Server server{
            {.start = std::chrono::sys_days{std::chrono::January / 1 / 2025} + std::chrono::hours{hour}, .seed = 1}};
        Player& player = server.SignIn("", 0);
        LiftToLevel(player, 30);
        int events = 0;
        std::set<std::string> sets;
        for (int day = 0; day < Days; server.Poll(++day * Day)) {
            const std::int64_t now = server.UtcNow().time_since_epoch().count();
            const auto answer = Ask<pellavo::GlobalCollectionsFetchResponse>(player, "GlobalCollectionsFetch");
            for (const auto& album : answer.globalcollectionalbums()) {
                if (album.type() == "event" && album.startsat() <= now) ++events;
                for (const auto& set : album.globalcollections())
                    for (const auto& card : set.globalcollectibles())
                        if (card.has_tradableat() && card.tradableat().from() <= now) sets.insert(set.hri());
            }
        }
        EXPECT_GE(events, Days / 3) << "at " << hour;
        EXPECT_EQ(sets.size(), 8u) << "at " << hour;
    }
}

TEST(AlbumTrophyTest, WaitsForWhoeverStaysAwayForWeeks) {
    Server server{{.seed = 1}};
    Player& player = server.SignIn("", 0);
    LiftToLevel(player, 12);
    Ask(player, "GlobalCollectionsFetch");
    WinTrophy(player, 4);
    constexpr double Day = 24 * 3600;
    server.Poll(20 * Day);
    EXPECT_TRUE(HasMail(player, "globalCollectible"));
}

}  // namespace
}  // namespace practice
