#include "practice/features/guides.h"

#include <gtest/gtest.h>

#include "practice/player.h"
#include "practice/rooms.pb.h"
#include "practice/server.h"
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

}  // namespace
}  // namespace practice
