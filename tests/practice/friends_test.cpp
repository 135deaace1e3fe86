#include "practice/features/friends.h"

#include <algorithm>

#include <gtest/gtest.h>

#include "practice/company.h"
#include "practice/friends.pb.h"
#include "practice/player.h"
#include "practice/server.h"
#include "protocol/cmdDataAccomplishmentFetch.pb.h"
#include "protocol/cmdDataBuddyFetch.pb.h"
#include "protocol/cmdDataUserStateGetAfter.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "tests/game/guest.h"

namespace practice {
namespace {

TEST(FriendsTest, DontReadWhenSomebodyWasHereWhoHidesFromThem) {
    Server server{{.seed = 1}};
    Engine::Guest ann(server, "Ann"), ben(server, "Ben");
    Player& hers = *server.FindPlayer(ann.Id());
    Befriend(hers, ben.Id());
    hers.Change<Friendships>().set_lastseenat(7);
    const auto lastVisit = [&] {
        return ben.Ask<pellavo::BuddyFetchResponse>("BuddyFetch", pellavo::BuddyFetchRequest())
            .buddies(0)
            .lastloginat();
    };
    EXPECT_EQ(lastVisit(), 7);

    auto& info = *hers.Change<pellavo::UserStateGetBeforeResponse>().mutable_base_info();
    info.set_isinvisible(true);
    EXPECT_EQ(lastVisit(), 0);

    info.set_isinvisible(false);
    hers.Change<pellavo::UserStateGetAfterResponse>().add_blocked_users()->set_blocked_user_id(ben.Id());
    EXPECT_EQ(lastVisit(), 0);
}

TEST(FriendsTest, ANewcomerStandsInTheRanksOfWhoeverHasInvitedHim) {
    Server server{{.seed = 1}};
    Engine::Guest ann(server, "Ann"), ben(server, "Ben");
    Befriend(*server.FindPlayer(ann.Id()), NewcomerId(0));
    const auto ranksNewcomer = [](Engine::Guest& one) {
        const auto board =
            one.Ask<pellavo::AccomplishmentFetchResponse>("AccomplishmentFetch", pellavo::AccomplishmentFetchRequest())
                .leaderboard();
        return std::ranges::any_of(board, [](const auto& row) { return row.userid() == NewcomerId(0); });
    };
    EXPECT_TRUE(ranksNewcomer(ann));
    EXPECT_FALSE(ranksNewcomer(ben));
}

}  // namespace
}  // namespace practice
