#include <set>
#include <vector>

#include <gtest/gtest.h>

#include "practice/clock.h"
#include "practice/features/album.h"
#include "practice/features/mail.h"
#include "practice/levels.h"
#include "practice/player.h"
#include "practice/server.h"
#include "practice/wallet.h"
#include "protocol/cmdDataGlobalCollectionsFetch.pb.h"
#include "tests/own_folder.h"
#include "tests/practice/ask.h"

namespace practice {
namespace {

TEST(AlbumHoursTest, AnyDailyHourBringsEventsAndTradableCards) {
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

TEST(AlbumTrophyTest, CanBeClaimedWeeksLater) {
    Server server{{.seed = 1}};
    Player& player = server.SignIn("", 0);
    LiftToLevel(player, 12);
    Ask(player, "GlobalCollectionsFetch");
    WinTrophy(player, 4);
    constexpr double Day = 24 * 3600;
    server.Poll(20 * Day);
    EXPECT_TRUE(HasMail(player, "globalCollectible"));
}

TEST(AlbumCardsTest, SurviveAWrongClock) {
    constexpr const char* Card = "globalCollectibles/the_good_teapot";
    const std::chrono::sys_days first{std::chrono::January / 20 / 2027};
    struct Evening {
        int day, cards;
    };
    // Each story is a list of evenings: the day that the clock shows, and how many copies of the card the player must
    // have. If they have none, the test then gives them one.
    const std::vector<Evening> stories[] = {
        // On some evenings, the clock is a year or more off. When it is right again, the card must be back.
        {{0, 0}, {-365, 1}, {1, 1}, {366, 0}, {2, 1}, {3, 1}, {30, 0}},
        {{0, 0}, {366, 0}, {460, 0}, {366, 1}, {-365, 1}, {1, 1}, {30, 0}, {1, 1}, {31, 1}},
        // When the clock is right again, the next album has begun.
        {{0, 0}, {-365, 1}, {30, 0}},
        {{0, 0}, {366, 0}, {30, 1}, {60, 0}},
        // The clock was wrong on the player's first evening.
        {{static_cast<int>((LostClock - first).count()), 0}, {0, 1}, {30, 0}},
        {{365, 0}, {0, 1}, {30, 0}},
    };
    for (const auto& evenings : stories) {
        const OwnFolder folder;
        int id = 0;
        for (const auto& [day, cards] : evenings) {
            Server server({.file = folder / "players.sqlite",
                .start = first + std::chrono::days(day),
                .seed = 1,
                .trustsUserId = true});
            Player& player = server.SignIn("", id);
            id = player.Id();
            LiftToLevel(player, 30);
            Ask(player, "GlobalCollectionsFetch");
            EXPECT_EQ(Held(player, Card), cards) << "on day " << day << " of story " << &evenings - stories;
            EXPECT_TRUE(DrawCards(player, 1).has_container()) << "there must be more cards to find on day " << day;
            if (cards == 0) Grant(player, {{Card, 1}});
            server.Poll(60);
        }
    }
}

}  // namespace
}  // namespace practice
