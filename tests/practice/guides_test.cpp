#include "practice/features/guides.h"

#include <set>

#include <gtest/gtest.h>

#include "practice/levels.h"
#include "practice/player.h"
#include "practice/rooms.pb.h"
#include "practice/server.h"
#include "protocol/cmdDataGameSummary.pb.h"
#include "protocol/cmdDataPlayerStateChange.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"

namespace practice {
namespace {

using State = pellavo::UserStateGetBeforeResponse;

// Whatever lines come into the table, and though he closes the game in between.
TEST(GuidesTest, EachIsToldOnce) {
    Server server({.seed = 1});
    Player& player = server.SignIn("", 0);
    player.Change<State>().mutable_tutorialv2();
    const auto hear = [&](int level) {
        pellavo::PlayerStateChange push;
        AddGuides(player, level, push);
        std::vector<std::string> told(push.guides().guides().begin(), push.guides().guides().end());
        player.Change<State>().clear_guides();
        return told;
    };
    // Of an account from the time when they were counted.
    player.Change<Tutorial>().set_guidesgiven(2);
    const auto first = hear(1);
    ASSERT_FALSE(first.empty());
    EXPECT_EQ(first[0], "buy_card");
    EXPECT_TRUE(hear(1).empty());
    // One that he has not heard of stands before others that he has.
    auto& known = *player.Change<Tutorial>().mutable_guides();
    known.erase(std::find(known.begin(), known.end(), "daub"));
    EXPECT_EQ(hear(1), std::vector<std::string>{"daub"});
}

// The lobby tells two things at a time. What a long round has opened besides comes after the next rounds.
TEST(GuidesTest, WhoPassesLevelsHearsOfEach) {
    Server server({.seed = 1});
    Player& player = server.SignIn("", 0);
    player.Change<State>().mutable_tutorialv2();
    std::set<std::string> told;
    LiftToLevel(player, 16);
    for (int round = 0; round < 10; ++round) {
        pellavo::GameSummaryResponse summary;
        GainXp(player, 1, summary);
        const auto& guides = player.Recall<State>().guides();
        told.insert(guides.begin(), guides.end());
        player.Change<State>().clear_guides();
    }
    for (const char* const guide : {"garage_lobby", "tournaments_lobby_button", "highway_lobby_button",
             "saga_lobby_button", "loyalty_lobby_button"})
        EXPECT_TRUE(told.contains(guide)) << guide;
}

}  // namespace
}  // namespace practice
