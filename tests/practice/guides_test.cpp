#include "practice/features/guides.h"

#include <algorithm>

#include <gtest/gtest.h>

#include "practice/deeds.h"
#include "practice/levels.h"
#include "practice/mail.pb.h"
#include "practice/player.h"
#include "practice/rooms.pb.h"
#include "practice/server.h"
#include "protocol/cmdDataMailboxClaim.pb.h"
#include "protocol/cmdDataPlayerGuidesSet.pb.h"
#include "protocol/cmdDataPlayerStateChange.pb.h"
#include "protocol/cmdDataUserStateGetBefore.pb.h"
#include "tests/practice/ask.h"

namespace practice {
namespace {

using State = pellavo::UserStateGetBeforeResponse;

// Signs in a player with a tutorial. Players without a tutorial get no lessons.
Player& SignInForLessons(Server& server) {
    Player& player = server.SignIn("", 0);
    player.Change<State>().mutable_tutorialv2();
    return player;
}

// A player gets each guide only once, even if a new version adds other guides before it.
TEST(GuidesTest, EachGuideIsSentOnce) {
    Server server({.seed = 1});
    Player& player = SignInForLessons(server);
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
    // Make the server forget that the player has had this guide, as if a new version had added it to the list.
    auto& known = *player.Change<Tutorial>().mutable_guides();
    known.erase(std::find(known.begin(), known.end(), "daub"));
    EXPECT_EQ(hear(1), std::vector<std::string>{"daub"});
}

// The first guides of the lessons in the lobby.
constexpr const char* Beginnings[] = {"tooltip_lobby_quibb_request", "gc_chest_icon", "gc_album_icon",
    "newlobby_tutorial5", "newlobby_tutorial4", "newlobby_tutorial", "newlobby_tutorial2", "garage_lobby",
    "highway_lobby_button"};

// Begins a visit to the lobby, and returns the lessons that the player finds there.
std::string Visit(Player& player) {
    const int letters = player.Recall<PostBox>().lastnumber();
    BeginLesson(player);
    std::string lessons = player.Recall<PostBox>().lastnumber() > letters ? "questsPopup " : "";
    const auto& guides = player.Recall<State>().guides();
    for (const char* const guide : Beginnings)
        if (std::ranges::find(guides, guide) != guides.end()) lessons += std::string(guide) + " ";
    return lessons;
}

// Each visit has a single lesson, even if several are due. Lessons about things that the player has already done are
// left out.
TEST(GuidesTest, EachVisitToTheLobbyHasOneLesson) {
    Server server({.seed = 1});
    Player& player = SignInForLessons(server);
    LiftToLevel(player, 16);
    for (const char* const deed : {"daily_coins", "rooms", "rooms", "rooms"}) Count(player, deed);
    for (const std::string lesson : {"tooltip_lobby_quibb_request ", "gc_chest_icon ", "gc_album_icon ", "questsPopup ",
             "garage_lobby ", "highway_lobby_button ", ""}) {
        EXPECT_EQ(Visit(player), lesson);
        player.Change<State>().clear_guides();
    }
}

// A guide must not explain what the player has just used.
TEST(GuidesTest, UsedScreensNeedNoGuide) {
    Server server({.seed = 1});
    Player& player = SignInForLessons(server);
    LiftToLevel(player, 4);
    pellavo::PlayerStateChange push;
    AddGuides(player, 4, false, push);
    const auto isTold = [&](const char* guide) {
        return std::ranges::count(player.Recall<State>().guides(), guide) > 0;
    };
    for (const char* const guide : {"newlobby_shop", "newlobby_weeklyrewardpopup"}) EXPECT_TRUE(isTold(guide)) << guide;
    for (const auto& [guide, deed] :
        {std::pair{"gc_shop_chests", "free_chests"}, {"newlobby_passport7", "newlobby_passport8"}}) {
        EXPECT_TRUE(isTold(guide)) << guide;
        Count(player, deed);
        EXPECT_FALSE(isTold(guide)) << guide;
    }
}

// Players who have read the guides on a screen know it, and need no lesson about it.
TEST(GuidesTest, KnownScreensNeedNoLesson) {
    Server server({.seed = 1});
    Player& player = SignInForLessons(server);
    LiftToLevel(player, 9);
    pellavo::PlayerStateChange push;
    AddGuides(player, 9, false, push);
    for (const char* const words : {"gc_collection", "newlobby_passport1", "garage_carshop"}) {
        pellavo::PlayerGuidesSetRequest request;
        request.set_name(words);
        Ask(player, "PlayerGuidesSet", request);
    }
    std::string lessons;
    for (int visit = 0; visit < 10; ++visit) {
        lessons += Visit(player);
        player.Change<State>().clear_guides();
    }
    EXPECT_EQ(lessons,
        "tooltip_lobby_quibb_request gc_chest_icon newlobby_tutorial newlobby_tutorial5 questsPopup newlobby_tutorial4 ");
}

// The passport's first page must not open with four guides in a row.
TEST(GuidesTest, PassportHasOneGuideAtATime) {
    Server server({.seed = 1});
    Player& player = SignInForLessons(server);
    LiftToLevel(player, 9);
    std::string told;
    for (int round = 0; round < 6; ++round) {
        pellavo::PlayerStateChange push;
        AddGuides(player, 9, false, push);
        const auto unread = player.Recall<State>().guides();
        for (const std::string guide :
            {"newlobby_passport1", "newlobby_passport2", "newlobby_passport3", "newlobby_passport5"}) {
            if (std::ranges::find(unread, guide) == unread.end()) continue;
            told += guide.back();
            pellavo::PlayerGuidesSetRequest request;
            request.set_name(guide);
            Ask(player, "PlayerGuidesSet", request);
        }
        told += ' ';
    }
    EXPECT_EQ(told, "1 2 3 5   ");
}

// A lesson that the player doesn't read must not delay the others for long. It is repeated later.
TEST(GuidesTest, UnreadLessonDoesntBlockTheNext) {
    Server server({.seed = 1});
    Player& player = SignInForLessons(server);
    LiftToLevel(player, 3);
    std::string told;
    for (int visit = 0; visit < 7; ++visit) told += Visit(player);
    EXPECT_EQ(told,
        "gc_chest_icon gc_chest_icon gc_chest_icon newlobby_tutorial newlobby_tutorial newlobby_tutorial gc_album_icon ");

    // From level 10 on, the client doesn't show lessons for new players. If such a lesson is still unread, it must not
    // delay the other lessons.
    Player& regular = SignInForLessons(server);
    regular.Change<Tutorial>().set_lesson("gc_album_icon");
    LiftToLevel(regular, 4);
    EXPECT_EQ(Visit(regular), "newlobby_tutorial5 ");
    LiftToLevel(regular, 10);
    EXPECT_EQ(Visit(regular), "tooltip_lobby_quibb_request ");
    regular.Change<State>().clear_guides();
    for (const std::string lesson : {"gc_chest_icon ", "gc_album_icon ", "questsPopup ", "garage_lobby "}) {
        EXPECT_EQ(Visit(regular), lesson);
        regular.Change<State>().clear_guides();
    }
}

// Players who have claimed a letter don't need the lesson about letters. But an invitation to the quests doesn't count,
// because the client claims it for the player.
TEST(GuidesTest, InvitationDoesntSkipTheInboxLesson) {
    Server server({.seed = 1});
    Player& player = SignInForLessons(server);
    LiftToLevel(player, 6);
    player.Change<Tutorial>().set_lesson("newlobby_tutorial5");
    ASSERT_EQ(Visit(player), "questsPopup ");
    pellavo::MailboxClaimRequest request;
    request.add_payload()->set_id(player.Recall<PostBox>().letters().rbegin()->id());
    Ask(player, "MailboxClaim", request);
    EXPECT_EQ(Visit(player), "newlobby_tutorial4 ");
}

}  // namespace
}  // namespace practice
