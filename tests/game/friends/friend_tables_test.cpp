// The order of friends, and which chat messages form a group.
#include <gtest/gtest.h>

#include "game/friends/buddy_user.h"
#include "game/friends/popup/friend_order.h"
#include "game/friends/popup/private_chat.h"
#include "game/friends/private_chat_feature.h"

namespace Engine {
namespace {

// Checks two decisions of the friend list without starting a game: in which order ArrangeFriends
// puts the buddies, and when BeginsNewGroup separates two chat messages. Everybody builds twelve
// buddies, ArrangeFriends filters and sorts them, and Ids reduces the result to user ids that can
// be compared. Times are in milliseconds, and Now is a fixed 1000 hours, so the tests read no
// clock.
constexpr std::int64_t HourMs = 3'600'000, Now = 1000 * HourMs;

std::vector<BuddyFeature::Buddy> Everybody() {
    const BuddyRoom playing(5, "a1", true);
    std::vector<BuddyFeature::Buddy> all;
    for (const BuddyUser& buddy : std::vector<BuddyUser>{{.UserId = 42, .Name = "The Messenger", .IsOnline = true},
             {.UserId = 1, .Name = "long gone", .LastLoginAt = Now - 24 * HourMs},
             {.UserId = 2, .Name = "Gone longer", .LastLoginAt = 0},
             {.UserId = 3, .Name = "Gone an hour", .LastLoginAt = Now - HourMs},
             {.UserId = 4, .Name = "Gone a day", .LastLoginAt = Now - 24 * HourMs + 1},
             {.UserId = 5, .Name = "here", .IsOnline = true}, {.UserId = 6, .Name = "Also here", .IsOnline = true},
             {.UserId = 7, .Name = "Playing", .IsOnline = true, .BuddyRoom = playing},
             {.UserId = 8, .Name = "Has written", .UnreadCount = 1},
             {.UserId = 9, .Name = "Has written more", .IsOnline = true, .UnreadCount = 5},
             {.UserId = 10, .Name = "wants to be one", .MailMessageId = "1"},
             {.UserId = 11, .Name = "Also wants to be one", .MailMessageId = "2"}})
        all.push_back(std::make_shared<const BuddyUser>(buddy));
    return all;
}

std::vector<int> Ids(const std::vector<BuddyFeature::Buddy>& friends) {
    std::vector<int> ids;
    for (const auto& buddy : friends) ids.push_back(buddy->UserId);
    return ids;
}

TEST(FriendOrderTest, RequestsAndUnreadChatsComeFirst) {
    // Names decide among the friends online, regardless of case, so 6 ("Also here") precedes 5
    // ("here"). Within 24 hours the later login wins, so 3 precedes 4. Users 1 and 2 have been
    // away for 24 hours or more, where the login no longer counts and "Gone longer" precedes "long
    // gone".
    const std::vector<int> others{11, 10, 9, 8, 7, 6, 5, 3, 4, 2, 1};
    std::vector<int> expected = others;
    expected.push_back(42);
    EXPECT_EQ(Ids(ArrangeFriends(Everybody(), {.Now = Now, .MascotId = 42})), expected);
    expected = others;
    expected.insert(expected.begin(), 42);
    EXPECT_EQ(Ids(ArrangeFriends(Everybody(), {.Now = Now, .MascotId = 42, .IsMascotFirst = true})), expected);
    EXPECT_EQ(Ids(ArrangeFriends(Everybody(), {.Search = "HERE", .Now = Now})), (std::vector{6, 5}));
    EXPECT_EQ(Ids(ArrangeFriends(Everybody(), {.Search = "nobody"})), std::vector<int>());
}

TEST(PrivateChatTest, MessagesAreGroupedForTenMinutes) {
    const PrivateMessage first{.SenderUserId = 1, .CreatedAt = 0};
    EXPECT_TRUE(BeginsNewGroup(nullptr, first, 10));
    EXPECT_TRUE(BeginsNewGroup(&first, {.SenderUserId = 2, .CreatedAt = 1}, 10));
    // Ten minutes are 600'000 ms. The limit itself still belongs to the group, and one millisecond
    // more begins another.
    EXPECT_FALSE(BeginsNewGroup(&first, {.SenderUserId = 1, .CreatedAt = 600'000}, 10));
    EXPECT_TRUE(BeginsNewGroup(&first, {.SenderUserId = 1, .CreatedAt = 600'001}, 10));
}

}  // namespace
}  // namespace Engine
