#include "practice/features/guides.h"

#include <algorithm>

#include <gtest/gtest.h>

#include "practice/deeds.h"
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
        AddGuides(player, level, false, push);
        std::vector<std::string> told(push.guides().guides().begin(), push.guides().guides().end());
        player.Change<State>().clear_guides();
        return told;
    };
    const auto first = hear(1);
    ASSERT_FALSE(first.empty());
    EXPECT_EQ(first[0], "newlobby_welcome");
    EXPECT_TRUE(hear(1).empty());
    // One that he has not heard of stands before others that he has.
    auto& known = *player.Change<Tutorial>().mutable_guides();
    known.erase(std::find(known.begin(), known.end(), "daub"));
    EXPECT_EQ(hear(1), std::vector<std::string>{"daub"});
}

constexpr const char* Beginnings[] = {"gc_chest_icon", "gc_album_icon", "newlobby_tutorial5", "minigame_medal",
    "newlobby_tutorial4", "newlobby_shadowtier", "newlobby_tutorial", "newlobby_tutorial2", "garage_lobby",
    "tournaments_lobby_button", "highway_lobby_button", "saga_lobby_button", "loyalty_lobby_button"};

// What a long round has opened besides comes after the next rounds. What he has done already is never told.
TEST(GuidesTest, OneSubjectComesAfterEachRound) {
    Server server({.seed = 1});
    Player& player = server.SignIn("", 0);
    player.Change<State>().mutable_tutorialv2();
    LiftToLevel(player, 16);
    Count(player, "daily_coins");
    std::string told;
    for (int round = 0; round < 16; ++round) {
        pellavo::GameSummaryResponse summary;
        GainXp(player, 1, summary);
        int subjects = 0;
        for (const char* const guide : Beginnings) {
            const auto& guides = player.Recall<State>().guides();
            if (std::ranges::find(guides, guide) == guides.end()) continue;
            ++subjects;
            told += std::string(guide) + " ";
        }
        EXPECT_LE(subjects, 1) << told;
        player.Change<State>().clear_guides();
    }
    std::string expected;
    for (const std::string guide : Beginnings)
        if (guide != "newlobby_tutorial5") expected += guide + " ";
    EXPECT_EQ(told, expected);
}

// While he reads of one, he hears of no other; but nobody waits for words that can't be shown.
TEST(GuidesTest, TheNextSubjectWaitsForAWhile) {
    Server server({.seed = 1});
    Player& player = server.SignIn("", 0);
    player.Change<State>().mutable_tutorialv2();
    BeginGuides(player);
    player.Change<State>().clear_guides();
    LiftToLevel(player, 3);
    const auto isToldOfAlbum = [&] {
        pellavo::GameSummaryResponse summary;
        GainXp(player, 1, summary);
        const auto& guides = player.Recall<State>().guides();
        return std::ranges::find(guides, "gc_album_icon") != guides.end();
    };
    int rounds = 1;
    while (!isToldOfAlbum()) ASSERT_LT(++rounds, 10);
    EXPECT_GT(rounds, 3);
}

}  // namespace
}  // namespace practice
